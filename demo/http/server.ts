/** Creates HTTP servers. The Vorhold services and the data manager only differ in their routes and options. */

import fastify, { type FastifyInstance, type FastifyReply, type FastifyRequest } from 'fastify'
import { settings } from '../settings.ts'
import { applyListQuery } from '../tables/listQuery.ts'
import { compressTexts } from './compress.ts'
import { addControlRoutes, type ControlOptions } from './controlRoutes.ts'
import { parseJsonBody, type RouteHandler, type RouteRequest, type Routes, toRouteRequest } from './request.ts'
import { ContentResponse, HttpError } from './responses.ts'

export interface ServerOptions extends ControlOptions {
  routes: Routes
  /** Whether the request needs a token, but has no valid one. */
  lacksValidToken(request: RouteRequest): boolean
  /** The value of the header "Set-Cookie" of all responses. */
  cookie?: string
}

const megabyte = 1024 * 1024

export function createServer(options: ServerOptions): FastifyInstance {
  const { cookie, routes, lacksValidToken } = options
  const server = fastify({
    http: { maxHeaderSize: 16 * megabyte },
    bodyLimit: 64 * megabyte,
    forceCloseConnections: true,
    routerOptions: { caseSensitive: true, maxParamLength: megabyte },
  })
  keepRawBodies(server)
  server.addHook('onRequest', async (request, reply) => {
    addCorsHeaders(request, reply)
    if (request.method === 'OPTIONS') return reply.code(204).send()
    if (cookie) reply.header('set-cookie', cookie)
  })
  server.setErrorHandler((error, _request, reply) => sendError(reply, error))
  addControlRoutes(server, options)
  compressTexts(server)
  for (const [methodAndPath, handler] of Object.entries(routes)) {
    server.route({
      ...parseRoute(methodAndPath),
      handler: async (fastifyRequest, reply) => {
        const request = toRouteRequest(fastifyRequest)
        if (lacksValidToken(request)) throw new HttpError(401, 'The token is missing or no longer valid.')
        return sendResponse(reply, await handler(request), request.query)
      },
    })
  }
  return server
}

/** Makes Fastify pass on the bytes of request bodies of every media type, instead of parsing them. */
function keepRawBodies(server: FastifyInstance) {
  server.removeAllContentTypeParsers()
  server.addContentTypeParser('*', { parseAs: 'buffer' }, (_request, body, done) => done(null, body))
}

/** Converts a key of `Routes`, such as "GET /building/:id", to Fastify's options. */
function parseRoute(methodAndPath: string) {
  const [method, path] = methodAndPath.split(' ') as [string, string]
  return {
    method: method === 'ANY' ? ['GET', 'POST', 'PUT', 'DELETE'] : method,
    // Ids are numbers. Other text in their place belongs to a different route, such as "/workspace/info".
    url: path.replaceAll(':id', ':id(^\\d+$)'),
  }
}

/** Allows all origins by name. The older generations send credentials, and browsers then reject the wildcard "*". */
function addCorsHeaders(request: FastifyRequest, reply: FastifyReply) {
  reply.headers({
    'access-control-allow-origin': request.headers.origin ?? '*',
    'access-control-allow-credentials': 'true',
    'access-control-allow-headers': 'tdAppId, tdTokenId, Content-Type',
    'access-control-allow-methods': 'GET, POST, PUT, DELETE',
    vary: 'Origin',
  })
}

function sendError(reply: FastifyReply, error: unknown) {
  const isHttpError = error instanceof HttpError
  if (!isHttpError) console.error(error)
  const status = isHttpError ? error.status : 500
  const reason = error instanceof Error ? error.message : String(error)
  const entityError = isHttpError ? error.entityError : undefined
  const exceptionName = entityError ? 'BadEntityException' : 'RestException'
  const exceptionType = `${settings.serverExceptionPackage}.${exceptionName}`
  return reply.code(status).send({ exceptionType, reason, ...entityError })
}

/** Sends what a route handler has returned. Without a value, the status is 204. */
function sendResponse(reply: FastifyReply, response: unknown, query: URLSearchParams) {
  if (response === null || response === undefined) return reply.code(204).send()
  if (response instanceof ContentResponse) {
    return reply.type(response.mediaType).header('cache-control', response.cacheControl).send(response.body)
  }
  const json = Array.isArray(response) ? applyListQuery(response, query) : response
  return reply.type('application/json').send(JSON.stringify(json))
}

/**
 * Handles all requests that have no other route, so that every operation of the app can be called and inspected.
 * Returns an empty record or list, or the record that was sent.
 */
export const fallbackHandler: RouteHandler = request => {
  const { method, path, headers } = request
  const hasMissingId = /\/(undefined|null|NaN)?(\/|$)/.test(path)
  if (hasMissingId) throw new HttpError(404, 'The URL contains no valid id.')
  if (method === 'GET') {
    const isSingleRecord = /\/(\d+|newdefault|blank)$/.test(path)
    return isSingleRecord ? {} : []
  }
  const sentValue = headers['content-type']?.includes('json') ? parseJsonBody(request) : undefined
  const isRecord = typeof sentValue === 'object' && sentValue !== null
  return isRecord ? sentValue : true
}
