/**
 * The organisation's data server, for work in the background. Every request goes out in the name of the user whose changes
 * these are, whoever signs in meanwhile, and a refusal is an answer here: it leads nobody away from the page.
 */
import { type CatalogueRequest, createCatalogue, type Transport } from '../../catalogue/catalogue.ts'
import { encodeQuery } from '../../catalogue/query.ts'
import type { Framework } from '../../core/framework.ts'
import { catalogueCalls } from '../operations/catalogueCalls.ts'

/** Why a request has no result. The status is 0 when no answer came. */
export class Failure extends Error {
  readonly status: number
  constructor(status: number, reason: string) {
    super(reason)
    this.status = status
  }
  /** Whether the server has answered the question, be it by refusing. To a user who has to sign in again it has not. */
  get isAnswer() {
    return this.status !== 0 && this.status !== 401
  }
}

export interface Server {
  /** Sends an offline operation as the catalogue's call that it stands for. */
  ask(CBID: number, record: unknown): Promise<unknown>
  /** Sends any call of the catalogue, by its place there. */
  call(path: readonly string[], ...args: unknown[]): Promise<unknown>
}

export interface Access {
  base: string
  headers: Record<string, string>
}

/** Without a network, requests may hang for minutes. A picture needs time on a slow one. In milliseconds. */
export const patience = { record: 30_000, picture: 300_000 }

export function createServer(framework: Framework, access: Access): Server {
  const refuse: Transport['refuse'] = (reason, events) =>
    events?.onAnyError?.({ status: 400, statusText: reason, responseText: reason })
  const transport: Transport = {
    send: (request, onSuccess, events) =>
      void exchange(request, access).then(onSuccess, ({ status, message }: Failure) =>
        events?.onAnyError?.({ status, statusText: message }),
      ),
    address: (path, callback) => callback(access.base + path),
    refuse,
  }
  const catalogue = createCatalogue({ framework: framework.version as '2.6', transport })
  const callOf = catalogueCalls(framework)
  const call: Server['call'] = (path, ...args) =>
    new Promise((resolve, reject) => {
      const operation = path.reduce<unknown>((node, name) => (node as never)[name], catalogue)
      const events = {
        onAnyError: ({ status, statusText }: { status: number; statusText: string }) =>
          reject(new Failure(status, statusText)),
      }
      ;(operation as (...args: unknown[]) => void)(...args, resolve, events)
    })
  return {
    call,
    async ask(CBID, record) {
      const { path, args } = callOf(CBID, record)
      return call(path, ...args)
    },
  }
}

async function exchange(request: CatalogueRequest, { base, headers }: Access): Promise<unknown> {
  const { method, path, query, body } = request
  const isForm = body instanceof FormData
  const isPicture = isForm || request.answer === 'bytes' || request.answer === 'dataUrl'
  const search = encodeQuery(query ?? {})
  let response: Response
  let content: Blob
  try {
    response = await fetch(base + path + (search && `?${search}`), {
      method,
      headers: { ...headers, ...(method !== 'GET' && !isForm && { 'Content-Type': 'application/json' }) },
      body: isForm ? body : (JSON.stringify(body) ?? null),
      credentials: 'omit',
      cache: 'no-store',
      signal: AbortSignal.timeout(isPicture ? patience.picture : patience.record),
    })
    content = await response.blob()
  } catch {
    throw new Failure(0, 'No answer')
  }
  if (!response.ok) throw new Failure(response.status, reasonIn(await content.text()) || `Status ${response.status}`)
  return response.status === 204 ? undefined : decode(request.answer, content)
}

function reasonIn(text: string): string | undefined {
  try {
    return JSON.parse(text)?.reason
  } catch {
    return undefined
  }
}

async function decode(answer: CatalogueRequest['answer'], content: Blob): Promise<unknown> {
  if (answer === 'bytes') return bytesOf(content)
  if (answer === 'dataUrl') return dataAddressOf(content)
  const text = await content.text()
  if (answer === 'text') return text
  try {
    return JSON.parse(text)
  } catch {
    // Such as the log-in page of a hotel's network.
    throw new Failure(200, "The answer isn't the server's")
  }
}

/** As text with one character for each byte. */
export async function bytesOf(content: Blob): Promise<string> {
  const bytes = new Uint8Array(await content.arrayBuffer())
  let text = ''
  for (let start = 0; start < bytes.length; start += 8192) {
    text += String.fromCharCode(...bytes.subarray(start, start + 8192))
  }
  return text
}

export async function dataAddressOf(content: Blob): Promise<string> {
  return `data:${content.type || 'application/octet-stream'};base64,${btoa(await bytesOf(content))}`
}
