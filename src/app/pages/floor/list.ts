/**
 * The list on the floor page. It shows everything that can be selected on the floor: the workspaces, or the components
 * with the doors and windows. The selection itself is kept in `Selection`.
 */
import type { AssetInfo } from '../../../catalogue/records.ts'
import { appendInChunks } from '../../../components/lists/appendInChunks.ts'
import { createDescriptionText, createGridViewItem, createSimpleText } from '../../../components/lists/factories.ts'
import { gridViewBlock } from '../../../components/lists/gridViewBlock.ts'
import { gridViewItem } from '../../../components/lists/gridViewItem.ts'
import { mapResult } from '../../../core/deferred.ts'
import { locale } from '../../../core/locale.ts'
import type { SelectionType } from '../../../floorplan/floorButtons.ts'
import type { FloorResult, SelectableKind } from '../../../floorplan/floorView.ts'
import type { FloorData } from './floorData.ts'
import { floorForm } from './floorForm.ts'

export interface Selectable {
  kind: SelectableKind
  id: number
  name: string
}

/** Returns what the list shows for a selection type. */
export function fetchSelectables(floor: FloorData, type: SelectionType): FloorResult<Selectable[]> {
  if (type === 'workspace') return fetchWorkspaces(floor)
  return floorForm().hasDoorsAndWindows ? fetchAssets(floor) : fetchComponents(floor)
}

/** Returns the ids of all things of one kind on the floor. */
export function fetchIdsOfKind(floor: FloorData, kind: SelectableKind): FloorResult<number[]> {
  const fetchByKind = { workspace: fetchWorkspaces, component: fetchComponents, door: fetchAssets, window: fetchAssets }
  return mapResult(fetchByKind[kind](floor), selectables =>
    selectables.filter(selectable => selectable.kind === kind).map(({ id }) => id),
  )
}

function fetchWorkspaces(floor: FloorData): FloorResult<Selectable[]> {
  return mapResult(floor.getWorkspaceInfos(), workspaces =>
    workspaces.map(({ id, name }) => ({ kind: 'workspace', id, name })),
  )
}

function fetchComponents(floor: FloorData): FloorResult<Selectable[]> {
  return mapResult(floor.getComponentInfos(), components =>
    components.map(({ id, typeName }) => ({ kind: 'component', id, name: typeName })),
  )
}

function fetchAssets(floor: FloorData): FloorResult<Selectable[]> {
  return mapResult(floor.getAssetInfos(), assets =>
    assets.map(asset => ({ kind: kindOfAsset(asset), id: asset.entityId, name: asset.typeName })),
  )
}

function kindOfAsset({ entityType }: AssetInfo): SelectableKind {
  if (entityType === 'DOOR') return 'door'
  if (entityType === 'WINDOW') return 'window'
  return 'component'
}

const selectablesByItem = new WeakMap<Element, Selectable>()

interface ListOptions {
  isSelected(selectable: Selectable): boolean
  onTap(selectable: Selectable): void
  /** Whether the list still shows these selectables. Otherwise, no more items are added. */
  isWanted(): boolean
}

/** Adds the items to the empty list, or a message if there are none. Items of a large floor are added in chunks. */
export function fillList(block: Element, selectables: readonly Selectable[], options: ListOptions): void {
  const container = gridViewBlock(block, 'getItemsContainer')
  if (selectables.length === 0) {
    container?.append(createEmptyMessage())
    return
  }
  appendInChunks(container, selectables, selectable => createItem(selectable, options), {
    isWanted: options.isWanted,
    onEnd: () => scrollToSelectedItem(block),
  })
}

function createItem(selectable: Selectable, { isSelected, onTap }: ListOptions): HTMLElement {
  const { kind, id, name } = selectable
  const item = createGridViewItem('selectable')
  item.setAttribute('role', 'checkbox')
  item.setAttribute(kind === 'workspace' ? 'data-workspaceid' : 'data-componentid', String(id))
  markItem(item, isSelected(selectable))
  gridViewItem(item, 'setValue', createSimpleText(name, 'text'))
  item.addEventListener('click', () => onTap(selectable))
  selectablesByItem.set(item, selectable)
  return item
}

function createEmptyMessage(): HTMLElement {
  const item = createGridViewItem()
  gridViewItem(item, 'setValue', createDescriptionText(locale.messages.roomvio.pages.floor.noWorkspaceMessageText))
  return item
}

function markItem(item: HTMLElement, isSelected: boolean): void {
  item.classList.toggle('selected', isSelected)
  item.setAttribute('aria-checked', String(isSelected))
}

/** Updates the marks of all items after a change of the selection. */
export function markSelectedItems(block: Element, isSelected: ListOptions['isSelected']): void {
  for (const item of gridViewBlock(block, 'getItems') ?? []) {
    const selectable = selectablesByItem.get(item)
    if (!selectable) continue
    const isMarked = item.classList.contains('selected')
    if (isSelected(selectable) !== isMarked) markItem(item, !isMarked)
  }
}

const lastScrollTargets = new WeakMap<Element, Element>()

/**
 * Scrolls to the selected item if it is the only one. The user may have selected it in the picture or by a search, so
 * it can be anywhere in the list. It is scrolled to only once, so that the user can then scroll elsewhere.
 */
export function scrollToSelectedItem(block: Element): void {
  const selectedItems = gridViewBlock(block, 'getSelectedItem') ?? []
  const [item] = selectedItems
  if (!item || selectedItems.length > 1 || lastScrollTargets.get(block) === item) return
  lastScrollTargets.set(block, item)
  // One frame later, a long list has hidden the items that are far away, and its layout takes little time.
  requestAnimationFrame(() => {
    if (!isInView(item, block.closest('#floorWorkspaceList'))) item.scrollIntoView({ block: 'center' })
  })
}

function isInView(item: Element, scroller: Element | null): boolean {
  if (!scroller) return false
  const visibleArea = scroller.getBoundingClientRect()
  const { top, bottom } = item.getBoundingClientRect()
  return top >= visibleArea.top && bottom <= visibleArea.bottom
}
