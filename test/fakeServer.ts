/** For tests: a data server in the page, whose answers come when the test lets them. */
import { vi } from 'vitest'
import { hooks } from '../src/core/hooks.ts'

/** An answer that refuses, and says why. */
export class Refused {
  readonly status: number
  readonly reason: object
  constructor(status: number, reason: object) {
    this.status = status
    this.reason = reason
  }
}

interface WaitingRequest {
  /** Path and query, as in `asked`. */
  address: string
  /** A number is the status of a refusal, a string goes out as it is, undefined answers without content. */
  end(answer: unknown): void
}

export interface FakeServer {
  /** The requests so far, as path and query. */
  asked: string[]
  /** The requests that change something, such as "PUT /person/7 {"id":7}". */
  changes: string[]
  /** What a path answers at once, by the path without its query. Undefined answers without content. */
  answers: Record<string, unknown>
  /** The requests without an answer so far. */
  waiting: WaitingRequest[]
  /** Answers all waiting requests of a path. */
  answer(path: string, answer: unknown): void
}

const pathOf = (address: string) => address.split('?')[0]!

/** Takes the place of the browser's requests until the test has ended. */
export function fakeServer(answers: Record<string, unknown> = {}): FakeServer {
  const server: FakeServer = {
    asked: [],
    changes: [],
    answers,
    waiting: [],
    answer(path, answer) {
      const answered = server.waiting.filter(({ address }) => pathOf(address) === path)
      if (answered.length === 0) {
        throw new Error(`Nobody waits for ${path}, but for ${server.waiting.map(({ address }) => pathOf(address))}.`)
      }
      server.waiting = server.waiting.filter(request => !answered.includes(request))
      for (const request of answered) request.end(answer)
    },
  }

  class Request extends EventTarget {
    upload = new EventTarget()
    status = 0
    responseText = ''
    method = ''
    address = ''
    open(method: string, address: string) {
      this.method = method
      this.address = address.replace(/^.*\/rest\/v1/, '').replace(/[?&]_=\d+$/, '')
    }
    setRequestHeader() {}
    overrideMimeType() {}
    abort() {}
    getResponseHeader() {}
    /** Of a request for a file. */
    get response() {
      return new Blob([this.responseText])
    }
    send(body: unknown) {
      server.asked.push(this.address)
      if (this.method !== 'GET') server.changes.push(`${this.method} ${this.address} ${body}`)
      const path = pathOf(this.address)
      const end = (answer: unknown) => {
        this.status = typeof answer === 'number' ? answer : answer === undefined ? 204 : 200
        const text = typeof answer === 'string' ? answer : JSON.stringify(answer)
        this.responseText = this.status === 200 ? text : ''
        if (answer instanceof Refused) {
          this.status = answer.status
          this.responseText = JSON.stringify(answer.reason)
        }
        this.dispatchEvent(new Event('loadend'))
      }
      if (path in server.answers) setTimeout(() => end(server.answers[path]))
      else server.waiting.push({ address: this.address, end })
    }
  }
  vi.stubGlobal('XMLHttpRequest', Request)
  hooks.getDatasourceUri = (_type, callback) => callback('http://data.test')
  return server
}
