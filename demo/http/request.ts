/** HTTP requests as the route handlers receive them. */

import type { FastifyRequest } from 'fastify'
import { HttpError } from './responses.ts'

export interface RouteRequest {
  method: string
  path: string
  /** The values of the path's parameters, such as `id` in "/building/:id". */
  params: Record<string, string>
  query: URLSearchParams
  headers: FastifyRequest['headers']
  /** The raw body. It is empty if the request has none. */
  body: Buffer
}

/** Handles a request and returns the response: a JSON value, a `ContentResponse`, or nothing. */
export type RouteHandler = (request: RouteRequest) => unknown

/** Handlers by method and path, such as "GET /rest/v1/ping". The method "ANY" stands for all methods. */
export type Routes = Record<string, RouteHandler>

export function toRouteRequest(request: FastifyRequest): RouteRequest {
  const [path = '', ...queryParts] = request.url.split('?')
  return {
    method: request.method,
    path,
    params: request.params as Record<string, string>,
    query: new URLSearchParams(queryParts.join('?')),
    headers: request.headers,
    body: (request.body as Buffer | undefined) ?? Buffer.alloc(0),
  }
}

/** Returns the JSON value in the body, or undefined if the body is empty. */
export function parseJsonBody({ body }: Pick<RouteRequest, 'body'>): unknown {
  if (body.length === 0) return undefined
  try {
    return JSON.parse(body.toString())
  } catch {
    throw new HttpError(400, 'The body is not JSON.')
  }
}

/** Whether the query contains this parameter with the value "true". */
export function hasFlag(query: URLSearchParams, name: string): boolean {
  return query.get(name) === 'true'
}
