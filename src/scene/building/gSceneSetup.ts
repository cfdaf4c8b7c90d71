/** Where a building scene's models come from: one request for each, and the published ones only for who asks for them. */
import { chooseDataSources, dataSources } from '../../catalogue/dataSources.ts'
import type { Floor } from '../../catalogue/records.ts'
import type { RequestEvents } from '../../catalogue/requestEvents.ts'
import { completeModel } from '../model/completeModel.ts'
import type { GModel } from '../model/graphModel.ts'

/** An answer may hold nothing. One that doesn't come at all fails. */
export interface ModelSource {
  getBuildingGModel(buildingId: number, publishedOnly: boolean): Promise<GModel | null>
  getFloorGModel(floorId: number, publishedOnly: boolean): Promise<GModel | null>
  /** The lowest first. */
  getFloorsInBuildingOrderedByReferenceHeight(buildingId: number): Promise<Floor[] | null>
}

/** From the server's catalogue, or from whatever has its operations. */
function sourceOf(catalogue: () => typeof dataSources): ModelSource {
  return {
    getBuildingGModel(id, publishedOnly) {
      const { building } = catalogue()
      const { gModel } = publishedOnly === true ? building.published : building
      return askModel((...callbacks) => gModel.get(id, {}, ...callbacks))
    },
    getFloorGModel(id, publishedOnly) {
      const { floor } = catalogue()
      const { gModel } = publishedOnly === true ? floor.published : floor
      return askModel((...callbacks) => gModel.get(id, {}, ...callbacks))
    },
    getFloorsInBuildingOrderedByReferenceHeight(id) {
      return ask((...callbacks) => catalogue().building.floors.get(id, { orderBy: 'referenceHeight' }, ...callbacks))
    },
  }
}

export const gSceneSetup = sourceOf(() => dataSources)

const offline = sourceOf(() => chooseDataSources(true))

/** Answered without a network too, from the device's own data. That holds no published models. */
export const offlineSceneSetup: ModelSource = {
  ...offline,
  getBuildingGModel: id => offline.getBuildingGModel(id, false),
  getFloorGModel: id => offline.getFloorGModel(id, false),
}

type Request = (onSuccess: (answer: unknown) => void, events: RequestEvents) => void

async function askModel(request: Request): Promise<GModel | null> {
  const model = await ask<GModel>(request)
  return model && completeModel(model)
}

function ask<Answer>(request: Request) {
  return new Promise<Answer | null>((resolve, reject) => {
    const events = { onNoContent: () => resolve(null), onAnyError: reject }
    request(answer => resolve(answer as Answer | null), events)
  })
}
