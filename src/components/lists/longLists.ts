/**
 * The rows of a long list that are far from the screen are not rendered, so that a list of thousands opens at once. The
 * browser could find them by itself (`content-visibility: auto`), but it would watch every row, and that costs more in
 * each frame of scrolling than it saves. Here one row in fifty is watched, for those up to the next.
 */
const longFrom = 100
const rowsInGroup = 50
/** They stand on the screen when the list opens, before anybody has told which ones are near. */
const firstRows = 30

/** So far from the screen, rows are there before they come into sight. */
const margin = '3000px'
const canReachOut = 'IntersectionObserver' in window && 'scrollMargin' in IntersectionObserver.prototype

const isShown = (row: Element) => !(row as HTMLElement).hidden

interface LongListOptions {
  /** The element that the list scrolls in: older browsers need to be told. */
  scroller?: Element
  /** Fills a row, which waits for it until it comes near. It is called again when the row comes back. */
  comesNear?(row: HTMLElement): void
}

export function skipFarRows(list: HTMLElement, { scroller, comesNear = () => {} }: LongListOptions = {}): void {
  if (!scroller && !canReachOut) return
  /** The first row of each group, and those of them that are near the screen. */
  let watched = new Set<Element>()
  const inReach = new Set<Element>()
  const show = (row: Element, isNear: boolean) => {
    row.classList.toggle('near', isNear)
    if (isNear) comesNear(row as HTMLElement)
  }
  /** Large text makes groups higher than the margin: one is near as long as its first row is, or the row after it. */
  const showGroup = (first: Element) => {
    const rows = [first]
    let next = first.nextElementSibling
    for (; next && !watched.has(next); next = next.nextElementSibling) if (isShown(next)) rows.push(next)
    const isNear = !next || inReach.has(first) || inReach.has(next)
    for (const row of rows) show(row, isNear)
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
      for (const first of firsts) showGroup(first)
    },
    (scroller ? { root: scroller, rootMargin: margin } : { scrollMargin: margin }) as IntersectionObserverInit,
  )

  let count = 0
  const watchGroups = (rows: Element[]) => {
    for (const row of rows) {
      if (count++ % rowsInGroup !== 0) continue
      watched.add(row)
      nearness.observe(row)
    }
  }
  const watch = () => {
    nearness.disconnect()
    watched = new Set()
    inReach.clear()
    count = 0
    // A hidden row is nowhere, so it cannot stand for its neighbours.
    const rows = [...list.children].filter(isShown)
    const isLong = rows.length >= longFrom
    list.classList.toggle('long', isLong)
    for (const row of isLong ? rows.slice(0, firstRows) : rows) show(row, true)
    if (isLong) watchGroups(rows)
  }
  const concernsRows = ({ type, target }: MutationRecord) =>
    (type === 'childList' ? target : target.parentNode) === list
  // A list that is filled bit by bit would be gone through once for each portion.
  const appends = ({ target, removedNodes, nextSibling }: MutationRecord) =>
    target === list && removedNodes.length === 0 && nextSibling === null
  new MutationObserver(records => {
    const changes = records.filter(concernsRows)
    const added = changes.flatMap(({ addedNodes }) => [...addedNodes] as Element[])
    if (changes.length === 0) return
    if (count > 0 && changes.every(appends) && added.every(isShown)) watchGroups(added)
    else watch()
  }).observe(list, { childList: true, subtree: true, attributeFilter: ['hidden'] })
}
