/**
 * Stores named values on the device: in the phone's SQLite database or in the browser's IndexedDB. The settings list
 * the names and types. Once `init` has chosen a database, every call ends with its callback, even after a failure.
 */
import { type IDBPDatabase, openDB } from 'idb'
import { settings } from '../core/settings.ts'
import { bridge, isAppClientType, type SqlDatabase } from '../platform/bridge.ts'

type ValueType = (typeof settings.commonMobile.offlineDB.dbValues)[number]['type']
type OnEnd = (() => void) | undefined
type OnValue = ((value?: unknown) => void) | undefined

/** How values of a type are stored in SQLite. IndexedDB stores all values as they are. */
interface SqlFormat {
  columnType: string
  toStored(value: unknown): string | number
  fromStored(stored: unknown): unknown
}

const withoutConversion = {
  toStored: (value: unknown) => value as string | number,
  fromStored: (stored: unknown) => stored,
}

const sqlFormats: Record<ValueType, SqlFormat> = {
  object: {
    columnType: 'text',
    toStored: value => JSON.stringify(value),
    fromStored: stored => JSON.parse(String(stored)),
  },
  text: { columnType: 'text', ...withoutConversion },
  integer: { columnType: 'integer', ...withoutConversion },
  float: { columnType: 'real', ...withoutConversion },
  boolean: { columnType: 'integer', toStored: value => (value === true ? 1 : 0), fromStored: stored => stored === 1 },
}

const sqlFormatOf = (type: string | undefined) =>
  type !== undefined && Object.hasOwn(sqlFormats, type) ? sqlFormats[type as ValueType] : undefined

/** Each value has its own table or object store, with this key for the only entry. */
const entryKey = 1
const valueNames = () => settings.commonMobile.offlineDB.dbValues.map(({ name }) => name)
const quoteTableName = (name: string) => `"${name.replaceAll('"', '""')}"`

const callBack = (callback: OnValue, ...args: [value?: unknown]) => {
  if (typeof callback === 'function') callback(...args)
}
const messageOf = (failure: unknown) => (failure instanceof Error ? failure.message : String(failure))

const hasSQLite = () => isAppClientType() && bridge()?.openDatabase !== undefined

export const offlineDB = {
  _dbType: undefined as 'SQLite' | 'IndexedDB' | undefined,
  _dbInstance: undefined as unknown,
  _dbInstanceValid: true,
  _dbValueTypes: {} as Record<string, ValueType>,

  /** Opens the first database type of the settings' `dbTypePriority` that this device has. */
  init(onComplete?: () => void, onFail?: () => void): void {
    const { dbTypePriority } = settings.commonMobile.offlineDB
    const type = dbTypePriority?.find(preferredType => preferredType !== 'SQLite' || hasSQLite())
    if (type === 'SQLite' || type === 'IndexedDB') {
      offlineDB._dbType = type
      offlineDB[`_initInternal${type}`](onComplete, onFail)
      return
    }
    if (type) console.error(`Unknown offline DB type: ${type}`)
    callBack(onFail)
  },

  /** Stores a value. `undefined` has the same effect as `del`. */
  set(name: string, value: unknown, onComplete?: () => void): void {
    if (offlineDB._dbType) offlineDB[`_set${offlineDB._dbType}`](name, value, () => callBack(onComplete))
  },
  get(name: string, onComplete?: (value?: unknown) => void): void {
    if (offlineDB._dbType) offlineDB[`_get${offlineDB._dbType}`](name, onComplete)
  },
  del(name: string, onComplete?: () => void): void {
    if (offlineDB._dbType) offlineDB[`_del${offlineDB._dbType}`](name, () => callBack(onComplete))
  },

  _initInternalSQLite(onComplete: OnEnd, onFail: OnEnd): void {
    console.info('Initializing SQLite as offline DB.')
    const fail = (failure: unknown) => {
      console.error(`Could not setup SQLite offline DB: ${messageOf(failure)}`)
      offlineDB._dbInstanceValid = false
      callBack(onFail)
    }
    const { dbName, dbValues } = settings.commonMobile.offlineDB
    try {
      offlineDB._dbInstance = bridge()!.openDatabase!(dbName)
    } catch (failure) {
      fail(failure)
      return
    }
    const remainingValues = [...(dbValues ?? [])]
    const createNextTable = () => {
      const value = remainingValues.shift()
      if (!value) return callBack(onComplete)
      const format = sqlFormatOf(value.type)
      if (!format) return fail(`Unknown offline DB value type: ${value.type}`)
      offlineDB._dbValueTypes[value.name] = value.type
      const table = `${quoteTableName(value.name)} (id integer primary key, data ${format.columnType})`
      executeSql(`CREATE TABLE IF NOT EXISTS ${table}`, [], createNextTable, fail)
    }
    createNextTable()
  },

  /** Changes the row with a single SQL statement, so that it remains consistent if two calls overlap. */
  _setSQLite(name: string, value: unknown, onComplete: OnEnd): void {
    const format = sqlFormatOf(offlineDB._dbValueTypes[name])
    if (value !== undefined && value !== null && !format) {
      console.error('Can not set value in offlineDB, check value type!')
      callBack(onComplete)
      return
    }
    const fail = (failure: unknown) => {
      console.error(`Could not set value in offline DB: ${name}: ${messageOf(failure)}`)
      callBack(onComplete)
    }
    if (value === undefined) {
      executeSql(`DELETE FROM ${quoteTableName(name)} WHERE id = ?`, [entryKey], () => callBack(onComplete), fail)
      return
    }
    const converted = tryToConvert(() => (value === null ? null : format!.toStored(value)), fail)
    if (!converted) return
    const values = [entryKey, converted.value ?? null]
    executeSql(`INSERT OR REPLACE INTO ${quoteTableName(name)} VALUES (?, ?)`, values, () => callBack(onComplete), fail)
  },
  _delSQLite(name: string, onComplete: OnEnd): void {
    offlineDB._setSQLite(name, undefined, onComplete)
  },
  _getSQLite(name: string, onComplete: OnValue): void {
    const format = sqlFormatOf(offlineDB._dbValueTypes[name])
    const fail = (failure: unknown) => {
      console.error(`Could not get value in offline DB: ${name}: ${messageOf(failure)}`)
      callBack(onComplete)
    }
    const onRows = ([row]: Record<string, unknown>[]) => {
      if (!row) return callBack(onComplete)
      if (row['data'] === null) return callBack(onComplete, null)
      if (format) {
        const converted = tryToConvert(() => format.fromStored(row['data']), fail)
        if (converted) callBack(onComplete, converted.value)
        return
      }
      console.error('Can not get value in offlineDB, check value type!')
      callBack(onComplete)
    }
    executeSql(`SELECT data FROM ${quoteTableName(name)} WHERE id = ?`, [entryKey], onRows, fail)
  },

  _initInternalIndexedDB(onComplete: OnEnd, onFail: OnEnd): void {
    console.info('Initializing IndexedDB as offline DB.')
    openIndexedDB().then(
      database => {
        offlineDB._dbInstance = database
        callBack(onComplete)
      },
      () => {
        offlineDB._dbInstanceValid = false
        callBack(onFail)
      },
    )
  },
  _setIndexedDB(name: string, value: unknown, onComplete: OnEnd): void {
    runInIndexedDB(
      `Could not set value in offline indexeddb: ${name}`,
      database => database.put(name, value, entryKey),
      onComplete,
    )
  },
  _delIndexedDB(name: string, onComplete: OnEnd): void {
    runInIndexedDB(
      `Could not delete value in offline indexeddb: ${name}`,
      database => database.delete(name, entryKey),
      onComplete,
    )
  },
  _getIndexedDB(name: string, onComplete: OnValue): void {
    runInIndexedDB(
      `Could not get value in offline indexeddb: ${name}`,
      database => database.get(name, entryKey),
      onComplete,
    )
  },
}

/** Runs an SQL statement. Calls `onFailure` if `init` couldn't open the database. */
const executeSql: SqlDatabase['execute'] = (statement, values, onSuccess, onFailure) => {
  const database = offlineDB._dbInstance as SqlDatabase | undefined
  if (database) database.execute(statement, values, onSuccess, onFailure)
  else onFailure('The database is not open.')
}

/**
 * Returns the converted value in a record. If it can't be converted to or from JSON, calls `fail` and returns
 * undefined.
 */
function tryToConvert<Value>(convert: () => Value, fail: (failure: unknown) => void): { value: Value } | undefined {
  try {
    return { value: convert() }
  } catch (failure) {
    fail(failure)
    return undefined
  }
}

/**
 * Opens the database with an object store for each value in the settings. Stores can only be added with a new version:
 * this is necessary if values were added to the settings after the device had created the database.
 */
async function openIndexedDB(): Promise<IDBPDatabase> {
  const { dbName } = settings.commonMobile.offlineDB
  const database = await openDB(dbName)
  const missingNames = valueNames().filter(name => !database.objectStoreNames.contains(name))
  if (missingNames.length === 0) return addCloseListeners(database)
  const nextVersion = database.version + 1
  database.close()
  const upgradedDatabase = await openDB(dbName, nextVersion, {
    upgrade(newDatabase) {
      for (const name of missingNames) newDatabase.createObjectStore(name)
    },
  })
  return addCloseListeners(upgradedDatabase)
}

/**
 * Closes the connection as soon as another tab wants to add an object store, because that tab has to wait for it.
 * Phones also close connections themselves while the page is in the background. In both cases, the next call opens the
 * database again.
 */
function addCloseListeners(database: IDBPDatabase): IDBPDatabase {
  const clearInstance = () => {
    if (offlineDB._dbInstance === database) offlineDB._dbInstance = undefined
  }
  database.addEventListener('versionchange', () => {
    database.close()
    clearInstance()
  })
  database.addEventListener('close', clearInstance)
  return database
}

/**
 * Runs an action on the database and calls back with its result. After a failure, logs it and calls back without one.
 */
async function runInIndexedDB(
  failureText: string,
  act: (database: IDBPDatabase) => Promise<unknown>,
  onEnd: OnValue,
): Promise<void> {
  let value: unknown
  try {
    offlineDB._dbInstance ??= await openIndexedDB()
    value = await act(offlineDB._dbInstance as IDBPDatabase)
  } catch (failure) {
    console.error(`${failureText}: ${messageOf(failure)}`)
  }
  callBack(onEnd, value)
}
