/** Calls route handlers in tests without starting a server. */

import type { RouteRequest, Routes } from './request.ts'

interface RequestOptions {
  params?: Record<string, string | number>
  query?: string
  headers?: Record<string, string>
  /** The body, which is sent as JSON. */
  body?: unknown
}

/** Calls the handler of a route, such as "GET /rest/v1/errand/:id", and returns its response. */
export function callRoute<Response>(
  routes: Routes,
  route: string,
  { params = {}, query = '', headers = {}, body }: RequestOptions = {},
): Response {
  const handler = routes[route]
  if (!handler) throw new Error(`There is no route "${route}".`)
  const [method, path] = route.split(' ') as [string, string]
  const request: RouteRequest = {
    method,
    path,
    params: Object.fromEntries(Object.entries(params).map(([name, value]) => [name, String(value)])),
    query: new URLSearchParams(query),
    headers,
    body: Buffer.from(body === undefined ? '' : JSON.stringify(body)),
  }
  return handler(request) as Response
}
