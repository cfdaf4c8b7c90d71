/** Work that people do on their feet: a survey of furniture and a cleaning round, both on the Town Hall's first floors. */
import { Refusal } from '../http/answers.ts'
import { parseJson, type Routes } from '../http/call.ts'
import { Table } from '../tables/table.ts'
import { workspacesOn } from './infos.ts'
import type { Store } from './store.ts'

interface Values {
  statusId: number
  comment?: string
}

interface SurveyObject {
  id: number
  name: string
  floorUid: string
  workspaceName: string
  /** What the surveyor has found; nothing until then. */
  valueData: Values | null
}

interface Activity {
  id: number
  floorId: number
  workspaceId: number
  workspaceName: string
  statusId: number
  specialDone: boolean
}

const survey = { id: 1, name: 'Furniture in the Town Hall', typeId: 1 }
const conditions = [
  { id: 1, name: 'Good', color: '#4a9d5b' },
  { id: 2, name: 'Worn', color: '#e8b04a' },
  { id: 3, name: 'Broken', color: '#c0392b' },
]
const shift = { id: 1, name: 'Morning round' }
const progress = [
  { id: 1, name: 'To do', color: '#9aa5b1' },
  { id: 2, name: 'Cleaned', color: '#4a9d5b' },
  { id: 3, name: 'Not possible', color: '#c0392b' },
]
const objectsOnFloor = 15

export function fieldworkRoutes(store: Store): { routes: Routes; reset(): void } {
  const floors = store.floors
    .all()
    .filter(({ buildingId }) => buildingId === 1)
    .slice(0, 2)
  const nameOf = (id: number | null) => store.workspaces.get(id)?.name ?? ''

  /** From all over the floor. */
  function furnitureOn(id: number) {
    const all = store.components.all().filter(({ floorId, workspaceId }) => floorId === id && workspaceId !== null)
    return Array.from({ length: objectsOnFloor }, (_, index) => all[Math.floor((index * all.length) / objectsOnFloor)]!)
  }
  const objects = new Table<SurveyObject>(
    floors
      .flatMap(({ id, uid }) =>
        furnitureOn(id).map(({ typeId, workspaceId }) => ({
          name: store.componentTypes.find(typeId).name,
          floorUid: uid,
          workspaceName: nameOf(workspaceId),
        })),
      )
      .map((object, index) => ({
        ...object,
        id: index + 1,
        valueData: index < 3 ? { statusId: index + 1, comment: '' } : null,
      })),
  )
  const activities = new Table<Activity>(
    workspacesOn(store, floors).map(({ id: workspaceId, floorId, name: workspaceName }, index) => {
      return { id: index + 1, floorId, workspaceId, workspaceName, statusId: 1, specialDone: false }
    }),
  )

  const objectsOn = (floorUid: string | undefined) => objects.all().filter(object => object.floorUid === floorUid)
  const activitiesOn = (floorId: string | undefined) =>
    activities.all().filter(activity => activity.floorId === Number(floorId))
  const activityIn = (workspaceId: string | undefined) => activities.findBy('workspaceId', Number(workspaceId))
  const known = (list: { id: number }[], id: unknown) => {
    if (!list.some(status => status.id === id)) throw new Refusal(400, `There is no status "${id}".`)
  }

  const ofSurvey = '/rest/v1/surveyinstance/1'
  const ofObject = '/rest/v1/surveyinstanceobject/:id'
  const ofShift = '/rest/v1/cleaningworkshiftinstance/1'
  const ofActivity = '/rest/v1/cleaningactivity/:id'
  const routes: Routes = {
    [`GET ${ofSurvey}`]: () => survey,
    [`GET ${ofSurvey}/info`]: () => ({ ...survey, numObjects: objects.all().length }),
    [`GET ${ofSurvey}/status`]: () => conditions,
    [`GET ${ofSurvey}/floor/info`]: () =>
      floors.map(({ id, uid, name }) => ({ id, uid, name, numObjects: objectsOn(uid).length })),
    [`GET ${ofSurvey}/floor/:floorUid/object/info`]: ({ params }) => objectsOn(params['floorUid']),
    [`GET ${ofObject}`]: ({ params }) => objects.find(params['id']),
    [`GET ${ofObject}/info`]: ({ params }) => objects.find(params['id']),
    [`POST ${ofObject}/valuedata`]: call => {
      const values = parseJson(call) as Values | undefined
      known(conditions, values?.statusId)
      objects.find(call.params['id']).valueData = values!
      return true
    },
    [`DELETE ${ofObject}/valuedata`]: ({ params }) => {
      const object = objects.find(params['id'])
      if (!object.valueData) throw new Refusal(404, 'Nothing is stored about this object.')
      object.valueData = null
      return true
    },

    [`GET ${ofShift}`]: () => shift,
    [`GET ${ofShift}/status`]: () => progress,
    [`GET ${ofShift}/cleaningworkshiftinstancefloor/datainfo`]: () =>
      floors.map(({ id, name }) => ({ id, floorId: id, floorName: name })),
    [`GET ${ofShift}/activity/info`]: () => activities.all(),
    [`GET ${ofShift}/floor/:floorId/activity/info`]: ({ params }) => activitiesOn(params['floorId']),
    [`GET ${ofShift}/floor/:floorId/activity/datainfo`]: ({ params }) => activitiesOn(params['floorId']),
    [`GET ${ofShift}/workspace/:workspaceId/activity`]: ({ params }) => activityIn(params['workspaceId']),
    [`GET ${ofShift}/workspace/:workspaceId/activity/info`]: ({ params }) => activityIn(params['workspaceId']),
    [`GET ${ofActivity}`]: ({ params }) => activities.find(params['id']),
    [`PUT ${ofActivity}`]: call => {
      const activity = activities.find(call.params['id'])
      return Object.assign(activity, parseJson(call), { id: activity.id })
    },
    [`GET ${ofActivity}/status`]: ({ params }) => activities.find(params['id']).statusId,
    [`PUT ${ofActivity}/status`]: call => {
      const statusId = parseJson(call)
      known(progress, statusId)
      activities.find(call.params['id']).statusId = statusId as number
      return true
    },
  }
  return {
    routes,
    reset() {
      objects.reset()
      activities.reset()
    },
  }
}
