/**
 * Uploads the waiting changes so that each takes effect exactly once, although the server doesn't recognise repeated
 * requests. Each change is marked before its first request. If the response is lost, the mark shows that the next
 * request is a repetition: `pictureUpload.ts` and `lateRequests.ts` then repair what the server has done twice.
 */
import { type Id, sameId } from '../../core/ids.ts'
import { operationIds } from '../../offline/operations/operationIds.ts'
import { isTemporaryPictureId, pictureIdIn } from '../../offline/operations/pictureIds.ts'
import { type Change, isWaiting, type WriteArguments, type WriteCall } from './change.ts'
import { replaceTemporaryPictureId } from './newPictures.ts'
import { findPicturesWithSameName, uploadPictureOnce } from './pictureUpload.ts'
import { haveCommonFields } from './recordUpdates.ts'
import { RequestError, type Server } from './server.ts'
import type { Queue, QueueStore } from './store.ts'

/** What the caller should do next: `continue` with the next change, or stop for one of the other reasons. */
export type Progress = 'continue' | 'nothingToDo' | 'retryLater' | 'signInRequired'

/** Uploads the oldest waiting change. */
export async function uploadNextChange(store: QueueStore, server: Server): Promise<Progress> {
  const queue = await store.readQueue()
  const waitingChange = queue.changes.find(isWaiting)
  if (!waitingChange) return 'nothingToDo'
  const args = replaceTemporaryPictureId(waitingChange.args, queue.serverPictureIds)
  const change = { ...waitingChange, args }
  // A new picture is uploaded before all changes to it. If the change still contains the picture's temporary id, the
  // upload of the picture was refused or discarded.
  const isPictureMissing = isTemporaryPictureId(pictureIdIn(args))
  if (isPictureMissing) {
    await refuseChange(change, 'The picture itself is not on the server', store)
    return 'continue'
  }
  try {
    await uploadChange(change, queue, store, server)
    return 'continue'
  } catch (failure) {
    if (failure instanceof RequestError) return handleUploadFailure(change, failure, store, server)
    throw failure
  }
}

/**
 * Uploads a change and removes it from the queue. If the change had been sent before, it remains in the queue with the
 * state `unverified`.
 */
async function uploadChange(change: Change, queue: Queue, store: QueueStore, server: Server): Promise<void> {
  const wasSentBefore = change.wasSent === true
  const markedChange = wasSentBefore ? change : await markAsSent(change, store, server)
  const { sentCall, serverPictureId } = await sendChange(markedChange, wasSentBefore, queue, server)
  await storeInOlderChanges(markedChange, queue.changes, store)
  // If the change was sent before, the earlier request may still reach the server and overwrite newer values. The
  // change stays in the queue, so that these can be restored. It is stored as it was sent, because the request can set
  // more fields than the user has changed.
  const uploadedChange: Change = wasSentBefore ? { ...markedChange, ...sentCall, state: 'unverified' } : markedChange
  await store.completeUpload(uploadedChange, serverPictureId)
}

/**
 * Marks a change before its first request. For a new picture, also stores the ids of the server's pictures with the
 * same name, so that these aren't mistaken for copies of the new one.
 */
async function markAsSent(change: Change, store: QueueStore, server: Server): Promise<Change> {
  const markedChange: Change = { ...change, wasSent: true }
  if (change.newPictureId) markedChange.sameNamePictureIds = await findPicturesWithSameName(change, server)
  await store.updateChange(change.number, markedChange)
  return markedChange
}

interface SentChange {
  /** The call that the server has received. It can differ from the user's call. */
  sentCall: WriteCall
  /** The server's id of a new picture. */
  serverPictureId?: Id
}

async function sendChange(change: Change, wasSentBefore: boolean, queue: Queue, server: Server): Promise<SentChange> {
  const uploadedPictureIds = [...queue.serverPictureIds.values()]
  const isNewPicture = change.newPictureId !== undefined
  if (isNewPicture) {
    const serverPictureId = await uploadPictureOnce(change, wasSentBefore, uploadedPictureIds, server)
    return { sentCall: change, serverPictureId }
  }
  const sentCall = await createServerCall(change, uploadedPictureIds, server)
  await sendCall(sentCall, server)
  return { sentCall }
}

/**
 * Returns the call with which the server makes a change. Some operations replace a whole record: they get the server's
 * record with the user's values.
 */
async function createServerCall(change: Change, uploadedPictureIds: Id[], server: Server): Promise<WriteCall> {
  const { CBID: operationId, args } = change
  const isPictureOfThisDevice = uploadedPictureIds.some(id => sameId(id, pictureIdIn(args)))
  const needsWholeActivity = operationId === operationIds.setSpecialDone
  const needsWholePicture = operationId === operationIds.updatePicture && isPictureOfThisDevice
  if (needsWholeActivity) return createWholeActivityUpdate(args, server)
  if (needsWholePicture) return createWholePictureUpdate(args, server)
  return { CBID: operationId, args }
}

/**
 * The server has no operation that sets only `specialDone`. Therefore, the call contains the whole record of the
 * activity, with the new value of this field.
 */
async function createWholeActivityUpdate(
  { activityId, specialDone }: WriteArguments,
  server: Server,
): Promise<WriteCall> {
  const activity = (await server.callById(operationIds.activity, { activityId })) as object
  return { CBID: operationIds.updateActivity, args: { cleaningActivity: { ...activity, specialDone } } }
}

/**
 * The picture was taken on this device, so the page has a record of it with only a few fields. The missing fields are
 * added from the server's record.
 */
async function createWholePictureUpdate({ galleryImageFile }: WriteArguments, server: Server): Promise<WriteCall> {
  const galleryImageFileId = galleryImageFile!.id
  const picture = (await server.callById(operationIds.picture, { galleryImageFileId })) as object
  return { CBID: operationIds.updatePicture, args: { galleryImageFile: { ...picture, ...galleryImageFile } } }
}

const deletions = [operationIds.removePicture, operationIds.resetValues]

/**
 * Sends a call to the server. For deletions, "not found" counts as success: browsers sometimes repeat a request by
 * themselves, and the server then responds to the second one that the record no longer exists.
 */
async function sendCall({ CBID: operationId, args }: WriteCall, server: Server): Promise<void> {
  try {
    await server.callById(operationId, args)
  } catch (failure) {
    const isNotFound = failure instanceof RequestError && failure.status === 404
    if (!isNotFound || !deletions.includes(operationId)) throw failure
  }
}

/**
 * Adds an uploaded change to the `newerChanges` of all older changes in the queue that set the same fields. If an older
 * change reaches the server late and overwrites these fields, the newer values can be restored.
 */
async function storeInOlderChanges(
  uploadedChange: Change,
  queuedChanges: readonly Change[],
  store: QueueStore,
): Promise<void> {
  const olderChanges = queuedChanges.filter(({ number }) => number < uploadedChange.number)
  const olderChangesOfSameFields = olderChanges.filter(olderChange => haveCommonFields(olderChange, uploadedChange))
  for (const { number, newerChanges = [] } of olderChangesOfSameFields) {
    await store.updateChange(number, { newerChanges: replaceChangesOfSameFields(newerChanges, uploadedChange) })
  }
}

function replaceChangesOfSameFields(changes: readonly Change[], latestChange: Change): Change[] {
  const changesOfOtherFields = changes.filter(change => !haveCommonFields(change, latestChange))
  return [...changesOfOtherFields, latestChange]
}

/** After this many server errors, a change counts as refused, so that it no longer blocks the other changes. */
const maxFailures = 10

/** Decides what happens to a change whose upload has failed: it is either refused or uploaded again later. */
async function handleUploadFailure(
  change: Change,
  failure: RequestError,
  store: QueueStore,
  server: Server,
): Promise<Progress> {
  const { status } = failure
  const { failureCount = 0 } = change
  if (status === 0) return 'retryLater'
  if (status === 401) return 'signInRequired'
  if (isRefusal(status) || failureCount >= maxFailures) {
    await refuseChange(change, describeRefusal(change, failure.message), store)
    return 'continue'
  }
  // Only failures that the change itself has caused are counted. If a ping fails too, the server is the cause.
  if (await isReachable(server)) await store.updateChange(change.number, { failureCount: failureCount + 1 })
  return 'retryLater'
}

function isRefusal(status: number): boolean {
  const isTimeout = status === 408
  const isTooManyRequests = status === 429
  return status >= 400 && status < 500 && !isTimeout && !isTooManyRequests
}

async function refuseChange({ number }: Change, refusalReason: string, store: QueueStore): Promise<void> {
  await store.updateChange(number, { state: 'refused', refusalReason })
}

const stateTransitions = [
  operationIds.changeAlternativeObject,
  operationIds.controlSurveyObject,
  operationIds.reopenSurveyObject,
]

/**
 * Returns the reason for a refusal as the user reads it. The server also refuses a state transition if an earlier
 * request for it has succeeded, but the response was lost. The text then mentions this possibility. Reading the
 * object's current state wouldn't help, because another person may have caused the same transition.
 */
function describeRefusal({ CBID: operationId, wasSent }: Change, reason: string): string {
  const mayBeDone = wasSent === true && stateTransitions.includes(operationId)
  return mayBeDone ? `${reason} (it may have been done already)` : reason
}

function isReachable(server: Server): Promise<boolean> {
  return server.callByPath(['ping']).then(
    () => true,
    () => false,
  )
}
