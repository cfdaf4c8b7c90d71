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

/** What a page does that is opened, or loaded again. */
function open(backend: Backend, dbValues: Values): Promise<string> {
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

/** Answers what the callback gets. */
const set = (name: string, value: unknown) =>
  new Promise<unknown[]>(resolve => offlineDB.set(name, value, (...given: unknown[]) => resolve(given)))
const get = (name: string) => new Promise<unknown>(resolve => offlineDB.get(name, resolve))
const del = (name: string) => new Promise<void>(resolve => offlineDB.del(name, resolve))

const values: Values = [
  { name: 'last round', type: 'object' },
  { name: 'group', type: 'text' },
  { name: 'done', type: 'boolean' },
]

test.each<[Backend, done: unknown]>([
  ['SQLite', false],
  ['IndexedDB', 1],
])('%s keeps values from one page to the next', async (backend, done) => {
  expect(await open(backend, values)).toBe('ready')
  await Promise.all([
    set('last round', { floor: 1 }),
    set('last round', { floor: 2 }),
    set('group', null),
    set('done', 1),
  ])

  expect(await open(backend, [...values, { name: 'added later', type: 'integer' }])).toBe('ready')
  expect(await Promise.all(['last round', 'group', 'done', 'added later'].map(get))).toEqual([
    { floor: 2 },
    null,
    done,
    undefined,
  ])
  expect(await set('added later', 7)).toEqual([])
  await set('last round', undefined)
  await del('group')
  expect(await Promise.all(['last round', 'group', 'added later'].map(get))).toEqual([undefined, undefined, 7])
})

test.each<Backend>(['SQLite', 'IndexedDB'])('%s ends every call, also one that fails, and tells why', async backend => {
  const errors = vi.spyOn(console, 'error').mockImplementation(() => {})
  await open(backend, values)
  await set('unknown', 'a secret')
  expect(await get('unknown')).toBeUndefined()
  await del('unknown')
  expect(errors).toHaveBeenCalledTimes(3)
  expect(errors.mock.calls.join()).not.toContain('secret')
})

test('a database that the browser has closed is opened again by the next call', async () => {
  await open('IndexedDB', values)
  const database = offlineDB._dbInstance as IDBDatabase
  database.close()
  database.dispatchEvent(new Event('close'))
  await set('group', 'north')
  expect(await get('group')).toBe('north')
})

test('a type that nobody knows fails the set-up, and the calls after it still end', async () => {
  const errors = vi.spyOn(console, 'error').mockImplementation(() => {})
  expect(await open('SQLite', [{ name: 'when', type: 'date' as 'text' }])).toBe('failed')
  expect(errors.mock.calls[0]![0]).toContain('Unknown offline DB value type: date')
  expect(await get('when')).toBeUndefined()
})

test('where the SQL database does not open, and for a record that cannot be written, calls end too', async () => {
  const errors = vi.spyOn(console, 'error').mockImplementation(() => {})
  await open('SQLite', values)
  const circle: { self?: object } = {}
  circle.self = circle
  await set('last round', circle)
  vi.spyOn(window.bridge!, 'openDatabase').mockImplementation(() => {
    throw new Error('The disk is full.')
  })
  expect(await open('SQLite', values)).toBe('failed')
  await set('group', null)
  expect(await get('group')).toBeUndefined()
  expect(errors.mock.calls.map(([text]) => text.split(': ')[0])).toEqual([
    'Could not set value in offline DB',
    'Could not setup SQLite offline DB',
    'Could not set value in offline DB',
    'Could not get value in offline DB',
  ])
})
