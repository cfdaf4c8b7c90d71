import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { hooks } from '../../core/hooks.ts'
import { offline } from '../../offline/offline.ts'
import { operationIds } from '../../offline/operations/operationIds.ts'
import { createOfflineHandler, type HandlerOptions, type OfflineHandler } from './handler.ts'

/** The survey objects on the fake server. */
let objects: { id: number; valueData: unknown }[]
/** The changes that the server has received: the token, the method, the object's id and the body. */
let receivedChanges: string[]
/** The server only responds when this has resolved. */
let responseDelay: Promise<void> | undefined
/** Each test has a separate user, and therefore a separate database. */
let userNumber = 0

beforeEach(() => {
  userNumber++
  objects = [7, 8].map(id => ({ id, valueData: null }))
  receivedChanges = []
  responseDelay = undefined
  offline.forceOnline()
  const respond = async (url: string, { method, headers, body }: RequestInit) => {
    if (!offline.isOnline()) throw new TypeError('Failed to fetch')
    await responseDelay
    const id = Number(/surveyinstanceobject\/(\d+)/.exec(url)?.[1])
    if (method === 'GET') return Response.json(id ? objects.find(object => object.id === id) : objects)
    receivedChanges.push(`${(headers as Record<string, string>)['tdTokenId']}: ${method} ${id} ${body}`)
    objects = objects.map(object => (object.id === id ? { id, valueData: JSON.parse(String(body)) } : object))
    return Response.json(true)
  }
  vi.stubGlobal('fetch', vi.fn(respond))
})

afterEach(() => {
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
  vi.useRealTimers()
  offline.reset()
  delete hooks.offlineDataHandler
})

function createHandler(options: Partial<HandlerOptions> = {}, user = `user ${userNumber}`): OfflineHandler {
  const handler = createOfflineHandler({
    connect: async () => ({ user, baseUrl: 'http://data.test', headers: { tdTokenId: user } }),
    onChangeLost: vi.fn(),
    onSignInRequired: vi.fn(),
    ...options,
  })
  hooks.offlineDataHandler = handler
  return handler
}

const read = (handler: OfflineHandler, operationId: number, args: object | undefined) =>
  new Promise<unknown>(resolve => handler.getDataByCBID(operationId, args, resolve))
const submitStatus = (handler: OfflineHandler, surveyInstanceObjectId: number, statusId: number) =>
  new Promise<unknown>(resolve =>
    handler.updateDataByCBID(operationIds.submitValues, { surveyInstanceObjectId, submitData: { statusId } }, resolve),
  )
const upload = (handler: OfflineHandler) => new Promise<void>(resolve => handler.checkUpdateQueue(resolve))
/** The arguments of operation 155, which lists the survey objects on a floor. */
const floorArgs = { surveyInstanceId: 1, floorUid: 'f' }

test('applies waiting changes to cached responses, and uploads them once when there is a network again', async () => {
  const handler = createHandler()
  expect(handler.hasChanges!()).toBe(true)
  handler.received!(operationIds.surveyObjectsOnFloor, floorArgs, objects)
  await handler.getChanges()
  expect(handler.hasChanges!()).toBe(false)

  offline.forceOffline()
  expect(await submitStatus(handler, 7, 2)).toBe(true)
  const objectsWithChange = [
    { id: 7, valueData: { statusId: 2 } },
    { id: 8, valueData: null },
  ]
  expect(await read(handler, operationIds.surveyObjectsOnFloor, { ...floorArgs, surveyInstanceId: '1' })).toEqual(
    objectsWithChange,
  )
  expect(await read(handler, operationIds.surveyObject, { surveyInstanceObjectId: 9 })).toBeUndefined()
  handler.received!(operationIds.errorReportSetup, undefined, 'the set-up')
  expect(await read(handler, operationIds.errorReportSetup, undefined)).toBe('the set-up')

  const [tab, otherTab] = [createHandler(), createHandler()]
  expect(await tab.getChanges()).toHaveLength(1)
  await otherTab.getChanges()
  offline.forceOnline()
  for (const handlerOfTab of [tab, otherTab, tab]) handlerOfTab.sync()
  await expect.poll(() => [tab.hasChanges!(), otherTab.hasChanges!()]).toEqual([false, false])
  expect(receivedChanges).toEqual([`user ${userNumber}: POST 7 {"statusId":2}`])
  offline.forceOffline()
  expect(await read(tab, operationIds.surveyObjectsOnFloor, floorArgs)).toEqual(objectsWithChange)
})

test("does not upload a user's changes with another user's token", async () => {
  offline.forceOffline()
  await submitStatus(createHandler(), 7, 2)
  offline.forceOnline()
  const handlerOfOtherUser = createHandler({}, `another ${userNumber}`)
  expect(await handlerOfOtherUser.getChanges()).toEqual([])
  await upload(handlerOfOtherUser)
  expect(receivedChanges).toEqual([])
})

test('uploads a newer change after the pending one, and calls back after every checkUpdateQueue', async () => {
  const handler = createHandler()
  await submitStatus(handler, 7, 2)
  let resumeServer = () => {}
  responseDelay = new Promise(resolve => {
    resumeServer = resolve
  })
  const onEnd = vi.fn()
  handler.checkUpdateQueue(onEnd)
  handler.checkUpdateQueue(onEnd)
  await submitStatus(handler, 7, 3)
  expect([handler.hasChanges!(), offline._uploadIsActive, receivedChanges]).toEqual([true, true, []])
  resumeServer()
  await expect.poll(() => onEnd.mock.calls.length).toBe(2)
  expect(receivedChanges.map(line => line.slice(-1 - '{"statusId":2}'.length))).toEqual([
    ' {"statusId":2}',
    ' {"statusId":3}',
  ])
})

test('reports a change that cannot be stored instead of calling back, and stores later ones when it can', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  const openDatabase = vi.spyOn(indexedDB, 'open').mockImplementation(() => {
    throw new DOMException('The disk is full.')
  })
  const [onChangeLost, onResponse] = [vi.fn(), vi.fn()]
  const handler = createHandler({ onChangeLost })
  handler.updateDataByCBID(operationIds.submitValues, { surveyInstanceObjectId: 7, submitData: {} }, onResponse)
  await expect.poll(() => onChangeLost.mock.calls.length).toBe(1)
  expect(onResponse).not.toHaveBeenCalled()
  openDatabase.mockRestore()
  vi.advanceTimersByTime(5000)
  expect(await submitStatus(handler, 7, 2)).toBe(true)
})

test('opens the database again after the browser has closed it', async () => {
  const createTransaction = vi.spyOn(IDBDatabase.prototype, 'transaction')
  const handler = createHandler()
  await submitStatus(handler, 7, 2)
  const database = createTransaction.mock.contexts.at(-1) as IDBDatabase
  database.close()
  database.dispatchEvent(new Event('close'))
  expect(await submitStatus(handler, 7, 3)).toBe(true)
  expect(await handler.getChanges()).toHaveLength(2)
})

test('removes uploaded changes from the queue even if the device is too full to update the cache', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const handler = createHandler()
  handler.received!(operationIds.surveyObjectsOnFloor, floorArgs, objects)
  for (const id of [7, 8]) await submitStatus(handler, id, 2)
  const { put } = IDBObjectStore.prototype
  vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(function (this: IDBObjectStore, ...record) {
    if (this.name === 'responses') throw new DOMException('The device is full.', 'QuotaExceededError')
    return put.apply(this, record)
  })
  await upload(handler)
  expect([receivedChanges.length, handler.hasChanges!()]).toEqual([2, false])
})

test('applies an uploaded change to a response that was requested before the upload and arrives after it', async () => {
  const handler = createHandler()
  const [requestedAt, oldObjects] = [performance.now(), objects]
  await submitStatus(handler, 7, 2)
  await upload(handler)
  expect(handler.received!(operationIds.surveyObjectsOnFloor, floorArgs, oldObjects, requestedAt)).toEqual(objects)
  await handler.getChanges()
  offline.forceOffline()
  expect(await read(handler, operationIds.surveyObjectsOnFloor, floorArgs)).toEqual(objects)
  expect(handler.received!(operationIds.surveyObjectsOnFloor, floorArgs, oldObjects, performance.now() + 1)).toEqual(
    oldObjects,
  )
})

test('uploads changes and refreshes responses on time after the clock was set back', async () => {
  const handler = createHandler()
  handler.received!(operationIds.surveyObjectsOnFloor, floorArgs, objects)
  await submitStatus(handler, 7, 2)
  vi.mocked(fetch).mockRejectedValueOnce(new TypeError('Failed to fetch'))
  await upload(handler)
  const [clockTime, elapsedTime] = [Date.now(), performance.now()]
  vi.spyOn(Date, 'now').mockReturnValue(clockTime - 60 * 60_000)
  vi.spyOn(performance, 'now').mockReturnValue(elapsedTime + 5000)
  await upload(handler)
  expect([receivedChanges.length, await handler.getChanges()]).toEqual([1, []])
  vi.mocked(fetch).mockClear()
  await new Promise<void>(resolve => handler.updateCacheByLightSync(resolve))
  expect(fetch).toHaveBeenCalledOnce()
})

test('does not replace a newer response with the old one if a refresh fails', async () => {
  const clock = vi.spyOn(Date, 'now').mockReturnValue(Date.now() - 10 * 60_000)
  const handler = createHandler()
  handler.received!(operationIds.surveyObjectsOnFloor, floorArgs, 'old')
  await handler.getChanges()
  clock.mockRestore()
  let failRequest = (_failure: Error) => {}
  responseDelay = new Promise((_, reject) => {
    failRequest = reject
  })
  const refreshEnd = new Promise<void>(resolve => handler.updateCacheByLightSync(resolve))
  await expect.poll(() => vi.mocked(fetch).mock.calls.length).toBe(1)
  handler.received!(operationIds.surveyObjectsOnFloor, floorArgs, 'new')
  failRequest(new TypeError('Failed to fetch'))
  await refreshEnd
  offline.forceOffline()
  expect(await read(handler, operationIds.surveyObjectsOnFloor, floorArgs)).toBe('new')
})
