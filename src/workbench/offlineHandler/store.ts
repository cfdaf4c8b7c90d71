/** Stores the queue of changes and the cached responses on the device. Each user of a server has a database. */
import { type DBSchema, openDB } from 'idb'
import type { Id } from '../../core/ids.ts'
import type { Change } from './changes.ts'
import type { ChangeStore } from './upload.ts'

/** The response to a read operation, as it is stored in the database. */
export interface CachedResponse {
  CBID: number
  args: unknown
  answer: unknown
  /** When the response was last requested from the server, in milliseconds since 1970. */
  askedAt: number
}

export interface Store extends ChangeStore {
  getResponse(key: string): Promise<CachedResponse | undefined>
  putResponse(key: string, response: CachedResponse): Promise<void>
  /** Lists the responses that were requested more than `age` milliseconds ago, the oldest first. */
  listResponsesOlderThan(age: number): Promise<{ key: string; askedAt: number; CBID: number }[]>
  /** Replaces the `answer` of all cached responses to these operations with the result of `update`. */
  updateResponses(CBIDs: readonly number[], update: (response: CachedResponse) => unknown): Promise<void>
}

interface Schema extends DBSchema {
  changes: { key: number; value: Change }
  /** The server's ids of new pictures, by their temporary ids. */
  pictureIds: { key: string; value: Id }
  /** The index also contains the operation, so that it is known without reading the response. */
  answers: { key: string; value: CachedResponse; indexes: { age: [askedAt: number, CBID: number] } }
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
      newDatabase.createObjectStore('answers').createIndex('age', ['askedAt', 'CBID'])
    },
    terminated: onClosed,
  })
  return {
    async readQueue() {
      const transaction = database.transaction(['changes', 'pictureIds'])
      const pictureIdStore = transaction.objectStore('pictureIds')
      const [changes, temporaryIds, serverIds] = await Promise.all([
        transaction.objectStore('changes').getAll(),
        pictureIdStore.getAllKeys(),
        pictureIdStore.getAll(),
      ])
      return {
        changes: changes.filter(({ isUnsettled }) => !isUnsettled),
        unsettledChanges: changes.filter(({ isUnsettled }) => isUnsettled),
        serverPictureIds: new Map(temporaryIds.map((temporaryId, index) => [temporaryId, serverIds[index]!])),
      }
    },
    async addChange(change) {
      await database.put('changes', change as Change)
    },
    async updateChange(change) {
      const transaction = database.transaction('changes', 'readwrite')
      if (await transaction.store.getKey(change.number)) await transaction.store.put(change)
      await transaction.done
    },
    async completeChange(change, serverPictureId) {
      const transaction = database.transaction(['changes', 'pictureIds'], 'readwrite')
      if (change.isUnsettled) transaction.objectStore('changes').put(change)
      else transaction.objectStore('changes').delete(change.number)
      if (serverPictureId !== undefined) {
        transaction.objectStore('pictureIds').put(serverPictureId, change.pictureId!)
      }
      await transaction.done
    },
    async deleteChanges(changes) {
      const transaction = database.transaction('changes', 'readwrite')
      for (const { number } of changes) transaction.store.delete(number)
      await transaction.done
    },
    getResponse: key => database.get('answers', key),
    async putResponse(key, response) {
      await database.put('answers', response, key)
    },
    async listResponsesOlderThan(age) {
      const now = Date.now()
      const responses = []
      // Also lists responses with a time in the future: the clock was set back since, so their age is unknown.
      for (const range of [IDBKeyRange.upperBound([now - age]), IDBKeyRange.lowerBound([now + 1])]) {
        let cursor = await database.transaction('answers').store.index('age').openKeyCursor(range)
        while (cursor) {
          const [askedAt, CBID] = cursor.key
          responses.push({ key: cursor.primaryKey, askedAt, CBID })
          cursor = await cursor.continue()
        }
      }
      return responses
    },
    async updateResponses(CBIDs, update) {
      const transaction = database.transaction('answers', 'readwrite')
      const { store } = transaction
      const keys: string[] = []
      let cursor = await store.index('age').openKeyCursor()
      while (cursor) {
        if (CBIDs.includes(cursor.key[1])) keys.push(cursor.primaryKey)
        cursor = await cursor.continue()
      }
      for (const key of keys) {
        const response = (await store.get(key))!
        await store.put({ ...response, answer: update(response) }, key)
      }
      await transaction.done
    },
  }
}
