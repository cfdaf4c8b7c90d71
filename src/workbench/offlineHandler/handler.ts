/**
 * The workbench's offline data handler, which lets pages work without a network. Read operations get cached responses,
 * and the user's changes are stored on the device until the server has them.
 *
 * How a change gets from the user to the server:
 *
 * 1. The user edits something, and the page calls `updateDataByCBID`. The change is stored in a queue on the device.
 *    Its state is **waiting**. The page gets a response immediately, as if the server had the change.
 * 2. `reader.ts` applies the waiting changes to everything that the page reads, so the user sees them.
 * 3. As soon as there is a network, `uploader.ts` uploads the waiting changes, the oldest first. If the server doesn't
 *    respond, the change remains waiting and is uploaded again later.
 * 4. If the server accepts the change, it is deleted from the queue. If the server refuses it, its state becomes
 *    **refused**, and the user decides whether to upload it again or to discard it.
 * 5. If a change was sent more than once, it isn't deleted after the upload: its state becomes **unverified**. One of
 *    the earlier requests may still reach the server and overwrite newer values. Half a minute later,
 *    `lateRequests.ts` repairs this and deletes the change.
 */
import { offline } from '../../offline/offline.ts'
import type { OfflineDataHandler } from '../../offline/offlineDataHandler.ts'
import { pictureIdIn } from '../../offline/operations/pictureIds.ts'
import { type Change, isUnverified } from './change.ts'
import { createChange, createLocalResponse } from './createChange.ts'
import { createReader } from './reader.ts'
import { createResponseCache } from './responseCache.ts'
import { type Connect, createSharedQueue } from './sharedQueue.ts'
import { createUploader } from './uploader.ts'

export interface OfflineHandler extends OfflineDataHandler {
  /** Calls the listener whenever the queue has changed, in this tab or another. */
  onQueueChange(listener: () => void): void
  /** Returns the waiting and the refused changes, the oldest first. */
  getChanges(): Promise<readonly Change[]>
  /** Uploads a refused change again. If the change adds a picture, the refused changes to this picture follow. */
  uploadAgain(refusedChange: Change): Promise<void>
  /** Deletes a refused change. If the change adds a picture, all changes to this picture are deleted too. */
  discard(refusedChange: Change): Promise<void>
}

export interface HandlerOptions {
  connect: Connect
  /** Called if a change couldn't be stored. The page gets no response then, so this callback must inform the user. */
  onChangeLost(failure: unknown): void
  /** Called when the server has refused the user's token. */
  onSignInRequired(): void
}

export function createOfflineHandler({ connect, onChangeLost, onSignInRequired }: HandlerOptions): OfflineHandler {
  const queue = createSharedQueue(connect)
  const responseCache = createResponseCache(queue.openSession)
  const reader = createReader(queue, responseCache)
  const uploader = createUploader(queue, responseCache, onSignInRequired)
  /** The number of changes that are currently being stored, and aren't in the queue yet. */
  let changesBeingStored = 0
  queue.onChange(() => offline.refreshSyncStatus())

  /** Returns the waiting and the refused changes, but not the unverified ones. */
  function listChangesNotOnServer(): Change[] {
    const changes = queue.getSnapshot()?.changes ?? []
    return changes.filter(change => !isUnverified(change))
  }

  /** Returns the change itself. If it adds a picture, also returns the changes to this picture, which depend on it. */
  function withDependentChanges({ number, newPictureId }: Change): Change[] {
    return listChangesNotOnServer().filter(change => {
      const isChangeToNewPicture = newPictureId !== undefined && pictureIdIn(change.args) === newPictureId
      return change.number === number || isChangeToNewPicture
    })
  }

  async function storeChange(operationId: number, args: unknown): Promise<unknown> {
    const change = createChange(operationId, args)
    changesBeingStored++
    try {
      await queue.edit(store => store.addToQueue(change))
    } finally {
      changesBeingStored--
    }
    return createLocalResponse(change)
  }

  return {
    sync: () => void uploader.uploadIfPossible(),
    checkUpdateQueue: onEnd => void uploader.uploadIfPossible().then(() => onEnd?.()),
    updateCacheByLightSync: onEnd => void responseCache.refresh().then(() => onEnd()),
    getSyncObject(onResponse) {
      const respond = () => {
        const changesByNumber = Object.fromEntries(listChangesNotOnServer().map(change => [change.number, change]))
        onResponse(changesByNumber)
      }
      if (queue.getSnapshot()) respond()
      else queue.openSession().then(respond, respond)
    },
    updateDataByCBID: (operationId, args, onResponse) =>
      void storeChange(operationId, args).then(onResponse, onChangeLost),
    getDataByCBID: (operationId, args, onResponse) =>
      void reader.read(operationId, structuredClone(args)).then(onResponse),
    received: reader.receive,
    hasChanges() {
      queue.loadIfNeeded()
      const currentQueue = queue.getSnapshot()
      // Refused changes count, too, and so do uploaded changes that the server may receive a second time. Both could
      // still overwrite a newer change. The handler can only restore the newer change if it has been in the queue, too.
      return !currentQueue || changesBeingStored > 0 || currentQueue.changes.length > 0
    },

    onQueueChange: queue.onChange,
    async getChanges() {
      await queue.openSession()
      return listChangesNotOnServer()
    },
    async uploadAgain(refusedChange) {
      await queue.edit(async store => {
        for (const { number } of withDependentChanges(refusedChange)) {
          await store.updateChange(number, { state: 'waiting', refusalReason: undefined, failureCount: 0 })
        }
        uploader.skipRetryDelay()
      })
    },
    discard: refusedChange => queue.edit(store => store.deleteChanges(withDependentChanges(refusedChange))),
  }
}
