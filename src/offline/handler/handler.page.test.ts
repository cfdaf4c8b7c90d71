import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { hooks } from '../../core/hooks.ts'
import { offline } from '../offline.ts'
import { createOfflineHandler, type Host, type OfflineHandler } from './handler.ts'

/** What the server knows, and the changes that it was sent. */
let objects: { id: number; valueData: unknown }[]
let sent: string[]
/** Holds up the server's answers. */
let pause: Promise<void> | undefined
let user = 0

beforeEach(() => {
  user++
  objects = [7, 8].map(id => ({ id, valueData: null }))
  sent = []
  pause = undefined
  offline.forceOnline()
  const answer = async (address: string, { method, headers, body }: RequestInit) => {
    if (!offline.isOnline()) throw new TypeError('Failed to fetch')
    await pause
    const id = Number(/surveyinstanceobject\/(\d+)/.exec(address)?.[1])
    if (method === 'GET') return Response.json(id ? objects.find(it => it.id === id) : objects)
    sent.push(`${(headers as Record<string, string>)['tdTokenId']}: ${method} ${id} ${body}`)
    objects = objects.map(it => (it.id === id ? { id, valueData: JSON.parse(String(body)) } : it))
    return Response.json(true)
  }
  vi.stubGlobal('fetch', vi.fn(answer))
})

afterEach(() => {
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
  vi.useRealTimers()
  offline.reset()
  delete hooks.offlineDataHandler
})

function newHandler(more: Partial<Host> = {}, name = `user ${user}`): OfflineHandler {
  const handler = createOfflineHandler({
    connect: async () => ({ user: name, base: 'http://data.test', headers: { tdTokenId: name } }),
    onLost: vi.fn(),
    onSignedOut: vi.fn(),
    ...more,
  })
  hooks.offlineDataHandler = handler
  return handler
}

const read = (handler: OfflineHandler, CBID: number, args: object | undefined) =>
  new Promise<unknown>(resolve => handler.getDataByCBID(CBID, args, resolve))
const submit = (handler: OfflineHandler, surveyInstanceObjectId: number, statusId: number) =>
  new Promise<unknown>(resolve =>
    handler.updateDataByCBID(134, { surveyInstanceObjectId, submitData: { statusId } }, resolve),
  )
const onFloor = { surveyInstanceId: 1, floorUid: 'f' }

test('without a network it answers what it knows, with the changes, which survive the page and go out once', async () => {
  const handler = newHandler()
  expect(handler.hasChanges!()).toBe(true)
  handler.received!(155, onFloor, objects)
  await handler.changes()
  expect(handler.hasChanges!()).toBe(false)

  offline.forceOffline()
  expect(await submit(handler, 7, 2)).toBe(true)
  const known = [
    { id: 7, valueData: { statusId: 2 } },
    { id: 8, valueData: null },
  ]
  expect(await read(handler, 155, { ...onFloor, surveyInstanceId: '1' })).toEqual(known)
  expect(await read(handler, 139, { surveyInstanceObjectId: 9 })).toBeUndefined()
  handler.received!(165, undefined, 'the set-up')
  expect(await read(handler, 165, undefined)).toBe('the set-up')

  const [tab, otherTab] = [newHandler(), newHandler()]
  expect(await tab.changes()).toHaveLength(1)
  await otherTab.changes()
  offline.forceOnline()
  for (const each of [tab, otherTab, tab]) each.sync()
  await expect.poll(() => [tab.hasChanges!(), otherTab.hasChanges!()]).toEqual([false, false])
  expect(sent).toEqual([`user ${user}: POST 7 {"statusId":2}`])
  offline.forceOffline()
  expect(await read(tab, 155, onFloor)).toEqual(known)
})

test("nobody's changes go out in another user's name", async () => {
  offline.forceOffline()
  await submit(newHandler(), 7, 2)
  offline.forceOnline()
  const other = newHandler({}, `another ${user}`)
  expect(await other.changes()).toEqual([])
  await new Promise<void>(resolve => other.checkUpdateQueue(resolve))
  expect(sent).toEqual([])
})

test('while a change is on its way, a newer one waits, and every check is answered', async () => {
  const handler = newHandler()
  await submit(handler, 7, 2)
  let goOn = () => {}
  pause = new Promise(resolve => {
    goOn = resolve
  })
  const onEnd = vi.fn()
  handler.checkUpdateQueue(onEnd)
  handler.checkUpdateQueue(onEnd)
  await submit(handler, 7, 3)
  expect([handler.hasChanges!(), offline._uploadIsActive, sent]).toEqual([true, true, []])
  goOn()
  await expect.poll(() => onEnd.mock.calls.length).toBe(2)
  expect(sent.map(line => line.slice(-1 - '{"statusId":2}'.length))).toEqual([' {"statusId":2}', ' {"statusId":3}'])
})

test('a change that cannot be kept is told, and never called back; later ones are kept once the device can', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  const opening = vi.spyOn(indexedDB, 'open').mockImplementation(() => {
    throw new DOMException('The disk is full.')
  })
  const [onLost, onAnswer] = [vi.fn(), vi.fn()]
  const handler = newHandler({ onLost })
  handler.updateDataByCBID(134, { surveyInstanceObjectId: 7, submitData: {} }, onAnswer)
  await expect.poll(() => onLost.mock.calls.length).toBe(1)
  expect(onAnswer).not.toHaveBeenCalled()
  opening.mockRestore()
  vi.advanceTimersByTime(5000)
  expect(await submit(handler, 7, 2)).toBe(true)
})

test('changes are kept too after the browser has closed the database', async () => {
  const transactions = vi.spyOn(IDBDatabase.prototype, 'transaction')
  const handler = newHandler()
  await submit(handler, 7, 2)
  const database = transactions.mock.contexts.at(-1) as IDBDatabase
  database.close()
  database.dispatchEvent(new Event('close'))
  expect(await submit(handler, 7, 3)).toBe(true)
  expect(await handler.changes()).toHaveLength(2)
})

test('on a full device, changes that the server has leave the queue all the same', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const handler = newHandler()
  handler.received!(155, onFloor, objects)
  for (const id of [7, 8]) await submit(handler, id, 2)
  const { put } = IDBObjectStore.prototype
  vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(function (this: IDBObjectStore, ...record) {
    if (this.name === 'answers') throw new DOMException('The device is full.', 'QuotaExceededError')
    return put.apply(this, record)
  })
  await new Promise<void>(resolve => handler.checkUpdateQueue(resolve))
  expect([sent.length, handler.hasChanges!()]).toEqual([2, false])
})

test('a read that was answered before an upload and arrives after it knows of the change', async () => {
  const handler = newHandler()
  const [start, old] = [performance.now(), objects]
  await submit(handler, 7, 2)
  await new Promise<void>(resolve => handler.checkUpdateQueue(resolve))
  expect(handler.received!(155, onFloor, old, start)).toEqual(objects)
  await handler.changes()
  offline.forceOffline()
  expect(await read(handler, 155, onFloor)).toEqual(objects)
  expect(handler.received!(155, onFloor, old, performance.now() + 1)).toEqual(old)
})

test('after the clock was set back, changes go out and answers are renewed as before', async () => {
  const handler = newHandler()
  handler.received!(155, onFloor, objects)
  await submit(handler, 7, 2)
  vi.mocked(fetch).mockRejectedValueOnce(new TypeError('Failed to fetch'))
  const check = () => new Promise<void>(resolve => handler.checkUpdateQueue(resolve))
  await check()
  const [time, steadyTime] = [Date.now(), performance.now()]
  vi.spyOn(Date, 'now').mockReturnValue(time - 60 * 60_000)
  vi.spyOn(performance, 'now').mockReturnValue(steadyTime + 5000)
  await check()
  expect([sent.length, await handler.changes()]).toEqual([1, []])
  vi.mocked(fetch).mockClear()
  await new Promise<void>(resolve => handler.updateCacheByLightSync(resolve))
  expect(fetch).toHaveBeenCalledOnce()
})

test('an old answer that could not be renewed does not come back over a newer one', async () => {
  const now = vi.spyOn(Date, 'now').mockReturnValue(Date.now() - 10 * 60_000)
  const handler = newHandler()
  handler.received!(155, onFloor, 'old')
  await handler.changes()
  now.mockRestore()
  let fail = (_failure: Error) => {}
  pause = new Promise((_, reject) => {
    fail = reject
  })
  const renewed = new Promise<void>(resolve => handler.updateCacheByLightSync(resolve))
  await expect.poll(() => vi.mocked(fetch).mock.calls.length).toBe(1)
  handler.received!(155, onFloor, 'new')
  fail(new TypeError('Failed to fetch'))
  await renewed
  offline.forceOffline()
  expect(await read(handler, 155, onFloor)).toBe('new')
})
