/** Rows by id, as a server holds them: writes change them, and a reset brings the first ones back. */
import { Refusal } from '../http/answers.ts'

export class Table<T extends { id: number }> {
  readonly #first: readonly T[]
  #rows = new Map<number, T>()
  #lastId = 0

  constructor(first: readonly T[]) {
    this.#first = first
    this.reset()
  }

  reset() {
    this.#rows = new Map(this.#first.map(row => [row.id, { ...row }]))
    this.#lastId = this.#first.reduce((last, { id }) => Math.max(last, id), 0)
  }

  all(): T[] {
    return [...this.#rows.values()]
  }

  get(id: number | null): T | undefined {
    return id === null ? undefined : this.#rows.get(id)
  }

  /** The row of an id, as an address writes it or as another row holds it; an unknown one is refused. */
  find(id: string | number | undefined): T {
    return known(this.#rows.get(Number(id)), id)
  }

  findBy(key: keyof T, value: unknown): T {
    return known(
      this.all().find(row => row[key] === value),
      value,
    )
  }

  add(row: Omit<T, 'id'>): T {
    const added = { ...row, id: ++this.#lastId } as T
    this.#rows.set(added.id, added)
    return added
  }

  remove(row: T) {
    this.#rows.delete(row.id)
  }
}

function known<T>(row: T | undefined, key: unknown): T {
  if (!row) throw new Refusal(404, `There is no entity "${key}".`)
  return row
}
