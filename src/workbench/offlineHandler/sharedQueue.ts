/**
 * Opens the database of the signed-in user, and keeps a copy of the queue of changes in memory. All tabs use the same
 * database. When a tab has edited the queue, it notifies the other tabs.
 */
import { framework } from '../../core/framework.ts'
import { createServer, type Server, type ServerAccess } from './server.ts'
import { openStore, type Queue, type QueueStore, type Store } from './store.ts'

/** Returns the signed-in user, and what is needed to access the data server of the user's organisation. */
export type Connect = () => Promise<ServerAccess & { user: string }>

/** The signed-in user's database and server. */
export interface Session {
  databaseName: string
  store: Store
  server: Server
  /** Sends messages between the user's tabs. Each message means that a tab has changed the queue in the database. */
  otherTabs: BroadcastChannel
}

export interface SharedQueue {
  /** Returns the copy of the queue in memory. Undefined until the database has been opened for the first time. */
  getSnapshot(): Queue | undefined
  /** Opens the user's database, unless it is already open. Afterwards, `getSnapshot` returns the queue. */
  openSession(): Promise<Session>
  /** If the queue isn't in memory yet, starts to read it from the database. Doesn't report failures. */
  loadIfNeeded(): void
  /** Lets the callback change the queue in the database, and then updates the copies in all tabs. */
  edit(applyEdit: (store: QueueStore) => Promise<void>): Promise<void>
  /** Makes all tabs read the queue from the database again. */
  reloadInAllTabs(session: Session): Promise<void>
  /** Calls the listener whenever the queue has changed, in this tab or another. */
  onChange(listener: () => void): void
}

/** Milliseconds until the next attempt if the database couldn't be opened, for example because the device is full. */
const retryDelay = 5000

export function createSharedQueue(connect: Connect): SharedQueue {
  let queue: Queue | undefined
  let pendingSession: Promise<Session> | undefined
  const listeners: (() => void)[] = []

  const clearPendingSession = () => {
    pendingSession = undefined
  }

  function openSession(): Promise<Session> {
    pendingSession ??= createSession().catch(failure => {
      setTimeout(clearPendingSession, retryDelay)
      throw failure
    })
    return pendingSession
  }

  async function createSession(): Promise<Session> {
    const { user, ...access } = await connect()
    const databaseName = `offlineHandler ${access.baseUrl} ${user}`
    const otherTabs = new BroadcastChannel(databaseName)
    const closeSession = () => {
      otherTabs.close()
      clearPendingSession()
    }
    const store = await openStore(databaseName, closeSession)
    otherTabs.addEventListener('message', () => reload(store))
    await reload(store)
    return { databaseName, store, server: createServer(framework, access), otherTabs }
  }

  async function reload(store: QueueStore): Promise<void> {
    queue = await store.readQueue()
    for (const listener of listeners) listener()
  }

  async function reloadInAllTabs({ store, otherTabs }: Session): Promise<void> {
    otherTabs.postMessage(undefined)
    await reload(store)
  }

  return {
    getSnapshot: () => queue,
    openSession,
    loadIfNeeded() {
      if (!queue) openSession().catch(() => {})
    },
    async edit(applyEdit) {
      const session = await openSession()
      await applyEdit(session.store)
      await reloadInAllTabs(session)
    },
    reloadInAllTabs,
    onChange: listener => void listeners.push(listener),
  }
}
