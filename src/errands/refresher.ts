/**
 * Builds fields anew in their places when what they show has changed on the server. Nobody is interrupted by it: a field
 * that is being edited or saved has its turn when that is over, and is asked for once more then. While a window or a
 * flow's dialog covers the fields, all of them are at work: it may have been opened from one.
 */

import { isTypedInto } from '../components/typing.ts'
import type { Result } from '../core/deferred.ts'
import { listen } from '../core/events.ts'
import { later } from '../core/kept.ts'
import { latest } from '../core/latest.ts'
import { getRecord } from '../core/records.ts'
import type { FailedResponse } from '../core/refusals.ts'
import { type FieldOptions, fieldIn, rowsIn } from './field.ts'
import { pendingSaves } from './saving.ts'

export interface RefreshedRows {
  /** Holds the rows. */
  container: HTMLElement
  life: AbortSignal
  /** Asks the server for fields, by their value types. */
  ask(valueTypeIds: number[]): Result<FieldOptions[], FailedResponse>
  build(options: FieldOptions): void
}

export interface Refresher {
  refresh(valueTypeIds: readonly number[]): void
  /** Acts as soon as none of the rows is busy. `savedRow` is that of a save which is just ending. */
  whenQuiet(action: () => void, savedRow?: HTMLElement): void
}

function isBusy(row: HTMLElement, savedRow?: HTMLElement): boolean {
  const { activeElement } = document
  const isTyping = row.contains(activeElement) && isTypedInto(activeElement)
  // A click needs the element on which the button went down.
  const isPressed = row.matches(':active')
  return (
    isTyping ||
    isPressed ||
    pendingSaves(row).length > Number(row === savedRow) ||
    fieldIn(row)?.state.isOpen?.() === true
  )
}

export function newRefresher({ container, life, ask, build }: RefreshedRows): Refresher {
  /** By value type: what was asked for, and what waits for its turn. */
  const wanted = new Set<number>()
  const postponed = new Set<number>()
  /** What waits until all rows are quiet. */
  const actions = new Set<() => void>()
  const newest = latest(life)
  const rowOf = (id: number) => rowsIn(container).find(row => fieldIn(row)?.options.valueTypeId === id)
  const isCovered = () => container.closest('[inert], [hidden]') !== null

  /** A refresh that begins before the answer asks for the same fields too, and this answer is dropped. */
  function refresh(valueTypeIds: readonly number[]): void {
    if (isCovered()) {
      for (const id of valueTypeIds) postponed.add(id)
      return
    }
    for (const id of valueTypeIds) wanted.add(id)
    const isNewest = newest.start()
    const lastSaveOf = (row: HTMLElement) => getRecord(row, 'onUpdatePromise')
    const savesBefore = new Map(rowsIn(container).map(row => [row, lastSaveOf(row)]))
    ask([...wanted]).done(
      fields => {
        if (!isNewest()) return
        wanted.clear()
        for (const field of fields) {
          const cell = rowOf(field.valueTypeId)
          if (!cell) continue
          const isFree = !isCovered() && !isBusy(cell) && savesBefore.get(cell) === lastSaveOf(cell)
          if (isFree) build({ ...field, cell })
          else postponed.add(field.valueTypeId)
        }
        goOn()
      },
      () => {
        // Asked for again with the next thing that ends on the page.
        if (isNewest()) for (const id of wanted) postponed.add(id)
      },
    )
  }

  function waitFor(row: HTMLElement): void {
    // The end of the typing, of a press and of a window is heard below.
    pendingSaves(row).at(-1)?.ended.done(goOn)
  }

  function act(savedRow?: HTMLElement): void {
    const busy = rowsIn(container).find(row => isBusy(row, savedRow))
    if (busy) {
      waitFor(busy)
      return
    }
    const acting = [...actions]
    actions.clear()
    for (const action of acting) action()
  }

  function goOn(): void {
    if (life.aborted || isCovered()) return
    if (actions.size > 0) {
      act()
      return
    }
    const ready = [...postponed].filter(id => {
      const row = rowOf(id)
      if (!row || !isBusy(row)) return true
      waitFor(row)
      return false
    })
    for (const id of ready) postponed.delete(id)
    if (ready.length > 0) refresh(ready)
  }

  // Where the focus goes, and which window is left, is known a turn later.
  const goOnSoon = () => later(life, 0, goOn)
  container.addEventListener('focusout', goOnSoon, { signal: life })
  for (const end of ['pointerup', 'pointercancel']) document.addEventListener(end, goOnSoon, { signal: life })
  listen(document, 'closed', goOnSoon, { signal: life })

  return {
    refresh,
    whenQuiet(action, savedRow) {
      actions.add(action)
      if (!isCovered()) act(savedRow)
    },
  }
}
