/** For the workbench: the demo's survey and its cleaning round, read and worked through the operations of this folder. */
import type { RequestEvents } from '../catalogue/requestEvents.ts'
import { hooks } from '../core/hooks.ts'
import type { Id } from '../core/ids.ts'
import { type FailedResponse, wasAnswered } from '../core/refusals.ts'
import { holdPage } from '../core/unsavedWork.ts'
import { offline } from './offline.ts'
import { offlineDataManager } from './offlineDataManager.ts'

export interface Status {
  id: number
  name: string
  color: string
}

/** A piece of furniture to be looked at, or a room to be cleaned. */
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

export interface Work {
  page: string
  statuses(): Promise<Status[]>
  floors(): Promise<Floor[]>
  /** What has changed of a task. */
  save(task: Task, changed: Partial<Task>): Promise<unknown>
  pictures(taskId: number): Promise<{ id: Id; name: string }[] | undefined>
  /** The number of the upload, and the name of the id that it takes. */
  upload: [CBID: number, owner: string]
}

type Request = (onSuccess: (answer: unknown) => void, events: RequestEvents) => void

/**
 * Until the page knows that its network is gone, reads still go to the server, where they fail or hang. They are made once
 * more then, and the device answers.
 */
function read<Answer>(request: Request): Promise<Answer> {
  return new Promise((resolve, reject) => {
    const end = (answer: unknown) => resolve(answer as Answer)
    const wasOnline = offline.isOnline()
    let isRepeated = false
    const again = () => {
      isRepeated = true
      clearInterval(watch)
      request(end, { onAnyError: reject })
    }
    const watch = wasOnline ? setInterval(() => offline.isOnline() || again(), 500) : undefined
    const onSuccess = (answer: unknown) => {
      clearInterval(watch)
      end(answer)
    }
    const onAnyError = (failed: FailedResponse) => {
      // The first request may fail only when the network is back.
      if (isRepeated) return
      clearInterval(watch)
      if (!wasOnline || wasAnswered(failed)) return reject(failed)
      offline.forceOffline()
      again()
    }
    request(onSuccess, { onAnyError })
  })
}

/** All floors of a list, each with what there is to do on it. */
async function readFloors<Listed, Item>(
  list: Request,
  itemsOn: (floor: Listed) => Request,
  toFloor: (floor: Listed, items: Item[]) => Floor,
): Promise<Floor[]> {
  const listed = await read<Listed[] | undefined>(list)
  const readFloor = async (floor: Listed) => toFloor(floor, (await read<Item[] | undefined>(itemsOn(floor))) ?? [])
  return Promise.all((listed ?? []).map(readFloor))
}

/**
 * A change that hangs on its way to the server can't be made once more: the first one may still arrive, after newer ones. So
 * all go to the handler, which sends them one after another.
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
/** Typed before a status was chosen: the server takes none without one. */
const comments = new Map<number, string>()
holdPage(() => comments.size > 0)

const surveyTask = ({ id, name, workspaceName: place, valueData }: SurveyObject): Task => ({
  id,
  name,
  place,
  statusId: valueData?.statusId,
  comment: valueData ? valueData.comment : comments.get(id),
})

export const survey: Work = {
  page: 'survey',
  statuses: () => read((...callbacks) => surveyInstance.statuses.get(surveyId, {}, ...callbacks)),
  floors: () =>
    readFloors<{ uid: string; name: string }, SurveyObject>(
      (...callbacks) => surveyInstance.floors.infos.get(surveyId, {}, ...callbacks),
      ({ uid }) =>
        (...callbacks) =>
          surveyInstance.floor.objects.infos.get(surveyId, uid, {}, ...callbacks),
      ({ name }, objects) => ({ name, tasks: objects.map(surveyTask) }),
    ),
  save({ id: surveyInstanceObjectId, ...task }, changed) {
    const { statusId, comment } = { ...task, ...changed }
    if (statusId === undefined) {
      if (comment) comments.set(surveyInstanceObjectId, comment)
      else comments.delete(surveyInstanceObjectId)
      return Promise.resolve()
    }
    comments.delete(surveyInstanceObjectId)
    const { submit_CBID } = surveyInstanceObject.valueData
    return write(submit_CBID, { surveyInstanceObjectId, submitData: { statusId, comment } })
  },
  pictures: id => read((...callbacks) => surveyInstanceObject.galleryImageFiles.get(id, {}, ...callbacks)),
  upload: [surveyInstanceObject.galleryImageFile.upload_CBID, 'surveyInstanceObjectId'],
}

interface Activity {
  id: number
  workspaceName: string
  statusId: number
  specialDone: boolean
}

const shiftId = 1

const cleaningTask = ({ id, workspaceName: name, statusId, specialDone }: Activity): Task => {
  return { id, name, place: '', statusId, specialDone }
}

export const cleaning: Work = {
  page: 'cleaning',
  statuses: () =>
    read((...callbacks) => cleaningWorkShiftInstance.cleaningActivityStatus.get(shiftId, {}, ...callbacks)),
  floors: () =>
    readFloors<{ floorId: number; floorName: string }, Activity>(
      (...callbacks) =>
        cleaningWorkShiftInstance.cleaningWorkShiftInstanceFloors.dataInfos.get(shiftId, {}, ...callbacks),
      ({ floorId }) =>
        (...callbacks) =>
          cleaningWorkShiftInstance.floor.cleaningActivities.infos.get(shiftId, floorId, {}, ...callbacks),
      ({ floorName: name }, activities) => ({ name, tasks: activities.map(cleaningTask) }),
    ),
  save({ id: activityId }, { statusId, specialDone }) {
    const { setStatus_CBID, setSpecialDone_CBID } = cleaningActivity
    return statusId === undefined
      ? write(setSpecialDone_CBID, { activityId, specialDone })
      : write(setStatus_CBID, { activityId, statusId })
  },
  pictures: id => read((...callbacks) => cleaningActivity.workspaceGroup.galleryImageFiles.get(id, {}, ...callbacks)),
  upload: [cleaningActivity.galleryImageFile.upload_CBID, 'activityId'],
}
