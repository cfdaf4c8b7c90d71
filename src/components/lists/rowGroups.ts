/**
 * Renders only those rows of a long list that are near the visible part, so that lists of thousands of rows open and
 * scroll quickly. The rows are divided into groups, and the browser skips the groups that are far away.
 *
 * The groups are in the list's shadow tree and show their rows in slots. For scripts and style sheets, the rows are
 * still children of the list.
 */

/** The length from which a list is divided into groups. Shorter lists are rendered completely. */
const longListLength = 200
/** The number of rows in a group. `gridView.css` estimates the height of a group with the same number. */
const rowsPerGroup = 100

/** Whether groups can be rendered before the user has scrolled to them. Browsers need scroll margins for that. */
const supportsScrollMargin = 'IntersectionObserver' in window && 'scrollMargin' in IntersectionObserver.prototype

/**
 * The distance from the visible part of the list within which groups are rendered. The browser's own distance of one or
 * two screens isn't enough for fast scrolling on a slow phone.
 */
const renderingDistance = '4000px'

/** Divides the rows of the list into groups as soon as the list is long. */
export function renderRowsInGroups(list: HTMLElement): void {
  if (!supportsScrollMargin) return
  const rowGroups = new RowGroups(list)
  const rowObserver = new MutationObserver(mutations => rowGroups.update(mutations))
  rowObserver.observe(list, { childList: true, subtree: true, attributeFilter: ['hidden'] })
}

class RowGroups {
  readonly #list: HTMLElement
  readonly #groups: HTMLElement[] = []
  /** The slot for children of the list that are in no group. They are shown below the groups. */
  readonly #slotForOthers = document.createElement('slot')
  readonly #groupObserver = new IntersectionObserver(renderNearbyGroups, {
    scrollMargin: renderingDistance,
  } as IntersectionObserverInit)
  readonly #layoutObserver = new ResizeObserver(() => this.#checkLayout())
  #groupedRowCount = 0
  #hasColumns = false

  constructor(list: HTMLElement) {
    this.#list = list
  }

  update(mutations: MutationRecord[]): void {
    const rowMutations = mutations.filter(mutation => isRowMutation(mutation, this.#list))
    if (rowMutations.length === 0) return
    const hasGroups = this.#list.shadowRoot !== null
    if (!hasGroups && !this.#isLong()) return
    if (!hasGroups) this.#attachGroups()

    const newNodes = rowMutations.flatMap(({ addedNodes }) => [...addedNodes])
    const wereRowsOnlyAppended = rowMutations.every(mutation => isAppending(mutation, this.#list))
    // Long lists are filled in many steps. Regrouping all rows at each step would be slow.
    if (wereRowsOnlyAppended && this.#groupedRowCount > 0) this.#assignToGroups(newNodes)
    else this.#regroupAllRows()
  }

  #isLong(): boolean {
    return this.#list.childElementCount >= longListLength && !this.#hasColumns
  }

  #attachGroups(): void {
    this.#list.attachShadow({ mode: 'open' }).append(this.#slotForOthers)
    this.#layoutObserver.observe(this.#list)
  }

  #regroupAllRows(): void {
    this.#groupedRowCount = 0
    this.#assignToGroups(this.#list.childNodes)
  }

  #assignToGroups(nodes: Iterable<Node>): void {
    const isLong = this.#isLong()
    for (const row of nodes) {
      if (!(row instanceof HTMLElement)) continue
      // Hidden rows are left out, because a group's height is estimated from the number of its rows.
      const isGrouped = isLong && !row.hidden
      const slotName = isGrouped ? String(Math.floor(this.#groupedRowCount / rowsPerGroup)) : ''
      if (isGrouped) this.#groupedRowCount++
      if (row.slot !== slotName) row.slot = slotName
    }
    this.#updateGroupCount()
  }

  #updateGroupCount(): void {
    const groupCount = Math.ceil(this.#groupedRowCount / rowsPerGroup)
    while (this.#groups.length < groupCount) {
      const group = newGroup(String(this.#groups.length))
      this.#groups.push(group)
      this.#slotForOthers.before(group)
      this.#groupObserver.observe(group)
    }
    for (const unusedGroup of this.#groups.splice(groupCount)) unusedGroup.remove()
  }

  /**
   * Removes the rows from their groups if an organisation's style sheet shows the rows in columns, because there would
   * be gaps between the groups. This is checked when the list becomes visible: before that, its layout isn't known.
   */
  #checkLayout(): void {
    this.#hasColumns = !areRowsStacked(this.#list)
    if (!this.#hasColumns) return
    this.#layoutObserver.disconnect()
    this.#regroupAllRows()
  }
}

function renderNearbyGroups(groups: IntersectionObserverEntry[]): void {
  for (const { target, isIntersecting: isNearby } of groups) {
    const group = target as HTMLElement
    // Without an inline style, the style sheet's `content-visibility: auto` applies.
    group.style.contentVisibility = isNearby ? 'visible' : ''
  }
}

function newGroup(slotName: string): HTMLElement {
  const group = document.createElement('div')
  group.part.add('rowGroup')
  const slot = document.createElement('slot')
  slot.name = slotName
  group.append(slot)
  return group
}

/** Whether rows were added to the list, removed, shown or hidden. Changes inside a row don't count. */
function isRowMutation({ type, target }: MutationRecord, list: HTMLElement): boolean {
  const changedParent = type === 'childList' ? target : target.parentNode
  return changedParent === list
}

function isAppending({ target, removedNodes, nextSibling }: MutationRecord, list: HTMLElement): boolean {
  return target === list && removedNodes.length === 0 && nextSibling === null
}

/** Whether the rows are stacked vertically, not side by side. */
function areRowsStacked(list: HTMLElement): boolean {
  const listStyle = getComputedStyle(list)
  const rowStyle = getComputedStyle(list.firstElementChild ?? list)
  const isGridOrFlex = /grid|flex/.test(listStyle.display)
  const isInline = /inline/.test(rowStyle.display)
  return !isGridOrFlex && !isInline && rowStyle.float === 'none'
}
