/**
 * A small store of named values on the device, each with the type that the settings give it. The phone's SQL database
 * holds them where there is one, else the browser's own. Every call ends with its callback, also after a failure.
 */
import { type IDBPDatabase, openDB } from 'idb'
import { settings } from '../core/settings.ts'
import { bridge, isAppClientType, type SqlDatabase } from '../platform/bridge.ts'

type ValueType = (typeof settings.commonMobile.offlineDB.dbValues)[number]['type']
type OnEnd = (() => void) | undefined
type OnValue = ((value?: unknown) => void) | undefined

interface Kind {
  column: string
  toStored(value: unknown): string | number
  fromStored(stored: unknown): unknown
}

const unchanged = { toStored: (value: unknown) => value as string | number, fromStored: (stored: unknown) => stored }

const kinds: Record<ValueType, Kind> = {
  object: {
    column: 'text',
    toStored: value => JSON.stringify(value),
    fromStored: stored => JSON.parse(String(stored)),
  },
  text: { column: 'text', ...unchanged },
  integer: { column: 'integer', ...unchanged },
  float: { column: 'real', ...unchanged },
  boolean: { column: 'integer', toStored: value => (value === true ? 1 : 0), fromStored: stored => stored === 1 },
}

const kindOf = (type: string | undefined) =>
  type !== undefined && Object.hasOwn(kinds, type) ? kinds[type as ValueType] : undefined

/** Each value is the one row of a table, or the one entry of an object store. */
const key = 1
const quoted = (name: string) => `"${name.replaceAll('"', '""')}"`
const names = () => settings.commonMobile.offlineDB.dbValues.map(({ name }) => name)

const end = (callback: OnValue, ...found: [value?: unknown]) => {
  if (typeof callback === 'function') callback(...found)
}
const reasonOf = (failure: unknown) => (failure instanceof Error ? failure.message : String(failure))

const isSqlHere = () => isAppClientType() && bridge()?.openDatabase !== undefined

export const offlineDB = {
  _dbType: undefined as 'SQLite' | 'IndexedDB' | undefined,
  _dbInstance: undefined as unknown,
  _dbInstanceValid: true,
  _dbValueTypes: {} as Record<string, ValueType>,

  /** Takes the first kind of store that this device has. */
  init(onComplete?: () => void, onFail?: () => void): void {
    const { dbTypePriority } = settings.commonMobile.offlineDB
    const type = dbTypePriority?.find(preferred => preferred !== 'SQLite' || isSqlHere())
    if (type === 'SQLite' || type === 'IndexedDB') {
      offlineDB._dbType = type
      offlineDB[`_initInternal${type}`](onComplete, onFail)
      return
    }
    if (type) console.error(`Unknown offline DB type: ${type}`)
    end(onFail)
  },

  /** An absent value removes what is stored. */
  set(name: string, value: unknown, onComplete?: () => void): void {
    if (offlineDB._dbType) offlineDB[`_set${offlineDB._dbType}`](name, value, () => end(onComplete))
  },
  get(name: string, onComplete?: (value?: unknown) => void): void {
    if (offlineDB._dbType) offlineDB[`_get${offlineDB._dbType}`](name, onComplete)
  },
  del(name: string, onComplete?: () => void): void {
    if (offlineDB._dbType) offlineDB[`_del${offlineDB._dbType}`](name, () => end(onComplete))
  },

  _initInternalSQLite(onComplete: OnEnd, onFail: OnEnd): void {
    console.info('Initializing SQLite as offline DB.')
    const fail = (failure: unknown) => {
      console.error(`Could not setup SQLite offline DB: ${reasonOf(failure)}`)
      offlineDB._dbInstanceValid = false
      end(onFail)
    }
    const { dbName, dbValues } = settings.commonMobile.offlineDB
    try {
      offlineDB._dbInstance = bridge()!.openDatabase!(dbName)
    } catch (failure) {
      fail(failure)
      return
    }
    const waiting = [...(dbValues ?? [])]
    const createNext = () => {
      const next = waiting.shift()
      if (!next) return end(onComplete)
      const kind = kindOf(next.type)
      if (!kind) return fail(`Unknown offline DB value type: ${next.type}`)
      offlineDB._dbValueTypes[next.name] = next.type
      const table = `${quoted(next.name)} (id integer primary key, data ${kind.column})`
      execute(`CREATE TABLE IF NOT EXISTS ${table}`, [], createNext, fail)
    }
    createNext()
  },

  /** One statement for each change: of two that overlap, each leaves a whole row. */
  _setSQLite(name: string, value: unknown, onComplete: OnEnd): void {
    const kind = kindOf(offlineDB._dbValueTypes[name])
    if (value !== undefined && value !== null && !kind) {
      console.error('Can not set value in offlineDB, check value type!')
      end(onComplete)
      return
    }
    const fail = (failure: unknown) => {
      console.error(`Could not set value in offline DB: ${name}: ${reasonOf(failure)}`)
      end(onComplete)
    }
    if (value === undefined) {
      execute(`DELETE FROM ${quoted(name)} WHERE id = ?`, [key], () => end(onComplete), fail)
      return
    }
    const stored = attempt(() => (value === null ? null : kind!.toStored(value)), fail)
    if (!stored) return
    const values = [key, stored.value ?? null]
    execute(`INSERT OR REPLACE INTO ${quoted(name)} VALUES (?, ?)`, values, () => end(onComplete), fail)
  },
  _delSQLite(name: string, onComplete: OnEnd): void {
    offlineDB._setSQLite(name, undefined, onComplete)
  },
  _getSQLite(name: string, onComplete: OnValue): void {
    const kind = kindOf(offlineDB._dbValueTypes[name])
    const fail = (failure: unknown) => {
      console.error(`Could not get value in offline DB: ${name}: ${reasonOf(failure)}`)
      end(onComplete)
    }
    const answer = ([row]: Record<string, unknown>[]) => {
      if (!row) return end(onComplete)
      if (row['data'] === null) return end(onComplete, null)
      if (kind) {
        const found = attempt(() => kind.fromStored(row['data']), fail)
        if (found) end(onComplete, found.value)
        return
      }
      console.error('Can not get value in offlineDB, check value type!')
      end(onComplete)
    }
    execute(`SELECT data FROM ${quoted(name)} WHERE id = ?`, [key], answer, fail)
  },

  _initInternalIndexedDB(onComplete: OnEnd, onFail: OnEnd): void {
    console.info('Initializing IndexedDB as offline DB.')
    openWithStores().then(
      database => {
        offlineDB._dbInstance = database
        end(onComplete)
      },
      () => {
        offlineDB._dbInstanceValid = false
        end(onFail)
      },
    )
  },
  _setIndexedDB(name: string, value: unknown, onComplete: OnEnd): void {
    inBrowser(`Could not set value in offline indexeddb: ${name}`, stores => stores.put(name, value, key), onComplete)
  },
  _delIndexedDB(name: string, onComplete: OnEnd): void {
    inBrowser(`Could not delete value in offline indexeddb: ${name}`, stores => stores.delete(name, key), onComplete)
  },
  _getIndexedDB(name: string, onComplete: OnValue): void {
    inBrowser(`Could not get value in offline indexeddb: ${name}`, stores => stores.get(name, key), onComplete)
  },
}

/** After a failed set-up there is no database, and the call still ends. */
const execute: SqlDatabase['execute'] = (statement, values, onSuccess, onFailure) => {
  const database = offlineDB._dbInstance as SqlDatabase | undefined
  if (database) database.execute(statement, values, onSuccess, onFailure)
  else onFailure('The database is not open.')
}

/** A record can have members that no text can hold, and a text may be no record. */
function attempt<Value>(convert: () => Value, fail: (failure: unknown) => void): { value: Value } | undefined {
  try {
    return { value: convert() }
  } catch (failure) {
    fail(failure)
    return undefined
  }
}

/** A value that came into the settings later has no store on a device that was set up before: the next version has it. */
async function openWithStores(): Promise<IDBPDatabase> {
  const { dbName } = settings.commonMobile.offlineDB
  const database = await openDB(dbName)
  const missing = names().filter(name => !database.objectStoreNames.contains(name))
  if (missing.length === 0) return lettingOthersOpen(database)
  const version = database.version + 1
  database.close()
  return lettingOthersOpen(
    await openDB(dbName, version, {
      upgrade(raised) {
        for (const name of missing) raised.createObjectStore(name)
      },
    }),
  )
}

/**
 * Another tab that adds a store waits for this connection to close, and phones close it by themselves while the page is in
 * the background. The next call opens it again.
 */
function lettingOthersOpen(database: IDBPDatabase): IDBPDatabase {
  const forget = () => {
    if (offlineDB._dbInstance === database) offlineDB._dbInstance = undefined
  }
  database.addEventListener('versionchange', () => {
    database.close()
    forget()
  })
  database.addEventListener('close', forget)
  return database
}

async function inBrowser(
  failureText: string,
  work: (stores: IDBPDatabase) => Promise<unknown>,
  onEnd: OnValue,
): Promise<void> {
  let value: unknown
  try {
    offlineDB._dbInstance ??= await openWithStores()
    value = await work(offlineDB._dbInstance as IDBPDatabase)
  } catch (failure) {
    console.error(`${failureText}: ${reasonOf(failure)}`)
  }
  end(onEnd, value)
}
