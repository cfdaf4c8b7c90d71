/**
 * Repairs what late requests have done. If the connection breaks, the handler sends a change again, but the server may
 * receive the first request much later. The server then stores a picture twice, or overwrites a newer value with an old
 * one.
 */
import { cbids } from '../../offline/operations/cbids.ts'
import { type Change, isUnverified, type ServerRecord } from './change.ts'
import { type ChangedFields, changedFieldsOf, commonFieldNames } from './changedFields.ts'
import { deleteCopiesOnServer } from './pictureUpload.ts'
import { RequestError, type Server } from './server.ts'
import type { Queue, QueueStore } from './store.ts'
import type { Progress } from './upload.ts'

/**
 * Repairs what late requests of the oldest unverified change have done, and deletes the change from the queue. Call
 * this when no more late requests are expected.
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
 * Deletes duplicates of a new picture, and puts newer changes back into the queue if this one has overwritten them.
 * Values that other people have set meanwhile remain.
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

/** Whether an older change has overwritten a newer one: a field on the server has the older value again. */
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

/** Whether a value on the server is the one that was sent. The server may add fields, and store texts as numbers. */
function isSameValue(value: unknown, storedValue: unknown): boolean {
  const isRecord = typeof value === 'object' && value !== null
  if (!isRecord) return String(storedValue ?? '') === String(value ?? '')
  const storedRecord = storedValue as ServerRecord | null | undefined
  return Object.entries(value).every(([name, fieldValue]) => isSameValue(fieldValue, storedRecord?.[name]))
}
