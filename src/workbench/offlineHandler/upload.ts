/**
 * Uploads the waiting changes so that each takes effect exactly once, although the server doesn't recognise repeated
 * requests. Each change is marked before its first request. If the response is lost, the mark shows that the next
 * request is a repetition: `pictureUpload.ts` and `lateRequests.ts` then repair what the server has done twice.
 */
import { type Id, sameId } from '../../core/ids.ts'
import { cbids } from '../../offline/operations/cbids.ts'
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
  // The upload of a new picture is before all changes to it. If the picture still has its temporary id, the upload was
  // refused or discarded.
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
  const isRepetition = change.wasSent === true
  const markedChange = isRepetition ? change : await markAsSent(change, store, server)
  const uploadedPictureIds = [...queue.serverPictureIds.values()]
  const serverCall = await createServerCall(markedChange, uploadedPictureIds, server)
  let pictureId: Id | undefined
  if (change.newPictureId) {
    pictureId = await uploadPictureOnce(markedChange, isRepetition, uploadedPictureIds, server)
  } else {
    await sendCall(serverCall, server)
  }
  await attachToOlderChanges(markedChange, queue.changes, store)
  // The sent call may set more fields than the user has changed. A late request would overwrite all of them.
  const unverifiedChange: Change = { ...markedChange, ...serverCall, state: 'unverified' }
  await store.completeUpload(isRepetition ? unverifiedChange : markedChange, pictureId)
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

/**
 * Returns the call with which the server makes a change. Some operations replace a whole record: they get the server's
 * record with the user's values.
 */
async function createServerCall(change: Change, uploadedPictureIds: Id[], server: Server): Promise<WriteCall> {
  const { CBID, args } = change
  const isPictureOfThisDevice = uploadedPictureIds.some(id => sameId(id, pictureIdIn(args)))
  if (CBID === cbids.setSpecialDone) return createActivityUpdate(args, server)
  if (CBID === cbids.updatePicture && isPictureOfThisDevice) return createPictureUpdate(args, server)
  return { CBID, args }
}

/** Sets `specialDone` in the whole record of the activity, because the server has no operation for this field. */
async function createActivityUpdate({ activityId, specialDone }: WriteArguments, server: Server): Promise<WriteCall> {
  const activity = (await server.callOperation(cbids.activity, { activityId })) as object
  return { CBID: cbids.updateActivity, args: { cleaningActivity: { ...activity, specialDone } } }
}

/**
 * Adds the server's fields to the record of a picture that was taken on this device. The page only has the few fields
 * that the device has given the new picture.
 */
async function createPictureUpdate({ galleryImageFile }: WriteArguments, server: Server): Promise<WriteCall> {
  const picture = (await server.callOperation(cbids.picture, { galleryImageFileId: galleryImageFile!.id })) as object
  return { CBID: cbids.updatePicture, args: { galleryImageFile: { ...picture, ...galleryImageFile } } }
}

const deletions = [cbids.removePicture, cbids.resetValues]

/**
 * Sends a call to the server. For deletions, "not found" counts as success: browsers sometimes repeat a request by
 * themselves, and the server then responds to the second one that the record no longer exists.
 */
async function sendCall({ CBID, args }: WriteCall, server: Server): Promise<void> {
  try {
    await server.callOperation(CBID, args)
  } catch (failure) {
    const isNotFound = failure instanceof RequestError && failure.status === 404
    if (!isNotFound || !deletions.includes(CBID)) throw failure
  }
}

/**
 * Adds an uploaded change to the `newerChanges` of all older changes in the queue that set the same fields. If an older
 * change reaches the server late and overwrites these fields, the newer values can be restored.
 */
async function attachToOlderChanges(
  uploadedChange: Change,
  queuedChanges: readonly Change[],
  store: QueueStore,
): Promise<void> {
  const olderChanges = queuedChanges.filter(({ number }) => number < uploadedChange.number)
  for (const olderChange of olderChanges) {
    if (!haveCommonFields(olderChange, uploadedChange)) continue
    const { number, newerChanges = [] } = olderChange
    const changesOfOtherFields = newerChanges.filter(newerChange => !haveCommonFields(newerChange, uploadedChange))
    await store.updateChange(number, { newerChanges: [...changesOfOtherFields, uploadedChange] })
  }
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

const stateTransitions = [cbids.changeAlternativeObject, cbids.controlSurveyObject, cbids.reopenSurveyObject]

/**
 * Returns the reason for a refusal as the user reads it. A transition between two states is also refused if an earlier
 * request has already succeeded but its response was lost. The object's current state wouldn't prove this, because
 * another person can cause the same transition.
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
