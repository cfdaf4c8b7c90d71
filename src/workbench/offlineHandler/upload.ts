/**
 * Uploads the waiting changes, the oldest first, so that each takes effect exactly once. The server doesn't recognise
 * repeated requests. So a change is marked as sent before its first request and leaves the queue after the response. If
 * a marked change is sent again, duplicates are deleted and overwritten newer values are restored.
 */
import { type Id, sameId } from '../../core/ids.ts'
import { cbids } from '../../offline/operations/cbids.ts'
import { hasOverwritten, haveCommonFields } from './changedFields.ts'
import {
  type Change,
  interpretFailure,
  isTemporaryPictureId,
  isWaiting,
  type NewChange,
  pictureIdIn,
  withServerPictureId,
} from './changes.ts'
import { deleteStoredCopies, findPicturesWithSameName, uploadPictureOnce } from './pictures.ts'
import { RequestError, type Server } from './server.ts'

export interface Queue {
  /** The waiting and the refused changes, the oldest first. */
  changes: readonly Change[]
  unsettledChanges: readonly Change[]
  /** The server's ids of the pictures that this device has uploaded, by their temporary ids. */
  serverPictureIds: ReadonlyMap<string, Id>
}

export interface ChangeStore {
  readQueue(): Promise<Queue>
  /** Adds a change at the end of the queue. A change that has a number already returns to its former place. */
  addChange(change: NewChange): Promise<void>
  /** Does nothing if the change was deleted meanwhile. */
  updateChange(change: Change): Promise<void>
  /**
   * Call this when the server has the change. Deletes it, or stores its new state if it is unsettled. The server's id
   * of a new picture is stored in the same transaction.
   */
  completeChange(change: Change, serverPictureId?: Id): Promise<void>
  deleteChanges(changes: readonly Change[]): Promise<void>
}

/** Whether there may be more to do at once (`continue`), and if not, why. */
export type Progress = 'continue' | 'nothingToDo' | 'retryLater' | 'signInRequired'

/** Sends the oldest waiting change to the server. */
export async function uploadNextChange(store: ChangeStore, server: Server): Promise<Progress> {
  const { changes, unsettledChanges, serverPictureIds } = await store.readQueue()
  const storedChange = changes.find(isWaiting)
  if (!storedChange) return 'nothingToDo'
  let change: Change = { ...storedChange, args: withServerPictureId(storedChange.args, serverPictureIds) }
  // The upload of this picture was earlier in the queue, so it was refused or discarded.
  if (isTemporaryPictureId(pictureIdIn(change.args))) {
    await store.updateChange({ ...storedChange, refusal: 'The picture itself is not on the server' })
    return 'continue'
  }

  const wasSentBefore = storedChange.isSent === true
  let request: NewChange | undefined
  let serverPictureId: Id | undefined
  try {
    if (!wasSentBefore) change = await markAsSent(change, store, server)
    if (change.pictureId) {
      serverPictureId = await uploadPictureOnce(change, wasSentBefore, [...serverPictureIds.values()], server)
    } else {
      request = await createRequest(change, serverPictureIds, server)
      await server.callOperation(request.CBID, request.args)
    }
  } catch (failure) {
    if (!(failure instanceof RequestError)) throw failure
    const result = await handleFailure(change, failure, wasSentBefore, store, server)
    if (result !== 'done') return result
  }

  await addToOlderChanges(change, [...changes, ...unsettledChanges], store)
  // An unsettled change is stored as it was sent: the request may have set more fields than the user.
  await store.completeChange(wasSentBefore ? { ...change, ...request, isUnsettled: true } : change, serverPictureId)
  return 'continue'
}

/**
 * Marks a change before its first request. For a new picture, also stores which pictures already have the same name.
 */
async function markAsSent(change: Change, store: ChangeStore, server: Server): Promise<Change> {
  const namesakes = change.pictureId && { namesakes: await findPicturesWithSameName(change, server) }
  const markedChange: Change = { ...change, isSent: true, ...namesakes }
  await store.updateChange(markedChange)
  return markedChange
}

/**
 * Returns the operation and the arguments to send for a change. Some operations replace a whole record: for them, the
 * record is read from the server first, and the user's values are merged into it.
 */
async function createRequest(
  { CBID, args }: NewChange,
  serverPictureIds: Queue['serverPictureIds'],
  server: Server,
): Promise<NewChange> {
  if (CBID === cbids.setSpecialDone) {
    const activity = await server.callOperation(cbids.activity, { activityId: args['activityId'] })
    return {
      CBID: cbids.updateActivity,
      args: { cleaningActivity: { ...(activity as object), specialDone: args['specialDone'] } },
    }
  }
  // The page only has the incomplete record that this device has created for its new picture.
  const wasUploadedHere = () => [...serverPictureIds.values()].some(id => sameId(id, pictureIdIn(args)))
  if (CBID === cbids.updatePicture && wasUploadedHere()) {
    const picture = await server.callOperation(cbids.picture, { galleryImageFileId: pictureIdIn(args) })
    return { CBID, args: { galleryImageFile: { ...(picture as object), ...(args['galleryImageFile'] as object) } } }
  }
  return { CBID, args }
}

/** Stores what a failed request means for its change. Returns `done` if the server has the change all the same. */
async function handleFailure(
  change: Change,
  failure: RequestError,
  wasSentBefore: boolean,
  store: ChangeStore,
  server: Server,
): Promise<Progress | 'done'> {
  const result = interpretFailure(change, failure, wasSentBefore)
  if (typeof result === 'object') {
    await store.updateChange({ ...change, refusal: result.refusal })
    return 'continue'
  }
  // If the server doesn't respond to a ping either, the change isn't the cause of the failure.
  if (result === 'retryLater' && failure.status !== 0 && (await isReachable(server))) {
    await store.updateChange({ ...change, failures: (change.failures ?? 0) + 1 })
  }
  return result
}

const isReachable = (server: Server) =>
  server.callCatalogue(['ping']).then(
    () => true,
    () => false,
  )

/**
 * Adds an uploaded change to the `newer` changes of all older ones in the queue that set the same fields. So it can be
 * restored if one of them takes effect later.
 */
async function addToOlderChanges(change: Change, queuedChanges: readonly Change[], store: ChangeStore): Promise<void> {
  for (const queued of queuedChanges) {
    if (queued.number >= change.number || !haveCommonFields(queued, change)) continue
    const otherNewerChanges = queued.newer?.filter(newer => !haveCommonFields(newer, change)) ?? []
    await store.updateChange({ ...queued, newer: [...otherNewerChanges, change] })
  }
}

/**
 * Undoes what late requests of the oldest unsettled change have done, and deletes the change. Must not run before the
 * last of these requests has taken effect or is lost.
 *
 * Duplicates of a new picture are deleted. If the change has overwritten a newer one, that one is sent again. Values
 * that other people have set meanwhile remain.
 */
export async function repairAfterLateRequests(store: ChangeStore, server: Server): Promise<Progress> {
  const { unsettledChanges, serverPictureIds } = await store.readQueue()
  const [change] = unsettledChanges
  if (!change) return 'nothingToDo'
  try {
    if (change.pictureId) await deleteStoredCopies(change, [...serverPictureIds.values()], server)
    for (const newerChange of change.newer ?? []) {
      if (await hasOverwritten(change, newerChange, server)) await store.addChange(newerChange)
    }
  } catch (failure) {
    if (!(failure instanceof RequestError)) throw failure
    // A repair that the server has refused isn't tried again.
    if (!failure.wasHandledByServer) return failure.status === 401 ? 'signInRequired' : 'retryLater'
  }
  await store.deleteChanges([change])
  return 'continue'
}
