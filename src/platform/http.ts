/**
 * Sends HTTP requests with `XMLHttpRequest`, because it reports the progress of uploads, and because the hook
 * `setRequestHeaders` expects it. The callback runs in the same task in which the response arrives.
 */

export interface HttpRequest {
  method: 'GET' | 'POST' | 'PUT' | 'DELETE'
  url: string
  headers?: Record<string, string>
  body?: XMLHttpRequestBodyInit | undefined
  /** Whether cookies are sent to servers on other origins, and accepted from them. */
  withCredentials?: boolean
  responseType?: XMLHttpRequestResponseType
  /** Whether `responseText` has one character for each byte. The byte is the lower 8 bits of the character's code. */
  hasOneCharacterPerByte?: boolean
  /** Called right before the request is sent, when headers can still be set. */
  beforeSend?(request: XMLHttpRequest): void
  onUploadProgress?: ((event: ProgressEvent) => void) | undefined
  /** Milliseconds without data from the server after which the request is aborted. The default is `responseTimeout`. */
  timeout?: number
}

/** Sends a request and calls back once when it has ended. The status is 0 if there was no response. */
export function send(outgoing: HttpRequest, onEnd: (request: XMLHttpRequest) => void): void {
  const request = createRequest(outgoing)
  const timeout = startTimeout(request, outgoing.timeout ?? responseTimeout)
  request.addEventListener('loadend', () => {
    // The browser may have queued some of the other requests until this one ended, so their timeouts start again. If
    // there was no response, the timeouts continue, because the server may be down. Restarting them
    // would make the user wait even longer until the other requests fail, too.
    const hasResponse = request.status > 0
    const hasQueuedRequests = runningTimeouts.size > maxParallelRequests
    if (hasResponse && hasQueuedRequests) restartAllTimeouts()
    timeout.cancel()
    onEnd(request)
  })
  outgoing.beforeSend?.(request)
  request.send(outgoing.body ?? null)
}

function createRequest(outgoing: HttpRequest): XMLHttpRequest {
  const request = new XMLHttpRequest()
  request.open(outgoing.method, outgoing.url)
  request.withCredentials = outgoing.withCredentials ?? false
  if (outgoing.responseType) request.responseType = outgoing.responseType
  if (outgoing.hasOneCharacterPerByte) request.overrideMimeType('text/plain; charset=x-user-defined')
  for (const [name, value] of Object.entries(outgoing.headers ?? {})) request.setRequestHeader(name, value)
  if (outgoing.onUploadProgress) {
    request.upload.addEventListener('progress', outgoing.onUploadProgress)
    request.upload.addEventListener('progress', restartAllTimeouts)
  }
  return request
}

/** The default timeout: a request is aborted after this many milliseconds without data from the server. */
export const responseTimeout = 60_000

/** Browsers send at most this many requests to a server at the same time, and queue the others. */
const maxParallelRequests = 6

interface Timeout {
  restart(): void
  cancel(): void
}

/** The timeouts of all requests that haven't ended. Each request has one timeout. */
const runningTimeouts = new Set<Timeout>()

let lastRestart = 0

/**
 * Restarts the timeouts of all running requests. The browser may not have sent some of these requests yet, because it
 * was busy with an upload or with earlier requests. The timeouts are restarted at most once a second, because there may
 * be hundreds of requests.
 */
function restartAllTimeouts(): void {
  const now = performance.now()
  if (Math.abs(now - lastRestart) < 1000) return
  lastRestart = now
  for (const timeout of runningTimeouts) timeout.restart()
}

/**
 * Milliseconds between the end of the timeout and the abort. When a phone wakes from sleep, the timer runs before the
 * browser delivers a response that has arrived meanwhile.
 */
const gracePeriod = 500

/** Starts a timeout that aborts the request after `duration` milliseconds without data from the server. */
function startTimeout(request: XMLHttpRequest, duration: number): Timeout {
  let timer: ReturnType<typeof setTimeout>
  const abortAfterGracePeriod = () => {
    timer = setTimeout(() => request.abort(), gracePeriod)
  }
  const timeout: Timeout = {
    restart() {
      clearTimeout(timer)
      timer = setTimeout(abortAfterGracePeriod, duration)
    },
    cancel() {
      clearTimeout(timer)
      runningTimeouts.delete(timeout)
    },
  }
  request.addEventListener('progress', timeout.restart)
  runningTimeouts.add(timeout)
  timeout.restart()
  return timeout
}

export function isSuccess(status: number): boolean {
  return (status >= 200 && status < 300) || status === 304
}

let lastCacheKey = 0

/** Adds a unique query parameter to the URL, so that no cache responds instead of the server. */
export function withoutCache(url: string): string {
  lastCacheKey = Math.max(Date.now(), lastCacheKey + 1)
  const separator = url.includes('?') ? '&' : '?'
  return `${url}${separator}_=${lastCacheKey}`
}
