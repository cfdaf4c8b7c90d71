/** What tests and developers do to a server from outside: look at its requests, and make it fail. */
import type { IncomingHttpHeaders } from 'node:http'

export interface RecordedRequest {
  method: string
  /** Path and query exactly as received. */
  url: string
  headers: IncomingHttpHeaders
  body: string
}

export interface Fault {
  /** The beginning of the address that the fault holds for. */
  path: string
  method?: string
  status?: number
  body?: string
  /** Milliseconds before the answer. */
  delay?: number
  /** How many requests it changes; without it, all until the faults are removed. */
  times?: number
  /** Cuts the connection instead of answering. */
  drop?: boolean
}

export class Control {
  requests: RecordedRequest[] = []
  faults: Fault[] = []

  /** The first fault that holds for a request; one that has been met `times` times is gone. */
  faultFor(method: string, url: string): Fault | undefined {
    const fault = this.faults.find(({ path, method: only }) => url.startsWith(path) && (!only || only === method))
    if (fault?.times !== undefined && --fault.times <= 0) this.faults.splice(this.faults.indexOf(fault), 1)
    return fault
  }
}
