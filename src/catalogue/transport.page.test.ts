import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { successfulResult } from '../core/deferred.ts'
import { frameworkOf } from '../core/framework.ts'
import { hooks } from '../core/hooks.ts'
import { retryIfLost } from '../core/lostResponses.ts'
import { createCatalogue } from './catalogue.ts'
import type { Catalogue } from './catalogueTypes.ts'
import { dataSourceWrapper, getServerTime } from './dataSources.ts'
import { callServer as resultOf } from './serverCalls.ts'
import { browserTransport } from './transport.ts'
import type { FrameworkVersion } from './versions.ts'

interface Reply {
  /** The server has taken the request and says nothing. */
  silent?: boolean
  status?: number
  text?: string
  type?: string
}

/** What the server answers next, and what it has been asked. */
let reply: Reply
let asked: { method: string; url: string; headers: Record<string, string>; body: unknown; withCredentials: boolean }[]
/** The callbacks in the order in which they ran, and the turns between them. */
let heard: unknown[]

/** Stands for the browser's request object; the answer comes in a later turn. */
class Request extends EventTarget {
  upload = new EventTarget()
  withCredentials = false
  responseType = ''
  status = 0
  statusText = ''
  private sending = { method: '', url: '', headers: {} as Record<string, string> }

  open(method: string, url: string) {
    this.sending = { method, url: url.replace(/_=\d+$/, '_=now'), headers: {} }
  }
  setRequestHeader(name: string, value: string) {
    this.sending.headers[name] = value
  }
  overrideMimeType() {}
  send(body: unknown) {
    asked.push({ ...this.sending, body, withCredentials: this.withCredentials })
    if (body instanceof FormData) this.upload.dispatchEvent(new ProgressEvent('progress'))
    if (reply.silent) return
    setTimeout(() => {
      this.status = reply.status ?? 200
      this.dispatchEvent(new Event('loadend'))
      heard.push('end of turn')
    })
  }
  abort() {
    this.dispatchEvent(new Event('loadend'))
  }
  getResponseHeader() {
    return reply.type ?? null
  }
  get responseText() {
    if (this.responseType) throw new DOMException('The answer is no text.', 'InvalidStateError')
    return reply.text ?? ''
  }
  get response() {
    return new Blob([reply.text ?? ''])
  }
}

const callbackNames = [
  ...['onUnauthorized', 'onForbidden', 'onBadRequest', 'onNotFound', 'onNotUnique', 'onNoContent', 'onError'],
  ...['onAnyError', 'onAnyErrorExceptBadRequest', 'onAnyErrorExceptNoContent', 'onStart', 'onProgress', 'onComplete'],
]
const events = Object.fromEntries(callbackNames.map(name => [name, () => heard.push(name)]))
const onSuccess = (answer: unknown) => heard.push({ answer })

const catalogueOf = <V extends FrameworkVersion>(framework: V): Catalogue<V> =>
  createCatalogue({ framework, transport: browserTransport(frameworkOf(framework)) })
const current = catalogueOf('2.6')

/** Calls an operation and waits until its callbacks have run. */
async function ask(call: () => void) {
  heard = []
  call()
  await expect.poll(() => heard).toContain('onComplete')
  return heard.filter(name => name !== 'onStart' && name !== 'end of turn')
}

const originalHooks = { ...hooks }

beforeEach(() => {
  vi.stubGlobal('XMLHttpRequest', Request)
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  reply = {}
  asked = []
  Object.assign(hooks, {
    getDatasourceUri: (type: string, callback: (uri: string) => void) => callback(`http://${type}`),
    setRequestHeaders: (request: Request) => request.setRequestHeader('tdTokenId', 'token'),
    onUnauthorized: ({ status }: { status: number }) => heard.push(`refused with ${status}`),
  })
})

afterEach(() => {
  Object.assign(hooks, originalHooks)
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

test('a success is told before the end, in one turn', async () => {
  reply = { text: '{"id":7}' }
  await ask(() => current.building.get(7, undefined, onSuccess, events))
  expect(heard).toEqual(['onStart', { answer: { id: 7 } }, 'onComplete', 'end of turn'])
})

test('a server without an address of its own is the host of the page', async () => {
  hooks.getDatasourceUri = (_type, callback) => callback('')
  await ask(() => current.building.get(7, undefined, onSuccess, events))
  expect(asked.map(({ url }) => url)).toEqual(['/rest/v1/building/7?_=now'])
  const answer = vi.fn()
  current.building.property.outputValue.excel.fullUri(7, 3, answer)
  expect(answer.mock.lastCall?.[0]).toMatch(/^\/rest\/v1\/building\/7\//)
})

test.each<[Reply, unknown[]]>([
  [{ status: 204 }, [{ answer: undefined }]],
  [{ status: 200, text: '' }, ['onError', 'onAnyError', 'onAnyErrorExceptNoContent', 'onAnyErrorExceptBadRequest']],
  [{ status: 0 }, ['onError', 'onAnyError', 'onAnyErrorExceptNoContent', 'onAnyErrorExceptBadRequest']],
  [{ status: 400 }, ['onBadRequest', 'onAnyError', 'onAnyErrorExceptNoContent']],
  [
    { status: 401 },
    ['refused with 401', 'onUnauthorized', 'onAnyError', 'onAnyErrorExceptBadRequest', 'onAnyErrorExceptNoContent'],
  ],
  [
    { status: 403 },
    ['refused with 403', 'onForbidden', 'onAnyError', 'onAnyErrorExceptNoContent', 'onAnyErrorExceptBadRequest'],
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
])('the answer %j is told to %j', async (answer, callbacks) => {
  reply = answer
  expect(await ask(() => current.building.get(7, undefined, onSuccess, events))).toEqual([...callbacks, 'onComplete'])
})

test('a request has failed after a minute of silence, one that takes long after five', () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  reply = { silent: true }
  const ended: string[] = []
  const telling = (name: string) => ({ onAnyError: () => ended.push(name) })
  current.building.get(7, undefined, onSuccess, telling('read'))
  current.building.del(7, onSuccess, telling('change'))
  current.errand.errandTypePhaseTypeFlow.execute(7, 1, undefined, onSuccess, telling('flow'))
  vi.advanceTimersByTime(59_000)
  expect(ended).toEqual([])
  // The browser may hold other requests back while an upload gets on.
  current.workspace.documentFile.upload(7, new FormData(), onSuccess, telling('upload'))
  vi.advanceTimersByTime(59_000)
  expect(ended).toEqual([])
  // An answer that has come while the phone slept is handed on after the timers that ran out in its sleep.
  vi.advanceTimersByTime(1_000)
  expect(ended).toEqual([])
  vi.advanceTimersByTime(500)
  expect(ended).toEqual(['read', 'change', 'upload'])
  vi.advanceTimersByTime(240_000)
  expect(ended).toEqual(['read', 'change', 'upload', 'flow'])
})

test.each([
  ['a few requests are not', 2, 2],
  ['as many as a browser holds back are', 7, 0],
])('while others are answered, %s given more time', (_which, count, failedByThen) => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const onAnyError = vi.fn()
  reply = { silent: true }
  for (let id = 0; id < count; id++) current.building.get(id, undefined, onSuccess, { onAnyError })
  vi.advanceTimersByTime(50_000)
  reply = { text: '{}' }
  current.building.get(7, undefined, onSuccess)
  vi.advanceTimersByTime(50_000)
  expect(onAnyError).toHaveBeenCalledTimes(failedByThen)
  // What has failed tells nothing of the server: the others don't wait for it.
  vi.advanceTimersByTime(11_000)
  expect(onAnyError).toHaveBeenCalledTimes(count)
})

test.each(['2.2', '2.4'] as const)('in %s an error in what follows a change sends nothing again', version => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const del = () => resultOf(catalogueOf(version).building.del, 7)
  const follow = vi.fn(() => {
    throw new TypeError('A fault in a script')
  })
  retryIfLost(del, () => successfulResult(false), Boolean).done(follow, follow)
  vi.runAllTimers()
  expect([follow.mock.calls.length, asked.length]).toEqual([1, 1])
})

test('queries, bodies and headers are written as the server reads them', () => {
  const { buildings, components, documentFile, navigation, workspace } = current
  components.infos.get({ id: [1, 2], none: [], absent: null, 'a b': 'c d' })
  buildings.infos.charts.get([{ chart: 1 }], { id: [1] })
  navigation.update({ id: 7, name: 'North' } as never)
  navigation.del(7)
  workspace.documentFile.upload(7, new FormData())
  documentFile.get(7)
  expect(asked.map(({ method, url }) => `${method} ${url.replace(/^http:\/\/[^/]+/, '')}`)).toEqual([
    'GET /rest/v1/component/info?id%5B%5D=1&id%5B%5D=2&absent=&a%20b=c%20d&_=now',
    'POST /rest/v1/building/info/chart?id%5B%5D=1',
    'PUT /rest/v1/navigation/7',
    'DELETE /rest/v1/navigation/7',
    'POST /rest/v1/workspace/7/documentfile',
    'GET /rest/v1/documentfile/7?_=now',
  ])
  expect(asked.map(({ body }) => (body instanceof FormData ? 'form' : body))).toEqual([
    null,
    '[{"chart":1}]',
    '{"id":7,"name":"North"}',
    'true',
    'form',
    null,
  ])
  expect(asked.map(({ headers }) => headers['Content-Type'])).toEqual([
    undefined,
    ...Array(3).fill('application/json'),
    undefined,
    undefined,
  ])
  expect(asked.every(({ headers }) => headers['tdTokenId'] === 'token')).toBe(true)
})

test.each([
  ['application/json; charset=utf-8', { id: 7 }],
  ['text/plain', '{"id":7}'],
])('an upload tells its progress, and its answer of the type %s is %j', async (type, answer) => {
  reply = { text: '{"id":7}', type }
  const upload = () => current.workspace.documentFile.upload(7, new FormData(), onSuccess, events)
  expect(await ask(upload)).toEqual(['onProgress', { answer }, 'onComplete'])
})

test('a file comes as a data address when its request is over', async () => {
  reply = { text: 'abc', type: 'image/png; charset=x' }
  await ask(() => current.documentFile.data.get(7, undefined, onSuccess, events))
  await expect.poll(() => heard.at(-1)).toEqual({ answer: 'data:image/png; charset=x;base64,YWJj' })
  reply = { status: 404 }
  expect(await ask(() => current.documentFile.data.get(7, undefined, onSuccess, events))).toContain('onNotFound')
})

test.each(['2.4', '2.6'] as const)(
  'a long list comes bit by bit in framework %s, or fails as any other',
  async version => {
    const askLong = () => catalogueOf(version).buildings.get(undefined, onSuccess, { ...events, isLongResponse: true })
    reply = { text: '[{"id":7}]' }
    expect(await ask(askLong)).toEqual([{ answer: [{ id: 7 }] }, 'onComplete'])
    for (const failing of [{ text: '<p>Gateway</p>' }, { status: 500 }, { status: 0 }]) {
      reply = failing
      expect(await ask(askLong)).toContain('onAnyError')
    }
  },
)

test('what cannot be sent fails in a later turn: no server, no id to delete, an id that a browser folds away', async () => {
  const { building, component } = current
  const failed = ['onError', 'onAnyError', 'onAnyErrorExceptNoContent', 'onAnyErrorExceptBadRequest', 'onComplete']
  expect(await ask(() => component.uid.get('..', undefined, onSuccess, events))).toEqual(failed)
  expect(await ask(() => building.del('', onSuccess, events))).toEqual(failed)
  hooks.getDatasourceUri = (_type, callback) => callback(undefined)
  expect(await ask(() => building.get(7, undefined, onSuccess, events))).toEqual(failed)
  building.property.outputValue.excel.fullUri(7, 3, () => expect.unreachable())
  expect(asked).toEqual([])
})

test('frameworks differ in cookies, and 2.2 to 2.4 in how they ask and what counts as a success', async () => {
  for (const framework of ['1.22', '1.23', '2.6'] as const) catalogueOf(framework).building.get(7)
  expect(asked.map(({ withCredentials }) => withCredentials)).toEqual([true, false, false])

  const { building } = catalogueOf('2.4')
  asked = []
  expect(await ask(() => building.get(7, {}, onSuccess, events))).toEqual([{ answer: '' }, 'onComplete'])
  expect(asked[0]).toMatchObject({ url: expect.stringMatching(/7\?$/), headers: { tdAppId: '3', tdTokenId: 'null' } })
  reply = { text: 'no JSON' }
  heard = []
  const made = { status: 400, statusText: 'Bad Request', responseText: expect.any(SyntaxError) }
  await expect(dataSourceWrapper(building.get, [7, {}], events)).rejects.toEqual(made)
  expect(heard).toContain('onError')
})

test('the wrapper promises the answer, and tells a refusal to the caller as well', async () => {
  reply = { text: '{"id":7}' }
  await expect(dataSourceWrapper(current.building.get, [7, undefined])).resolves.toEqual({ id: 7 })
  reply = { status: 401 }
  heard = []
  await expect(dataSourceWrapper(current.building.get, [7, undefined], events)).rejects.toMatchObject({ status: 401 })
  expect(heard.filter(name => name === 'refused with 401')).toHaveLength(2)
  expect(heard).toContain('onUnauthorized')
})

test("the server's time is its own, or the device's when it does not answer", async () => {
  reply = { text: '1000' }
  expect(await getServerTime()).toBeLessThan(10_000)
  reply = { status: 500 }
  expect(await getServerTime()).toBeGreaterThan(Date.now() - 10_000)
})
