/** Reads and changes the demo's survey and cleaning round with the offline operations, for the workbench's example. */
import type { RequestEvents } from '../catalogue/requestEvents.ts'
import { type FailedResponse, hasResponse } from '../core/failedResponse.ts'
import type { Id } from '../core/ids.ts'
import { trackUnsavedWork } from '../core/unsavedWork.ts'
import { offline } from '../offline/offline.ts'
import { getOfflineDataHandler } from '../offline/offlineDataHandler.ts'
import { offlineDataManager } from '../offline/offlineDataManager.ts'

/** A list of tasks that the user works through, floor by floor. */
export interface TaskList {
  /** The name of the example's page that shows the list. */
  pageName: string
  readStatuses(): Promise<Status[]>
  readFloors(): Promise<Floor[]>
  /** Saves the changed fields of a task. */
  save(task: Task, changedFields: Partial<Task>): Promise<unknown>
  readPictures(taskId: number): Promise<{ id: Id; name: string }[]>
  /** The operation that uploads a picture, and the name of its argument for the task's id. */
  pictureUpload: { CBID: number; taskIdName: 'surveyInstanceObjectId' | 'activityId' }
}

export interface Status {
  id: number
  name: string
  color: string
}

export interface Floor {
  name: string
  tasks: Task[]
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

/** Calls an offline operation with the given callbacks. */
type Request = (onSuccess: (response: unknown) => void, events: RequestEvents) => void

/**
 * Sends a read request, and repeats it if the network is lost meanwhile. As long as `offline` hasn't noticed the loss,
 * requests go to the server and fail or hang. The repeated one goes to the handler, which has the data stored on the
 * device.
 */
async function read<Value>(request: Request): Promise<Value> {
  if (!offline.isOnline()) return send(request)
  let networkCheck: ReturnType<typeof setInterval> | undefined
  const networkLoss = new Promise<'networkLost'>(resolve => {
    networkCheck = setInterval(() => {
      if (!offline.isOnline()) resolve('networkLost')
    }, 500)
  })
  try {
    const response = await Promise.race([send<Value>(request), networkLoss])
    if (response !== 'networkLost') return response
  } catch (failure) {
    if (hasResponse(failure as FailedResponse)) throw failure
    offline.forceOffline()
  } finally {
    clearInterval(networkCheck)
  }
  return send(request)
}

function send<Value>(request: Request): Promise<Value> {
  return new Promise((resolve, reject) => {
    request(response => resolve(response as Value), { onAnyError: reject })
  })
}

/** Reads a list. If there is neither a network nor a stored response, the list is empty. */
async function readList<Item>(request: Request): Promise<Item[]> {
  return (await read<Item[] | undefined>(request)) ?? []
}

/**
 * Passes a change to the handler, even if there is a network. If it went directly to the server and got no response, it
 * couldn't be repeated safely: the first request might arrive late and overwrite newer changes. The handler avoids
 * this.
 */
export function write(CBID: number, args: object): Promise<unknown> {
  return new Promise(resolve => getOfflineDataHandler().updateDataByCBID(CBID, args, resolve))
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

const toSurveyTask = ({ id, name, workspaceName, valueData }: SurveyObject): Task => ({
  id,
  name,
  place: workspaceName,
  statusId: valueData?.statusId,
  comment: valueData ? valueData.comment : unsavedComments.get(id),
})

async function readSurveyTasks(floorUid: string): Promise<Task[]> {
  const objects = await readList<SurveyObject>((onSuccess, events) =>
    surveyInstance.floor.objects.infos.get(surveyId, floorUid, {}, onSuccess, events),
  )
  return objects.map(toSurveyTask)
}

export const survey: TaskList = {
  pageName: 'survey',
  readStatuses: () => readList((onSuccess, events) => surveyInstance.statuses.get(surveyId, {}, onSuccess, events)),

  async readFloors() {
    const floors = await readList<{ uid: string; name: string }>((onSuccess, events) =>
      surveyInstance.floors.infos.get(surveyId, {}, onSuccess, events),
    )
    return Promise.all(floors.map(async ({ uid, name }) => ({ name, tasks: await readSurveyTasks(uid) })))
  },

  async save(task, changedFields) {
    const { id: surveyInstanceObjectId, statusId, comment } = { ...task, ...changedFields }
    if (statusId === undefined) {
      if (comment) unsavedComments.set(surveyInstanceObjectId, comment)
      else unsavedComments.delete(surveyInstanceObjectId)
      return
    }
    unsavedComments.delete(surveyInstanceObjectId)
    const { submit_CBID } = surveyInstanceObject.valueData
    await write(submit_CBID, { surveyInstanceObjectId, submitData: { statusId, comment } })
  },

  readPictures: taskId =>
    readList((onSuccess, events) => surveyInstanceObject.galleryImageFiles.get(taskId, {}, onSuccess, events)),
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

const toCleaningTask = ({ id, workspaceName, statusId, specialDone }: Activity): Task => {
  return { id, name: workspaceName, place: '', statusId, specialDone }
}

async function readCleaningTasks(floorId: number): Promise<Task[]> {
  const activities = await readList<Activity>((onSuccess, events) =>
    cleaningWorkShiftInstance.floor.cleaningActivities.infos.get(shiftId, floorId, {}, onSuccess, events),
  )
  return activities.map(toCleaningTask)
}

export const cleaning: TaskList = {
  pageName: 'cleaning',
  readStatuses: () =>
    readList((onSuccess, events) =>
      cleaningWorkShiftInstance.cleaningActivityStatus.get(shiftId, {}, onSuccess, events),
    ),

  async readFloors() {
    const floors = await readList<{ floorId: number; floorName: string }>((onSuccess, events) =>
      cleaningWorkShiftInstance.cleaningWorkShiftInstanceFloors.dataInfos.get(shiftId, {}, onSuccess, events),
    )
    return Promise.all(
      floors.map(async ({ floorId, floorName }) => ({ name: floorName, tasks: await readCleaningTasks(floorId) })),
    )
  },

  save({ id: activityId }, { statusId, specialDone }) {
    const { setStatus_CBID, setSpecialDone_CBID } = cleaningActivity
    if (statusId === undefined) return write(setSpecialDone_CBID, { activityId, specialDone })
    return write(setStatus_CBID, { activityId, statusId })
  },

  readPictures: taskId =>
    readList((onSuccess, events) =>
      cleaningActivity.workspaceGroup.galleryImageFiles.get(taskId, {}, onSuccess, events),
    ),
  pictureUpload: { CBID: cleaningActivity.galleryImageFile.upload_CBID, taskIdName: 'activityId' },
}
