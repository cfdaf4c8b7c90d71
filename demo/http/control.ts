/** What tests and developers do to a server from outside: look at its requests, make it fail, start it over. */
import type { IncomingHttpHeaders } from 'node:http'
import { setTimeout as wait } from 'node:timers/promises'
import type { FastifyInstance, FastifyReply } from 'fastify'
import { Refusal } from './answers.ts'
import { callOf, parseJson } from './call.ts'

interface RecordedRequest {
  method: string
  /** Path and query exactly as received. */
  url: string
  headers: IncomingHttpHeaders
  body: string
}

interface Fault {
  /** The beginning of the addresses that the fault holds for. */
  path: string
  method?: string
  status?: number
  body?: string
  /** Milliseconds before the answer. */
  delay?: number
  /** How many requests it changes; without it, all until the faults are removed. */
  times?: number
  /** Cuts the connection instead of answering: before the request has any effect, or after that. */
  drop?: boolean | 'answer'
}

export interface ControlOptions {
  expireTokens(): void
  /** Brings the first data back. */
  reset(): void
  /** The addresses whose bodies hold passwords. */
  signInPaths?: readonly string[]
}

/** As many as anybody reads; a demo may run for weeks. */
const keptRequests = 10_000

export function addControl(server: FastifyInstance, { expireTokens, reset, signInPaths = [] }: ControlOptions) {
  let requests: RecordedRequest[] = []
  let faults: Fault[] = []
  const unanswered = new WeakSet<FastifyReply>()

  /** The first fault that holds for a request; one that has been met `times` times is gone. */
  function faultFor(method: string, url: string) {
    const fault = faults.find(({ path, method: only }) => url.startsWith(path) && (!only || only === method))
    if (fault?.times !== undefined && --fault.times <= 0) faults = faults.filter(other => other !== fault)
    return fault
  }

  server.addHook('preHandler', async (request, reply) => {
    const { method, url, headers } = request
    if (url.startsWith('/control/')) {
      // The requests hold tokens, and any website open on this machine could ask for them.
      if (headers.origin || headers['sec-fetch-site'] === 'cross-site') throw new Refusal(403, 'Not for other pages.')
      return
    }
    const isSignIn = signInPaths.some(path => url.startsWith(path))
    requests.push({ method, url, headers, body: isSignIn ? '' : callOf(request).bytes.toString() })
    if (requests.length > keptRequests) requests.shift()
    const fault = faultFor(method, url)
    if (fault?.drop === 'answer') unanswered.add(reply)
    return fault && meet(fault, reply)
  })
  server.addHook('onSend', async (_request, reply) => {
    if (unanswered.has(reply)) reply.raw.destroy()
  })

  const commands: Record<string, (fault: unknown) => void> = {
    'DELETE /control/requests': () => {
      requests = []
    },
    'POST /control/faults': fault => {
      if (typeof (fault as Fault | undefined)?.path !== 'string') throw new Refusal(400, 'A fault needs a path.')
      faults.push(fault as Fault)
    },
    'DELETE /control/faults': () => {
      faults = []
    },
    'POST /control/expire-tokens': expireTokens,
    'POST /control/reset': reset,
  }
  server.get('/control/requests', () => requests)
  for (const [name, command] of Object.entries(commands)) {
    const [method, url] = name.split(' ') as [string, string]
    server.route({
      method,
      url,
      handler: (request, reply) => {
        command(parseJson(callOf(request)))
        return reply.code(204).send()
      },
    })
  }
}

/** Changes or delays the answer as the fault says; a fault that names only a delay leaves the answer to the route. */
async function meet({ delay = 0, drop, status, body }: Fault, reply: FastifyReply) {
  // a server that is being closed does not wait for it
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
