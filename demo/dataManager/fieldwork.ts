/** The routes of a furniture survey and a cleaning round. Both are on the two lowest floors of the Town Hall. */

import { parseJsonBody, type RouteRequest, type Routes } from '../http/request.ts'
import { HttpError } from '../http/responses.ts'
import type { Floor } from '../organisation/records.ts'
import { Table } from '../tables/table.ts'
import { componentsInWorkspaces } from './floorInfos.ts'
import { workspacesOn } from './infos.ts'
import type { Store } from './store.ts'

/**
 * What the user saves about one object. `statusId` has to be the id of one of `furnitureStatuses`.
 */
interface SurveyResult {
  statusId: number
  comment?: string
}

/** A piece of furniture whose condition the user has to check. */
interface SurveyObject {
  id: number
  name: string
  /**
   * Objects are grouped by the floor's uid, because the survey routes have it in their paths.
   * Cleaning activities use the numeric floor id instead.
   */
  floorUid: string
  workspaceName: string
  /** The result of the check, or null if the user hasn't saved one yet. */
  valueData: SurveyResult | null
}

/** The cleaning of one workspace. */
interface CleaningActivity {
  id: number
  floorId: number
  workspaceId: number
  workspaceName: string
  statusId: number
  /**
   * Starts as false. Among these routes, only the PUT of a whole activity can change it.
   */
  specialDone: boolean
}

interface Status {
  id: number
  name: string
  color: string
}

/**
 * Routes with state of their own, and the function that restores the initial state.
 */
interface ResettableRoutes {
  routes: Routes
  reset(): void
}

/**
 * The id has to agree with the fixed number at the end of `surveyPath`.
 */
const survey = { id: 1, name: 'Furniture in the Town Hall', typeId: 1 }
/**
 * The order matters: the first three survey objects get these statuses by their position.
 */
const furnitureStatuses: Status[] = [
  { id: 1, name: 'Good', color: '#4a9d5b' },
  { id: 2, name: 'Worn', color: '#e8b04a' },
  { id: 3, name: 'Broken', color: '#c0392b' },
]
const workShift = { id: 1, name: 'Morning round' }
/**
 * New activities start with status 1, so an entry with this id has to remain.
 */
const cleaningStatuses: Status[] = [
  { id: 1, name: 'To do', color: '#9aa5b1' },
  { id: 2, name: 'Cleaned', color: '#4a9d5b' },
  { id: 3, name: 'Not possible', color: '#c0392b' },
]

export function fieldworkRoutes(store: Store): ResettableRoutes {
  const townHallId = 1
  const townHallFloors = store.floors.all().filter(({ buildingId }) => buildingId === townHallId)
  // Takes the first two floors in the order of the table, without sorting them by height.
  const floors = townHallFloors.slice(0, 2)
  const surveyRoutes = createSurveyRoutes(store, floors)
  const cleaningRoutes = createCleaningRoutes(store, floors)
  return {
    routes: { ...surveyRoutes.routes, ...cleaningRoutes.routes },
    reset() {
      surveyRoutes.reset()
      cleaningRoutes.reset()
    },
  }
}

function createSurveyRoutes(store: Store, floors: readonly Floor[]): ResettableRoutes {
  const objects = new Table(createSurveyObjects(store, floors))
  const surveyPath = '/rest/v1/surveyinstance/1'
  const objectPath = '/rest/v1/surveyinstanceobject/:id'
  // Without a matching uid the list is empty, and the request doesn't fail.
  const objectsOn = (uid: string | undefined) => objects.all().filter(({ floorUid }) => floorUid === uid)
  const objectOf = ({ params }: RouteRequest) => objects.getOrFail(params['id'])
  const routes: Routes = {
    [`GET ${surveyPath}`]: () => survey,
    [`GET ${surveyPath}/info`]: () => ({ ...survey, numObjects: objects.all().length }),
    [`GET ${surveyPath}/status`]: () => furnitureStatuses,
    [`GET ${surveyPath}/floor/info`]: () =>
      floors.map(({ id, uid, name }) => ({ id, uid, name, numObjects: objectsOn(uid).length })),
    [`GET ${surveyPath}/floor/:floorUid/object/info`]: ({ params }) => objectsOn(params['floorUid']),
    [`GET ${objectPath}`]: objectOf,
    [`GET ${objectPath}/info`]: objectOf,
    [`POST ${objectPath}/valuedata`]: request => {
      const result = parseJsonBody(request) as SurveyResult | undefined
      // Comes before the assignment, so a rejected status leaves the old result in place. A
      // missing body has no status id and is rejected too, which is why `result` can't be
      // undefined below.
      checkStatus(furnitureStatuses, result?.statusId)
      objectOf(request).valueData = result!
      return true
    },
    [`DELETE ${objectPath}/valuedata`]: request => {
      const object = objectOf(request)
      // Deleting twice fails the second time, because the first call has set the result to null.
      if (!object.valueData) throw new HttpError(404, 'Nothing is stored about this object.')
      object.valueData = null
      return true
    },
  }
  return { routes, reset: () => objects.reset() }
}

/** Creates 15 objects for each floor. The first three objects have already been checked, each with another status. */
function createSurveyObjects(store: Store, floors: readonly Floor[]): SurveyObject[] {
  const objectsPerFloor = 15
  // Picks from each floor separately, so that a floor with much furniture doesn't crowd out the
  // other. The ids then run through both floors: 1 to 15 on the first, 16 to 30 on the second.
  const components = floors.flatMap(floor => pickEvenly(componentsInWorkspaces(store, floor), objectsPerFloor))
  return components.map((component, index) => {
    // Undefined from the fourth object on, which leaves `valueData` null. This counts over all
    // floors, so the checked objects are all on the first one.
    const status = furnitureStatuses[index]
    return {
      name: store.componentTypes.getOrFail(component.typeId).name,
      floorUid: store.floors.getOrFail(component.floorId).uid,
      workspaceName: store.workspaces.get(component.workspaceId)?.name ?? '',
      id: index + 1,
      valueData: status ? { statusId: status.id, comment: '' } : null,
    }
  })
}

/** Picks items from the whole list, at equal distances. */
function pickEvenly<Item>(list: readonly Item[], count: number): Item[] {
  // With 40 items and a count of 15, the indexes are 0, 2, 5, 8 and so on up to 37. A list shorter
  // than the count yields some items repeatedly, and the list must not be empty.
  return Array.from({ length: count }, (_, index) => list[Math.floor((index * list.length) / count)]!)
}

function createCleaningRoutes(store: Store, floors: readonly Floor[]): ResettableRoutes {
  const activities = new Table(createCleaningActivities(store, floors))
  const shiftPath = '/rest/v1/cleaningworkshiftinstance/1'
  const activityPath = '/rest/v1/cleaningactivity/:id'
  const activityOf = ({ params }: RouteRequest) => activities.getOrFail(params['id'])
  // Path parameters are text, so the id is converted before the strict comparison. A floor outside
  // the round gives an empty list.
  const handleFloorActivities = ({ params }: RouteRequest) =>
    activities.all().filter(({ floorId }) => floorId === Number(params['floorId']))
  // There is one activity for each workspace, so the first match is the only one.
  const handleWorkspaceActivity = ({ params }: RouteRequest) =>
    activities.findOrFail('workspaceId', Number(params['workspaceId']))
  const routes: Routes = {
    [`GET ${shiftPath}`]: () => workShift,
    [`GET ${shiftPath}/status`]: () => cleaningStatuses,
    [`GET ${shiftPath}/cleaningworkshiftinstancefloor/datainfo`]: () =>
      floors.map(({ id, name }) => ({ id, floorId: id, floorName: name })),
    [`GET ${shiftPath}/activity/info`]: () => activities.all(),
    [`GET ${shiftPath}/floor/:floorId/activity/info`]: handleFloorActivities,
    [`GET ${shiftPath}/floor/:floorId/activity/datainfo`]: handleFloorActivities,
    [`GET ${shiftPath}/workspace/:workspaceId/activity`]: handleWorkspaceActivity,
    [`GET ${shiftPath}/workspace/:workspaceId/activity/info`]: handleWorkspaceActivity,
    [`GET ${activityPath}`]: activityOf,
    [`PUT ${activityPath}`]: request => {
      const activity = activityOf(request)
      // The stored activity is changed in place, and fields that the body lacks keep their values.
      // The id comes last, so that a body with another id can't change it.
      return Object.assign(activity, parseJsonBody(request), { id: activity.id })
    },
    [`GET ${activityPath}/status`]: request => activityOf(request).statusId,
    [`PUT ${activityPath}/status`]: request => {
      // The body is the bare number, such as 2, and not an object with a field.
      const statusId = parseJsonBody(request)
      checkStatus(cleaningStatuses, statusId)
      activityOf(request).statusId = statusId as number
      return true
    },
  }
  return { routes, reset: () => activities.reset() }
}

/**
 * Creates one open activity for each workspace on the floors, numbered from 1 across all of them.
 */
function createCleaningActivities(store: Store, floors: readonly Floor[]): CleaningActivity[] {
  return workspacesOn(store, floors).map(({ id, floorId, name }, index) => ({
    id: index + 1,
    floorId,
    workspaceId: id,
    workspaceName: name,
    statusId: 1,
    specialDone: false,
  }))
}

/**
 * Throws unless the id is in the list. The comparison is strict, so the text "2" is rejected
 * although the number 2 exists.
 */
function checkStatus(statuses: readonly Status[], id: unknown) {
  const exists = statuses.some(status => status.id === id)
  if (!exists) throw new HttpError(400, `There is no status "${id}".`)
}
