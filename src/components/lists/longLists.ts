/**
 * On a phone, the rows of a long list that are far from the screen are not rendered, so that a list of thousands opens at
 * once. The browser could find them by itself (`content-visibility: auto`), but it would watch every row, and that costs
 * more in each frame of scrolling than it saves. Here one row in ten is watched, for those up to the next.
 */
const longFrom = 100
const rowsInGroup = 10

/** Higher than a group, so that its rows are there before the first of them is in sight. */
const scrollMargin = '2000px'
const isSupported = 'IntersectionObserver' in window && 'scrollMargin' in IntersectionObserver.prototype

export function skipFarRows(list: HTMLElement): void {
  if (!isSupported) return
  let watched = new Set<Element>()
  const nearness = new IntersectionObserver(
    entries => {
      for (const { target, isIntersecting } of entries) {
        let row: Element | null = target
        do {
          row.classList.toggle('near', isIntersecting)
          row = row.nextElementSibling
        } while (row && !watched.has(row))
      }
    },
    { scrollMargin } as IntersectionObserverInit,
  )

  const watch = () => {
    nearness.disconnect()
    // A hidden row is nowhere, so it cannot stand for its neighbours.
    const rows = [...list.children].filter(row => !(row as HTMLElement).hidden)
    const isLong = rows.length >= longFrom
    list.classList.toggle('long', isLong)
    watched = new Set(isLong ? rows.filter((_, index) => index % rowsInGroup === 0) : [])
    for (const row of watched) nearness.observe(row)
  }
  const concernsRows = ({ type, target }: MutationRecord) =>
    (type === 'childList' ? target : target.parentNode) === list
  new MutationObserver(records => {
    if (records.some(concernsRows)) watch()
  }).observe(list, { childList: true, subtree: true, attributeFilter: ['hidden'] })
}
