/**
 * The road by which the catalogue reaches a server from a browser. The app's hooks name the server and sign the request.
 * The caller hears of the end in one turn: `onSuccess` or the failure callbacks, then `onComplete`. Callers store the
 * answer in the first and start their next request in the last.
 */
import { vorhold } from '../account/vorhold.ts'
import type { FailedResponse } from '../core/failedResponse.ts'
import type { Framework } from '../core/framework.ts'
import { hooks } from '../core/hooks.ts'
import { settings } from '../core/settings.ts'
import { type HttpRequest, isSuccess, responseTimeout, send, withoutCache } from '../platform/http.ts'
import type { CatalogueRequest, Transport } from './catalogue.ts'
import { parseAnswer, parseFile } from './parseAnswer.ts'
import { encodeQuery, type Query } from './query.ts'
import { dispatchFailure, type RequestEvents, runCallback } from './requestEvents.ts'

export function browserTransport(framework: Framework): Transport {
  const withCredentials = !framework.atLeast('1.23')
  // Frameworks 2.2 to 2.4 sent everything but uploads through a facility with habits of its own.
  const promised = framework.atLeast('2.2') && !framework.atLeast('2.5')

  return {
    send(request, onSuccess, events) {
      withBaseUri(request.server, base => {
        if (base == null) return refuse(`The organisation has no server of this kind: ${request.server}`, events)
        const call = { request, onSuccess, events }
        if (promised && !(request.body instanceof FormData)) sendPromised(call, base, framework)
        else send({ ...outgoingOf(call, base), withCredentials }, answered => end(call, answered))
      })
    },
    getFullAddress(path, callback) {
      withBaseUri('dataManager', base => {
        if (base == null) console.warn('The organisation has no data server.')
        else callback(base + path)
      })
    },
    rejectCall: refuse,
  }
}

interface Call {
  request: CatalogueRequest
  onSuccess: ((answer: unknown) => void) | undefined
  events: RequestEvents | undefined
}

/** Asks for the server's address at every call. One that never comes leaves the request unsent, with no callback at all. */
function withBaseUri(server: CatalogueRequest['server'], callback: (base: string | undefined) => void): void {
  const patience = setTimeout(() => console.warn(`Still no address of the server, nothing is sent: ${server}`), 10_000)
  hooks.getDatasourceUri(settings.commonMobile.dataSourceTypes[server], base => {
    clearTimeout(patience)
    callback(base)
  })
}

/** Reports a call that was not sent in a later turn, as the failure of a request would come. */
function refuse(reason: string, events?: RequestEvents): void {
  console.warn(reason)
  setTimeout(() => fail({ status: 0, statusText: reason, responseText: '' }, events))
}

/** How long a server may be silent over what it says takes long. */
const longestWork = 5 * responseTimeout

const accepted = {
  json: 'application/json, */*; q=0.01',
  text: 'text/plain, */*; q=0.01',
  bytes: '*/*',
  dataUrl: '*/*',
}

function outgoingOf({ request, events }: Call, base: string): HttpRequest {
  const { method, responseFormat, body } = request
  return {
    method,
    url: method === 'GET' ? withoutCache(withQuery(base + request.path, request.query)) : base + request.path,
    headers: { Accept: body instanceof FormData ? '*/*' : accepted[responseFormat], ...contentTypeOf(request) },
    body: bodyOf(request),
    responseType: responseFormat === 'dataUrl' || events?.isLongResponse ? 'blob' : '',
    asByteText: responseFormat === 'bytes',
    timeout: request.hasLongTimeout ? longestWork : responseTimeout,
    onUploadProgress: body instanceof FormData ? event => runCallback(events, 'onProgress', event) : undefined,
    beforeSend: sending => void beforeSend(sending, events),
  }
}

/** Signs a request that is about to leave, and tells its caller. Nothing here stops it. */
export function beforeSend(sending: XMLHttpRequest, events?: RequestEvents): true {
  hooks.setRequestHeaders(sending)
  runCallback(events, 'onStart', sending)
  return true
}

function withQuery(url: string, query: Query | undefined): string {
  const text = encodeQuery(query ?? {})
  return text ? `${url}${url.includes('?') ? '&' : '?'}${text}` : url
}

/** Forms go as the caller built them; anything else as JSON, and an absent value as no body. */
function bodyOf({ body }: CatalogueRequest): HttpRequest['body'] {
  return body instanceof FormData || body instanceof URLSearchParams ? body : JSON.stringify(body)
}

/** A multipart form names its own type, with the boundary. */
function contentTypeOf({ method, body }: CatalogueRequest): Record<string, string> {
  if (method === 'GET' || body instanceof FormData) return {}
  return { 'Content-Type': `application/${body instanceof URLSearchParams ? 'x-www-form-urlencoded' : 'json'}` }
}

function end({ request, onSuccess, events }: Call, answered: XMLHttpRequest): void {
  const onFailure = () => fail(failureOf(answered), events, answered)
  const onAnswer = (answer: unknown) => {
    // A file is still being encoded when its request is over.
    const isFile = request.responseFormat === 'dataUrl' && answered.status !== 204
    if (isFile) encodeFile(answered, address => onSuccess?.(address))
    try {
      if (!isFile) onSuccess?.(answer)
    } finally {
      runCallback(events, 'onComplete', answered)
    }
  }
  if (isSuccess(answered.status)) decode(request, answered, onAnswer, onFailure)
  else onFailure()
}

function fail(failed: FailedResponse, events: RequestEvents | undefined, ended: unknown = failed): void {
  try {
    dispatchFailure(failed, events)
  } finally {
    runCallback(events, 'onComplete', ended)
  }
}

function failureOf(answered: XMLHttpRequest): FailedResponse {
  const { status, statusText, responseType } = answered
  return { status, statusText: statusText || 'error', responseText: responseType ? undefined : answered.responseText }
}

/** Fails where JSON is expected and something else came, an empty body included; only 204 may come without one. */
function decode(
  { responseFormat, body }: CatalogueRequest,
  answered: XMLHttpRequest,
  onAnswer: (answer: unknown) => void,
  onFailure: () => void,
): void {
  const isJson = body instanceof FormData ? namesJson(answered) : responseFormat === 'json'
  if (responseFormat === 'dataUrl' || answered.status === 204 || answered.status === 304) onAnswer(undefined)
  else if (answered.responseType) parseFile(answered.response).then(onAnswer, onFailure)
  else if (isJson) parseAnswer(answered.responseText, onAnswer, onFailure)
  else onAnswer(answered.responseText)
}

function namesJson(answered: XMLHttpRequest): boolean {
  return /\bjson\b/.test(answered.getResponseHeader('content-type') ?? '')
}

/** The content type stands in the address as the server sent it, parameters included. */
function encodeFile(answered: XMLHttpRequest, callback: (address: string) => void): void {
  const type = answered.getResponseHeader('content-type') ?? 'application/octet-stream'
  const reader = new FileReader()
  reader.addEventListener('load', () => callback(`data:${type};base64,${String(reader.result).split(',')[1] ?? ''}`))
  reader.readAsDataURL(answered.response as Blob)
}

/** Frameworks 2.2 to 2.4: no cache key, signed without the app's hook, and any error is the request's own failure. */
function sendPromised(call: Call, base: string, framework: Framework): void {
  const { request, onSuccess, events } = call
  const outgoing: HttpRequest = {
    ...outgoingOf(call, base),
    url: base + request.path + (request.query ? `?${encodeQuery(request.query)}` : ''),
    headers: {
      tdAppId: String(vorhold.settings.applicationId),
      tdTokenId: String(vorhold.getCurrentTokenId()),
      ...contentTypeOf(request),
    },
    beforeSend: sending => runCallback(events, 'onStart', sending),
  }

  send(outgoing, answered => {
    if (answered.status >= 300) return fail(failureOf(answered), events, answered)
    if (answered.responseType && answered.status) return end(call, answered)
    try {
      if (!answered.status) throw new TypeError('No answer')
      const text = answered.responseText
      onSuccess?.(request.responseFormat === 'json' && text ? JSON.parse(text) : text)
    } catch (error) {
      const made = { status: 400, statusText: 'Bad Request', responseText: error }
      return fail((framework.atLeast('2.4') ? made : error) as FailedResponse, events, answered)
    }
    runCallback(events, 'onComplete', answered)
  })
}
