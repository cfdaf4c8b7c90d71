import { afterEach, beforeAll, expect, test, vi } from 'vitest'
import { settings } from '../core/settings.ts'
import { offlineDB } from './offlineDB.ts'

type Backend = 'SQLite' | 'IndexedDB'
type Values = typeof settings.commonMobile.offlineDB.dbValues

beforeAll(async () => {
  sessionStorage.setItem('simulatedBridge', '')
  await import('../platform/simulatedBridge.ts')
})

afterEach(() => vi.restoreAllMocks())

/** Initialises the database as a newly loaded page does. Returns whether this succeeded. */
function loadPage(backend: Backend, dbValues: Values): Promise<string> {
  Object.assign(settings.commonMobile.offlineDB, { dbTypePriority: [backend], dbName: `test ${backend}`, dbValues })
  ;(offlineDB._dbInstance as { close?(): void } | undefined)?.close?.()
  Object.assign(offlineDB, { _dbInstance: undefined, _dbType: undefined, _dbInstanceValid: true, _dbValueTypes: {} })
  return new Promise(resolve =>
    offlineDB.init(
      () => resolve('ready'),
      () => resolve('failed'),
    ),
  )
}

/** Returns the arguments of the callback. */
const set = (name: string, value: unknown) =>
  new Promise<unknown[]>(resolve => offlineDB.set(name, value, (...args: unknown[]) => resolve(args)))
const get = (name: string) => new Promise<unknown>(resolve => offlineDB.get(name, resolve))
const del = (name: string) => new Promise<void>(resolve => offlineDB.del(name, resolve))

const values: Values = [
  { name: 'last round', type: 'object' },
  { name: 'group', type: 'text' },
  { name: 'done', type: 'boolean' },
]

// IndexedDB doesn't convert values to their type, so a 1 stored as a boolean remains a 1.
test.each<[Backend, booleanFromNumber: unknown]>([
  ['SQLite', false],
  ['IndexedDB', 1],
])('%s stores values for the next page', async (backend, booleanFromNumber) => {
  expect(await loadPage(backend, values)).toBe('ready')
  await Promise.all([
    set('last round', { floor: 1 }),
    set('last round', { floor: 2 }),
    set('group', null),
    set('done', 1),
  ])

  expect(await loadPage(backend, [...values, { name: 'added later', type: 'integer' }])).toBe('ready')
  expect(await Promise.all(['last round', 'group', 'done', 'added later'].map(get))).toEqual([
    { floor: 2 },
    null,
    booleanFromNumber,
    undefined,
  ])
  expect(await set('added later', 7)).toEqual([])
  await set('last round', undefined)
  await del('group')
  expect(await Promise.all(['last round', 'group', 'added later'].map(get))).toEqual([undefined, undefined, 7])
})

test.each<Backend>(['SQLite', 'IndexedDB'])(
  '%s runs the callback even if a call fails, and logs the reason',
  async backend => {
    const errors = vi.spyOn(console, 'error').mockImplementation(() => {})
    await loadPage(backend, values)
    await set('unknown', 'a secret')
    expect(await get('unknown')).toBeUndefined()
    await del('unknown')
    expect(errors).toHaveBeenCalledTimes(3)
    expect(errors.mock.calls.join()).not.toContain('secret')
  },
)

test('opens the database again if the browser has closed it', async () => {
  await loadPage('IndexedDB', values)
  const database = offlineDB._dbInstance as IDBDatabase
  database.close()
  database.dispatchEvent(new Event('close'))
  await set('group', 'north')
  expect(await get('group')).toBe('north')
})

test('init fails for an unknown type, and later calls still run their callbacks', async () => {
  const errors = vi.spyOn(console, 'error').mockImplementation(() => {})
  expect(await loadPage('SQLite', [{ name: 'when', type: 'date' as 'text' }])).toBe('failed')
  expect(errors.mock.calls[0]![0]).toContain('Unknown offline DB value type: date')
  expect(await get('when')).toBeUndefined()
})

test('runs the callback even if the SQL database cannot be opened or a record cannot be converted', async () => {
  const errors = vi.spyOn(console, 'error').mockImplementation(() => {})
  await loadPage('SQLite', values)
  const circularRecord: { self?: object } = {}
  circularRecord.self = circularRecord
  await set('last round', circularRecord)
  vi.spyOn(window.bridge!, 'openDatabase').mockImplementation(() => {
    throw new Error('The disk is full.')
  })
  expect(await loadPage('SQLite', values)).toBe('failed')
  await set('group', null)
  expect(await get('group')).toBeUndefined()
  expect(errors.mock.calls.map(([text]) => text.split(': ')[0])).toEqual([
    'Could not set value in offline DB',
    'Could not setup SQLite offline DB',
    'Could not set value in offline DB',
    'Could not get value in offline DB',
  ])
})
