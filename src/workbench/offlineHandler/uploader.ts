/**
 * Decides when the changes in the queue are uploaded: as soon as there is a network, and only in one tab at a time.
 * After a failure, the next attempt follows some seconds later.
 */
import { offline } from '../../offline/offline.ts'
import { isUnverified, isWaiting } from './change.ts'
import { resolveNextUnverifiedChange } from './lateRequests.ts'
import type { ResponseCache } from './responseCache.ts'
import { requestTimeouts } from './server.ts'
import type { Session, SharedQueue } from './sharedQueue.ts'
import type { QueueStore } from './store.ts'
import { type Progress, uploadNextChange } from './upload.ts'

export interface Uploader {
  /** Starts to upload the waiting changes, unless this is impossible at the moment. Called five times a second. */
  uploadIfPossible(): Promise<void>
  /** Lets the next call of `uploadIfPossible` start an upload even if one has just failed. */
  skipRetryDelay(): void
}

/** Milliseconds after a failure until the next attempt. */
const retryDelay = 5000

/** `onSignInRequired` is called when the server has refused the user's token. */
export function createUploader(
  queue: SharedQueue,
  responseCache: ResponseCache,
  onSignInRequired: () => void,
): Uploader {
  let pendingUpload: Promise<void> | undefined
  /** Set after the server has refused the user's token. Uploads then stop until the page is loaded again. */
  let isSignInRequired = false
  // `nextUploadAt` and `lateRequestsEndAt` are compared with `performance.now()`, because phones may set their clock
  // when they get online.
  let nextUploadAt = 0
  /**
   * A change that was sent more than once may reach the server again, although it is uploaded. After this time, that
   * can't happen any more.
   */
  let lateRequestsEndAt = 0
  let unverifiedNumbers: number[] = []

  const hasWaitingChanges = () => queue.getSnapshot()?.changes.some(isWaiting) === true
  const canResolveUnverifiedChanges = () => unverifiedNumbers.length > 0 && performance.now() >= lateRequestsEndAt
  const hasWork = () => hasWaitingChanges() || canResolveUnverifiedChanges()

  queue.onChange(() => {
    trackUnverifiedChanges()
    updateUploadStatus()
  })

  /**
   * A change becomes unverified when it is uploaded, but was sent more than once. The earlier requests may still reach
   * the server until their timeout.
   */
  function trackUnverifiedChanges(): void {
    const { changes } = queue.getSnapshot()!
    const numbers = changes.filter(isUnverified).map(({ number }) => number)
    const hasNewUnverifiedChange = numbers.some(number => !unverifiedNumbers.includes(number))
    if (hasNewUnverifiedChange) lateRequestsEndAt = performance.now() + requestTimeouts.record
    unverifiedNumbers = numbers
  }

  /** Makes the icons in the page headers show an upload as long as there are changes that can be uploaded. */
  function updateUploadStatus(): void {
    offline._uploadIsActive = hasWaitingChanges() && offline.isOnline()
  }

  function uploadIfPossible(): Promise<void> {
    updateUploadStatus()
    queue.loadIfNeeded()
    if (!pendingUpload && canStartUpload()) {
      pendingUpload = runInOneTab(processChanges)
        .catch(failure => console.error('The waiting changes could not be uploaded.', failure))
        .finally(finishUpload)
    }
    return pendingUpload ?? Promise.resolve()
  }

  function canStartUpload(): boolean {
    const isRetryDelayOver = performance.now() >= nextUploadAt
    return offline.isOnline() && !isSignInRequired && isRetryDelayOver && hasWork()
  }

  function finishUpload(): void {
    pendingUpload = undefined
    const mustRetry = hasWork()
    nextUploadAt = performance.now() + (mustRetry ? retryDelay : 0)
  }

  /**
   * Runs the task, unless another tab is running it. On pages without HTTPS the task always runs, because browsers
   * offer no locks there.
   */
  async function runInOneTab(task: (session: Session) => Promise<void>): Promise<void> {
    const session = await queue.openSession()
    if (!navigator.locks) return task(session)
    return navigator.locks.request(session.databaseName, { ifAvailable: true }, lock =>
      lock ? task(session) : undefined,
    )
  }

  /** Uploads waiting changes and resolves unverified ones until nothing is left to do or a request has failed. */
  async function processChanges(session: Session): Promise<void> {
    let progress: Progress = 'continue'
    while (progress === 'continue' && offline.isOnline()) {
      progress = await processNextChange(session)
      if (progress !== 'nothingToDo') await queue.reloadInAllTabs(session)
    }
    if (progress === 'signInRequired') {
      isSignInRequired = true
      onSignInRequired()
    }
  }

  /** Uploads the oldest waiting change. If there is none, resolves the oldest unverified change. */
  async function processNextChange({ store, server }: Session): Promise<Progress> {
    const progress = await uploadNextChange(withCacheUpdates(store), server)
    const isEverythingUploaded = progress === 'nothingToDo'
    if (isEverythingUploaded && canResolveUnverifiedChanges()) return resolveNextUnverifiedChange(store, server)
    return progress
  }

  /**
   * Returns a store that also applies each uploaded change to the cached responses. This must happen before the change
   * is removed from the queue, because pages would otherwise get responses without the change.
   */
  function withCacheUpdates(store: QueueStore): QueueStore {
    return {
      ...store,
      async completeUpload(change, serverPictureId) {
        await responseCache.addUploadedChange(change, serverPictureId)
        await store.completeUpload(change, serverPictureId)
      },
    }
  }

  return {
    uploadIfPossible,
    skipRetryDelay() {
      nextUploadAt = 0
    },
  }
}
