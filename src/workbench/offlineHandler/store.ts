/** Stores the queue of changes and the cached responses on the device. Each user of a server has a database. */
import { type DBSchema, type IDBPDatabase, type IDBPIndex, openDB } from 'idb'
import type { Id } from '../../core/ids.ts'
import type { Change, NewChange } from './change.ts'

/** The queue of changes, with the picture ids that are necessary to upload them. */
export interface Queue {
  /** The waiting, the refused and the unverified changes, the oldest first. */
  changes: readonly Change[]
  /** The server's ids of the pictures that this device has uploaded, by their temporary ids. */
  serverPictureIds: ReadonlyMap<string, Id>
}

/** The part of the database that has the queue. */
export interface QueueStore {
  readQueue(): Promise<Queue>
  /** Adds a change at the end of the queue. A change that already has a number returns to its former place. */
  addChange(change: NewChange): Promise<void>
  /** Sets some fields of a change. Does nothing if the change was deleted meanwhile. */
  updateChange(number: number, fields: Partial<Change>): Promise<void>
  /**
   * Call this when the server has the change. Deletes the change or, if its state is `unverified`, stores this state.
   * The server's id of a new picture is stored in the same transaction.
   */
  completeChange(change: Change, serverPictureId?: Id): Promise<void>
  deleteChanges(changes: readonly Change[]): Promise<void>
}

/** The response to a read operation, as it is stored in the database. */
export interface CachedResponse {
  CBID: number
  args: unknown
  response: unknown
  /** When the response was last requested from the server, in milliseconds since 1970. */
  requestedAt: number
}

/** The part of the database that has the cached responses. */
export interface ResponseStore {
  getResponse(key: string): Promise<CachedResponse | undefined>
  putResponse(key: string, cachedResponse: CachedResponse): Promise<void>
  /** Lists the responses that were requested more than `age` milliseconds ago, the oldest first. */
  listResponsesOlderThan(age: number): Promise<{ key: string; CBID: number }[]>
  /** Replaces the `response` of all cached responses to these operations with the result of `update`. */
  updateResponses(CBIDs: readonly number[], update: (cachedResponse: CachedResponse) => unknown): Promise<void>
}

export type Store = QueueStore & ResponseStore

interface Schema extends DBSchema {
  changes: { key: number; value: Change }
  /** The server's ids of new pictures, by their temporary ids. */
  pictureIds: { key: string; value: Id }
  /** The index also contains the operation's number, so that responses can be selected without reading them. */
  responses: {
    key: string
    value: CachedResponse
    indexes: { requestedAt: [requestedAt: number, CBID: number] }
  }
}

/**
 * Opens the database. Phones may close it while the page is in the background: `onClosed` is called then, and the store
 * must be opened again.
 */
export async function openStore(databaseName: string, onClosed: () => void): Promise<Store> {
  // Asks the browser not to delete the changes when the device is full. Some browsers ask the user, who may refuse.
  navigator.storage?.persist?.().catch(() => {})
  const database = await openDB<Schema>(databaseName, 1, {
    upgrade(newDatabase) {
      newDatabase.createObjectStore('changes', { keyPath: 'number', autoIncrement: true })
      newDatabase.createObjectStore('pictureIds')
      newDatabase.createObjectStore('responses').createIndex('requestedAt', ['requestedAt', 'CBID'])
    },
    terminated: onClosed,
  })
  return { ...createQueueStore(database), ...createResponseStore(database) }
}

function createQueueStore(database: IDBPDatabase<Schema>): QueueStore {
  return {
    async readQueue() {
      const transaction = database.transaction(['changes', 'pictureIds'])
      const pictureIdStore = transaction.objectStore('pictureIds')
      const [changes, temporaryIds, serverIds] = await Promise.all([
        transaction.objectStore('changes').getAll(),
        pictureIdStore.getAllKeys(),
        pictureIdStore.getAll(),
      ])
      const serverPictureIds = new Map(temporaryIds.map((temporaryId, index) => [temporaryId, serverIds[index]!]))
      return { changes, serverPictureIds }
    },
    async addChange(change) {
      await database.put('changes', change as Change)
    },
    async updateChange(number, fields) {
      const transaction = database.transaction('changes', 'readwrite')
      const change = await transaction.store.get(number)
      if (change) await transaction.store.put({ ...change, ...fields })
      await transaction.done
    },
    async completeChange(change, serverPictureId) {
      const transaction = database.transaction(['changes', 'pictureIds'], 'readwrite')
      if (change.state === 'unverified') transaction.objectStore('changes').put(change)
      else transaction.objectStore('changes').delete(change.number)
      if (serverPictureId !== undefined) {
        transaction.objectStore('pictureIds').put(serverPictureId, change.newPictureId!)
      }
      await transaction.done
    },
    async deleteChanges(changes) {
      const transaction = database.transaction('changes', 'readwrite')
      for (const { number } of changes) transaction.store.delete(number)
      await transaction.done
    },
  }
}

function createResponseStore(database: IDBPDatabase<Schema>): ResponseStore {
  return {
    getResponse: key => database.get('responses', key),
    async putResponse(key, cachedResponse) {
      await database.put('responses', cachedResponse, key)
    },
    async listResponsesOlderThan(age) {
      const now = Date.now()
      const index = database.transaction('responses').store.index('requestedAt')
      const olderResponses = await listResponses(index, IDBKeyRange.upperBound([now - age]))
      // If the clock was set back since a response was requested, its time is in the future and its age is unknown.
      const futureResponses = await listResponses(index, IDBKeyRange.lowerBound([now + 1]))
      return [...olderResponses, ...futureResponses]
    },
    async updateResponses(CBIDs, update) {
      const transaction = database.transaction('responses', 'readwrite')
      const { store } = transaction
      const responses = await listResponses(store.index('requestedAt'))
      for (const { key } of responses.filter(({ CBID }) => CBIDs.includes(CBID))) {
        const cachedResponse = (await store.get(key))!
        await store.put({ ...cachedResponse, response: update(cachedResponse) }, key)
      }
      await transaction.done
    },
  }
}

type ResponseIndex = IDBPIndex<Schema, ['responses'], 'responses', 'requestedAt', IDBTransactionMode>

/** Lists the responses that were requested within a range of time, the oldest first. */
async function listResponses(index: ResponseIndex, timeRange?: IDBKeyRange): Promise<{ key: string; CBID: number }[]> {
  const responses = []
  let cursor = await index.openKeyCursor(timeRange)
  while (cursor) {
    const [, CBID] = cursor.key
    responses.push({ key: cursor.primaryKey, CBID })
    cursor = await cursor.continue()
  }
  return responses
}
