/**
 * A list of thousands of rows opens at once and scrolls like a short one. Whenever one row changes, the browser goes
 * through all its siblings, so the rows of a long list are drawn in groups, and groups far from the screen are left out.
 * They stand in a shadow tree: for scripts and style sheets the rows stay children of their list.
 */
const longFrom = 200
/** `gridView.css` tells how high they are before they are drawn. */
const rowsInGroup = 100

/** Where a browser can't look ahead within what scrolls, rows would be drawn too late. */
const looksAhead = 'IntersectionObserver' in window && 'scrollMargin' in IntersectionObserver.prototype

/** By itself, the browser looks one or two screens ahead: a fling on a slow phone is faster. */
const margin = '4000px'

function newGroup(name: number): HTMLElement {
  const group = document.createElement('div')
  group.part.add('rowGroup')
  const slot = document.createElement('slot')
  slot.name = String(name)
  group.append(slot)
  return group
}

/** Whether each row has a line of its own. An organisation may have laid them out in columns. */
function areStacked(list: Element): boolean {
  const row = getComputedStyle(list.firstElementChild ?? list)
  return !/grid|flex/.test(getComputedStyle(list).display) && !/inline/.test(row.display) && row.float === 'none'
}

export function renderRowsInGroups(list: HTMLElement): void {
  if (!looksAhead) return
  const nearness = new IntersectionObserver(
    groups => {
      for (const { target, isIntersecting } of groups) {
        ;(target as HTMLElement).style.contentVisibility = isIntersecting ? 'visible' : ''
      }
    },
    { scrollMargin: margin } as IntersectionObserverInit,
  )
  /** After the groups: what came just now, short lists, and what is no row. */
  const rest = document.createElement('slot')
  /** How many rows the groups hold. A hidden one takes no room, and would make its group lower than expected. */
  let count = 0
  let hasOwnLayout = false
  const isLong = () => list.childElementCount >= longFrom && !hasOwnLayout

  /** Groups would leave gaps in columns. Asked when the list shows: most are filled while they are folded or loading. */
  const layout = new ResizeObserver(() => {
    hasOwnLayout = !areStacked(list)
    if (!hasOwnLayout) return
    layout.disconnect()
    placeAll()
  })

  function place(rows: Iterable<Node>): void {
    const areGrouped = isLong()
    for (const row of rows) {
      if (!(row instanceof HTMLElement)) continue
      const group = areGrouped && !row.hidden ? String(Math.floor(count++ / rowsInGroup)) : ''
      if (row.slot !== group) row.slot = group
    }
    const { children } = list.shadowRoot!
    const needed = Math.ceil(count / rowsInGroup)
    while (children.length <= needed) {
      const group = newGroup(children.length - 1)
      rest.before(group)
      nearness.observe(group)
    }
    while (children.length > needed + 1) rest.previousElementSibling!.remove()
  }
  function placeAll(): void {
    count = 0
    place(list.childNodes)
  }

  const concernsRows = ({ type, target }: MutationRecord) =>
    (type === 'childList' ? target : target.parentNode) === list
  // A list that is filled bit by bit would be gone through once for each portion.
  const appends = ({ target, removedNodes, nextSibling }: MutationRecord) =>
    target === list && removedNodes.length === 0 && nextSibling === null
  new MutationObserver(records => {
    const changes = records.filter(concernsRows)
    if (changes.length === 0 || !(list.shadowRoot || isLong())) return
    if (!list.shadowRoot) {
      list.attachShadow({ mode: 'open' }).append(rest)
      layout.observe(list)
    }
    if (count > 0 && changes.every(appends)) place(changes.flatMap(({ addedNodes }) => [...addedNodes]))
    else placeAll()
  }).observe(list, { childList: true, subtree: true, attributeFilter: ['hidden'] })
}
