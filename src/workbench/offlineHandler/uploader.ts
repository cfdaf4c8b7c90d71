/**
 * Decides when the changes of the queue are uploaded: as soon as there is a network, and only in one tab at a time.
 * After a failure, the next attempt is made some seconds later.
 */
import { offline } from '../../offline/offline.ts'
import { isUnverified, isWaiting } from './change.ts'
import { verifyNextChange } from './lateRequests.ts'
import type { ResponseCache } from './responseCache.ts'
import { requestTimeouts } from './server.ts'
import type { Session, SharedQueue } from './sharedQueue.ts'
import type { QueueStore } from './store.ts'
import { type Progress, uploadNextChange } from './upload.ts'

export interface Uploader {
  /** Uploads the waiting changes, if possible. This is called five times a second. */
  upload(): Promise<void>
  /** Makes the next call of `upload` start at once, even shortly after a failure. */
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
  // The next two times are in terms of `performance.now()`, because phones may set their clock when they get online.
  let nextUploadAt = 0
  /** When no more late requests of the unverified changes are expected, so that these can be verified. */
  let lateRequestsEndAt = 0
  let unverifiedNumbers: number[] = []

  const hasWaitingChanges = () => queue.current()?.changes.some(isWaiting) === true
  const canVerifyChanges = () => unverifiedNumbers.length > 0 && performance.now() >= lateRequestsEndAt
  const hasWork = () => hasWaitingChanges() || canVerifyChanges()

  queue.onChange(() => {
    const { changes } = queue.current()!
    const numbers = changes.filter(isUnverified).map(({ number }) => number)
    const hasNewUnverifiedChange = numbers.some(number => !unverifiedNumbers.includes(number))
    if (hasNewUnverifiedChange) lateRequestsEndAt = performance.now() + requestTimeouts.record
    unverifiedNumbers = numbers
    updateUploadStatus()
  })

  /** Makes the page headers show an upload as long as there are changes that can be uploaded. */
  function updateUploadStatus(): void {
    offline._uploadIsActive = hasWaitingChanges() && offline.isOnline()
  }

  function upload(): Promise<void> {
    updateUploadStatus()
    if (pendingUpload) return pendingUpload
    if (!queue.current()) queue.openSession().catch(() => {})
    const mustWait = !offline.isOnline() || isSignInRequired || performance.now() < nextUploadAt
    if (mustWait || !hasWork()) return Promise.resolve()
    pendingUpload = runInOneTab(uploadChanges)
      .catch(failure => console.error('The waiting changes could not be uploaded.', failure))
      .finally(() => {
        pendingUpload = undefined
        nextUploadAt = performance.now() + (hasWork() ? retryDelay : 0)
      })
    return pendingUpload
  }

  /**
   * Runs the task, unless another tab is running it. On pages without HTTPS it always runs, because browsers have no
   * locks there.
   */
  async function runInOneTab(task: (session: Session) => Promise<void>): Promise<void> {
    const session = await queue.openSession()
    if (!navigator.locks) return task(session)
    return navigator.locks.request(session.databaseName, { ifAvailable: true }, lock =>
      lock ? task(session) : undefined,
    )
  }

  async function uploadChanges(session: Session): Promise<void> {
    const { store, server } = session
    // Pages see an uploaded change only in the cached responses, so it is added there before it leaves the queue.
    const completeChange: QueueStore['completeChange'] = async (change, serverPictureId) => {
      await responseCache.addUploadedChange(change, serverPictureId)
      await store.completeChange(change, serverPictureId)
    }
    let progress: Progress = 'continue'
    while (progress === 'continue' && offline.isOnline()) {
      progress = await uploadNextChange({ ...store, completeChange }, server)
      if (progress === 'nothingToDo' && canVerifyChanges()) progress = await verifyNextChange(store, server)
      if (progress !== 'nothingToDo') await queue.reloadInAllTabs(session)
    }
    if (progress === 'signInRequired') {
      isSignInRequired = true
      onSignInRequired()
    }
  }

  return {
    upload,
    skipRetryDelay() {
      nextUploadAt = 0
    },
  }
}
