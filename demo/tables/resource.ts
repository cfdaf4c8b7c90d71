/** What every kind of entity answers: the list, one record, the record of a uid, its information, changes to it. */
import { type Call, parseJson, type Routes } from '../http/call.ts'
import type { Table } from './table.ts'

export function resource<T extends { id: number; uid: string }>(
  path: string,
  table: Table<T>,
  infos?: (rows: T[], call: Call) => unknown[],
): Routes {
  const routes: Routes = {
    [`GET ${path}`]: () => table.all(),
    [`GET ${path}/uid/:uid`]: ({ params }) => table.findBy('uid', params['uid']),
    [`GET ${path}/:id`]: ({ params }) => table.find(params['id']),
    [`PUT ${path}/:id`]: call => {
      const row = table.find(call.params['id'])
      return Object.assign(row, parseJson(call), { id: row.id })
    },
    [`DELETE ${path}/:id`]: ({ params }) => {
      table.remove(table.find(params['id']))
      return true
    },
  }
  if (!infos) return routes
  return {
    ...routes,
    [`GET ${path}/info`]: call => infos(chosen(table, call.query), call),
    [`GET ${path}/:id/info`]: call => infos([table.find(call.params['id'])], call)[0],
  }
}

/** The rows that a query names by `id[]`, or all of them. */
export function chosen<T extends { id: number }>(table: Table<T>, query: URLSearchParams): T[] {
  const ids = query.getAll('id[]')
  return ids.length === 0 ? table.all() : ids.flatMap(id => table.get(Number(id)) ?? [])
}
