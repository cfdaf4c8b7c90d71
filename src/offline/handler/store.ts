/** What the handler keeps on the device: one database for each data server and user. */
import { type DBSchema, openDB } from 'idb'
import type { Id } from '../../core/ids.ts'
import type { Change } from './changes.ts'
import type { ChangeStore } from './upload.ts'

/** What a read has brought. */
export interface KeptAnswer {
  CBID: number
  args: unknown
  answer: unknown
  /** When the server was last asked for it. */
  askedAt: number
}

export interface Store extends ChangeStore {
  answer(key: string): Promise<KeptAnswer | undefined>
  keep(key: string, answer: KeptAnswer): Promise<void>
  /** The oldest first. */
  answersOlderThan(age: number): Promise<{ key: string; askedAt: number; CBID: number }[]>
  /** Brings all answers of these operations up to date. */
  revise(CBIDs: readonly number[], answerOf: (kept: KeptAnswer) => unknown): Promise<void>
}

interface Schema extends DBSchema {
  changes: { key: number; value: Change }
  pictureIds: { key: string; value: Id }
  answers: { key: string; value: KeptAnswer; indexes: { age: [askedAt: number, CBID: number] } }
}

/** Phones close databases by themselves while a page is in the background. After `onClosed`, open anew. */
export async function openStore(name: string, onClosed: () => void): Promise<Store> {
  // Otherwise the browser may throw changes away when the device is full. Some browsers ask the user, who may say no.
  navigator.storage?.persist?.().catch(() => {})
  const database = await openDB<Schema>(name, 1, {
    upgrade(created) {
      created.createObjectStore('changes', { keyPath: 'number', autoIncrement: true })
      created.createObjectStore('pictureIds')
      created.createObjectStore('answers').createIndex('age', ['askedAt', 'CBID'])
    },
    terminated: onClosed,
  })
  return {
    async read() {
      const reading = database.transaction(['changes', 'pictureIds'])
      const pictures = reading.objectStore('pictureIds')
      const [changes, names, ids] = await Promise.all([
        reading.objectStore('changes').getAll(),
        pictures.getAllKeys(),
        pictures.getAll(),
      ])
      return {
        changes: changes.filter(({ isUnsettled }) => !isUnsettled),
        unsettled: changes.filter(({ isUnsettled }) => isUnsettled),
        pictureIds: new Map(names.map((pictureId, index) => [pictureId, ids[index]!])),
      }
    },
    async add(change) {
      await database.put('changes', change as Change)
    },
    async replace(change) {
      const writing = database.transaction('changes', 'readwrite')
      if (await writing.store.getKey(change.number)) await writing.store.put(change)
      await writing.done
    },
    async finish(change, pictureId) {
      const writing = database.transaction(['changes', 'pictureIds'], 'readwrite')
      if (change.isUnsettled) writing.objectStore('changes').put(change)
      else writing.objectStore('changes').delete(change.number)
      if (pictureId !== undefined) writing.objectStore('pictureIds').put(pictureId, change.pictureId!)
      await writing.done
    },
    async remove(changes) {
      const writing = database.transaction('changes', 'readwrite')
      for (const { number } of changes) writing.store.delete(number)
      await writing.done
    },
    answer: key => database.get('answers', key),
    async keep(key, answer) {
      await database.put('answers', answer, key)
    },
    async answersOlderThan(age) {
      const now = Date.now()
      const found = []
      // After the clock was set back, nobody knows how old the answers from the future are.
      for (const range of [IDBKeyRange.upperBound([now - age]), IDBKeyRange.lowerBound([now + 1])]) {
        let cursor = await database.transaction('answers').store.index('age').openKeyCursor(range)
        while (cursor) {
          const [askedAt, CBID] = cursor.key
          found.push({ key: cursor.primaryKey, askedAt, CBID })
          cursor = await cursor.continue()
        }
      }
      return found
    },
    async revise(CBIDs, answerOf) {
      const writing = database.transaction('answers', 'readwrite')
      const { store } = writing
      const keys: string[] = []
      let cursor = await store.index('age').openKeyCursor()
      while (cursor) {
        if (CBIDs.includes(cursor.key[1])) keys.push(cursor.primaryKey)
        cursor = await cursor.continue()
      }
      for (const key of keys) {
        const kept = (await store.get(key))!
        await store.put({ ...kept, answer: answerOf(kept) }, key)
      }
      await writing.done
    },
  }
}
