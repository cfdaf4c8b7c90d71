/** Loads the graph models of buildings and floors for building scenes. */

import { chooseDataSources, dataSources } from '../../catalogue/dataSources.ts'
import type { Floor } from '../../catalogue/records.ts'
import { callServer } from '../../catalogue/serverCalls.ts'
import type { Result } from '../../core/deferred.ts'
import { completeModel } from '../model/completeModel.ts'
import type { GModel } from '../model/graphModel.ts'

/** The functions return null if the response has no content. If a request fails, the promise is rejected. */
export interface ModelSource {
  getBuildingGModel(buildingId: number, publishedOnly: boolean): Promise<GModel | null>
  getFloorGModel(floorId: number, publishedOnly: boolean): Promise<GModel | null>
  /** Returns the floors from bottom to top. */
  getFloorsInBuildingOrderedByReferenceHeight(buildingId: number): Promise<Floor[] | null>
}

/** `getDataSources` is called for each request, because scripts can install other data sources late. */
function createModelSource(getDataSources: () => typeof dataSources): ModelSource {
  return {
    getBuildingGModel(buildingId, publishedOnly) {
      const { building } = getDataSources()
      const { gModel } = publishedOnly === true ? building.published : building
      return readModel(callServer(gModel.get, buildingId, {}))
    },
    getFloorGModel(floorId, publishedOnly) {
      const { floor } = getDataSources()
      const { gModel } = publishedOnly === true ? floor.published : floor
      return readModel(callServer(gModel.get, floorId, {}))
    },
    async getFloorsInBuildingOrderedByReferenceHeight(buildingId) {
      const { floors } = getDataSources().building
      return (await callServer(floors.get, buildingId, { orderBy: 'referenceHeight' })) ?? null
    },
  }
}

async function readModel(response: Result<unknown>): Promise<GModel | null> {
  const model = await response
  return model ? completeModel(model as GModel) : null
}

export const gSceneSetup = createModelSource(() => dataSources)

const offlineSource = createModelSource(() => chooseDataSources(true))

/** Loads the models from the device if there is no network. The device doesn't store published models. */
export const offlineSceneSetup: ModelSource = {
  ...offlineSource,
  getBuildingGModel: buildingId => offlineSource.getBuildingGModel(buildingId, false),
  getFloorGModel: floorId => offlineSource.getFloorGModel(floorId, false),
}
