/**
 * Repairs the effects of late requests. If the connection breaks, the offline data handler sends a change again, but
 * the server may still receive the first request much later. It then stores a picture twice, or overwrites a newer
 * value with an old one.
 */
import { operationIds } from '../../offline/operations/operationIds.ts'
import { type Change, isUnverified, type ServerRecord } from './change.ts'
import { deleteCopiesOnServer } from './pictureUpload.ts'
import { commonFieldNames, type RecordUpdate, recordUpdateOf } from './recordUpdates.ts'
import { RequestError, type Server } from './server.ts'
import type { Queue, QueueStore } from './store.ts'
import type { Progress } from './upload.ts'

/**
 * Checks the oldest unverified change, which was sent more than once. If one of the earlier requests has arrived late,
 * repairs the data on the server. Then deletes the change from the queue. Call this function when no request for the
 * change can arrive any more.
 */
export async function resolveNextUnverifiedChange(store: QueueStore, server: Server): Promise<Progress> {
  const queue = await store.readQueue()
  const unverifiedChange = queue.changes.find(isUnverified)
  if (!unverifiedChange) return 'nothingToDo'
  try {
    await undoLateRequests(unverifiedChange, queue, store, server)
  } catch (failure) {
    if (!(failure instanceof RequestError)) throw failure
    if (failure.status === 401) return 'signInRequired'
    const wouldFailAgain = failure.wasProcessed
    if (!wouldFailAgain) return 'retryLater'
  }
  await store.deleteChanges([unverifiedChange])
  return 'continue'
}

/**
 * Deletes duplicates of a new picture, and puts newer changes back into the queue if the given change has overwritten
 * them. Values that other people have set meanwhile remain.
 */
async function undoLateRequests(change: Change, queue: Queue, store: QueueStore, server: Server): Promise<void> {
  const uploadedPictureIds = [...queue.serverPictureIds.values()]
  if (change.newPictureId) await deleteCopiesOnServer(change, uploadedPictureIds, server)
  for (const newerChange of change.newerChanges ?? []) {
    const mustUploadAgain = await isOlderValueStored(change, newerChange, server)
    if (mustUploadAgain) await store.addToQueue(newerChange)
  }
}

/** Whether a field on the server has the value of the older change again, although the newer change was uploaded. */
async function isOlderValueStored(olderChange: Change, newerChange: Change, server: Server): Promise<boolean> {
  const olderUpdate = recordUpdateOf(olderChange)!
  const newerUpdate = recordUpdateOf(newerChange)!
  const serverRecord = await readUpdatedRecord(olderUpdate, server)
  if (!serverRecord) return false
  return commonFieldNames(olderChange, newerChange).some(name => {
    const isOlderValue = isSameValue(olderUpdate.fields[name], serverRecord[name])
    const isNewerValue = isSameValue(newerUpdate.fields[name], serverRecord[name])
    return isOlderValue && !isNewerValue
  })
}

/**
 * Reads the server's current values of a record that a change has updated. Only activities, survey objects and pictures
 * can be read. For records of other types, the result is undefined, and overwritten values aren't detected.
 */
async function readUpdatedRecord(
  { recordType, recordId }: RecordUpdate,
  server: Server,
): Promise<ServerRecord | undefined> {
  const read = async (operationId: number, args: object) => {
    const record = await server.callById(operationId, args)
    return (record ?? {}) as ServerRecord
  }
  switch (recordType) {
    case 'activity':
      return read(operationIds.activity, { activityId: recordId })
    case 'surveyObject':
      return read(operationIds.surveyObject, { surveyInstanceObjectId: recordId })
    case 'picture':
      return read(operationIds.picture, { galleryImageFileId: recordId })
    default:
      return undefined
  }
}

/**
 * Whether the server has stored this value. The stored value can have another form: the server may add fields to a
 * record, and store a string as a number.
 */
function isSameValue(sentValue: unknown, storedValue: unknown): boolean {
  const isRecord = typeof sentValue === 'object' && sentValue !== null
  if (!isRecord) return String(storedValue ?? '') === String(sentValue ?? '')
  const storedRecord = storedValue as ServerRecord | null | undefined
  return Object.entries(sentValue).every(([name, fieldValue]) => isSameValue(fieldValue, storedRecord?.[name]))
}
