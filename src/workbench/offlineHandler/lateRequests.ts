/**
 * Repairs what late requests have done. If the connection breaks, the handler sends a change again, but the first request
 * may reach the server much later. It then stores a picture twice, or overwrites newer values.
 */
import { cbids } from '../../offline/operations/cbids.ts'
import { type Change, isUnverified, type ServerRecord } from './change.ts'
import { type ChangedFields, changedFieldsOf, commonFieldNames } from './changedFields.ts'
import { deleteCopiesOnServer } from './pictureUpload.ts'
import { RequestError, type Server } from './server.ts'
import type { Queue, QueueStore } from './store.ts'
import type { Progress } from './upload.ts'

/**
 * Repairs what late requests of the oldest unverified change have done, and deletes the change from the queue. Must not
 * run before the last of these requests has taken effect or is lost.
 */
export async function verifyNextChange(store: QueueStore, server: Server): Promise<Progress> {
  const queue = await store.readQueue()
  const change = queue.changes.find(isUnverified)
  if (!change) return 'nothingToDo'
  try {
    await undoLateRequests(change, queue, store, server)
  } catch (failure) {
    if (!(failure instanceof RequestError)) throw failure
    if (failure.status === 401) return 'signInRequired'
    // If the server has refused a repair, it isn't tried again.
    if (!failure.wasProcessed) return 'retryLater'
  }
  await store.deleteChanges([change])
  return 'continue'
}

/**
 * Deletes duplicates of a new picture. If the change has overwritten newer ones, adds these to the queue again. Values
 * that other people have set meanwhile remain.
 */
async function undoLateRequests(
  change: Change,
  { serverPictureIds }: Queue,
  store: QueueStore,
  server: Server,
): Promise<void> {
  if (change.newPictureId) await deleteCopiesOnServer(change, [...serverPictureIds.values()], server)
  for (const newerChange of change.newerChanges ?? []) {
    if (await hasOverwritten(change, newerChange, server)) await store.addChange(newerChange)
  }
}

/** Whether a field on the server has the older change's value again, although the newer change has set another one. */
async function hasOverwritten(olderChange: Change, newerChange: Change, server: Server): Promise<boolean> {
  const older = changedFieldsOf(olderChange)!
  const newer = changedFieldsOf(newerChange)!
  const record = await readRecord(older, server)
  if (!record) return false
  return commonFieldNames(olderChange, newerChange).some(name => {
    const hasOlderValue = isSameValue(older.fields[name], record[name])
    const hasNewerValue = isSameValue(newer.fields[name], record[name])
    return hasOlderValue && !hasNewerValue
  })
}

/** Reads the record in which a change has set fields. Returns undefined for types of records that aren't repaired. */
async function readRecord({ recordType, recordId }: ChangedFields, server: Server): Promise<ServerRecord | undefined> {
  const sendRequest = async (CBID: number, args: object) =>
    ((await server.callOperation(CBID, args)) ?? {}) as ServerRecord
  switch (recordType) {
    case 'activity':
      return sendRequest(cbids.activity, { activityId: recordId })
    case 'surveyObject':
      return sendRequest(cbids.surveyObject, { surveyInstanceObjectId: recordId })
    case 'picture':
      return sendRequest(cbids.picture, { galleryImageFileId: recordId })
    default:
      return undefined
  }
}

/** Whether the server has stored this value. It may add fields to records, and store texts as numbers. */
function isSameValue(value: unknown, storedValue: unknown): boolean {
  const isRecord = typeof value === 'object' && value !== null
  if (!isRecord) return String(storedValue ?? '') === String(value ?? '')
  const storedRecord = storedValue as ServerRecord | null | undefined
  return Object.entries(value).every(([name, fieldValue]) => isSameValue(fieldValue, storedRecord?.[name]))
}
