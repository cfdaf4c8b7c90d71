/**
 * Fills the rows of a long list when they come near the viewport, so that a list of thousands of rows opens
 * immediately.
 *
 * The rows are in groups of fifty, and an `IntersectionObserver` observes the first and the last row of each group.
 * Observing every single row would make scrolling slow.
 */

/** In shorter lists, all rows are filled immediately. */
const minLengthOfLongList = 100
const rowsPerGroup = 50
/** The number of rows that are filled immediately in a long list, before the observer reports which rows are near. */
const initiallyFilledRows = 30
/** The distance within which rows outside the viewport still count as near. */
const viewportMargin = '3000px'

/**
 * Calls `fillRow` for the rows near the viewport, including rows that are added or shown later. `fillRow` may be called
 * several times for the same row.
 */
export function fillRowsNearViewport(list: HTMLElement, scroller: Element, fillRow: (row: HTMLElement) => void): void {
  /** The groups of rows. The keys are the first and the last row of each group. */
  const groupsByOuterRow = new WeakMap<Element, HTMLElement[]>()

  const observer = new IntersectionObserver(
    entries => {
      for (const { target: outerRow, isIntersecting: isNearViewport } of entries) {
        if (isNearViewport) fillRows(groupsByOuterRow.get(outerRow)!)
      }
    },
    { root: scroller, rootMargin: viewportMargin },
  )

  function fillRows(rows: HTMLElement[]): void {
    for (const row of rows) fillRow(row)
  }

  function observeGroup(rows: HTMLElement[]): void {
    // Both ends of the group are observed: when the user scrolls up, the last row comes near the viewport first. With
    // large text, the first row can still be far away then.
    for (const outerRow of [rows[0]!, rows.at(-1)!]) {
      groupsByOuterRow.set(outerRow, rows)
      observer.observe(outerRow)
    }
  }

  /** Fills the rows of a short list. In a long list, fills the first and the last rows, and observes all groups. */
  function fillOrObserveRows(): void {
    observer.disconnect()
    // Hidden rows have no position, so they can't be observed.
    const visibleRows = ([...list.children] as HTMLElement[]).filter(row => !row.hidden)
    const isLongList = visibleRows.length >= minLengthOfLongList
    if (!isLongList) {
      fillRows(visibleRows)
      return
    }
    const groups = splitIntoGroups(visibleRows)
    fillRows(visibleRows.slice(0, initiallyFilledRows))
    // The last group is also filled immediately, for users who jump to the end of the list.
    fillRows(groups.at(-1)!)
    for (const rows of groups) observeGroup(rows)
  }

  const changesRows = ({ type, target }: MutationRecord) => {
    const parent = type === 'childList' ? target : target.parentNode
    return parent === list
  }
  const rowObserver = new MutationObserver(changes => {
    if (changes.some(changesRows)) fillOrObserveRows()
  })
  rowObserver.observe(list, { childList: true, subtree: true, attributeFilter: ['hidden'] })
}

function splitIntoGroups(rows: HTMLElement[]): HTMLElement[][] {
  const groups: HTMLElement[][] = []
  for (let start = 0; start < rows.length; start += rowsPerGroup) groups.push(rows.slice(start, start + rowsPerGroup))
  return groups
}
