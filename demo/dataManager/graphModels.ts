/**
 * The routes of graph models: the 3D models of buildings and floors. A real server can have a published version and a
 * newer one of each model. Here, both are the same.
 */

import type { RouteRequest, Routes } from '../http/request.ts'
import { ContentResponse } from '../http/responses.ts'
import { createBuildingModel, createFloorModel, type FloorContents } from '../models/graphModels.ts'
import type { Floor } from '../organisation/records.ts'
import type { Store } from './store.ts'

interface CachedModel {
  /** The rows from which the model was created, as JSON. */
  sourceRows: string
  response: ContentResponse
}

export function graphModelRoutes(store: Store): Routes {
  const cache = new Map<number, CachedModel>()

  /** Returns the cached model, unless the floor's rows have changed since it was created. */
  function handleFloorModel({ params }: RouteRequest): ContentResponse {
    const floor = store.floors.getOrFail(params['id'])
    const contents = contentsOf(store, floor)
    const sourceRows = JSON.stringify([floor, contents])
    const cachedModel = cache.get(floor.id)
    if (cachedModel?.sourceRows === sourceRows) return cachedModel.response
    const model = createFloorModel(floor, store.plans.get(floor.id)!, contents)
    const response = new ContentResponse('application/json', JSON.stringify(model))
    cache.set(floor.id, { sourceRows, response })
    return response
  }

  const handleBuildingModel = ({ params }: RouteRequest) =>
    createBuildingModel(store.buildings.getOrFail(params['id']).id)

  return {
    'GET /rest/v1/building/:id/gmodel': handleBuildingModel,
    'GET /rest/v1/building/:id/published/gmodel': handleBuildingModel,
    'GET /rest/v1/floor/:id/gmodel': handleFloorModel,
    'GET /rest/v1/floor/:id/published/gmodel': handleFloorModel,
  }
}

function contentsOf(store: Store, floor: Floor): FloorContents {
  const isOnFloor = (row: { floorId: number }) => row.floorId === floor.id
  return {
    workspaces: store.workspaces.all().filter(isOnFloor),
    doors: store.doors.all().filter(isOnFloor),
    windows: store.windows.all().filter(isOnFloor),
    components: store.components.all().filter(isOnFloor),
    pointers: store.pointers.all().filter(isOnFloor),
    componentTypes: store.componentTypes.all(),
    hasFloorAbove: store.floors.all().some(otherFloor => {
      return otherFloor.buildingId === floor.buildingId && otherFloor.referenceHeight > floor.referenceHeight
    }),
  }
}
