/**
 * What is selected on a floor. `onChange` is told after every change that isn't made quietly, also after one that found
 * everything as it was, and whether scripts want to hear nothing of it.
 */
import { framework } from '../../../core/framework.ts'
import type { SelectionType } from '../../../floorplan/floorButtons.ts'
import type { SelectableKind } from '../../../floorplan/floorView.ts'
import { hasAssetInfos } from './floorData.ts'
import type { Selectable } from './list.ts'

export const kindsOfType: Record<SelectionType, readonly SelectableKind[]> = {
  workspace: ['workspace'],
  component: hasAssetInfos ? ['component', 'door', 'window'] : ['component'],
}

export const kinds = Object.values(kindsOfType).flat()

/** What "Unselect all" takes. From framework 2.6 on, scripts may keep furniture marked while taps select workspaces. */
export const kindsToUnselect = (type: SelectionType) => (framework.atLeast('2.6') ? kindsOfType[type] : kinds)

type OnChange = (kind: SelectableKind, isQuiet?: boolean) => void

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

  /** In the order of selection. */
  idsOf(kind: SelectableKind): ReadonlySet<number> {
    return this.#ids[kind]
  }

  has({ kind, id }: Selectable): boolean {
    return this.#ids[kind].has(id)
  }

  select(kind: SelectableKind, ids: number | readonly number[], isQuiet?: boolean): void {
    this.addQuietly(kind, ids)
    this.#onChange(kind, isQuiet)
  }

  unselect(kind: SelectableKind, id: number): void {
    this.#ids[kind].delete(id)
    this.#onChange(kind)
  }

  toggle(kind: SelectableKind, id: number): void {
    if (this.#ids[kind].has(id)) this.unselect(kind, id)
    else this.select(kind, id)
  }

  unselectAll(kind: SelectableKind, isQuiet?: boolean): void {
    this.#ids[kind].clear()
    this.#onChange(kind, isQuiet)
  }

  // For scripts, and for a floor that is about to be shown anew: nobody is told.

  addQuietly(kind: SelectableKind, ids: number | readonly number[]): void {
    for (const id of [ids].flat()) this.#ids[kind].add(id)
  }

  clearQuietly(): void {
    for (const ids of Object.values(this.#ids)) ids.clear()
  }
}
