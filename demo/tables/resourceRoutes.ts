/** The routes that all tables have in common, such as "GET /building/7" and "DELETE /person/7". */

import { parseJsonBody, type RouteRequest, type Routes } from '../http/request.ts'
import type { Table } from './table.ts'

/**
 * Creates the routes that list, read, update and delete the rows of a table. If `toInfos` is passed, there are also
 * routes for the rows' infos: records that include data from other tables.
 */
export function resourceRoutes<Row extends { id: number; uid: string }>(
  path: string,
  table: Table<Row>,
  toInfos?: (rows: Row[], request: RouteRequest) => unknown[],
): Routes {
  const routes: Routes = {
    [`GET ${path}`]: () => table.all(),
    [`GET ${path}/uid/:uid`]: ({ params }) => table.findOrFail('uid', params['uid']),
    [`GET ${path}/:id`]: ({ params }) => table.getOrFail(params['id']),
    [`PUT ${path}/:id`]: request => {
      const row = table.getOrFail(request.params['id'])
      return Object.assign(row, parseJsonBody(request), { id: row.id })
    },
    [`DELETE ${path}/:id`]: ({ params }) => {
      table.remove(table.getOrFail(params['id']))
      return true
    },
  }
  if (!toInfos) return routes
  return {
    ...routes,
    [`GET ${path}/info`]: request => toInfos(requestedRows(table, request.query), request),
    [`GET ${path}/:id/info`]: request => toInfos([table.getOrFail(request.params['id'])], request)[0],
  }
}

/** Returns the rows whose ids are in the parameters `id[]`, or all rows if there are no such parameters. */
export function requestedRows<Row extends { id: number }>(table: Table<Row>, query: URLSearchParams): Row[] {
  const ids = query.getAll('id[]')
  return ids.length === 0 ? table.all() : table.getAll(ids.map(Number))
}
