/** A request as the routes see it. */
import type { FastifyRequest } from 'fastify'
import { Refusal } from './answers.ts'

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

export function callOf(request: FastifyRequest): Call {
  const [path = '', ...query] = request.url.split('?')
  return {
    method: request.method,
    path,
    params: request.params as Record<string, string>,
    query: new URLSearchParams(query.join('?')),
    headers: request.headers,
    bytes: (request.body as Buffer | undefined) ?? Buffer.alloc(0),
  }
}

/** Any JSON value, bare ones included; no body at all is an absent value. */
export function parseJson({ bytes }: Call): unknown {
  if (bytes.length === 0) return undefined
  try {
    return JSON.parse(bytes.toString())
  } catch {
    throw new Refusal(400, 'The body is not JSON.')
  }
}
