/** The organisation's data as the data manager holds it: writes change it, and a reset brings the first data back. */
import { Refusal } from '../http/answers.ts'
import { type Classification, classifications, type Organisation } from '../organisation/records.ts'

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
    this.#lastId = this.#first.at(-1)?.id ?? 0
  }

  all(): T[] {
    return [...this.#rows.values()]
  }

  get(id: number | null): T | undefined {
    return id === null ? undefined : this.#rows.get(id)
  }

  /** The row of an id in an address; an unknown one is refused. */
  find(id: string | undefined): T {
    return known(this.#rows.get(Number(id)), id)
  }

  findBy(key: keyof T, value: string | undefined): T {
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

function known<T>(row: T | undefined, key: string | undefined): T {
  if (!row) throw new Refusal(404, `There is no entity "${key}".`)
  return row
}

export function newStore(first: Organisation) {
  const resources = Object.keys(classifications) as Classification[]
  const tables = {
    navigations: new Table(first.navigations),
    folders: new Table(first.folders),
    folderPlaces: new Table(first.folderPlaces),
    buildings: new Table(first.buildings),
    buildingPlaces: new Table(first.buildingPlaces),
    floors: new Table(first.floors),
    workspaces: new Table(first.workspaces),
    workspaceCategories: new Table(first.workspaceCategories),
    extraCleaningServiceTypes: new Table(first.extraCleaningServiceTypes),
    componentTypes: new Table(first.componentTypes),
    components: new Table(first.components),
    organisations: new Table(first.organisations),
    persons: new Table(first.persons),
  }
  const values = Object.fromEntries(
    resources.map(resource => [resource, new Table(first.classifications[resource])]),
  ) as Record<Classification, Table<Organisation['classifications'][Classification][number]>>

  function reset() {
    for (const table of [...Object.values(tables), ...Object.values(values)]) table.reset()
  }
  return { ...tables, classifications: values, plans: first.plans, reset }
}

export type Store = ReturnType<typeof newStore>
