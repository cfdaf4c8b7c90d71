/**
 * Sends requests to the organisation's data server in the background. The requests always use the token of the user who
 * has made the changes, even if another user signs in meanwhile. If the server refuses the token, the sign-in page
 * isn't opened: only the caller gets the error.
 */
import { type CatalogueRequest, createOperationCatalogue, type Transport } from '../../catalogue/catalogue.ts'
import { encodeQuery } from '../../catalogue/query.ts'
import type { Framework } from '../../core/framework.ts'
import { findCatalogueOperation } from '../../offline/operations/offlineDataSources.ts'
import { createCallConverter } from './catalogueCalls.ts'

/** The error of a request that got no response, or one that can't be used. */
export class RequestError extends Error {
  /** The HTTP status; 0 if there was no response. */
  readonly status: number
  constructor(status: number, reason: string) {
    super(reason)
    this.status = status
  }
  /**
   * Whether the server has processed the request, although the result is an error. Without a response this isn't
   * certain, and the status 401 means that the user must sign in first.
   */
  get wasProcessed() {
    return this.status !== 0 && this.status !== 401
  }
}

/** Sends requests to the organisation's data server. Both functions reject with a `RequestError` if a request fails. */
export interface Server {
  /**
   * Calls an operation by its id, one of `operationIds`, with the arguments that the offline data handler has received.
   */
  callById(operationId: number, args: unknown): Promise<unknown>
  /** Calls an operation of the catalogue by the names that lead to it, such as `['floor', 'get']`. */
  callByPath(path: readonly string[], ...args: unknown[]): Promise<unknown>
}

export interface ServerAccess {
  baseUrl: string
  /** The headers that identify the app and the user. */
  headers: Record<string, string>
}

/**
 * Milliseconds after which a request is aborted. Without a network, browsers may otherwise wait for minutes. Pictures
 * need more time on a slow network.
 */
export const requestTimeouts = { record: 30_000, picture: 300_000 }

export function createServer(framework: Framework, access: ServerAccess): Server {
  const transport = createTransport(access)
  const catalogue = createOperationCatalogue({ framework: framework.version as '2.6', transport })
  const toCatalogueCall = createCallConverter(framework)

  const callByPath: Server['callByPath'] = (path, ...args) =>
    new Promise((resolve, reject) => {
      const sendCall = findCatalogueOperation(catalogue, path)
      const onAnyError = ({ status, statusText }: { status: number; statusText: string }) =>
        reject(new RequestError(status, statusText))
      sendCall(...args, resolve, { onAnyError })
    })

  return {
    callByPath,
    async callById(operationId, offlineHandlerArgs) {
      const { path, args } = toCatalogueCall(operationId, offlineHandlerArgs)
      return callByPath(path, ...args)
    },
  }
}

/** Creates the transport with which the catalogue sends its requests. */
function createTransport(access: ServerAccess): Transport {
  return {
    send(request, onSuccess, events) {
      const onFailure = ({ status, message }: RequestError) => events?.onAnyError?.({ status, statusText: message })
      sendRequest(request, access).then(onSuccess, onFailure)
    },
    getFullUrl: (path, callback) => callback(access.baseUrl + path),
    rejectCall: (reason, events) => events?.onAnyError?.({ status: 400, statusText: reason, responseText: reason }),
  }
}

async function sendRequest(request: CatalogueRequest, access: ServerAccess): Promise<unknown> {
  const { response, content } = await fetchContent(request, access)
  if (!response.ok) {
    const reason = parseReason(await content.text())
    throw new RequestError(response.status, reason || `Status ${response.status}`)
  }
  const isEmpty = response.status === 204
  return isEmpty ? undefined : decodeContent(request.responseFormat, content)
}

async function fetchContent(
  request: CatalogueRequest,
  { baseUrl, headers }: ServerAccess,
): Promise<{ response: Response; content: Blob }> {
  const { method, path, body } = request
  const query = encodeQuery(request.query ?? {})
  const url = baseUrl + path + (query && `?${query}`)
  const isForm = body instanceof FormData
  const isJson = method !== 'GET' && !isForm
  try {
    const response = await fetch(url, {
      method,
      headers: isJson ? { ...headers, 'Content-Type': 'application/json' } : headers,
      body: isForm ? body : (JSON.stringify(body) ?? null),
      credentials: 'omit',
      cache: 'no-store',
      signal: AbortSignal.timeout(timeoutOf(request)),
    })
    return { response, content: await response.blob() }
  } catch {
    throw new RequestError(0, 'No response')
  }
}

function timeoutOf({ body, responseFormat }: CatalogueRequest): number {
  const isUpload = body instanceof FormData
  const isDownload = responseFormat === 'bytes' || responseFormat === 'dataUrl'
  return isUpload || isDownload ? requestTimeouts.picture : requestTimeouts.record
}

/** Returns the field `reason` of an error response, if the body is JSON and has this field. */
function parseReason(body: string): string | undefined {
  try {
    return JSON.parse(body)?.reason
  } catch {
    return undefined
  }
}

async function decodeContent(format: CatalogueRequest['responseFormat'], content: Blob): Promise<unknown> {
  if (format === 'bytes') return toBinaryString(content)
  if (format === 'dataUrl') return toDataUrl(content)
  const text = await content.text()
  if (format === 'text') return text
  try {
    return JSON.parse(text)
  } catch {
    throw createForeignResponseError()
  }
}

/** Creates the error for a successful response that is from another server, such as a hotel's log-in page. */
export const createForeignResponseError = () => new RequestError(200, 'The response is not from the data server')

/** Converts the bytes to text with one character for each byte. */
export async function toBinaryString(content: Blob): Promise<string> {
  const bytes = new Uint8Array(await content.arrayBuffer())
  // The bytes are converted in chunks, because browsers limit the number of arguments of a call.
  const chunkSize = 8192
  let text = ''
  for (let start = 0; start < bytes.length; start += chunkSize) {
    text += String.fromCharCode(...bytes.subarray(start, start + chunkSize))
  }
  return text
}

export async function toDataUrl(content: Blob): Promise<string> {
  return `data:${content.type || 'application/octet-stream'};base64,${btoa(await toBinaryString(content))}`
}
