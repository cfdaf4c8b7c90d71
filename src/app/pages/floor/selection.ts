/** Stores which workspaces, components, doors and windows are selected on the floor page. */
import type { SelectionType } from '../../../floorplan/floorButtons.ts'
import type { SelectableKind } from '../../../floorplan/floorView.ts'
import { floorBehaviour } from './floorBehaviour.ts'

/** Returns the kinds of things that the user can select while this selection type is active. */
export function kindsOfType(type: SelectionType): readonly SelectableKind[] {
  if (type === 'workspace') return ['workspace']
  return floorBehaviour().hasDoorsAndWindows ? ['component', 'door', 'window'] : ['component']
}

export function allKinds(): readonly SelectableKind[] {
  return [...kindsOfType('workspace'), ...kindsOfType('component')]
}

/** Identifies something that the user can select. Things of different kinds can have the same id. */
export interface SelectableId {
  readonly kind: SelectableKind
  readonly id: number
}

/**
 * Called each time something has been selected or unselected, even if this has changed nothing. `notifiesScripts`
 * is false if a script has made the change and wants no event for it.
 */
type OnChange = (kind: SelectableKind, notifiesScripts?: boolean) => void

export class Selection {
  readonly #ids: Readonly<Record<SelectableKind, Set<number>>> = {
    workspace: new Set(),
    component: new Set(),
    door: new Set(),
    window: new Set(),
  }
  readonly #onChange: OnChange

  constructor(onChange: OnChange) {
    this.#onChange = onChange
  }

  /** Returns the selected ids in the order in which they were selected. */
  idsOf(kind: SelectableKind): ReadonlySet<number> {
    return this.#ids[kind]
  }

  /** Returns everything that is selected. */
  getAll(): SelectableId[] {
    return allKinds().flatMap(kind => [...this.#ids[kind]].map(id => ({ kind, id })))
  }

  has({ kind, id }: SelectableId): boolean {
    return this.#ids[kind].has(id)
  }

  select(kind: SelectableKind, ids: number | readonly number[], notifiesScripts = true): void {
    this.addWithoutNotifying(kind, ids)
    this.#onChange(kind, notifiesScripts)
  }

  unselect(kind: SelectableKind, id: number): void {
    this.#ids[kind].delete(id)
    this.#onChange(kind)
  }

  toggle(kind: SelectableKind, id: number): void {
    if (this.#ids[kind].has(id)) this.unselect(kind, id)
    else this.select(kind, id)
  }

  unselectAll(kind: SelectableKind, notifiesScripts = true): void {
    this.#ids[kind].clear()
    this.#onChange(kind, notifiesScripts)
  }

  /** Selects further ids without calling `onChange`. The caller must update the list and the picture. */
  addWithoutNotifying(kind: SelectableKind, ids: number | readonly number[]): void {
    const addedIds: readonly number[] = Array.isArray(ids) ? ids : [ids as number]
    for (const id of addedIds) this.#ids[kind].add(id)
  }

  /** Unselects everything without calling `onChange`. The caller must update the list and the picture. */
  clearWithoutNotifying(): void {
    for (const ids of Object.values(this.#ids)) ids.clear()
  }
}
