/**
 * The rows of a long list are filled when they come near the screen, so that a list of thousands opens at once. One row in
 * fifty is watched, for those up to the next: watching each would cost more in every frame of scrolling than it saves.
 */
const longFrom = 100
const rowsInGroup = 50
/** They stand on the screen when the list opens, before anybody has told which ones are near. */
const firstRows = 30

/** So far from the screen, rows are there before they come into sight. */
const margin = '3000px'

const isShown = (row: Element) => !(row as HTMLElement).hidden

/** `fill` is called again when a row comes back. */
export function fillRowsNearViewport(list: HTMLElement, scroller: Element, fill: (row: HTMLElement) => void): void {
  /** The first row of each group, and those of them that are near the screen. */
  let watched = new Set<Element>()
  const inReach = new Set<Element>()
  const fillAll = (rows: Element[]) => {
    for (const row of rows) fill(row as HTMLElement)
  }
  /** Large text makes groups higher than the margin: one is near as long as its first row is, or the row after it. */
  const fillIfNear = (first: Element) => {
    const rows = [first]
    let next = first.nextElementSibling
    for (; next && !watched.has(next); next = next.nextElementSibling) if (isShown(next)) rows.push(next)
    if (!next || inReach.has(first) || inReach.has(next)) fillAll(rows)
  }
  const groupBefore = (first: Element) => {
    let row = first.previousElementSibling
    while (row && !watched.has(row)) row = row.previousElementSibling
    return row ?? first
  }
  const nearness = new IntersectionObserver(
    entries => {
      for (const { target, isIntersecting } of entries) {
        if (isIntersecting) inReach.add(target)
        else inReach.delete(target)
      }
      const firsts = new Set(entries.flatMap(({ target }) => [groupBefore(target), target]))
      for (const first of firsts) fillIfNear(first)
    },
    { root: scroller, rootMargin: margin },
  )

  const watch = () => {
    nearness.disconnect()
    inReach.clear()
    // A hidden row is nowhere, so it cannot stand for its neighbours.
    const rows = [...list.children].filter(isShown)
    const isLong = rows.length >= longFrom
    fillAll(isLong ? rows.slice(0, firstRows) : rows)
    watched = new Set(isLong ? rows.filter((_row, index) => index % rowsInGroup === 0) : [])
    for (const first of watched) nearness.observe(first)
  }
  const concernsRows = ({ type, target }: MutationRecord) =>
    (type === 'childList' ? target : target.parentNode) === list
  new MutationObserver(records => {
    if (records.some(concernsRows)) watch()
  }).observe(list, { childList: true, subtree: true, attributeFilter: ['hidden'] })
}
