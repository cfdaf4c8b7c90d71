/** The graph models of buildings and floors. The published ones are the working ones. */
import type { Call, Routes } from '../http/call.ts'
import { buildingModel, floorModel } from '../models/models.ts'
import type { Floor } from '../organisation/records.ts'
import type { Store } from './store.ts'

export function graphModelRoutes(store: Store): Routes {
  const building = ({ params }: Call) => buildingModel(store.buildings.find(params['id']))
  const floor = ({ params }: Call) => modelOf(store, store.floors.find(params['id']))
  return {
    'GET /rest/v1/building/:id/gmodel': building,
    'GET /rest/v1/building/:id/published/gmodel': building,
    'GET /rest/v1/floor/:id/gmodel': floor,
    'GET /rest/v1/floor/:id/published/gmodel': floor,
  }
}

function modelOf(store: Store, floor: Floor) {
  const here = <T extends { floorId: number }>(rows: T[]) => rows.filter(({ floorId }) => floorId === floor.id)
  return floorModel(floor, {
    plan: store.plans.get(floor.id)!,
    workspaces: here(store.workspaces.all()),
    doors: here(store.doors.all()),
    windows: here(store.windows.all()),
    components: here(store.components.all()),
    componentTypes: store.componentTypes.all(),
  })
}
