/** The routes below "/control/", with which tests and developers inspect requests, simulate faults and reset data. */

import type { IncomingHttpHeaders } from 'node:http'
import { setTimeout as wait } from 'node:timers/promises'
import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify'
import { parseJsonBody, toRouteRequest } from './request.ts'
import { HttpError } from './responses.ts'

interface RecordedRequest {
  method: string
  /** The path and query exactly as received. */
  url: string
  headers: IncomingHttpHeaders
  body: string
}

/** A simulated fault: it changes the responses to the requests that it applies to. */
interface Fault {
  /** The beginning of the URLs that the fault applies to. */
  path: string
  /** The HTTP method that the fault applies to. If it is missing, the fault applies to all methods. */
  method?: string
  status?: number
  body?: string
  /** Milliseconds before the response. */
  delay?: number
  /** The number of requests that the fault applies to. If it is missing, the fault applies until it is removed. */
  times?: number
  /** Closes the connection without a response: `true` before the request is handled, "answer" afterwards. */
  drop?: boolean | 'answer'
}

export interface ControlOptions {
  expireTokens(): void
  /** Restores the initial data. */
  reset(): void
  /** The beginnings of URLs whose request bodies contain passwords. These bodies aren't recorded. */
  signInPaths?: readonly string[]
}

/** Limits the memory that recorded requests take, because a demo may run for weeks. */
const maxRecordedRequests = 10_000

export function addControlRoutes(server: FastifyInstance, { expireTokens, reset, signInPaths = [] }: ControlOptions) {
  let requests: RecordedRequest[] = []
  let faults: Fault[] = []
  const repliesToDrop = new WeakSet<FastifyReply>()

  function recordRequest(request: FastifyRequest) {
    const { method, url, headers } = request
    const containsPassword = signInPaths.some(path => url.startsWith(path))
    const body = containsPassword ? '' : toRouteRequest(request).body.toString()
    requests.push({ method, url, headers, body })
    if (requests.length > maxRecordedRequests) requests.shift()
  }

  /** Returns the first fault that applies to the request, and removes the fault if this was its last time. */
  function takeFaultFor({ method, url }: FastifyRequest): Fault | undefined {
    const fault = faults.find(candidate => {
      const appliesToMethod = !candidate.method || candidate.method === method
      return appliesToMethod && url.startsWith(candidate.path)
    })
    if (fault?.times !== undefined) {
      fault.times--
      if (fault.times <= 0) faults = faults.filter(otherFault => otherFault !== fault)
    }
    return fault
  }

  server.addHook('preHandler', async (request, reply) => {
    if (request.url.startsWith('/control/')) {
      rejectOtherOrigins(request)
      return undefined
    }
    recordRequest(request)
    const fault = takeFaultFor(request)
    if (!fault) return undefined
    if (fault.drop === 'answer') repliesToDrop.add(reply)
    return applyFault(fault, reply)
  })
  server.addHook('onSend', async (_request, reply) => {
    if (repliesToDrop.has(reply)) reply.raw.destroy()
  })

  function addFault(fault: unknown) {
    const hasPath = typeof (fault as Fault | undefined)?.path === 'string'
    if (!hasPath) throw new HttpError(400, 'A fault needs a path.')
    faults.push(fault as Fault)
  }

  function addCommand(method: 'POST' | 'DELETE', url: string, runCommand: (body: unknown) => void) {
    server.route({
      method,
      url,
      handler: (request, reply) => {
        runCommand(parseJsonBody(toRouteRequest(request)))
        return reply.code(204).send()
      },
    })
  }

  server.get('/control/requests', () => requests)
  addCommand('DELETE', '/control/requests', () => {
    requests = []
  })
  addCommand('POST', '/control/faults', addFault)
  addCommand('DELETE', '/control/faults', () => {
    faults = []
  })
  addCommand('POST', '/control/expire-tokens', expireTokens)
  addCommand('POST', '/control/reset', reset)
}

/** The recorded requests contain tokens, which any website that is open on this computer could otherwise read. */
function rejectOtherOrigins({ headers }: FastifyRequest) {
  const isFromWebsite = headers.origin || headers['sec-fetch-site'] === 'cross-site'
  if (isFromWebsite) throw new HttpError(403, 'Websites may not use the control requests.')
}

/** Delays or replaces the response. If the fault only has a delay, the route handler responds as usual. */
async function applyFault({ delay = 0, drop, status, body }: Fault, reply: FastifyReply) {
  // With `ref: false`, the timer doesn't keep the process running after the server has been closed.
  await wait(delay, undefined, { ref: false })
  if (drop === true) {
    reply.hijack()
    reply.raw.destroy()
    return reply
  }
  if (status === undefined && body === undefined) return undefined
  reply.code(status ?? 200).type('application/json')
  return reply.send(body ?? '')
}
