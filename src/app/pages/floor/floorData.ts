/**
 * What the server tells of one floor. The list, the picture and the selection ask as often as they like: each kind of
 * data costs one request, and what has come is answered at once. A page that moves to a floor, or has its data read anew,
 * makes a new record.
 */

import type { AssetInfo, Floor, PlacedComponentInfo } from '../../../catalogue/records.ts'
import { validRecords } from '../../../catalogue/responseContent.ts'
import { fetchContent, fetchList } from '../../../catalogue/serverCalls.ts'
import { chainResult, mapResult } from '../../../core/deferred.ts'
import { framework } from '../../../core/framework.ts'
import type { FloorAnswer, FloorSource } from '../../../floorplan/floorView.ts'
import { dataSources } from '../../dataSources.ts'

export interface FloorplanData extends FloorSource {
  getFloor(): FloorAnswer<Floor>
  /** The floor's own components, then those of its workspaces. */
  getComponentInfos(): FloorAnswer<PlacedComponentInfo[]>
  getAssetInfos(): FloorAnswer<AssetInfo[]>
}

/** Doors and windows can be listed and selected where the server tells of them; elsewhere there are components only. */
export const hasAssetInfos = framework.atLeast('2.6')

/** Requests under way, of all records: whoever asks for the same again waits for the same answer. */
const outstanding = new Map<string, FloorAnswer<unknown>>()

const { building, floor } = dataSources
const orderByHeight = { orderBy: 'referenceHeight' }

export function newFloorplanData(id: number): FloorplanData {
  function cached<Data>(kind: string, request: () => FloorAnswer<Data>): () => FloorAnswer<Data> {
    const key = `${kind} ${id}`
    let known: FloorAnswer<Data> | undefined
    return () => {
      if (known) return known
      const answer = (outstanding.get(key) as FloorAnswer<Data> | undefined) ?? request()
      known = answer
      outstanding.set(key, answer)
      return answer.done(
        () => outstanding.delete(key),
        () => {
          outstanding.delete(key)
          known = undefined
        },
      )
    }
  }

  const reported = <Data>(answer: FloorAnswer<Data>): FloorAnswer<Data> =>
    answer.fail(failed => console.error('Error loading object: please reload and try again.', `floorId=${id}`, failed))

  const getBuildingInfo = cached('buildingInfo', () => {
    const query = { inclFlCompTypeInfos: false, inclWsCompTypeInfos: false, invertY: false }
    // Frameworks before 1.21 can only ask for the building's own record.
    const { info = floor.building } = floor.building
    return reported(fetchContent(info.get, id, query))
  })

  const getFloor = cached('floor', () => reported(fetchContent(floor.get, id, orderByHeight)))

  const getFloors = cached('floors', () =>
    chainResult(getBuildingInfo(), found => reported(fetchList(building.floors.get, found.id, orderByHeight))),
  )

  const getFloorInfo = cached('floorInfo', () => {
    const query = {
      includeWallInfos: true,
      includeWallDoorInfos: true,
      includeWallWindowInfos: true,
      includeColumnInfos: true,
      includeColumnOutlines: true,
      includeFloorComponentInfos: true,
      includeWorkspaceComponentInfos: true,
      invertY: false,
    }
    const answer = chainResult(getBuildingInfo(), () => reported(fetchContent(floor.info.get, id, query)))
    return answer.done(() => {
      if (hasAssetInfos) requestAssetInfos()
    })
  })

  const requestAssetInfos = cached('assetInfos', () => reported(fetchList(floor.assets!.infos.get, id, undefined)))

  const getWorkspaceInfos = cached('workspaceInfos', () => {
    const query = {
      orderBy: 'name',
      includePolygon: false,
      includeOutline: true,
      includeOutlineHoles: true,
      includeUtilityCoord: true,
      invertY: false,
    }
    return reported(fetchList(floor.workspaces.infos.get, id, query))
  })

  return {
    id,
    getBuildingInfo,
    getFloor,
    getFloors,
    getFloorInfo,
    getWorkspaceInfos,
    getComponentInfos: () =>
      mapResult(getFloorInfo(), ({ floorComponentInfos, workspaceComponentInfos }) => [
        ...validRecords(floorComponentInfos),
        ...validRecords(workspaceComponentInfos),
      ]),
    /** The request goes out with the floor's information; one that failed is sent again. */
    getAssetInfos: () => chainResult(getFloorInfo(), requestAssetInfos),
  }
}
