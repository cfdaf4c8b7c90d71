/**
 * Lets pages work without a network. Read operations get cached responses, and changes are stored on the device until
 * the server has them. This is the workbench's implementation of `OfflineDataHandler`, which the framework calls.
 *
 * This file decides when changes are sent and keeps the tabs in step. `responseCache.ts` reads data, `upload.ts` sends
 * changes, and `changes.ts` describes their states.
 */
import { framework } from '../../core/framework.ts'
import { offline } from '../../offline/offline.ts'
import type { OfflineDataHandler } from '../../offline/routing.ts'
import { type Change, createChange, isWaiting, localResponseTo, pictureIdIn } from './changes.ts'
import { createResponseCache, type Session } from './responseCache.ts'
import { createServer, requestTimeouts, type ServerAccess } from './server.ts'
import { openStore, type Store } from './store.ts'
import { type ChangeStore, type Progress, type Queue, repairAfterLateRequests, uploadNextChange } from './upload.ts'

export interface OfflineHandler extends OfflineDataHandler {
  /** Calls the listener whenever the queue has changed, in this tab or another. */
  onQueueChange(listener: () => void): void
  /** Returns the waiting and the refused changes, the oldest first. */
  getChanges(): Promise<readonly Change[]>
  /** Sends a refused change again. For a new picture, also the changes to it that were refused with it. */
  sendAgain(refusedChange: Change): Promise<void>
  /** Deletes a refused change. For a new picture, also the changes to it. */
  discard(refusedChange: Change): Promise<void>
}

/** What the handler needs from the page that creates it. */
export interface Host {
  /** Returns the signed-in user, and the access to their organisation's data server. */
  connect(): Promise<ServerAccess & { user: string }>
  /** Called if a change couldn't be stored. Its caller gets no callback, so the page has to inform the user. */
  onChangeLost(failure: unknown): void
  /** Called when the server has refused the user's token. */
  onSignInRequired(): void
}

interface HandlerSession extends Session {
  databaseName: string
  /** Any message means that the queue in the database has changed. */
  otherTabs: BroadcastChannel
}

/** Milliseconds after a failure until the next attempt to open the database or to send a change. */
const retryDelay = 5000

export function createOfflineHandler(host: Host): OfflineHandler {
  /** Undefined until it has been read from the database. */
  let queue: Queue | undefined
  /** The number of changes that are being stored and aren't in the queue yet. */
  let changesBeingStored = 0
  let pendingUpload: Promise<void> | undefined
  // These two times are in terms of `performance.now()`: phones may set their clock when they find a network.
  let nextUploadAt = 0
  /** From this time on, earlier requests of unsettled changes aren't expected to take effect any more. */
  let lateRequestsEndAt = 0
  /**
   * Set after the server has refused the user's token. Uploads continue when the page is loaded after the next sign-in.
   */
  let isSignInRequired = false
  let pendingSession: Promise<HandlerSession> | undefined
  const queueListeners: (() => void)[] = []
  const responseCache = createResponseCache(openSession, () => queue)

  /**
   * Returns the open session, or opens it. If this fails, for instance because the device is full, the next attempt is
   * made after `retryDelay` at the earliest.
   */
  function openSession(): Promise<HandlerSession> {
    pendingSession ??= createSession().catch(failure => {
      setTimeout(clearSession, retryDelay)
      throw failure
    })
    return pendingSession
  }

  const clearSession = () => {
    pendingSession = undefined
  }

  async function createSession(): Promise<HandlerSession> {
    const { user, ...access } = await host.connect()
    const databaseName = `offline ${access.baseUrl} ${user}`
    const store = await openStore(databaseName, () => {
      otherTabs.close()
      clearSession()
    })
    const otherTabs = new BroadcastChannel(databaseName)
    otherTabs.addEventListener('message', () => reloadQueue(store))
    await reloadQueue(store)
    return { databaseName, store, server: createServer(framework, access), otherTabs }
  }

  /** Reads the queue from the database, and updates everything that shows it. */
  async function reloadQueue(store: Store): Promise<void> {
    const knownNumbers = queue?.unsettledChanges.map(({ number }) => number) ?? []
    queue = await store.readQueue()
    const hasNewUnsettledChange = queue.unsettledChanges.some(({ number }) => !knownNumbers.includes(number))
    if (hasNewUnsettledChange) lateRequestsEndAt = performance.now() + requestTimeouts.record
    updateUploadStatus()
    offline.refreshSyncStatus()
    for (const listener of queueListeners) listener()
  }

  async function editQueue(edit: (store: Store) => Promise<void>): Promise<void> {
    const session = await openSession()
    await edit(session.store)
    await reloadQueueInAllTabs(session)
  }

  async function reloadQueueInAllTabs({ store, otherTabs }: HandlerSession): Promise<void> {
    otherTabs.postMessage(undefined)
    await reloadQueue(store)
  }

  const hasWaitingChanges = () => queue?.changes.some(isWaiting) === true
  const isRepairDue = () => Boolean(queue?.unsettledChanges.length) && performance.now() >= lateRequestsEndAt
  const hasWork = () => hasWaitingChanges() || isRepairDue()

  /** Makes the page headers show that data is being sent, as long as there are changes that could be sent. */
  function updateUploadStatus(): void {
    offline._uploadIsActive = hasWaitingChanges() && offline.isOnline()
  }

  /** Sends the waiting changes, if possible. This is called five times a second. */
  function upload(): Promise<void> {
    updateUploadStatus()
    if (pendingUpload) return pendingUpload
    if (!queue) openSession().catch(() => {})
    const mustWait = !offline.isOnline() || isSignInRequired || performance.now() < nextUploadAt
    if (mustWait || !hasWork()) return Promise.resolve()
    pendingUpload = runInOneTab(uploadChanges)
      .catch(failure => console.error('The waiting changes could not be sent.', failure))
      .finally(() => {
        pendingUpload = undefined
        nextUploadAt = performance.now() + (hasWork() ? retryDelay : 0)
      })
    return pendingUpload
  }

  async function uploadChanges(session: HandlerSession): Promise<void> {
    const { store, server } = session
    const completeChange: ChangeStore['completeChange'] = async (change, serverPictureId) => {
      await responseCache.addSentChange(change, serverPictureId)
      await store.completeChange(change, serverPictureId)
    }
    let progress: Progress = 'continue'
    while (progress === 'continue' && offline.isOnline()) {
      progress = await uploadNextChange({ ...store, completeChange }, server)
      if (progress === 'nothingToDo' && isRepairDue()) progress = await repairAfterLateRequests(store, server)
      if (progress !== 'nothingToDo') await reloadQueueInAllTabs(session)
    }
    if (progress === 'signInRequired') {
      isSignInRequired = true
      host.onSignInRequired()
    }
  }

  /**
   * Runs the task, unless another tab is running it. Browsers have locks only on secure pages; elsewhere it always
   * runs.
   */
  async function runInOneTab(task: (session: HandlerSession) => Promise<void>): Promise<void> {
    const session = await openSession()
    if (!navigator.locks) return task(session)
    return navigator.locks.request(session.databaseName, { ifAvailable: true }, lock =>
      lock ? task(session) : undefined,
    )
  }

  return {
    sync: () => void upload(),
    checkUpdateQueue: onEnd => void upload().then(() => onEnd?.()),
    updateCacheByLightSync: onEnd => void responseCache.refresh().then(() => onEnd()),
    getSyncObject(onAnswer) {
      const respond = () => onAnswer(Object.fromEntries(queue?.changes.map(change => [change.number, change]) ?? []))
      if (queue) respond()
      else openSession().then(respond, respond)
    },
    updateDataByCBID(CBID, args, onAnswer) {
      const change = createChange(CBID, args)
      changesBeingStored++
      editQueue(store => store.addChange(change))
        .finally(() => changesBeingStored--)
        .then(() => onAnswer(localResponseTo(change)), host.onChangeLost)
    },
    getDataByCBID: (CBID, args, onAnswer) => void responseCache.read(CBID, structuredClone(args)).then(onAnswer),
    received: responseCache.addResponse,
    hasChanges() {
      if (!queue) openSession().catch(() => {})
      // Refused and unsettled changes count too: they only know the newer changes that went through the queue, and
      // would overwrite any others.
      return !queue || changesBeingStored > 0 || queue.changes.length + queue.unsettledChanges.length > 0
    },

    onQueueChange: listener => void queueListeners.push(listener),
    getChanges: () => openSession().then(() => queue!.changes),
    sendAgain: refusedChange =>
      editQueue(async store => {
        for (const change of withDependentChanges(refusedChange)) {
          const { refusal: _refusal, failures: _failures, ...waitingChange } = change
          await store.updateChange(waitingChange)
        }
        nextUploadAt = 0
      }),
    discard: refusedChange => editQueue(store => store.deleteChanges(withDependentChanges(refusedChange))),
  }

  /** Returns the change itself and, for a new picture, all changes to this picture, which are useless without it. */
  function withDependentChanges(change: Change): Change[] {
    const { pictureId } = change
    return queue!.changes.filter(
      ({ number, args }) => number === change.number || (pictureId !== undefined && pictureIdIn(args) === pictureId),
    )
  }
}
