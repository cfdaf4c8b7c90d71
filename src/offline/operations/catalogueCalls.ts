/** The rows read backwards: from an operation's number and record to the catalogue's call that they stand for. */
import type { Framework } from '../../core/framework.ts'
import { isRow, operationForm, operations, type Tree } from './operations.ts'
import type { Row } from './row.ts'

export interface CatalogueCall {
  /** The operation's place in the catalogue. */
  path: readonly string[]
  args: unknown[]
}

export function catalogueCalls(framework: Framework): (CBID: number, record: unknown) => CatalogueCall {
  const rows = new Map<number, { row: Row; path: readonly string[] }>()
  const collect = (tree: Tree, place: readonly string[]) => {
    for (const [name, declared] of Object.entries(tree)) {
      const form = operationForm(declared, framework)
      const path = [...place, name]
      if (isRow(form)) rows.set(form.CBID, { row: form, path: form.serverPath ?? path })
      else if (form) collect(form, path)
    }
  }
  collect(operations, [])

  return (CBID, record) => {
    const found = rows.get(CBID)
    if (!found) throw new Error(`There is no operation ${CBID} in framework ${framework.version}.`)
    const given = givenIn(found.row, record)
    return { path: found.path, args: (found.row.serverTakes ?? found.row.parameters).map(name => given[name]) }
  }
}

/** What isn't one of the operation's own parameters came from the query. */
function givenIn({ parts, parameters }: Row, record: unknown): Record<string, unknown> {
  if (!parts) return { [parameters[0]!]: record }
  const members = Object.entries(record as object)
  const query = members.filter(([name]) => !parameters.includes(name))
  return {
    ...Object.fromEntries(members.filter(([name]) => parameters.includes(name))),
    qParams: query.length > 0 ? Object.fromEntries(query) : undefined,
  }
}
