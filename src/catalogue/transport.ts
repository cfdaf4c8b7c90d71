/**
 * Sends the catalogue's requests from a browser. Hooks of the app provide the server's URL and the headers that
 * identify the user.
 *
 * When a request ends, the caller's callbacks run in a fixed order and in the same task: `onSuccess` or the failure
 * callbacks, then `onComplete`. Callers rely on this order, because `onComplete` may use values that `onSuccess` has
 * stored.
 */
import { vorhold } from '../account/vorhold.ts'
import type { FailedResponse } from '../core/failedResponse.ts'
import type { Framework } from '../core/framework.ts'
import { hooks } from '../core/hooks.ts'
import { settings } from '../core/settings.ts'
import { type HttpRequest, isSuccess, responseTimeout, send, withoutCache } from '../platform/http.ts'
import type { CatalogueRequest, Transport } from './catalogue.ts'
import { parseFile, parseText } from './parseResponse.ts'
import { encodeQuery, type Query } from './query.ts'
import { dispatchFailure, type RequestEvents, runCallback } from './requestEvents.ts'

export function createBrowserTransport(framework: Framework): Transport {
  return {
    send(request, onSuccess, events) {
      getServerUrl(request.server, serverUrl => {
        if (serverUrl == null) rejectCall(`The organisation has no server of this kind: ${request.server}`, events)
        else sendCall({ request, onSuccess, events }, serverUrl, framework)
      })
    },
    getFullUrl(path, callback) {
      getServerUrl('dataManager', serverUrl => {
        if (serverUrl == null) console.warn('The organisation has no data server.')
        else callback(serverUrl + path)
      })
    },
    rejectCall,
  }
}

interface Call {
  request: CatalogueRequest
  onSuccess: ((response: unknown) => void) | undefined
  events: RequestEvents | undefined
}

/**
 * Gets the server's URL from the app's hook. If the hook never calls back, the request isn't sent, none of the caller's
 * callbacks run, and the console shows a warning.
 */
function getServerUrl(server: CatalogueRequest['server'], callback: (serverUrl: string | undefined) => void): void {
  const warn = () => console.warn(`A request is still waiting for the URL of the server "${server}".`)
  const warningTimer = setTimeout(warn, 10_000)
  hooks.getDatasourceUri(settings.commonMobile.dataSourceTypes[server], serverUrl => {
    clearTimeout(warningTimer)
    callback(serverUrl)
  })
}

/** Reports a failure without sending a request. The callbacks run asynchronously, as after a real request. */
function rejectCall(reason: string, events?: RequestEvents): void {
  console.warn(reason)
  const failure = { status: 0, statusText: reason, responseText: '' }
  setTimeout(() => reportFailure(failure, events, failure))
}

function sendCall(call: Call, serverUrl: string, framework: Framework): void {
  const isFramework2_2To2_4 = framework.atLeast('2.2') && !framework.atLeast('2.5')
  const isUpload = call.request.body instanceof FormData
  if (isFramework2_2To2_4 && !isUpload) {
    sendLikeFetch(call, serverUrl, framework)
    return
  }
  const withCredentials = !framework.atLeast('1.23')
  send({ ...createHttpRequest(call, serverUrl), withCredentials }, xhr => handleResponse(call, xhr))
}

const longResponseTimeout = 5 * responseTimeout

const acceptHeaders = {
  json: 'application/json, */*; q=0.01',
  text: 'text/plain, */*; q=0.01',
  bytes: '*/*',
  dataUrl: '*/*',
}

function createHttpRequest({ request, events }: Call, serverUrl: string): HttpRequest {
  const { method, responseFormat, body } = request
  const url = serverUrl + request.path
  const isUpload = body instanceof FormData
  // The chunks of a long response are read from a file.
  const isParsedInChunks = events?.isLongResponse === true
  const isReadAsFile = responseFormat === 'dataUrl' || isParsedInChunks
  return {
    method,
    url: method === 'GET' ? withoutCache(appendQuery(url, request.query)) : url,
    headers: { Accept: isUpload ? '*/*' : acceptHeaders[responseFormat], ...createContentTypeHeader(request) },
    body: encodeBody(body),
    responseType: isReadAsFile ? 'blob' : '',
    hasOneCharacterPerByte: responseFormat === 'bytes',
    timeout: request.hasLongTimeout ? longResponseTimeout : responseTimeout,
    onUploadProgress: isUpload ? event => runCallback(events, 'onProgress', event) : undefined,
    beforeSend: xhr => void prepareRequest(xhr, events),
  }
}

/** Sets the headers that identify the user, and runs the caller's `onStart`. Scripts call this as `beforeSend`. */
export function prepareRequest(xhr: XMLHttpRequest, events?: RequestEvents): true {
  hooks.setRequestHeaders(xhr)
  runCallback(events, 'onStart', xhr)
  return true
}

function appendQuery(url: string, query: Query | undefined): string {
  const encodedQuery = encodeQuery(query ?? {})
  if (!encodedQuery) return url
  return `${url}${url.includes('?') ? '&' : '?'}${encodedQuery}`
}

function encodeBody(body: unknown): HttpRequest['body'] {
  const isForm = body instanceof FormData || body instanceof URLSearchParams
  return isForm ? body : JSON.stringify(body)
}

/** Returns no header for uploads. The browser adds it, because it must contain the form's multipart boundary. */
function createContentTypeHeader({ method, body }: CatalogueRequest): Record<string, string> {
  if (method === 'GET' || body instanceof FormData) return {}
  const isUrlEncoded = body instanceof URLSearchParams
  return { 'Content-Type': isUrlEncoded ? 'application/x-www-form-urlencoded' : 'application/json' }
}

/** Runs the caller's callbacks after a request has ended. */
function handleResponse(call: Call, xhr: XMLHttpRequest): void {
  const { request, onSuccess, events } = call
  if (!isSuccess(xhr.status)) {
    reportFailure(createFailure(xhr), events, xhr)
    return
  }
  const hasFile = request.responseFormat === 'dataUrl' && xhr.status !== 204
  if (hasFile) {
    // Files are converted asynchronously, so `onComplete` runs before `onSuccess`.
    convertToDataUrl(xhr, dataUrl => onSuccess?.(dataUrl))
    runCallback(events, 'onComplete', xhr)
    return
  }
  const onContent = (content: unknown) => reportSuccess(content, call, xhr)
  const onInvalidContent = () => reportFailure(createFailure(xhr), events, xhr)
  parseContent(request, xhr, onContent, onInvalidContent)
}

function reportSuccess(content: unknown, { onSuccess, events }: Call, xhr: XMLHttpRequest): void {
  try {
    onSuccess?.(content)
  } finally {
    runCallback(events, 'onComplete', xhr)
  }
}

function reportFailure(failure: FailedResponse, events: RequestEvents | undefined, endedRequest: unknown): void {
  try {
    dispatchFailure(failure, events)
  } finally {
    runCallback(events, 'onComplete', endedRequest)
  }
}

function createFailure(xhr: XMLHttpRequest): FailedResponse {
  const { status, statusText } = xhr
  // Reading `responseText` throws an error if the request has a `responseType`.
  const responseText = xhr.responseType ? undefined : xhr.responseText
  return { status, statusText: statusText || 'error', responseText }
}

/**
 * Parses the content of a successful response. If JSON is expected, any other text is a failure, even an empty text.
 * Only responses with the status 204 or 304 may be empty.
 */
function parseContent(
  { responseFormat, body }: CatalogueRequest,
  xhr: XMLHttpRequest,
  onContent: (content: unknown) => void,
  onInvalidContent: () => void,
): void {
  const hasNoContent = xhr.status === 204 || xhr.status === 304
  const isUpload = body instanceof FormData
  const isJson = isUpload ? hasJsonContentType(xhr) : responseFormat === 'json'
  if (hasNoContent) onContent(undefined)
  else if (xhr.responseType === 'blob') parseFile(xhr.response).then(onContent, onInvalidContent)
  else if (isJson) parseText(xhr.responseText, onContent, onInvalidContent)
  else onContent(xhr.responseText)
}

function hasJsonContentType(xhr: XMLHttpRequest): boolean {
  return /\bjson\b/.test(xhr.getResponseHeader('content-type') ?? '')
}

function convertToDataUrl(xhr: XMLHttpRequest, callback: (dataUrl: string) => void): void {
  const contentType = xhr.getResponseHeader('content-type') ?? 'application/octet-stream'
  const reader = new FileReader()
  reader.addEventListener('load', () => {
    // The browser may change the content type in `reader.result`. Callers get the type that the server has sent.
    const base64 = String(reader.result).split(',')[1] ?? ''
    callback(`data:${contentType};base64,${base64}`)
  })
  reader.readAsDataURL(xhr.response as Blob)
}

/**
 * Sends a request as in frameworks 2.2 to 2.4, which treat requests and responses like `fetch`. They differ from all
 * other frameworks:
 * - The hook `setRequestHeaders` isn't called, and the URL has no unique parameter to bypass the browser's cache.
 * - The content of an empty response is `''` instead of undefined.
 * - If `onSuccess` throws an error, the failure callbacks run as well.
 */
function sendLikeFetch(call: Call, serverUrl: string, framework: Framework): void {
  const { request, events } = call
  const encodedQuery = request.query ? `?${encodeQuery(request.query)}` : ''
  const httpRequest: HttpRequest = {
    ...createHttpRequest(call, serverUrl),
    url: serverUrl + request.path + encodedQuery,
    headers: {
      tdAppId: String(vorhold.settings.applicationId),
      tdTokenId: String(vorhold.getCurrentTokenId()),
      ...createContentTypeHeader(request),
    },
    beforeSend: xhr => runCallback(events, 'onStart', xhr),
  }
  send(httpRequest, xhr => handleResponseLikeFetch(call, xhr, framework))
}

function handleResponseLikeFetch(call: Call, xhr: XMLHttpRequest, framework: Framework): void {
  const { request, onSuccess, events } = call
  if (xhr.status >= 300) {
    reportFailure(createFailure(xhr), events, xhr)
    return
  }
  if (xhr.status === 0) {
    const error = new TypeError('No response')
    reportFailure(createFailureFromError(error, framework), events, xhr)
    return
  }
  const isFile = xhr.responseType === 'blob'
  if (isFile) {
    handleResponse(call, xhr)
    return
  }
  try {
    const text = xhr.responseText
    const isJson = request.responseFormat === 'json' && text !== ''
    onSuccess?.(isJson ? JSON.parse(text) : text)
  } catch (error) {
    // Otherwise, nothing would show the errors that a script's callback throws.
    console.error(error)
    reportFailure(createFailureFromError(error, framework), events, xhr)
    return
  }
  runCallback(events, 'onComplete', xhr)
}

/** In frameworks 2.2 and 2.3, the failure callbacks receive the error itself instead of a failed response. */
function createFailureFromError(error: unknown, framework: Framework): FailedResponse {
  const failure = framework.atLeast('2.4') ? { status: 400, statusText: 'Bad Request', responseText: error } : error
  return failure as FailedResponse
}
