/** A fake data server for tests that run in a page. The tests decide when it responds, and what it returns. */
import { vi } from 'vitest'
import { hooks } from '../src/core/hooks.ts'

/**
 * What the server responds to a request: a number is the status of a failure, and undefined is the status 204 without
 * content. A string is sent as it is, and everything else as JSON.
 */
type FakeResponse = unknown

/** A failure whose response has content. */
export class ErrorResponse {
  readonly status: number
  readonly body: object
  constructor(status: number, body: object) {
    this.status = status
    this.body = body
  }
}

interface PendingRequest {
  /** The path and query, as in `requests`. */
  url: string
  respond(response: FakeResponse): void
}

export interface FakeServer {
  /** The path and query of every request so far. */
  requests: string[]
  /** The requests that change something, such as `PUT /person/7 {"id":7}`. */
  changes: string[]
  /** The responses that are sent immediately, by the path of the request without its query. */
  responses: Record<string, FakeResponse>
  /** The requests that have no response yet. */
  pendingRequests: PendingRequest[]
  /** Responds to all pending requests for a path, and throws if there are none. */
  respond(path: string, response: FakeResponse): void
}

const withoutQuery = (url: string) => url.split('?')[0]!

/** Replaces `XMLHttpRequest` until the test removes its stubs. Requests that `responses` doesn't list stay pending. */
export function startFakeServer(responses: Record<string, FakeResponse> = {}): FakeServer {
  const server: FakeServer = {
    requests: [],
    changes: [],
    responses,
    pendingRequests: [],
    respond(path, response) {
      const isForPath = ({ url }: PendingRequest) => withoutQuery(url) === path
      const requestsForPath = server.pendingRequests.filter(isForPath)
      if (requestsForPath.length === 0) {
        const pendingPaths = server.pendingRequests.map(({ url }) => withoutQuery(url))
        throw new Error(`No request for ${path} is pending, only for: ${pendingPaths}`)
      }
      server.pendingRequests = server.pendingRequests.filter(request => !isForPath(request))
      for (const request of requestsForPath) request.respond(response)
    },
  }
  vi.stubGlobal('XMLHttpRequest', createRequestClass(server))
  hooks.getDatasourceUri = (_type, callback) => callback('http://data.test')
  return server
}

/** Returns a class with the parts of `XMLHttpRequest` that the app uses. Its requests go to the fake server. */
function createRequestClass(server: FakeServer) {
  return class FakeRequest extends EventTarget {
    upload = new EventTarget()
    status = 0
    responseText = ''
    #method = ''
    #url = ''

    open(method: string, url: string) {
      this.#method = method
      const urlWithoutHost = url.replace(/^.*\/rest\/v1/, '')
      const timestampParameter = /[?&]_=\d+$/
      this.#url = urlWithoutHost.replace(timestampParameter, '')
    }

    setRequestHeader() {}
    overrideMimeType() {}
    abort() {}
    getResponseHeader() {}

    /** The content as a file, for requests with the response type `blob`. */
    get response() {
      return new Blob([this.responseText])
    }

    send(body: unknown) {
      server.requests.push(this.#url)
      if (this.#method !== 'GET') server.changes.push(`${this.#method} ${this.#url} ${body}`)
      const path = withoutQuery(this.#url)
      if (path in server.responses) setTimeout(() => this.#receive(server.responses[path]))
      else server.pendingRequests.push({ url: this.#url, respond: response => this.#receive(response) })
    }

    #receive(response: FakeResponse) {
      if (response instanceof ErrorResponse) {
        this.status = response.status
        this.responseText = JSON.stringify(response.body)
      } else if (typeof response === 'number') {
        this.status = response
      } else if (response === undefined) {
        this.status = 204
      } else {
        this.status = 200
        this.responseText = typeof response === 'string' ? response : JSON.stringify(response)
      }
      this.dispatchEvent(new Event('loadend'))
    }
  }
}
