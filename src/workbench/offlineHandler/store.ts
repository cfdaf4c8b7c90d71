/**
 * Stores the queue of changes and the cached responses on the device. Each user of a server has a separate database.
 */
import { type DBSchema, type IDBPDatabase, type IDBPIndex, openDB } from 'idb'
import type { Id } from '../../core/ids.ts'
import type { Change, NewChange } from './change.ts'

/** The changes in the queue, and the ids of uploaded pictures. Changes to these pictures need the ids. */
export interface Queue {
  /** The waiting, the refused and the unverified changes, the oldest first. */
  changes: readonly Change[]
  /** The server's ids of the pictures that this device has uploaded. The keys are the pictures' temporary ids. */
  serverPictureIds: ReadonlyMap<string, Id>
}

/** The part of the database with the queue of changes. */
export interface QueueStore {
  readQueue(): Promise<Queue>
  /** Adds a change at the end of the queue. If the change already has a number, it returns to its former place. */
  addToQueue(change: NewChange): Promise<void>
  /** Sets some fields of a change. Does nothing if the change was deleted meanwhile. */
  updateChange(number: number, fields: Partial<Change>): Promise<void>
  /**
   * Deletes an uploaded change from the queue. A change with the state `unverified` remains in the queue, and is only
   * updated there. For a new picture, also stores the server's id of the picture, in the same transaction.
   */
  completeUpload(change: Change, serverPictureId?: Id): Promise<void>
  deleteChanges(changes: readonly Change[]): Promise<void>
}

/** The response to a read operation, with the call that it belongs to. */
export interface CachedResponse {
  /** One of `operationIds`. Scripts call such an id a CBID. */
  CBID: number
  args: unknown
  response: unknown
  /** When the response was last requested from the server, in milliseconds since 1970. */
  requestedAt: number
}

/** A cached response without its content. */
interface ResponseInfo {
  key: string
  operationId: number
}

/** The part of the database with the cached responses. */
export interface ResponseStore {
  getResponse(key: string): Promise<CachedResponse | undefined>
  putResponse(key: string, cachedResponse: CachedResponse): Promise<void>
  /** Lists the responses that were requested more than `maxAge` milliseconds ago, the oldest first. */
  listOutdatedResponses(maxAge: number): Promise<ResponseInfo[]>
  /** Replaces the `response` of all cached responses to these operations with the result of `update`. */
  updateResponses(operationIds: readonly number[], update: (cachedResponse: CachedResponse) => unknown): Promise<void>
}

export type Store = QueueStore & ResponseStore

interface Schema extends DBSchema {
  changes: { key: number; value: Change }
  /** The server's ids of uploaded pictures. The keys are the pictures' temporary ids. */
  pictureIds: { key: string; value: Id }
  /**
   * The index contains the time and the operation of each response, so that the content needn't be read to select some.
   */
  responses: {
    key: string
    value: CachedResponse
    indexes: { requestedAt: [requestedAt: number, CBID: number] }
  }
}

/**
 * Opens the database of a user. Phones may close the database while the page is in the background: `onClosed` is called
 * then, and the store must be opened again.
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
    async addToQueue(change) {
      await database.put('changes', change as Change)
    },
    async updateChange(number, fields) {
      const transaction = database.transaction('changes', 'readwrite')
      const change = await transaction.store.get(number)
      if (change) await transaction.store.put({ ...change, ...fields })
      await transaction.done
    },
    async completeUpload(change, serverPictureId) {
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
    async listOutdatedResponses(maxAge) {
      const now = Date.now()
      const outdatedTimes = IDBKeyRange.upperBound([now - maxAge])
      const futureTimes = IDBKeyRange.lowerBound([now + 1])
      const index = database.transaction('responses').store.index('requestedAt')
      const outdatedResponses = await listResponseInfos(index, outdatedTimes)
      // If the device's clock was set back, the time of earlier requests is in the future. Their age is then unknown.
      const responsesOfUnknownAge = await listResponseInfos(index, futureTimes)
      return [...outdatedResponses, ...responsesOfUnknownAge]
    },
    async updateResponses(operationIds, update) {
      const transaction = database.transaction('responses', 'readwrite')
      const { store } = transaction
      const allResponses = await listResponseInfos(store.index('requestedAt'))
      const affectedResponses = allResponses.filter(({ operationId }) => operationIds.includes(operationId))
      for (const { key } of affectedResponses) {
        const cachedResponse = (await store.get(key))!
        await store.put({ ...cachedResponse, response: update(cachedResponse) }, key)
      }
      await transaction.done
    },
  }
}

type ResponseIndex = IDBPIndex<Schema, ['responses'], 'responses', 'requestedAt', IDBTransactionMode>

/** Lists the responses that were requested within a range of time, the oldest first. */
async function listResponseInfos(index: ResponseIndex, timeRange?: IDBKeyRange): Promise<ResponseInfo[]> {
  const responses: ResponseInfo[] = []
  let cursor = await index.openKeyCursor(timeRange)
  while (cursor) {
    const [, operationId] = cursor.key
    responses.push({ key: cursor.primaryKey, operationId })
    cursor = await cursor.continue()
  }
  return responses
}
