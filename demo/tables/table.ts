/** The tables in which the servers keep their data while they run. */

import { HttpError } from '../http/responses.ts'

/** Contains rows by id. The rows can be changed, and `reset` restores the initial ones. */
export class Table<Row extends { id: number }> {
  readonly #initialRows: readonly Row[]
  #rows = new Map<number, Row>()
  #lastId = 0

  constructor(initialRows: readonly Row[]) {
    this.#initialRows = initialRows
    this.reset()
  }

  reset() {
    this.#rows = new Map(this.#initialRows.map(row => [row.id, { ...row }]))
    this.#lastId = this.#initialRows.reduce((lastId, { id }) => Math.max(lastId, id), 0)
  }

  all(): Row[] {
    return [...this.#rows.values()]
  }

  get(id: number | null): Row | undefined {
    return id === null ? undefined : this.#rows.get(id)
  }

  /** Returns the rows with these ids. Ids without a row are skipped. */
  getAll(ids: Iterable<number | null>): Row[] {
    return [...ids].map(id => this.get(id)).filter(row => row !== undefined)
  }

  /** Returns the row with this id. If there is none, the server responds with "404 Not Found". */
  getOrFail(id: string | number | null | undefined): Row {
    const row = id === null ? undefined : this.#rows.get(Number(id))
    if (!row) throw notFound(id)
    return row
  }

  /** Returns the first row with this value in the field. If there is none, the server responds with "404 Not Found". */
  findOrFail(field: keyof Row, value: unknown): Row {
    const row = this.all().find(candidate => candidate[field] === value)
    if (!row) throw notFound(value)
    return row
  }

  /** Adds a row with the next free id, and returns it. */
  add(row: Omit<Row, 'id'>): Row {
    this.#lastId++
    const addedRow = { ...row, id: this.#lastId } as Row
    this.#rows.set(addedRow.id, addedRow)
    return addedRow
  }

  remove(row: Row) {
    this.#rows.delete(row.id)
  }
}

function notFound(idOrValue: unknown): HttpError {
  return new HttpError(404, `There is no entity "${idOrValue}".`)
}
