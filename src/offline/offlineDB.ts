/**
 * Stores named values on the device: in the phone's SQLite database or in the browser's IndexedDB. The settings list
 * the names and types of the values. Once `init` has chosen a database, every call runs its callback, even after a
 * failure.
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

/**
 * Returns the format of a value type. Undefined for unknown types, for example after a typing error in the settings.
 */
function findSqlFormat(type: string | undefined): SqlFormat | undefined {
  return type !== undefined && Object.hasOwn(sqlFormats, type) ? sqlFormats[type as ValueType] : undefined
}

/** The key of every value. The same key is enough, because each value has its own table or object store. */
const entryKey = 1

export const offlineDB = {
  _dbType: undefined as 'SQLite' | 'IndexedDB' | undefined,
  _dbInstance: undefined as unknown,
  _dbInstanceValid: true,
  _dbValueTypes: {} as Record<string, ValueType>,

  /** Opens a database of the first type in the settings' `dbTypePriority` that this device has. */
  init(onComplete?: () => void, onFail?: () => void): void {
    const { dbTypePriority } = settings.commonMobile.offlineDB
    const isAvailable = (type: string) => type !== 'SQLite' || hasSQLite()
    const type = dbTypePriority?.find(isAvailable)
    const isKnownType = type === 'SQLite' || type === 'IndexedDB'
    if (!isKnownType) {
      if (type) console.error(`Unknown offline DB type: ${type}`)
      runIfFunction(onFail)
      return
    }
    offlineDB._dbType = type
    if (type === 'SQLite') offlineDB._initInternalSQLite(onComplete, onFail)
    else offlineDB._initInternalIndexedDB(onComplete, onFail)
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
    const handleFailure = (failure: unknown) => {
      console.error(`Could not setup SQLite offline DB: ${messageOf(failure)}`)
      offlineDB._dbInstanceValid = false
      runIfFunction(onFail)
    }
    const { dbName, dbValues } = settings.commonMobile.offlineDB
    try {
      offlineDB._dbInstance = bridge()!.openDatabase!(dbName)
    } catch (failure) {
      handleFailure(failure)
      return
    }
    createTables(dbValues ?? [], () => runIfFunction(onComplete), handleFailure)
  },

  _setSQLite(name: string, value: unknown, onComplete: OnComplete): void {
    const onSuccess = () => runIfFunction(onComplete)
    const onFailure = (failure: unknown) => {
      console.error(`Could not set value in offline DB: ${name}: ${messageOf(failure)}`)
      runIfFunction(onComplete)
    }
    const format = findSqlFormat(offlineDB._dbValueTypes[name])
    if (value === undefined) {
      deleteRow(name, onSuccess, onFailure)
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
        if (row) value = convertFromStored(name, row['data'])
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

/** Creates the tables that don't exist yet, one for each value in the settings. Stops at the first failure. */
function createTables(values: readonly ValueSetting[], onSuccess: () => void, onFailure: OnFailure): void {
  const [firstValue, ...remainingValues] = values
  if (!firstValue) {
    onSuccess()
    return
  }
  const createRemainingTables = () => createTables(remainingValues, onSuccess, onFailure)
  createTable(firstValue, createRemainingTables, onFailure)
}

function createTable({ name, type }: ValueSetting, onSuccess: () => void, onFailure: OnFailure): void {
  const format = findSqlFormat(type)
  if (!format) {
    onFailure(`Unknown offline DB value type: ${type}`)
    return
  }
  offlineDB._dbValueTypes[name] = type
  const table = `${quoteTableName(name)} (id integer primary key, data ${format.columnType})`
  executeSql(`CREATE TABLE IF NOT EXISTS ${table}`, [], onSuccess, onFailure)
}

function deleteRow(name: string, onSuccess: () => void, onFailure: OnFailure): void {
  executeSql(`DELETE FROM ${quoteTableName(name)} WHERE id = ?`, [entryKey], onSuccess, onFailure)
}

/**
 * Converts a value to the format of its type and stores it. The conversion can fail: not every object can be
 * serialised.
 */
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

/** Stores a value in its row. A single SQL statement inserts or replaces the row, so calls that overlap do no harm. */
function replaceRow(
  name: string,
  storedValue: string | number | null,
  onSuccess: () => void,
  onFailure: OnFailure,
): void {
  const statement = `INSERT OR REPLACE INTO ${quoteTableName(name)} VALUES (?, ?)`
  executeSql(statement, [entryKey, storedValue], onSuccess, onFailure)
}

/** Converts a stored value back to the type in the settings. Throws if an object isn't valid JSON. */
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
 * Closes the database when another tab wants to add an object store, because that tab has to wait until then. Phones
 * also close databases themselves while the page is in the background. In both cases, the next call opens the database
 * again.
 */
function addCloseListeners(database: IDBPDatabase): void {
  const clearClosedDatabase = () => {
    if (offlineDB._dbInstance === database) offlineDB._dbInstance = undefined
  }
  database.addEventListener('close', clearClosedDatabase)
  database.addEventListener('versionchange', () => {
    database.close()
    clearClosedDatabase()
  })
}

/**
 * Runs an operation on the database and passes its result to `onComplete`. After a failure, logs the reason and calls
 * `onComplete` without a result.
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
