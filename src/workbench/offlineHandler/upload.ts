/**
 * Uploads the waiting changes so that each takes effect exactly once, although the server doesn't recognise repeated
 * requests. Each change is therefore marked before its first request. If the response is lost, the mark shows that the
 * next request is a repeated one: `pictureUpload.ts` and `lateRequests.ts` then undo what the server has done twice.
 */
import { type Id, sameId } from '../../core/ids.ts'
import { cbids } from '../../offline/operations/cbids.ts'
import { isTemporaryPictureId, pictureIdIn } from '../../offline/operations/pictureIds.ts'
import { type Change, isWaiting, type WriteCall } from './change.ts'
import { haveCommonFields } from './changedFields.ts'
import { replaceTemporaryPictureId } from './newPictures.ts'
import { findPicturesWithSameName, uploadPictureOnce } from './pictureUpload.ts'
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
  // A picture with a temporary id isn't on the server. Its upload was earlier in the queue, so it was refused or
  // discarded.
  const isPictureMissing = isTemporaryPictureId(pictureIdIn(args))
  if (isPictureMissing) {
    await refuseChange(change, 'The picture itself is not on the server', store)
    return 'continue'
  }
  try {
    await uploadChange(change, queue, store, server)
    return 'continue'
  } catch (failure) {
    if (failure instanceof RequestError) return handleFailure(change, failure, store, server)
    throw failure
  }
}

async function uploadChange(change: Change, queue: Queue, store: QueueStore, server: Server): Promise<void> {
  const wasSentBefore = change.wasSent === true
  const markedChange = wasSentBefore ? change : await markAsSent(change, store, server)
  const uploadedPictureIds = [...queue.serverPictureIds.values()]
  const { sentCall, pictureId } = await sendChange(markedChange, wasSentBefore, uploadedPictureIds, server)
  await addToOlderChanges(markedChange, queue.changes, store)
  // After a repeated request, the change remains in the queue in the form in which it was sent, because the request may
  // have set more fields than the user.
  const uploadedChange: Change = wasSentBefore ? { ...markedChange, ...sentCall, state: 'unverified' } : markedChange
  await store.completeChange(uploadedChange, pictureId)
}

/**
 * Marks a change before its first request. For a new picture, also stores the ids of older pictures with the same name,
 * so that they aren't mistaken for copies of it.
 */
async function markAsSent(change: Change, store: QueueStore, server: Server): Promise<Change> {
  const markedChange: Change = { ...change, wasSent: true }
  if (change.newPictureId) markedChange.sameNamePictureIds = await findPicturesWithSameName(change, server)
  await store.updateChange(change.number, markedChange)
  return markedChange
}

/** Sends a change to the server. Returns the call that was sent and, for a new picture, the server's id of it. */
async function sendChange(
  change: Change,
  wasSentBefore: boolean,
  uploadedPictureIds: Id[],
  server: Server,
): Promise<{ sentCall: WriteCall; pictureId?: Id }> {
  const { CBID, args } = change
  if (change.newPictureId) {
    const pictureId = await uploadPictureOnce(change, wasSentBefore, uploadedPictureIds, server)
    return { sentCall: { CBID, args }, pictureId }
  }
  const sentCall = await createServerCall({ CBID, args }, uploadedPictureIds, server)
  await callServer(sentCall, server)
  return { sentCall }
}

/**
 * Returns the call that makes a change on the server. Some operations replace a whole record: for them, the record is
 * read from the server first, and the user's values are merged into it.
 */
async function createServerCall(call: WriteCall, uploadedPictureIds: Id[], server: Server): Promise<WriteCall> {
  const { CBID, args } = call
  if (CBID === cbids.setSpecialDone) {
    const activity = await server.callOperation(cbids.activity, { activityId: args.activityId })
    const cleaningActivity = { ...(activity as object), specialDone: args.specialDone }
    return { CBID: cbids.updateActivity, args: { cleaningActivity } }
  }
  const pictureId = pictureIdIn(args)
  const wasUploadedHere = uploadedPictureIds.some(id => sameId(id, pictureId))
  if (CBID === cbids.updatePicture && wasUploadedHere) {
    // The page only has the incomplete record that this device has created for its new picture.
    const picture = await server.callOperation(cbids.picture, { galleryImageFileId: pictureId })
    return { CBID, args: { galleryImageFile: { ...(picture as object), ...args.galleryImageFile } } }
  }
  return call
}

const deletions = [cbids.removePicture, cbids.resetValues]

/**
 * Sends a call to the server. For deletions, "not found" counts as success: browsers sometimes repeat a request by
 * themselves, and the repeated one gets this response if the first one has arrived.
 */
async function callServer({ CBID, args }: WriteCall, server: Server): Promise<void> {
  try {
    await server.callOperation(CBID, args)
  } catch (failure) {
    const isNotFound = failure instanceof RequestError && failure.status === 404
    if (!isNotFound || !deletions.includes(CBID)) throw failure
  }
}

/**
 * Adds an uploaded change to the `newerChanges` of all older ones in the queue that set the same fields. If one of
 * these takes effect late, the newer values can be restored.
 */
async function addToOlderChanges(change: Change, queuedChanges: readonly Change[], store: QueueStore): Promise<void> {
  const olderChanges = queuedChanges.filter(
    queuedChange => queuedChange.number < change.number && haveCommonFields(queuedChange, change),
  )
  for (const { number, newerChanges = [] } of olderChanges) {
    const otherNewerChanges = newerChanges.filter(newerChange => !haveCommonFields(newerChange, change))
    await store.updateChange(number, { newerChanges: [...otherNewerChanges, change] })
  }
}

/** After this many failures, a change counts as refused, so that it doesn't block the others any longer. */
const maxFailures = 10

/**
 * Decides what happens to a change whose upload has failed: it is refused, or remains waiting and is uploaded again.
 */
async function handleFailure(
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
  // If the server doesn't respond to a ping either, the change isn't the cause of the failure.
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

const stateTransitions = [cbids.changeAlternativeObject, cbids.controlSurveyObject, cbids.reopenSurveyObject]

/**
 * Returns the text that the user reads about a refused change. If the server refuses a transition between two states
 * after an earlier request got no response, that request may have succeeded. The state of the object doesn't show it,
 * because another person may have changed it in the same way.
 */
function describeRefusal({ CBID, wasSent }: Change, reason: string): string {
  const mayBeDone = wasSent === true && stateTransitions.includes(CBID)
  return mayBeDone ? `${reason} (it may have been done already)` : reason
}

function isReachable(server: Server): Promise<boolean> {
  return server.callCatalogue(['ping']).then(
    () => true,
    () => false,
  )
}
