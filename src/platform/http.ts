/**
 * One thin layer over the browser's request object: uploads report their progress on it, and the app's hook sets its
 * headers on the request itself. The end is told in one call, in the turn in which the answer arrives.
 */
export interface Outgoing {
  method: 'GET' | 'POST' | 'PUT' | 'DELETE'
  url: string
  headers?: Record<string, string>
  body?: XMLHttpRequestBodyInit | undefined
  /** Sends and accepts the other server's cookies. */
  withCredentials?: boolean
  responseType?: XMLHttpRequestResponseType
  /** Reads the answer as one character per byte. */
  asByteText?: boolean
  /** Runs when the request is open and about to be sent: the moment for headers. */
  beforeSend?(request: XMLHttpRequest): void
  onUploadProgress?: ((event: ProgressEvent) => void) | undefined
  /** How long the server may say nothing, in milliseconds. */
  patience?: number
}

/** Sends a request and calls back once, whatever became of it: an answer with its status, or none with the status 0. */
export function send(outgoing: Outgoing, onEnd: (request: XMLHttpRequest) => void): void {
  const request = new XMLHttpRequest()
  request.open(outgoing.method, outgoing.url)
  request.withCredentials = outgoing.withCredentials ?? false
  if (outgoing.responseType) request.responseType = outgoing.responseType
  if (outgoing.asByteText) request.overrideMimeType('text/plain; charset=x-user-defined')
  for (const [name, value] of Object.entries(outgoing.headers ?? {})) request.setRequestHeader(name, value)
  if (outgoing.onUploadProgress) {
    request.upload.addEventListener('progress', outgoing.onUploadProgress)
    request.upload.addEventListener('progress', waitAnew)
  }
  const endPatience = endWhenSilent(request, outgoing.patience ?? longestSilence)
  request.addEventListener('loadend', () => {
    // Others may have been held back until now, by the browser and not by their server.
    if (request.status && waits.size > sentAtOnce) waitAnew()
    endPatience()
    onEnd(request)
  })
  outgoing.beforeSend?.(request)
  request.send(outgoing.body ?? null)
}

/** How long a server may say nothing while somebody waits for its answer. */
export const longestSilence = 60_000

/** How many requests browsers send to a server before they hold the next ones back. */
const sentAtOnce = 6

/** Of each request under way: begins the wait for its server anew. */
const waits = new Set<() => void>()

let begunAnewAt = 0

/** While an upload gets on, the browser may not have sent the requests after it. Once a second will do: there may be hundreds. */
function waitAnew(): void {
  const now = performance.now()
  if (Math.abs(now - begunAnewAt) < 1000) return
  begunAnewAt = now
  for (const wait of waits) wait()
}

/** Ends a request whose server has fallen silent, as one without an answer; the result takes that back. */
function endWhenSilent(request: XMLHttpRequest, patience: number): () => void {
  let timer: ReturnType<typeof setTimeout>
  const wait = () => {
    clearTimeout(timer)
    timer = setTimeout(() => {
      // A phone that has slept wakes with this timer before it hands on what has come meanwhile.
      timer = setTimeout(() => request.abort(), 500)
    }, patience)
  }
  request.addEventListener('progress', wait)
  waits.add(wait)
  wait()
  return () => {
    clearTimeout(timer)
    waits.delete(wait)
  }
}

export function isSuccess(status: number): boolean {
  return (status >= 200 && status < 300) || status === 304
}

let lastKey = 0

/** The address with a changing query key, which keeps any cache on the way from answering in the server's place. */
export function withoutCache(url: string): string {
  lastKey = Math.max(Date.now(), lastKey + 1)
  return `${url}${url.includes('?') ? '&' : '?'}_=${lastKey}`
}
