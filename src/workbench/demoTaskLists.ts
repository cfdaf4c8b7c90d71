/**
 * The two task lists of the example `offline.example.ts`: furniture to inspect, and rooms to clean. The tasks are read
 * and saved with operations that also work without a network.
 */
import type { RequestEvents } from '../catalogue/requestEvents.ts'
import { type FailedResponse, hasResponse } from '../core/failedResponse.ts'
import type { Id } from '../core/ids.ts'
import { trackUnsavedWork } from '../core/unsavedWork.ts'
import { offline } from '../offline/offline.ts'
import { getOfflineDataHandler } from '../offline/offlineDataHandler.ts'
import { offlineDataManager } from '../offline/offlineDataManager.ts'

/** A list of tasks that the user works through, floor by floor. */
export interface TaskList {
  /** The name of the page in `offline.example.html` that shows the list. */
  pageName: string
  readStatuses(): Promise<Status[]>
  readFloors(): Promise<Floor[]>
  save(task: Task, changedFields: Partial<Task>): Promise<unknown>
  readPictures(taskId: number): Promise<{ id: Id; name: string }[]>
  /** The operation that uploads a picture, and the name of its argument for the task's id. */
  pictureUpload: { operationId: number; taskIdName: 'surveyInstanceObjectId' | 'activityId' }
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

/** A function that calls an operation with these callbacks. */
type Request = (onSuccess: (response: unknown) => void, events: RequestEvents) => void

/**
 * Sends a read request. If the network is lost before the response, sends the request again: it then goes to the
 * offline data handler, which has data that is stored on the device.
 */
async function read<Value>(request: Request): Promise<Value> {
  if (offline.isOnline()) {
    const serverResponse = await sendWhileOnline<Value>(request)
    if (serverResponse !== 'networkLost') return serverResponse
  }
  const storedResponse = await send<Value>(request)
  return storedResponse
}

/**
 * Returns the response, or `networkLost` if the network is lost first. Throws if the server responds with an error.
 */
async function sendWhileOnline<Value>(request: Request): Promise<Value | 'networkLost'> {
  const networkCheck = new AbortController()
  try {
    return await Promise.race([send<Value>(request), waitForNetworkLoss(networkCheck.signal)])
  } catch (failure) {
    if (hasResponse(failure as FailedResponse)) throw failure
    offline.forceOffline()
    return 'networkLost'
  } finally {
    networkCheck.abort()
  }
}

/** `offline` raises no event when the network is lost, so its state is checked twice a second. */
function waitForNetworkLoss(signal: AbortSignal): Promise<'networkLost'> {
  return new Promise(resolve => {
    const timer = setInterval(() => {
      if (!offline.isOnline()) resolve('networkLost')
    }, 500)
    signal.addEventListener('abort', () => clearInterval(timer))
  })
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
 * Passes a change to the offline data handler, even if there is a network. The handler can safely send a change again
 * if the server doesn't respond. With direct requests, a late one could overwrite newer changes.
 */
export function write(operationId: number, args: object): Promise<unknown> {
  return new Promise(resolve => getOfflineDataHandler().updateDataByCBID(operationId, args, resolve))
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
 * Comments of survey objects that have no status yet. The keys are the objects' ids. The server only accepts a comment
 * together with a status, so each comment is saved when the user chooses a status.
 */
const commentsWaitingForStatus = new Map<number, string>()
trackUnsavedWork(() => commentsWaitingForStatus.size > 0)

function keepCommentUntilStatusIsChosen(objectId: number, comment: string | undefined): void {
  if (comment) commentsWaitingForStatus.set(objectId, comment)
  else commentsWaitingForStatus.delete(objectId)
}

const toSurveyTask = ({ id, name, workspaceName, valueData }: SurveyObject): Task => ({
  id,
  name,
  place: workspaceName,
  statusId: valueData?.statusId,
  comment: valueData ? valueData.comment : commentsWaitingForStatus.get(id),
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
    const { id, statusId, comment } = { ...task, ...changedFields }
    const hasStatus = statusId !== undefined
    if (!hasStatus) {
      keepCommentUntilStatusIsChosen(id, comment)
      return
    }
    commentsWaitingForStatus.delete(id)
    const { submit_CBID: submitOperationId } = surveyInstanceObject.valueData
    await write(submitOperationId, { surveyInstanceObjectId: id, submitData: { statusId, comment } })
  },

  readPictures: taskId =>
    readList((onSuccess, events) => surveyInstanceObject.galleryImageFiles.get(taskId, {}, onSuccess, events)),
  pictureUpload: {
    operationId: surveyInstanceObject.galleryImageFile.upload_CBID,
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
  pictureUpload: { operationId: cleaningActivity.galleryImageFile.upload_CBID, taskIdName: 'activityId' },
}
