/**
 * What the Vorhold service and the data manager have in common: answers for another origin, tokens, the control routes,
 * and how an answer is sent. "Nothing" goes out as 204, never as an empty 200.
 */
import fastify, { type FastifyInstance, type FastifyReply, type FastifyRequest } from 'fastify'
import { settings } from '../settings.ts'
import { arrange } from '../tables/lists.ts'
import { Content, Refusal } from './answers.ts'
import { type Call, callOf, parseJson, type Route, type Routes } from './call.ts'
import { compressTexts } from './compress.ts'
import { addControl, type ControlOptions } from './control.ts'

export interface ServerOptions extends ControlOptions {
  routes: Routes
  /** Whether a request comes without a valid token although it needs one. */
  isRefused(call: Call): boolean
  /** The cookie that every answer sets. */
  cookie?: string
}

export function newServer(options: ServerOptions): FastifyInstance {
  const { cookie, routes, isRefused } = options
  const server = fastify({
    http: { maxHeaderSize: 16 * 1024 * 1024 },
    bodyLimit: 64 * 1024 * 1024,
    forceCloseConnections: true,
    routerOptions: { caseSensitive: true, maxParamLength: 1024 * 1024 },
  })
  server.removeAllContentTypeParsers()
  server.addContentTypeParser('*', { parseAs: 'buffer' }, (_request, body, done) => done(null, body))
  server.addHook('onRequest', async (request, reply) => {
    allowOrigin(request, reply)
    if (request.method === 'OPTIONS') return reply.code(204).send()
    if (cookie) reply.header('set-cookie', cookie)
  })
  server.setErrorHandler((error, _request, reply) => {
    const isRefusal = error instanceof Refusal
    if (!isRefusal) console.error(error)
    const reason = error instanceof Error ? error.message : String(error)
    const badEntity = isRefusal ? error.badEntity : undefined
    const exceptionType = `${settings.serverExceptionPackage}.${badEntity ? 'BadEntityException' : 'RestException'}`
    return reply.code(isRefusal ? error.status : 500).send({ exceptionType, reason, ...badEntity })
  })
  addControl(server, options)
  compressTexts(server)
  for (const [name, route] of Object.entries(routes)) {
    const [method, path] = name.split(' ') as [string, string]
    server.route({
      method: method === 'ANY' ? ['GET', 'POST', 'PUT', 'DELETE'] : method,
      // an id is a number: a fixed segment in its place, as in "/person/placed", is another resource
      url: path.replaceAll(':id', ':id(^\\d+$)'),
      handler: async (request, reply) => {
        const call = callOf(request)
        if (isRefused(call)) throw new Refusal(401, 'The token is missing or no longer valid.')
        return send(reply, await route(call), call)
      },
    })
  }
  return server
}

/** Names the asking origin: the older generations send credentials, for which no wildcard will do. */
function allowOrigin(request: FastifyRequest, reply: FastifyReply) {
  reply.headers({
    'access-control-allow-origin': request.headers.origin ?? '*',
    'access-control-allow-credentials': 'true',
    'access-control-allow-headers': 'tdAppId, tdTokenId, Content-Type',
    'access-control-allow-methods': 'GET, POST, PUT, DELETE',
    vary: 'Origin',
  })
}

function send(reply: FastifyReply, answer: unknown, { query }: Call) {
  if (answer === null || answer === undefined) return reply.code(204).send()
  if (answer instanceof Content) {
    return reply.type(answer.type).header('cache-control', answer.caching).send(answer.body)
  }
  const json = Array.isArray(answer) ? arrange(answer, query) : answer
  return reply.type('application/json').send(JSON.stringify(json))
}

/**
 * For whatever no screen reads: an answer of the right kind, so that every call can be sent and looked at. An address
 * with a missing id is a fault of the caller's and is refused.
 */
export const recordingRoute: Route = call => {
  if (/\/(undefined|null|NaN)?(\/|$)/.test(call.path)) throw new Refusal(404, 'The address lacks an id.')
  if (call.method === 'GET') return /\/(\d+|newdefault|blank)$/.test(call.path) ? {} : []
  const body = call.headers['content-type']?.includes('json') ? parseJson(call) : undefined
  return typeof body === 'object' && body !== null ? body : true
}
