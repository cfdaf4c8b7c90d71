/** The list of a floor's workspaces, or of what stands in them. It shows the page's selection and keeps none. */
import { createDescriptionText, createGridViewItem, createSimpleText } from '../../../components/lists/factories.ts'
import { gridViewBlock } from '../../../components/lists/gridViewBlock.ts'
import { gridViewItem } from '../../../components/lists/gridViewItem.ts'
import { locale } from '../../../core/locale.ts'
import type { SelectableKind } from '../../../floorplan/floorView.ts'
import type { Entry } from './entries.ts'

const entryOf = new WeakMap<Element, Entry>()

export function fillList(block: Element, entries: readonly Entry[], onTap: (entry: Entry) => void): void {
  const items = entries.map(entry => newItem(entry, onTap))
  gridViewBlock(block, 'getItemsContainer')?.replaceChildren(...(items.length > 0 ? items : [emptyItem()]))
}

function newItem(entry: Entry, onTap: (entry: Entry) => void): HTMLElement {
  const item = createGridViewItem('selectable')
  item.setAttribute('role', 'checkbox')
  item.setAttribute('aria-checked', 'false')
  item.setAttribute(entry.kind === 'workspace' ? 'data-workspaceid' : 'data-componentid', String(entry.id))
  gridViewItem(item, 'setValue', createSimpleText(entry.name, 'text'))
  item.addEventListener('click', () => onTap(entry))
  entryOf.set(item, entry)
  return item
}

function emptyItem(): HTMLElement {
  const item = createGridViewItem()
  gridViewItem(item, 'setValue', createDescriptionText(locale.messages.roomvio.pages.floor.noWorkspaceMessageText))
  return item
}

export function markSelected(block: Element, kind: SelectableKind, ids: ReadonlySet<number>): void {
  for (const item of gridViewBlock(block, 'getItems') ?? []) {
    const entry = entryOf.get(item)
    const isSelected = item.classList.contains('selected')
    if (entry?.kind !== kind || ids.has(entry.id) === isSelected) continue
    item.classList.toggle('selected')
    item.setAttribute('aria-checked', String(!isSelected))
  }
}

/** Scrolls to the one selected row: chosen in the picture or by a search, it may be anywhere in the list. */
export function bringIntoSight(block: Element): void {
  const [row, another] = gridViewBlock(block, 'getSelectedItem') ?? []
  if (!row || another) return
  // By then a long list has set its far rows aside, and is laid out in no time.
  requestAnimationFrame(() => row.scrollIntoView({ block: 'nearest' }))
}
