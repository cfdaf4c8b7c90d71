/**
 * Builds fields anew in their places when what they show has changed on the server. Nobody is interrupted by it: a field
 * that is being worked on or saved has its turn when that is over, and is asked for once more then.
 */
import { isCovered } from '../components/userActivity.ts'
import type { Result } from '../core/deferred.ts'
import { listen } from '../core/events.ts'
import type { FailedResponse } from '../core/failedResponse.ts'
import { sameId } from '../core/ids.ts'
import { trackLoads } from '../core/trackLoads.ts'
import type { ErrandWork } from './errandWork.ts'
import { type FieldOptions, fieldIn, rowsIn } from './field.ts'

export interface RefreshedRows {
  /** Holds the rows. */
  container: HTMLElement
  life: AbortSignal
  work: ErrandWork
  /** Asks the server for fields, by their value types. */
  ask(valueTypeIds: number[]): Result<FieldOptions[], FailedResponse>
  build(options: FieldOptions): void
}

/** Answers what refreshes fields, by their value types. */
export function newRefresher({ container, life, work, ask, build }: RefreshedRows) {
  /** What is being asked for, and what waits for its turn. */
  const wanted = new Set<number>()
  const postponed = new Set<number>()
  const newest = trackLoads(life)
  const rowOf = (id: number) => rowsIn(container).find(row => sameId(fieldIn(row)?.options.valueTypeId, id))

  /** A refresh that begins before the answer asks for the same fields too, and this answer is dropped. */
  function refresh(valueTypeIds: readonly number[]): void {
    const isPostponed = container.hidden || isCovered(container)
    for (const id of valueTypeIds) (isPostponed ? postponed : wanted).add(id)
    if (isPostponed) return
    const isNewest = newest.start()
    const { savesBegun } = work
    ask([...wanted]).done(
      fields => {
        if (!isNewest()) return
        wanted.clear()
        for (const field of fields) {
          const cell = rowOf(field.valueTypeId)
          if (cell && work.isFree(cell, savesBegun)) build({ ...field, cell })
          else if (cell) postponed.add(field.valueTypeId)
        }
        goOn()
      },
      () => {
        // Asked for again with the next thing that ends on the page.
        if (isNewest()) for (const id of wanted) postponed.add(id)
      },
    )
  }

  function goOn(): void {
    const ready = [...postponed].filter(id => {
      const row = rowOf(id)
      return !row || work.isFree(row)
    })
    for (const id of ready) postponed.delete(id)
    if (ready.length > 0) refresh(ready)
  }
  listen(document, 'workEnded', goOn, { signal: life })

  return refresh
}
