/**
 * What the Vorhold service and the data manager have in common: answers for another origin, tokens, recorded requests
 * and faults. Each route is a function from the request's parts to its answer; "nothing" is answered with 204.
 */
import { setTimeout as wait } from 'node:timers/promises'
import fastify, { type FastifyInstance, type FastifyReply, type FastifyRequest } from 'fastify'
import { settings } from '../settings.ts'
import { Content, Refusal } from './answers.ts'
import { Control, type Fault } from './control.ts'

export interface Call {
  method: string
  path: string
  /** The named parts of the path, decoded. */
  params: Record<string, string>
  query: URLSearchParams
  headers: FastifyRequest['headers']
  /** The body as it came; empty without one. */
  bytes: Buffer
}

export type Route = (call: Call) => unknown

/** "GET /rest/v1/ping" and what it answers. */
export type Routes = Record<string, Route>

export interface ServerOptions {
  routes: Routes
  /** Whether a request comes without a valid token although it needs one. */
  isRefused(call: Call): boolean
  expireTokens(): void
  reset(): void
  /** The routes whose bodies hold passwords. */
  signInPaths?: readonly string[]
  /** The cookie that every answer sets. */
  cookie?: string
}

export function newServer(options: ServerOptions): FastifyInstance {
  const server = fastify({
    http: { maxHeaderSize: 16 * 1024 * 1024 },
    bodyLimit: 64 * 1024 * 1024,
    forceCloseConnections: true,
    routerOptions: { caseSensitive: true, maxParamLength: 1024 * 1024 },
  })
  const control = new Control()
  server.removeAllContentTypeParsers()
  server.addContentTypeParser('*', { parseAs: 'buffer' }, (_request, body, done) => done(null, body))
  server.addHook('onRequest', async (request, reply) => {
    allowOrigin(request, reply)
    if (options.cookie) reply.header('set-cookie', options.cookie)
    if (request.method === 'OPTIONS') return reply.code(204).send()
  })
  server.addHook('preHandler', async (request, reply) => {
    if (request.url.startsWith('/control/')) return
    const isSignIn = options.signInPaths?.some(path => request.url.startsWith(path))
    const { method, url, headers } = request
    control.requests.push({ method, url, headers, body: isSignIn ? '' : bytesOf(request).toString() })
    const fault = control.faultFor(method, url)
    if (fault) return meet(fault, reply)
  })
  server.setErrorHandler((error, _request, reply) => {
    const status = error instanceof Refusal ? error.status : 500
    const reason = error instanceof Error ? error.message : String(error)
    if (status === 500) console.error(error)
    return reply.code(status).send({ exceptionType: `${settings.serverExceptionPackage}.RestException`, reason })
  })
  addControlRoutes(server, control, options)
  for (const [name, route] of Object.entries(options.routes)) addRoute(server, name, route, options)
  return server
}

function allowOrigin(request: FastifyRequest, reply: FastifyReply) {
  reply.headers({
    'access-control-allow-origin': request.headers.origin ?? '*',
    'access-control-allow-credentials': 'true',
    'access-control-allow-headers': 'tdAppId, tdTokenId, Content-Type',
    'access-control-allow-methods': 'GET, POST, PUT, DELETE',
    vary: 'Origin',
  })
}

/** Changes or delays the answer as the fault says; without a status, a body or a cut the request goes on as usual. */
async function meet({ delay = 0, drop, status, body }: Fault, reply: FastifyReply) {
  await wait(delay)
  if (drop) {
    reply.hijack()
    reply.raw.destroy()
    return reply
  }
  if (status === undefined && body === undefined) return undefined
  return reply
    .code(status ?? 200)
    .type('application/json')
    .send(body ?? '')
}

function addControlRoutes(server: FastifyInstance, control: Control, options: ServerOptions) {
  const done = (reply: FastifyReply) => reply.code(204).send()
  server.get('/control/requests', () => control.requests)
  server.delete('/control/requests', (_request, reply) => {
    control.requests = []
    return done(reply)
  })
  server.post('/control/faults', (request, reply) => {
    control.faults.push(parseJson(bytesOf(request)) as Fault)
    return done(reply)
  })
  server.delete('/control/faults', (_request, reply) => {
    control.faults = []
    return done(reply)
  })
  server.post('/control/expire-tokens', (_request, reply) => {
    options.expireTokens()
    return done(reply)
  })
  server.post('/control/reset', (_request, reply) => {
    options.reset()
    return done(reply)
  })
}

function addRoute(server: FastifyInstance, name: string, route: Route, { isRefused }: ServerOptions) {
  const [method, url] = name.split(' ') as [string, string]
  server.route({
    method: method === 'ANY' ? ['GET', 'POST', 'PUT', 'DELETE'] : method,
    url,
    handler: async (request, reply) => {
      const call = callOf(request)
      if (isRefused(call)) throw new Refusal(401, 'The token is missing or no longer valid.')
      const answer = await route(call)
      if (answer === null || answer === undefined) return reply.code(204).send()
      if (answer instanceof Content) return reply.type(answer.type).send(answer.body)
      return reply.type('application/json').send(JSON.stringify(answer))
    },
  })
}

function callOf(request: FastifyRequest): Call {
  const mark = request.url.indexOf('?')
  return {
    method: request.method,
    path: mark < 0 ? request.url : request.url.slice(0, mark),
    params: request.params as Record<string, string>,
    query: new URLSearchParams(mark < 0 ? '' : request.url.slice(mark)),
    headers: request.headers,
    bytes: bytesOf(request),
  }
}

function bytesOf(request: FastifyRequest): Buffer {
  return (request.body as Buffer | undefined) ?? Buffer.alloc(0)
}

/** For whatever no screen reads: something of the right kind, so that every call can be sent and looked at. */
export const recordingRoute: Route = ({ method, path }) => {
  if (method !== 'GET') return true
  return /\/(\d+|newdefault)$/.test(path) ? {} : []
}

/** Any JSON value, bare ones included; no body at all is an absent value. */
export function parseJson(bytes: Buffer): unknown {
  if (bytes.length === 0) return undefined
  try {
    return JSON.parse(bytes.toString())
  } catch {
    throw new Refusal(400, 'The body is not JSON.')
  }
}
