import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { successfulResult } from '../core/deferred.ts'
import { frameworkOf } from '../core/framework.ts'
import { hooks } from '../core/hooks.ts'
import { retryIfLost } from '../core/lostResponses.ts'
import { createOperationCatalogue } from './catalogue.ts'
import type { Catalogue } from './catalogueTypes.ts'
import { callAsPromise, getServerTime } from './dataSources.ts'
import { callServer } from './serverCalls.ts'
import { createBrowserTransport } from './transport.ts'
import type { FrameworkVersion } from './versions.ts'

interface FakeResponse {
  /** The server gets the request, but never responds. */
  isMissing?: boolean
  status?: number
  text?: string
  contentType?: string
}

interface SentRequest {
  method: string
  url: string
  headers: Record<string, string>
  body: unknown
  withCredentials: boolean
}

/** The response to the next requests. */
let nextResponse: FakeResponse
let sentRequests: SentRequest[]
/** The names of the callbacks in the order in which they ran, the contents of responses, and the ends of tasks. */
let log: unknown[]

/** Replaces `XMLHttpRequest`. The response arrives asynchronously. */
class FakeXMLHttpRequest extends EventTarget {
  upload = new EventTarget()
  withCredentials = false
  responseType = ''
  status = 0
  statusText = ''
  private openedRequest = { method: '', url: '', headers: {} as Record<string, string> }

  open(method: string, url: string) {
    this.openedRequest = { method, url: url.replace(/_=\d+$/, '_=now'), headers: {} }
  }
  setRequestHeader(name: string, value: string) {
    this.openedRequest.headers[name] = value
  }
  overrideMimeType() {}
  send(body: unknown) {
    sentRequests.push({ ...this.openedRequest, body, withCredentials: this.withCredentials })
    if (body instanceof FormData) this.upload.dispatchEvent(new ProgressEvent('progress'))
    if (nextResponse.isMissing) return
    setTimeout(() => {
      this.status = nextResponse.status ?? 200
      this.dispatchEvent(new Event('loadend'))
      log.push('end of task')
    })
  }
  abort() {
    this.dispatchEvent(new Event('loadend'))
  }
  getResponseHeader() {
    return nextResponse.contentType ?? null
  }
  get responseText() {
    if (this.responseType) throw new DOMException('The response is not a text.', 'InvalidStateError')
    return nextResponse.text ?? ''
  }
  get response() {
    return new Blob([nextResponse.text ?? ''])
  }
}

const callbackNames = [
  ...['onUnauthorized', 'onForbidden', 'onBadRequest', 'onNotFound', 'onNotUnique', 'onNoContent', 'onError'],
  ...['onAnyError', 'onAnyErrorExceptBadRequest', 'onAnyErrorExceptNoContent', 'onStart', 'onProgress', 'onComplete'],
]
const events = Object.fromEntries(callbackNames.map(name => [name, () => log.push(name)]))
const onSuccess = (content: unknown) => log.push({ content })

function createTestCatalogue<V extends FrameworkVersion>(framework: V): Catalogue<V> {
  return createOperationCatalogue({ framework, transport: createBrowserTransport(frameworkOf(framework)) })
}
const catalogue = createTestCatalogue('2.6')

/** Calls an operation, waits for `onComplete`, and returns the log without `onStart` and the ends of tasks. */
async function logCallbacks(callOperation: () => void) {
  log = []
  callOperation()
  await expect.poll(() => log).toContain('onComplete')
  return log.filter(entry => entry !== 'onStart' && entry !== 'end of task')
}

function useFakeTimers() {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
}

const originalHooks = { ...hooks }

beforeEach(() => {
  vi.stubGlobal('XMLHttpRequest', FakeXMLHttpRequest)
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  nextResponse = {}
  sentRequests = []
  Object.assign(hooks, {
    getDatasourceUri: (type: string, callback: (uri: string) => void) => callback(`http://${type}`),
    setRequestHeaders: (xhr: FakeXMLHttpRequest) => xhr.setRequestHeader('tdTokenId', 'token'),
    onUnauthorized: ({ status }: { status: number }) => log.push(`hook after ${status}`),
  })
})

afterEach(() => {
  Object.assign(hooks, originalHooks)
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

test('calls onSuccess and then onComplete, in the same task', async () => {
  nextResponse = { text: '{"id":7}' }
  await logCallbacks(() => catalogue.building.get(7, undefined, onSuccess, events))
  expect(log).toEqual(['onStart', { content: { id: 7 } }, 'onComplete', 'end of task'])
})

test("sends requests to the page's own host if the server's URL is empty", async () => {
  hooks.getDatasourceUri = (_type, callback) => callback('')
  await logCallbacks(() => catalogue.building.get(7, undefined, onSuccess, events))
  expect(sentRequests.map(({ url }) => url)).toEqual(['/rest/v1/building/7?_=now'])
  const onAddress = vi.fn()
  catalogue.building.property.outputValue.excel.fullUri(7, 3, onAddress)
  expect(onAddress.mock.lastCall?.[0]).toMatch(/^\/rest\/v1\/building\/7\//)
})

test.each<[FakeResponse, unknown[]]>([
  [{ status: 204 }, [{ content: undefined }]],
  [{ status: 200, text: '' }, ['onError', 'onAnyError', 'onAnyErrorExceptNoContent', 'onAnyErrorExceptBadRequest']],
  [{ status: 0 }, ['onError', 'onAnyError', 'onAnyErrorExceptNoContent', 'onAnyErrorExceptBadRequest']],
  [{ status: 400 }, ['onBadRequest', 'onAnyError', 'onAnyErrorExceptNoContent']],
  [
    { status: 401 },
    ['hook after 401', 'onUnauthorized', 'onAnyError', 'onAnyErrorExceptBadRequest', 'onAnyErrorExceptNoContent'],
  ],
  [
    { status: 403 },
    ['hook after 403', 'onForbidden', 'onAnyError', 'onAnyErrorExceptNoContent', 'onAnyErrorExceptBadRequest'],
  ],
  [{ status: 404 }, ['onNotFound', 'onAnyError', 'onAnyErrorExceptNoContent', 'onAnyErrorExceptBadRequest']],
  [
    { status: 406, text: 'Not unique' },
    ['onNotUnique', 'onAnyError', 'onAnyErrorExceptNoContent', 'onAnyErrorExceptBadRequest'],
  ],
  [
    { status: 406, text: 'Not unique\n' },
    ['onError', 'onAnyError', 'onAnyErrorExceptNoContent', 'onAnyErrorExceptBadRequest'],
  ],
  [{ status: 500 }, ['onError', 'onAnyError', 'onAnyErrorExceptNoContent', 'onAnyErrorExceptBadRequest']],
])('after the response %j, calls %j', async (response, callbacks) => {
  nextResponse = response
  const calledCallbacks = await logCallbacks(() => catalogue.building.get(7, undefined, onSuccess, events))
  expect(calledCallbacks).toEqual([...callbacks, 'onComplete'])
})

test('a request fails after a minute without a response, or after five minutes if the operation is slow', () => {
  useFakeTimers()
  nextResponse = { isMissing: true }
  const failures: string[] = []
  const logFailure = (name: string) => ({ onAnyError: () => failures.push(name) })
  catalogue.building.get(7, undefined, onSuccess, logFailure('read'))
  catalogue.building.del(7, onSuccess, logFailure('change'))
  catalogue.errand.errandTypePhaseTypeFlow.execute(7, 1, undefined, onSuccess, logFailure('flow'))
  vi.advanceTimersByTime(59_000)
  expect(failures).toEqual([])
  // An upload restarts the timeouts of the other requests, because the browser may not have sent them yet.
  catalogue.workspace.documentFile.upload(7, new FormData(), onSuccess, logFailure('upload'))
  vi.advanceTimersByTime(59_000)
  expect(failures).toEqual([])
  // After the timeout, requests wait half a second for responses that arrived while the phone was asleep.
  vi.advanceTimersByTime(1_000)
  expect(failures).toEqual([])
  vi.advanceTimersByTime(500)
  expect(failures).toEqual(['read', 'change', 'upload'])
  vi.advanceTimersByTime(240_000)
  expect(failures).toEqual(['read', 'change', 'upload', 'flow'])
})

test.each([
  ["doesn't restart the timeouts of a few requests", 2, 2],
  ['restarts the timeouts if there are so many requests that the browser queues some', 7, 0],
])('a response to another request %s', (_behaviour, requestCount, expectedFailures) => {
  useFakeTimers()
  const onAnyError = vi.fn()
  nextResponse = { isMissing: true }
  for (let id = 0; id < requestCount; id++) catalogue.building.get(id, undefined, onSuccess, { onAnyError })
  vi.advanceTimersByTime(50_000)
  nextResponse = { text: '{}' }
  catalogue.building.get(7, undefined, onSuccess)
  vi.advanceTimersByTime(50_000)
  expect(onAnyError).toHaveBeenCalledTimes(expectedFailures)
  // Requests that fail don't restart the timeouts of the others.
  vi.advanceTimersByTime(11_000)
  expect(onAnyError).toHaveBeenCalledTimes(requestCount)
})

test.each(['2.2', '2.4'] as const)("in framework %s, a callback that throws doesn't repeat a change", version => {
  useFakeTimers()
  const showInConsole = vi.spyOn(console, 'error').mockReturnValue()
  const deleteBuilding = () => callServer(createTestCatalogue(version).building.del, 7)
  const throwError = vi.fn(() => {
    throw new TypeError('An error in a script')
  })
  retryIfLost(deleteBuilding, () => successfulResult(false), Boolean).done(throwError, throwError)
  vi.runAllTimers()
  expect([throwError.mock.calls.length, sentRequests.length]).toEqual([1, 1])
  expect(showInConsole).toHaveBeenCalledExactlyOnceWith(new TypeError('An error in a script'))
})

test('encodes queries and bodies, and sets the headers', () => {
  const { buildings, components, documentFile, navigation, workspace } = catalogue
  components.infos.get({ id: [1, 2], none: [], absent: null, 'a b': 'c d' })
  buildings.infos.charts.get([{ chart: 1 }], { id: [1] })
  navigation.update({ id: 7, name: 'North' } as never)
  navigation.del(7)
  workspace.documentFile.upload(7, new FormData())
  documentFile.get(7)
  expect(sentRequests.map(({ method, url }) => `${method} ${url.replace(/^http:\/\/[^/]+/, '')}`)).toEqual([
    'GET /rest/v1/component/info?id%5B%5D=1&id%5B%5D=2&absent=&a%20b=c%20d&_=now',
    'POST /rest/v1/building/info/chart?id%5B%5D=1',
    'PUT /rest/v1/navigation/7',
    'DELETE /rest/v1/navigation/7',
    'POST /rest/v1/workspace/7/documentfile',
    'GET /rest/v1/documentfile/7?_=now',
  ])
  expect(sentRequests.map(({ body }) => (body instanceof FormData ? 'form' : body))).toEqual([
    null,
    '[{"chart":1}]',
    '{"id":7,"name":"North"}',
    'true',
    'form',
    null,
  ])
  expect(sentRequests.map(({ headers }) => headers['Content-Type'])).toEqual([
    undefined,
    ...Array(3).fill('application/json'),
    undefined,
    undefined,
  ])
  expect(sentRequests.every(({ headers }) => headers['tdTokenId'] === 'token')).toBe(true)
})

test.each([
  ['application/json; charset=utf-8', { id: 7 }],
  ['text/plain', '{"id":7}'],
])('an upload reports its progress, and its response of the type %s is %j', async (contentType, content) => {
  nextResponse = { text: '{"id":7}', contentType }
  const upload = () => catalogue.workspace.documentFile.upload(7, new FormData(), onSuccess, events)
  expect(await logCallbacks(upload)).toEqual(['onProgress', { content }, 'onComplete'])
})

test('returns a file as a data URL, after onComplete', async () => {
  const loadFile = () => catalogue.documentFile.data.get(7, undefined, onSuccess, events)
  nextResponse = { text: 'abc', contentType: 'image/png; charset=x' }
  await logCallbacks(loadFile)
  await expect.poll(() => log.at(-1)).toEqual({ content: 'data:image/png; charset=x;base64,YWJj' })
  nextResponse = { status: 404 }
  expect(await logCallbacks(loadFile)).toContain('onNotFound')
})

test.each(['2.4', '2.6'] as const)('parses a long response in framework %s, or reports its failure', async version => {
  const longResponseEvents = { ...events, isLongResponse: true }
  const loadBuildings = () => createTestCatalogue(version).buildings.get(undefined, onSuccess, longResponseEvents)
  nextResponse = { text: '[{"id":7}]' }
  expect(await logCallbacks(loadBuildings)).toEqual([{ content: [{ id: 7 }] }, 'onComplete'])
  for (const failure of [{ text: '<p>Gateway</p>' }, { status: 500 }, { status: 0 }]) {
    nextResponse = failure
    expect(await logCallbacks(loadBuildings)).toContain('onAnyError')
  }
})

test('fails without a request if there is no server, the id is a dot segment, or a deletion has no id', async () => {
  const { building, component } = catalogue
  const callbacks = ['onError', 'onAnyError', 'onAnyErrorExceptNoContent', 'onAnyErrorExceptBadRequest', 'onComplete']
  expect(await logCallbacks(() => component.uid.get('..', undefined, onSuccess, events))).toEqual(callbacks)
  expect(await logCallbacks(() => building.del('', onSuccess, events))).toEqual(callbacks)
  hooks.getDatasourceUri = (_type, callback) => callback(undefined)
  expect(await logCallbacks(() => building.get(7, undefined, onSuccess, events))).toEqual(callbacks)
  building.property.outputValue.excel.fullUri(7, 3, () => expect.unreachable())
  expect(sentRequests).toEqual([])
})

test('sends cookies to other hosts only before framework 1.23', () => {
  for (const framework of ['1.22', '1.23', '2.6'] as const) createTestCatalogue(framework).building.get(7)
  expect(sentRequests.map(({ withCredentials }) => withCredentials)).toEqual([true, false, false])
})

test('in frameworks 2.2 to 2.4, an empty response is a success, and errors are reported as bad requests', async () => {
  const { building } = createTestCatalogue('2.4')
  const callbacks = await logCallbacks(() => building.get(7, {}, onSuccess, events))
  expect(callbacks).toEqual([{ content: '' }, 'onComplete'])
  expect(sentRequests[0]).toMatchObject({
    url: expect.stringMatching(/7\?$/),
    headers: { tdAppId: '3', tdTokenId: 'null' },
  })
  nextResponse = { text: 'not JSON' }
  log = []
  const failure = { status: 400, statusText: 'Bad Request', responseText: expect.any(SyntaxError) }
  await expect(callAsPromise(building.get, [7, {}], events)).rejects.toEqual(failure)
  expect(log).toContain('onError')
})

test('callAsPromise returns a promise, and runs the failure callbacks and the hook a second time', async () => {
  nextResponse = { text: '{"id":7}' }
  await expect(callAsPromise(catalogue.building.get, [7, undefined])).resolves.toEqual({ id: 7 })
  nextResponse = { status: 401 }
  log = []
  await expect(callAsPromise(catalogue.building.get, [7, undefined], events)).rejects.toMatchObject({ status: 401 })
  expect(log.filter(name => name === 'hook after 401')).toHaveLength(2)
  expect(log).toContain('onUnauthorized')
})

test("getServerTime returns the server's time, or the device's time if the request fails", async () => {
  nextResponse = { text: '1000' }
  expect(await getServerTime()).toBeLessThan(10_000)
  nextResponse = { status: 500 }
  expect(await getServerTime()).toBeGreaterThan(Date.now() - 10_000)
})
