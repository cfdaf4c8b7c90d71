/** Reads and changes the demo's survey and cleaning round with the offline operations, for the workbench's example. */
import type { RequestEvents } from '../catalogue/requestEvents.ts'
import { type FailedResponse, hasResponse } from '../core/failedResponse.ts'
import { hooks } from '../core/hooks.ts'
import type { Id } from '../core/ids.ts'
import { trackUnsavedWork } from '../core/unsavedWork.ts'
import { offline } from '../offline/offline.ts'
import { offlineDataManager } from '../offline/offlineDataManager.ts'

export interface Status {
  id: number
  name: string
  color: string
}

/** A piece of furniture to inspect, or a room to clean. */
export interface Task {
  id: number
  name: string
  place: string
  statusId?: number | undefined
  comment?: string | undefined
  specialDone?: boolean
}

export interface Floor {
  name: string
  tasks: Task[]
}

/** A list of tasks that the user works through. */
export interface Work {
  pageName: string
  readStatuses(): Promise<Status[]>
  readFloors(): Promise<Floor[]>
  /** Saves the changed fields of a task. */
  save(task: Task, changedFields: Partial<Task>): Promise<unknown>
  readPictures(taskId: number): Promise<{ id: Id; name: string }[] | undefined>
  /** The operation that uploads a picture, and the name of its argument for the task's id. */
  pictureUpload: { CBID: number; taskIdName: string }
}

/** Calls an offline operation with the callbacks of the caller. */
type Request = (onSuccess: (response: unknown) => void, events: RequestEvents) => void

/**
 * Sends a read request, and repeats it if the network is lost meanwhile. As long as `offline` hasn't noticed that,
 * requests go to the server and fail or hang. The repeated one goes to the handler, which has the data stored on the
 * device.
 */
function read<Result>(request: Request): Promise<Result> {
  return new Promise((resolve, reject) => {
    const resolveResponse = (response: unknown) => resolve(response as Result)
    const wasOnline = offline.isOnline()
    let isRepeated = false
    const repeatRequest = () => {
      isRepeated = true
      clearInterval(networkCheck)
      request(resolveResponse, { onAnyError: reject })
    }
    const networkCheck = wasOnline ? setInterval(() => offline.isOnline() || repeatRequest(), 500) : undefined
    const onSuccess = (response: unknown) => {
      clearInterval(networkCheck)
      resolveResponse(response)
    }
    const onAnyError = (failed: FailedResponse) => {
      // A hanging request may fail so late that the network is back: this must not switch the page to offline.
      if (isRepeated) return
      clearInterval(networkCheck)
      if (!wasOnline || hasResponse(failed)) return reject(failed)
      offline.forceOffline()
      repeatRequest()
    }
    request(onSuccess, { onAnyError })
  })
}

/** Reads a list of floors, then the items on each of them, and converts both to `Floor` records. */
async function readFloorsWithItems<ServerFloor, Item>(
  requestFloors: Request,
  requestItemsOf: (floor: ServerFloor) => Request,
  toFloor: (floor: ServerFloor, items: Item[]) => Floor,
): Promise<Floor[]> {
  const serverFloors = (await read<ServerFloor[] | undefined>(requestFloors)) ?? []
  const readFloor = async (floor: ServerFloor) =>
    toFloor(floor, (await read<Item[] | undefined>(requestItemsOf(floor))) ?? [])
  return Promise.all(serverFloors.map(readFloor))
}

/**
 * Passes a change to the handler, even if there is a network. If it went directly to the server and got no response, it
 * couldn't be repeated safely: the first request might arrive late and overwrite newer changes. The handler avoids
 * this.
 */
export function write(CBID: number, args: object): Promise<unknown> {
  return new Promise(resolve => hooks.offlineDataHandler!.updateDataByCBID(CBID, args, resolve))
}

const { cleaningActivity, cleaningWorkShiftInstance, galleryImageFile, surveyInstance, surveyInstanceObject } =
  offlineDataManager.dataSources

export const removePicture = (galleryImageFileId: Id) => write(galleryImageFile.del_CBID, { galleryImageFileId })

interface SurveyObject {
  id: number
  name: string
  workspaceName: string
  valueData: { statusId: number; comment?: string } | null
}

const surveyId = 1
/**
 * Comments of survey objects without a status, by the objects' ids. The server only accepts a comment with a status, so
 * they are saved when the user chooses one.
 */
const unsavedComments = new Map<number, string>()
trackUnsavedWork(() => unsavedComments.size > 0)

const toSurveyTask = ({ id, name, workspaceName: place, valueData }: SurveyObject): Task => ({
  id,
  name,
  place,
  statusId: valueData?.statusId,
  comment: valueData ? valueData.comment : unsavedComments.get(id),
})

export const survey: Work = {
  pageName: 'survey',
  readStatuses: () => read((...callbacks) => surveyInstance.statuses.get(surveyId, {}, ...callbacks)),
  readFloors: () =>
    readFloorsWithItems<{ uid: string; name: string }, SurveyObject>(
      (...callbacks) => surveyInstance.floors.infos.get(surveyId, {}, ...callbacks),
      ({ uid }) =>
        (...callbacks) =>
          surveyInstance.floor.objects.infos.get(surveyId, uid, {}, ...callbacks),
      ({ name }, objects) => ({ name, tasks: objects.map(toSurveyTask) }),
    ),
  save({ id: surveyInstanceObjectId, ...task }, changedFields) {
    const { statusId, comment } = { ...task, ...changedFields }
    if (statusId === undefined) {
      if (comment) unsavedComments.set(surveyInstanceObjectId, comment)
      else unsavedComments.delete(surveyInstanceObjectId)
      return Promise.resolve()
    }
    unsavedComments.delete(surveyInstanceObjectId)
    const { submit_CBID } = surveyInstanceObject.valueData
    return write(submit_CBID, { surveyInstanceObjectId, submitData: { statusId, comment } })
  },
  readPictures: taskId => read((...callbacks) => surveyInstanceObject.galleryImageFiles.get(taskId, {}, ...callbacks)),
  pictureUpload: {
    CBID: surveyInstanceObject.galleryImageFile.upload_CBID,
    taskIdName: 'surveyInstanceObjectId',
  },
}

interface Activity {
  id: number
  workspaceName: string
  statusId: number
  specialDone: boolean
}

const shiftId = 1

const toCleaningTask = ({ id, workspaceName: name, statusId, specialDone }: Activity): Task => {
  return { id, name, place: '', statusId, specialDone }
}

export const cleaning: Work = {
  pageName: 'cleaning',
  readStatuses: () =>
    read((...callbacks) => cleaningWorkShiftInstance.cleaningActivityStatus.get(shiftId, {}, ...callbacks)),
  readFloors: () =>
    readFloorsWithItems<{ floorId: number; floorName: string }, Activity>(
      (...callbacks) =>
        cleaningWorkShiftInstance.cleaningWorkShiftInstanceFloors.dataInfos.get(shiftId, {}, ...callbacks),
      ({ floorId }) =>
        (...callbacks) =>
          cleaningWorkShiftInstance.floor.cleaningActivities.infos.get(shiftId, floorId, {}, ...callbacks),
      ({ floorName: name }, activities) => ({ name, tasks: activities.map(toCleaningTask) }),
    ),
  save({ id: activityId }, { statusId, specialDone }) {
    const { setStatus_CBID, setSpecialDone_CBID } = cleaningActivity
    return statusId === undefined
      ? write(setSpecialDone_CBID, { activityId, specialDone })
      : write(setStatus_CBID, { activityId, statusId })
  },
  readPictures: taskId =>
    read((...callbacks) => cleaningActivity.workspaceGroup.galleryImageFiles.get(taskId, {}, ...callbacks)),
  pictureUpload: { CBID: cleaningActivity.galleryImageFile.upload_CBID, taskIdName: 'activityId' },
}
