/** Loads the graph models of buildings and floors for building scenes. */

import { chooseDataSources, dataSources } from '../../catalogue/dataSources.ts'
import type { Floor } from '../../catalogue/records.ts'
import { callServer } from '../../catalogue/serverCalls.ts'
import type { Result } from '../../core/deferred.ts'
import { completeModel } from '../model/completeModel.ts'
import type { GModel } from '../model/graphModel.ts'

/**
 * Requests graph models and floors. The promises resolve to null if a response is empty, and reject if a request fails.
 */
export interface ModelSource {
  getBuildingGModel(buildingId: number, publishedOnly: boolean): Promise<GModel | null>
  getFloorGModel(floorId: number, publishedOnly: boolean): Promise<GModel | null>
  /** Returns the floors from bottom to top. */
  getFloorsInBuildingOrderedByReferenceHeight(buildingId: number): Promise<Floor[] | null>
}

/**
 * Creates the functions that request graph models. `getDataSources` is called for each request, because scripts can
 * replace the data sources at any time.
 */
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

/** Loads stored models if there is no network. Published models aren't stored, so `publishedOnly` is ignored. */
export const offlineSceneSetup: ModelSource = {
  ...offlineSource,
  getBuildingGModel: buildingId => offlineSource.getBuildingGModel(buildingId, false),
  getFloorGModel: floorId => offlineSource.getFloorGModel(floorId, false),
}
