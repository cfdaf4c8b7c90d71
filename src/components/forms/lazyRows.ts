/**
 * Fills the rows of a long list when they come near the viewport, so that a list of thousands of rows opens
 * immediately.
 *
 * The rows are in groups of fifty, and an `IntersectionObserver` observes the first row of each group. Observing every
 * single row would make scrolling slow.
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
  let rowGroups: HTMLElement[][] = []
  /** The first rows of groups that are near the viewport. */
  const groupStartsNearViewport = new Set<Element>()

  const observer = new IntersectionObserver(
    entries => {
      for (const { target: firstRow, isIntersecting } of entries) {
        if (isIntersecting) groupStartsNearViewport.add(firstRow)
        else groupStartsNearViewport.delete(firstRow)
      }
      fillNearGroups()
    },
    { root: scroller, rootMargin: viewportMargin },
  )

  function fillNearGroups(): void {
    const startsNearViewport = ([firstRow]: HTMLElement[]) => groupStartsNearViewport.has(firstRow!)
    rowGroups.forEach((rows, index) => {
      const nextGroup = rowGroups[index + 1]
      const isLastGroup = nextGroup === undefined
      // When the user scrolls up, the last rows of a group become visible first. With large text, the group's first row
      // can then still be too far away to count as near, but the first row of the next group is near.
      if (isLastGroup || startsNearViewport(rows) || startsNearViewport(nextGroup)) fillRows(rows)
    })
  }

  function fillRows(rows: HTMLElement[]): void {
    for (const row of rows) fillRow(row)
  }

  function updateGroups(): void {
    observer.disconnect()
    groupStartsNearViewport.clear()
    // Hidden rows have no position, so they can't be observed.
    const visibleRows = ([...list.children] as HTMLElement[]).filter(row => !row.hidden)
    const isLongList = visibleRows.length >= minLengthOfLongList
    rowGroups = isLongList ? splitIntoGroups(visibleRows) : []
    fillRows(isLongList ? visibleRows.slice(0, initiallyFilledRows) : visibleRows)
    for (const [firstRow] of rowGroups) observer.observe(firstRow!)
  }

  const changesRows = ({ type, target }: MutationRecord) => {
    const parent = type === 'childList' ? target : target.parentNode
    return parent === list
  }
  const rowObserver = new MutationObserver(changes => {
    if (changes.some(changesRows)) updateGroups()
  })
  rowObserver.observe(list, { childList: true, subtree: true, attributeFilter: ['hidden'] })
}

function splitIntoGroups(rows: HTMLElement[]): HTMLElement[][] {
  const groups: HTMLElement[][] = []
  for (let start = 0; start < rows.length; start += rowsPerGroup) groups.push(rows.slice(start, start + rowsPerGroup))
  return groups
}
