/**
 * Fills the rows of a long list when they come near the viewport, so that a list of thousands opens at once.
 *
 * The rows are in groups of fifty, and an `IntersectionObserver` observes the first row of each group. Observing all
 * rows would slow down scrolling more than filling them later saves.
 */

/** Lists with fewer rows are filled at once. */
const minLengthOfLongList = 100
const rowsPerGroup = 50
/**
 * The rows that are visible when the list opens: they are filled at once, before the observer reports which ones are
 * near.
 */
const initiallyFilledRows = 30
/** How far outside the viewport a row is still near. */
const viewportMargin = '3000px'

const isVisible = (row: Element) => !(row as HTMLElement).hidden

/** Calls `fillRow` for the rows near the viewport. It may be called several times for the same row. */
export function fillRowsNearViewport(list: HTMLElement, scroller: Element, fillRow: (row: HTMLElement) => void): void {
  let groupStarts = new Set<Element>()
  const nearGroupStarts = new Set<Element>()

  const fillRows = (rows: Element[]) => {
    for (const row of rows) fillRow(row as HTMLElement)
  }

  /**
   * Fills a group if its first row or that of the next group is near the viewport. With large text, a group can be
   * higher than the margin, so its first row may still be far away when the user scrolls up to its last row.
   */
  const fillGroupIfNear = (groupStart: Element) => {
    const rows = [groupStart]
    let nextRow = groupStart.nextElementSibling
    while (nextRow && !groupStarts.has(nextRow)) {
      if (isVisible(nextRow)) rows.push(nextRow)
      nextRow = nextRow.nextElementSibling
    }
    const isNear = nearGroupStarts.has(groupStart) || (nextRow && nearGroupStarts.has(nextRow))
    const isLastGroup = !nextRow
    if (isNear || isLastGroup) fillRows(rows)
  }

  const previousGroupStart = (groupStart: Element) => {
    let row = groupStart.previousElementSibling
    while (row && !groupStarts.has(row)) row = row.previousElementSibling
    return row
  }

  const observer = new IntersectionObserver(
    entries => {
      const changedGroups = new Set<Element>()
      for (const { target: groupStart, isIntersecting } of entries) {
        if (isIntersecting) nearGroupStarts.add(groupStart)
        else nearGroupStarts.delete(groupStart)
        changedGroups.add(previousGroupStart(groupStart) ?? groupStart)
        changedGroups.add(groupStart)
      }
      for (const groupStart of changedGroups) fillGroupIfNear(groupStart)
    },
    { root: scroller, rootMargin: viewportMargin },
  )

  const observeGroups = () => {
    observer.disconnect()
    nearGroupStarts.clear()
    // A hidden row has no position, so it can't be the observed row of a group.
    const visibleRows = [...list.children].filter(isVisible)
    const isLongList = visibleRows.length >= minLengthOfLongList
    if (!isLongList) {
      groupStarts = new Set()
      fillRows(visibleRows)
      return
    }
    groupStarts = new Set(visibleRows.filter((_row, index) => index % rowsPerGroup === 0))
    fillRows(visibleRows.slice(0, initiallyFilledRows))
    for (const groupStart of groupStarts) observer.observe(groupStart)
  }

  const changesRows = ({ type, target }: MutationRecord) => {
    const parent = type === 'childList' ? target : target.parentNode
    return parent === list
  }
  const rowObserver = new MutationObserver(records => {
    if (records.some(changesRows)) observeGroups()
  })
  rowObserver.observe(list, { childList: true, subtree: true, attributeFilter: ['hidden'] })
}
