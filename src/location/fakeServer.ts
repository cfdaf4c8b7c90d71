/** For tests: a data server in the page, whose answers come when the test lets them. */
import { vi } from 'vitest'
import { hooks } from '../core/hooks.ts'

export interface FakeServer {
  /** The requests so far, as path and query. */
  asked: string[]
  /** What a path answers at once, by the path without its query. Undefined answers without content. */
  answers: Record<string, unknown>
  /** Answers all waiting requests of a path; a number is the status of a refusal. */
  answer(path: string, answer: unknown): void
}

/** Takes the place of the browser's requests until the test has ended. */
export function fakeServer(answers: Record<string, unknown> = {}): FakeServer {
  let waiting: { path: string; end(answer: unknown): void }[] = []
  const server: FakeServer = {
    asked: [],
    answers,
    answer(path, answer) {
      const answered = waiting.filter(request => request.path === path)
      if (answered.length === 0)
        throw new Error(`Nobody waits for ${path}, but for ${waiting.map(({ path }) => path)}.`)
      waiting = waiting.filter(request => request.path !== path)
      for (const request of answered) request.end(answer)
    },
  }

  class Request extends EventTarget {
    upload = new EventTarget()
    status = 0
    responseText = ''
    address = ''
    open(_method: string, address: string) {
      this.address = address.replace(/^.*\/rest\/v1/, '').replace(/[?&]_=\d+$/, '')
    }
    setRequestHeader() {}
    send() {
      server.asked.push(this.address)
      const path = this.address.split('?')[0]!
      const end = (answer: unknown) => {
        this.status = typeof answer === 'number' ? answer : answer === undefined ? 204 : 200
        this.responseText = this.status === 200 ? JSON.stringify(answer) : ''
        this.dispatchEvent(new Event('loadend'))
      }
      if (path in server.answers) setTimeout(() => end(server.answers[path]))
      else waiting.push({ path, end })
    }
  }
  vi.stubGlobal('XMLHttpRequest', Request)
  hooks.getDatasourceUri = (_type, callback) => callback('http://data.test')
  return server
}
