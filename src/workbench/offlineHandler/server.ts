/**
 * Sends requests to the organisation's data server in the background. They always use the token of the user who made
 * the changes, even if somebody else signs in meanwhile. A refused token is only reported to the caller: it doesn't
 * open the sign-in page.
 */
import { type CatalogueRequest, createCatalogue, type Transport } from '../../catalogue/catalogue.ts'
import { encodeQuery } from '../../catalogue/query.ts'
import type { Framework } from '../../core/framework.ts'
import { createCallConverter } from '../../offline/operations/catalogueCalls.ts'

/** A request without a usable response. */
export class RequestError extends Error {
  /** The HTTP status; 0 if there was no response. */
  readonly status: number
  constructor(status: number, reason: string) {
    super(reason)
    this.status = status
  }
  /**
   * Whether the server has dealt with the request, if only by refusing it. After a 401, the user must sign in first.
   */
  get wasHandledByServer() {
    return this.status !== 0 && this.status !== 401
  }
}

/** If a request fails, both functions reject with a `RequestError`. */
export interface Server {
  /** Calls the catalogue's operation that belongs to an offline operation, with the arguments that the handler got. */
  callOperation(CBID: number, args: unknown): Promise<unknown>
  /** Calls any operation of the catalogue, by its path there. */
  callCatalogue(path: readonly string[], ...args: unknown[]): Promise<unknown>
}

export interface ServerAccess {
  baseUrl: string
  /** The headers that identify the app and the user. */
  headers: Record<string, string>
}

/**
 * Milliseconds after which a request is aborted: without a network, browsers may let it hang for minutes. Pictures need
 * more time on a slow network.
 */
export const requestTimeouts = { record: 30_000, picture: 300_000 }

export function createServer(framework: Framework, access: ServerAccess): Server {
  const transport: Transport = {
    send: (request, onSuccess, events) =>
      void sendRequest(request, access).then(onSuccess, ({ status, message }: RequestError) =>
        events?.onAnyError?.({ status, statusText: message }),
      ),
    getFullAddress: (path, callback) => callback(access.baseUrl + path),
    rejectCall: (reason, events) => events?.onAnyError?.({ status: 400, statusText: reason, responseText: reason }),
  }
  const catalogue = createCatalogue({ framework: framework.version as '2.6', transport })
  const toCatalogueCall = createCallConverter(framework)
  const callCatalogue: Server['callCatalogue'] = (path, ...args) =>
    new Promise((resolve, reject) => {
      const operation = path.reduce<unknown>((node, name) => (node as never)[name], catalogue)
      const events = {
        onAnyError: ({ status, statusText }: { status: number; statusText: string }) =>
          reject(new RequestError(status, statusText)),
      }
      ;(operation as (...args: unknown[]) => void)(...args, resolve, events)
    })
  return {
    callCatalogue,
    async callOperation(CBID, operationArgs) {
      const { path, args } = toCatalogueCall(CBID, operationArgs)
      return callCatalogue(path, ...args)
    },
  }
}

/** Returns the decoded response, or throws a `RequestError`. */
async function sendRequest(request: CatalogueRequest, { baseUrl, headers }: ServerAccess): Promise<unknown> {
  const { method, path, query, body } = request
  const isForm = body instanceof FormData
  const isPicture = isForm || request.responseFormat === 'bytes' || request.responseFormat === 'dataUrl'
  const encodedQuery = encodeQuery(query ?? {})
  let response: Response
  let content: Blob
  try {
    response = await fetch(baseUrl + path + (encodedQuery && `?${encodedQuery}`), {
      method,
      headers: { ...headers, ...(method !== 'GET' && !isForm && { 'Content-Type': 'application/json' }) },
      body: isForm ? body : (JSON.stringify(body) ?? null),
      credentials: 'omit',
      cache: 'no-store',
      signal: AbortSignal.timeout(isPicture ? requestTimeouts.picture : requestTimeouts.record),
    })
    content = await response.blob()
  } catch {
    throw new RequestError(0, 'No answer')
  }
  if (!response.ok) {
    throw new RequestError(response.status, parseReason(await content.text()) || `Status ${response.status}`)
  }
  return response.status === 204 ? undefined : decodeContent(request.responseFormat, content)
}

/** Returns the reason in the body of an error response, if there is one. */
function parseReason(body: string): string | undefined {
  try {
    return JSON.parse(body)?.reason
  } catch {
    return undefined
  }
}

async function decodeContent(format: CatalogueRequest['responseFormat'], content: Blob): Promise<unknown> {
  if (format === 'bytes') return toByteText(content)
  if (format === 'dataUrl') return toDataUrl(content)
  const text = await content.text()
  if (format === 'text') return text
  try {
    return JSON.parse(text)
  } catch {
    // The response may be from another server, such as the log-in page of a hotel's network.
    throw new RequestError(200, "The answer isn't the server's")
  }
}

/** Returns a text with one character for each byte. */
export async function toByteText(content: Blob): Promise<string> {
  const bytes = new Uint8Array(await content.arrayBuffer())
  let text = ''
  // In portions, because the number of arguments of a call is limited.
  for (let start = 0; start < bytes.length; start += 8192) {
    text += String.fromCharCode(...bytes.subarray(start, start + 8192))
  }
  return text
}

export async function toDataUrl(content: Blob): Promise<string> {
  return `data:${content.type || 'application/octet-stream'};base64,${btoa(await toByteText(content))}`
}
