/** The list of a floor's workspaces, or of what stands in them. It shows the page's selection and keeps none. */
import { createDescriptionText, createGridViewItem, createSimpleText } from '../../../components/descriptions.ts'
import { gridViewBlock } from '../../../components/gridViewBlock.ts'
import { gridViewItem } from '../../../components/gridViewItem.ts'
import { locale } from '../../../core/locale.ts'
import type { SelectableKind } from '../../../floorplan/floorView.ts'
import type { Entry } from './entries.ts'

const entryOf = new WeakMap<Element, Entry>()

export function fillList(block: Element, entries: readonly Entry[], onTap: (entry: Entry) => void): void {
  const items = entries.length > 0 ? entries.map(entry => newItem(entry, onTap)) : [emptyItem()]
  gridViewBlock(block, 'getItemsContainer')?.replaceChildren(...items)
  // The list before may have been scrolled.
  items[0]?.scrollIntoView({ block: 'nearest' })
}

function newItem(entry: Entry, onTap: (entry: Entry) => void): HTMLElement {
  const item = createGridViewItem('selectable')
  item.setAttribute('role', 'checkbox')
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
    if (entry?.kind !== kind) continue
    const isSelected = item.classList.toggle('selected', ids.has(entry.id))
    item.setAttribute('aria-checked', String(isSelected))
  }
}

/** Scrolls to the one selected row: chosen in the picture or by a search, it may be anywhere in the list. */
export function bringIntoSight(block: Element): void {
  const [row, another] = gridViewBlock(block, 'getSelectedItem') ?? []
  if (!another) row?.scrollIntoView({ block: 'nearest' })
}
