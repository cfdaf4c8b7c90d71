/**
 * What the server tells of the floor that a page shows. The list, the picture and the selection ask as often as they
 * like: as long as the page stays on its floor, each kind of data costs one request, and what has come is answered at
 * once.
 */
import { dataSources } from '../../../catalogue/dataSources.ts'
import type { AssetInfo, Floor, FloorInfo, FloorWorkspaceInfo, Named } from '../../../catalogue/records.ts'
import type { RequestEvents } from '../../../catalogue/requestEvents.ts'
import { after, converted, deferred, type Result } from '../../../core/deferred.ts'
import { framework } from '../../../core/framework.ts'
import type { FailedResponse } from '../../../core/refusals.ts'
import type { FloorSource } from '../../../floorplan/floorView.ts'

type Answer<Data> = Result<Data, FailedResponse>

export interface FloorplanData {
  readonly floorId: number | undefined
  /** What the server has answered since the page came to its floor. */
  readonly answers: Map<string, Answer<unknown>>
}

const records = new WeakMap<Element, FloorplanData>()

export function getFloorplanData(page: Element): FloorplanData {
  return records.get(page) ?? resetFloorplanData(page)
}

/** Moves the page to a floor, of which nothing is known yet. */
export function resetFloorplanData(page: Element, floorId?: number): FloorplanData {
  const record = { floorId, answers: new Map() }
  records.set(page, record)
  return record
}

/** Requests under way. They outlive a reset: whoever asks for the same again waits for the same answer. */
const outstanding = new Map<string, Answer<unknown>>()

/** A getter takes the page, and works for the floor that the page shows at that moment unless it is given another. */
function cached<Data>(kind: string, request: (page: Element, floorId: number) => Answer<Data>) {
  return (page: Element, floorId = shownFloor(page)): Answer<Data> => {
    const key = `${kind} ${floorId}`
    const known = outstanding.get(key) ?? getFloorplanData(page).answers.get(key)
    if (known) return known as Answer<Data>

    const answer = request(page, floorId)
    outstanding.set(key, answer)
    return answer.done(
      () => {
        outstanding.delete(key)
        getFloorplanData(page).answers.set(key, answer)
      },
      () => outstanding.delete(key),
    )
  }
}

function shownFloor(page: Element): number {
  const { floorId } = getFloorplanData(page)
  if (floorId === undefined) throw new Error('The page shows no floor yet, so there is nothing to ask of it.')
  return floorId
}

function ask<Data>(
  floorId: number,
  request: (onSuccess: (data: Data) => void, events: RequestEvents) => void,
): Answer<Data> {
  const answer = deferred<Data, FailedResponse>()
  request(answer.succeed, {
    onAnyError(failed) {
      console.error('Error loading object: please reload and try again.', `floorId=${floorId}`, failed)
      answer.fail(failed)
    },
  })
  return answer
}

/** Doors and windows can be listed and selected where the server tells of them; elsewhere there are components only. */
export const hasAssetInfos = framework.atLeast('2.6')

const { building, floor } = dataSources
const orderByHeight = { orderBy: 'referenceHeight' }

const getBuildingInfo = cached('buildingInfo', (_page, floorId) => {
  const query = { inclFlCompTypeInfos: false, inclWsCompTypeInfos: false, invertY: false }
  // Frameworks before 1.21 can only ask for the building's own record.
  const { info = floor.building } = floor.building
  return ask<Named>(floorId, (...callbacks) => info.get(floorId, query, ...callbacks))
})

const getFloor = cached('floor', (_page, floorId) =>
  ask<Floor>(floorId, (...callbacks) => floor.get(floorId, orderByHeight, ...callbacks)),
)

const getFloors = cached('floors', (page, floorId) =>
  after(getBuildingInfo(page, floorId), ({ id }) =>
    ask<Floor[]>(floorId, (...callbacks) => building.floors.get(id, orderByHeight, ...callbacks)),
  ),
)

const getFloorInfo = cached('floorInfo', (page, floorId) => {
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
  const answer = after(getBuildingInfo(page, floorId), () =>
    ask<FloorInfo>(floorId, (...callbacks) => floor.info.get(floorId, query, ...callbacks)),
  )
  return answer.done(() => {
    if (hasAssetInfos) requestAssetInfos(page, floorId)
  })
})

const requestAssetInfos = cached('assetInfos', (_page, floorId) =>
  ask<AssetInfo[]>(floorId, (...callbacks) => floor.assets.infos.get(floorId, undefined, ...callbacks)),
)

const getWorkspaceInfos = cached('workspaceInfos', (_page, floorId) => {
  const query = {
    orderBy: 'name',
    includePolygon: false,
    includeOutline: true,
    includeOutlineHoles: true,
    includeUtilityCoord: true,
    invertY: false,
  }
  return ask<FloorWorkspaceInfo[]>(floorId, (...callbacks) => floor.workspaces.infos.get(floorId, query, ...callbacks))
})

export const floorplanDataUtils = {
  getBuildingInfo,
  getFloor,
  getFloors,
  getFloorInfo,
  getWorkspaceInfos,
  /** The floor's own components, then those of its workspaces. */
  getComponentInfos: (page: Element) =>
    converted(getFloorInfo(page), ({ floorComponentInfos = [], workspaceComponentInfos = [] }) => [
      ...floorComponentInfos,
      ...workspaceComponentInfos,
    ]),
  /** The request goes out with the floor's information; one that failed is sent again. */
  getAssetInfos(page: Element) {
    const floorId = shownFloor(page)
    return after(getFloorInfo(page, floorId), () => requestAssetInfos(page, floorId))
  },
}

/** The floor that the page shows now, for the view that draws it: the page may have moved on when the view asks. */
export function floorSource(page: Element): FloorSource {
  const id = shownFloor(page)
  return {
    id,
    getBuildingInfo: () => getBuildingInfo(page, id),
    getFloors: () => getFloors(page, id),
    getFloorInfo: () => getFloorInfo(page, id),
    getWorkspaceInfos: () => getWorkspaceInfos(page, id),
  }
}
