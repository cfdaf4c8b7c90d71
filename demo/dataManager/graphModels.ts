/** The graph models of buildings and floors. The published ones are the working ones. */
import { Content } from '../http/answers.ts'
import type { Call, Routes } from '../http/call.ts'
import { buildingModel, floorModel } from '../models/models.ts'
import type { Floor } from '../organisation/records.ts'
import type { Store } from './store.ts'

export function graphModelRoutes(store: Store): Routes {
  /** The models made so far, each with the rows that it was made from. */
  const made = new Map<number, { rows: string; answer: Content }>()

  function floor({ params }: Call) {
    const row = store.floors.find(params['id'])
    const contents = contentsOf(store, row)
    const rows = JSON.stringify([row, contents])
    const known = made.get(row.id)
    if (known?.rows === rows) return known.answer
    const model = floorModel(row, { ...contents, plan: store.plans.get(row.id)! })
    const answer = new Content('application/json', JSON.stringify(model))
    made.set(row.id, { rows, answer })
    return answer
  }
  const building = ({ params }: Call) => buildingModel(store.buildings.find(params['id']))
  return {
    'GET /rest/v1/building/:id/gmodel': building,
    'GET /rest/v1/building/:id/published/gmodel': building,
    'GET /rest/v1/floor/:id/gmodel': floor,
    'GET /rest/v1/floor/:id/published/gmodel': floor,
  }
}

function contentsOf(store: Store, floor: Floor) {
  const here = <T extends { floorId: number }>(rows: T[]) => rows.filter(({ floorId }) => floorId === floor.id)
  return {
    workspaces: here(store.workspaces.all()),
    doors: here(store.doors.all()),
    windows: here(store.windows.all()),
    components: here(store.components.all()),
    pointers: here(store.pointers.all()),
    componentTypes: store.componentTypes.all(),
    hasFloorAbove: store.floors.all().some(({ buildingId, referenceHeight }) => {
      return buildingId === floor.buildingId && referenceHeight > floor.referenceHeight
    }),
  }
}
