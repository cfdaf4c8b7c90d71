/**
 * Fills long lists bit by bit, so that the page answers a tap at any moment. The first rows are there when the call
 * returns.
 */

/** How long a portion may take, in milliseconds. Laying its rows out takes as long again. */
const patience = 20

interface Portions {
  /** Ends the filling when it answers no. */
  isWanted?(): boolean
  /** Runs when the last row stands. */
  onEnd?(): void
}

export function appendInPortions<Record>(
  list: Element | null | undefined,
  records: readonly Record[],
  newRow: (record: Record, index: number) => Element,
  { isWanted = () => true, onEnd }: Portions = {},
): void {
  let made = 0
  const appendNext = () => {
    const rows = new DocumentFragment()
    const end = performance.now() + patience
    do {
      if (made < records.length) rows.append(newRow(records[made]!, made))
      made++
    } while (made < records.length && performance.now() < end)
    list?.append(rows)
    if (made >= records.length) onEnd?.()
    else {
      setTimeout(() => {
        if (isWanted()) appendNext()
      })
    }
  }
  appendNext()
}
