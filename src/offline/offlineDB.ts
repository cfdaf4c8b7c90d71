/**
 * Stores named values on the device: in the phone's SQLite database or in the browser's IndexedDB. The settings list
 * the names and types. Once `init` has chosen a database, every call ends with its callback, even after a failure.
 */
import { type IDBPDatabase, openDB } from 'idb'
import { runIfFunction } from '../core/callbacks.ts'
import { settings } from '../core/settings.ts'
import { bridge, isAppClientType, type SqlDatabase } from '../platform/bridge.ts'

type ValueSetting = (typeof settings.commonMobile.offlineDB.dbValues)[number]
type ValueType = ValueSetting['type']
type OnComplete = (() => void) | undefined
type OnValue = ((value?: unknown) => void) | undefined
type OnFailure = (failure: unknown) => void

/** How values of a type are stored in SQLite. IndexedDB stores all values as they are. */
interface SqlFormat {
  columnType: string
  toStored(value: unknown): string | number
  fromStored(storedValue: unknown): unknown
}

const withoutConversion = {
  toStored: (value: unknown) => value as string | number,
  fromStored: (storedValue: unknown) => storedValue,
}

const sqlFormats: Record<ValueType, SqlFormat> = {
  object: {
    columnType: 'text',
    toStored: value => JSON.stringify(value),
    fromStored: storedValue => JSON.parse(String(storedValue)),
  },
  text: { columnType: 'text', ...withoutConversion },
  integer: { columnType: 'integer', ...withoutConversion },
  float: { columnType: 'real', ...withoutConversion },
  boolean: {
    columnType: 'integer',
    toStored: value => (value === true ? 1 : 0),
    fromStored: storedValue => storedValue === 1,
  },
}

/** Returns the format of a value type. Undefined if there is no such type, for example because of a typing error. */
function findSqlFormat(type: string | undefined): SqlFormat | undefined {
  return type !== undefined && Object.hasOwn(sqlFormats, type) ? sqlFormats[type as ValueType] : undefined
}

/** The key of each value. Each one has its own table or object store, in which it is the only entry. */
const entryKey = 1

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
    runIfFunction(onFail)
  },

  /** Stores a value. In SQLite, `undefined` has the same effect as `del`. */
  set(name: string, value: unknown, onComplete?: () => void): void {
    if (offlineDB._dbType) offlineDB[`_set${offlineDB._dbType}`](name, value, () => runIfFunction(onComplete))
  },
  get(name: string, onComplete?: (value?: unknown) => void): void {
    if (offlineDB._dbType) offlineDB[`_get${offlineDB._dbType}`](name, onComplete)
  },
  del(name: string, onComplete?: () => void): void {
    if (offlineDB._dbType) offlineDB[`_del${offlineDB._dbType}`](name, () => runIfFunction(onComplete))
  },

  _initInternalSQLite(onComplete: OnComplete, onFail: OnComplete): void {
    console.info('Initializing SQLite as offline DB.')
    const onFailure = (failure: unknown) => {
      console.error(`Could not setup SQLite offline DB: ${messageOf(failure)}`)
      offlineDB._dbInstanceValid = false
      runIfFunction(onFail)
    }
    const { dbName, dbValues } = settings.commonMobile.offlineDB
    try {
      offlineDB._dbInstance = bridge()!.openDatabase!(dbName)
    } catch (failure) {
      onFailure(failure)
      return
    }
    createTables(dbValues ?? [], () => runIfFunction(onComplete), onFailure)
  },

  _setSQLite(name: string, value: unknown, onComplete: OnComplete): void {
    const onSuccess = () => runIfFunction(onComplete)
    const onFailure = (failure: unknown) => {
      console.error(`Could not set value in offline DB: ${name}: ${messageOf(failure)}`)
      runIfFunction(onComplete)
    }
    const format = findSqlFormat(offlineDB._dbValueTypes[name])
    if (value === undefined) {
      executeSql(`DELETE FROM ${quoteTableName(name)} WHERE id = ?`, [entryKey], onSuccess, onFailure)
    } else if (value === null) {
      replaceRow(name, null, onSuccess, onFailure)
    } else if (format) {
      convertAndStore(name, value, format, onSuccess, onFailure)
    } else {
      console.error('Can not set value in offlineDB, check value type!')
      runIfFunction(onComplete)
    }
  },
  _delSQLite(name: string, onComplete: OnComplete): void {
    offlineDB._setSQLite(name, undefined, onComplete)
  },
  _getSQLite(name: string, onComplete: OnValue): void {
    const onFailure = (failure: unknown) => {
      console.error(`Could not get value in offline DB: ${name}: ${messageOf(failure)}`)
      callWithValue(onComplete, undefined)
    }
    const onRows = ([row]: Record<string, unknown>[]) => {
      let value: unknown
      try {
        value = row && convertFromStored(name, row['data'])
      } catch (failure) {
        onFailure(failure)
        return
      }
      callWithValue(onComplete, value)
    }
    executeSql(`SELECT data FROM ${quoteTableName(name)} WHERE id = ?`, [entryKey], onRows, onFailure)
  },

  _initInternalIndexedDB(onComplete: OnComplete, onFail: OnComplete): void {
    console.info('Initializing IndexedDB as offline DB.')
    openIndexedDB().then(
      database => {
        offlineDB._dbInstance = database
        runIfFunction(onComplete)
      },
      () => {
        offlineDB._dbInstanceValid = false
        runIfFunction(onFail)
      },
    )
  },
  _setIndexedDB(name: string, value: unknown, onComplete: OnComplete): void {
    runInIndexedDB(
      `Could not set value in offline indexeddb: ${name}`,
      database => database.put(name, value, entryKey),
      onComplete,
    )
  },
  _delIndexedDB(name: string, onComplete: OnComplete): void {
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

const hasSQLite = () => isAppClientType() && bridge()?.openDatabase !== undefined
const quoteTableName = (name: string) => `"${name.replaceAll('"', '""')}"`
const messageOf = (failure: unknown) => (failure instanceof Error ? failure.message : String(failure))

function callWithValue(callback: OnValue, value: unknown): void {
  if (typeof callback === 'function') callback(value)
}

/** Runs an SQL statement. Calls `onFailure` if `init` couldn't open the database. */
const executeSql: SqlDatabase['execute'] = (statement, values, onSuccess, onFailure) => {
  const database = offlineDB._dbInstance as SqlDatabase | undefined
  if (database) database.execute(statement, values, onSuccess, onFailure)
  else onFailure('The database is not open.')
}

/** Creates the missing tables for the values in the settings, one after the other. */
function createTables(values: readonly ValueSetting[], onSuccess: () => void, onFailure: OnFailure): void {
  const [value, ...otherValues] = values
  if (!value) {
    onSuccess()
    return
  }
  const format = findSqlFormat(value.type)
  if (!format) {
    onFailure(`Unknown offline DB value type: ${value.type}`)
    return
  }
  offlineDB._dbValueTypes[value.name] = value.type
  const table = `${quoteTableName(value.name)} (id integer primary key, data ${format.columnType})`
  const createOtherTables = () => createTables(otherValues, onSuccess, onFailure)
  executeSql(`CREATE TABLE IF NOT EXISTS ${table}`, [], createOtherTables, onFailure)
}

/** Stores a value in the format of its type. Fails if the conversion does, such as that of an object to JSON. */
function convertAndStore(
  name: string,
  value: unknown,
  format: SqlFormat,
  onSuccess: () => void,
  onFailure: OnFailure,
): void {
  let storedValue: string | number
  try {
    storedValue = format.toStored(value)
  } catch (failure) {
    onFailure(failure)
    return
  }
  replaceRow(name, storedValue ?? null, onSuccess, onFailure)
}

/** Inserts or replaces the row with a single SQL statement, so that it remains consistent if two calls overlap. */
function replaceRow(
  name: string,
  storedValue: string | number | null,
  onSuccess: () => void,
  onFailure: OnFailure,
): void {
  const statement = `INSERT OR REPLACE INTO ${quoteTableName(name)} VALUES (?, ?)`
  executeSql(statement, [entryKey, storedValue], onSuccess, onFailure)
}

/** Returns the value of a row in the type that the settings name. Throws if an object isn't valid JSON. */
function convertFromStored(name: string, storedValue: unknown): unknown {
  if (storedValue === null) return null
  const format = findSqlFormat(offlineDB._dbValueTypes[name])
  if (format) return format.fromStored(storedValue)
  console.error('Can not get value in offlineDB, check value type!')
  return undefined
}

async function openIndexedDB(): Promise<IDBPDatabase> {
  const database = await openWithAllObjectStores()
  addCloseListeners(database)
  return database
}

/**
 * Opens the database with an object store for each value in the settings. If values were added to the settings since
 * the device created the database, upgrades it to a new version: object stores can't be added otherwise.
 */
async function openWithAllObjectStores(): Promise<IDBPDatabase> {
  const { dbName, dbValues } = settings.commonMobile.offlineDB
  const database = await openDB(dbName)
  const missingValues = dbValues.filter(({ name }) => !database.objectStoreNames.contains(name))
  if (missingValues.length === 0) return database
  const nextVersion = database.version + 1
  database.close()
  return openDB(dbName, nextVersion, {
    upgrade(upgradedDatabase) {
      for (const { name } of missingValues) upgradedDatabase.createObjectStore(name)
    },
  })
}

/**
 * Closes the database as soon as another tab wants to add an object store, because that tab has to wait for it. Phones
 * also close databases themselves while the page is in the background. In both cases, the next call opens the database
 * again.
 */
function addCloseListeners(database: IDBPDatabase): void {
  const clearInstance = () => {
    if (offlineDB._dbInstance === database) offlineDB._dbInstance = undefined
  }
  database.addEventListener('versionchange', () => {
    database.close()
    clearInstance()
  })
  database.addEventListener('close', clearInstance)
}

/**
 * Runs an operation on the database and calls back with its result. After a failure, logs it and calls back without a
 * result.
 */
async function runInIndexedDB(
  failureText: string,
  runOperation: (database: IDBPDatabase) => Promise<unknown>,
  onComplete: OnValue,
): Promise<void> {
  let result: unknown
  try {
    offlineDB._dbInstance ??= await openIndexedDB()
    result = await runOperation(offlineDB._dbInstance as IDBPDatabase)
  } catch (failure) {
    console.error(`${failureText}: ${messageOf(failure)}`)
  }
  callWithValue(onComplete, result)
}
