/**
 * The list on the floor page. It shows everything that the user can select on the floor at the moment: either the
 * workspaces, or the components, doors and windows.
 */
import type { AssetInfo } from '../../../catalogue/records.ts'
import { appendInChunks } from '../../../components/lists/appendInChunks.ts'
import { createDescriptionText, createGridViewItem, createSimpleText } from '../../../components/lists/factories.ts'
import { gridViewBlock } from '../../../components/lists/gridViewBlock.ts'
import { gridViewItem } from '../../../components/lists/gridViewItem.ts'
import { allResults, mapResult } from '../../../core/deferred.ts'
import { locale } from '../../../core/locale.ts'
import type { SelectionType } from '../../../floorplan/floorButtons.ts'
import type { FloorResult, SelectableKind } from '../../../floorplan/floorView.ts'
import { floorBehaviour } from './floorBehaviour.ts'
import type { FloorData } from './floorData.ts'
import type { SelectableId } from './selection.ts'

/** Something that the user can select on the floor, such as a workspace. */
export interface Selectable extends SelectableId {
  readonly name: string
}

/** Loads everything on the floor that the user can select while this selection type is active. */
export function fetchSelectables(floor: FloorData, type: SelectionType): FloorResult<Selectable[]> {
  if (type === 'workspace') return fetchWorkspaces(floor)
  return floorBehaviour().hasDoorsAndWindows ? fetchAssets(floor) : fetchComponents(floor)
}

/** Loads everything on the floor that has one of these kinds, such as all doors and windows. */
export function fetchSelectablesOfKinds(floor: FloorData, kinds: readonly SelectableKind[]): FloorResult<Selectable[]> {
  const loadingLists = allResults(kinds.map(kind => fetchSelectablesOfKind(floor, kind)))
  return mapResult(loadingLists, lists => lists.flat())
}

function fetchSelectablesOfKind(floor: FloorData, kind: SelectableKind): FloorResult<Selectable[]> {
  if (kind === 'workspace') return fetchWorkspaces(floor)
  if (kind === 'component') return fetchComponents(floor)
  return mapResult(fetchAssets(floor), assets => assets.filter(asset => asset.kind === kind))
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
  /** Whether the list should still show these selectables. If not, no more items are added. */
  isWanted(): boolean
}

/** Fills the empty list with an item for each selectable, or with a message if there are none. */
export function showSelectables(block: Element, selectables: readonly Selectable[], options: ListOptions): void {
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

/** Marks the items of the list that are selected, and removes the marks of all others. */
export function markSelectedItems(block: Element, isSelected: ListOptions['isSelected']): void {
  for (const item of gridViewBlock(block, 'getItems') ?? []) {
    const selectable = selectablesByItem.get(item)
    if (!selectable) continue
    const isMarked = item.classList.contains('selected')
    if (isSelected(selectable) !== isMarked) markItem(item, !isMarked)
  }
}

/** The items to which `scrollToSelectedItem` has scrolled last, by the blocks that contain them. */
const lastScrollTargets = new WeakMap<Element, Element>()

/**
 * Scrolls to the selected item if only one is selected. Users also select in the picture and by a search, so this item
 * can be anywhere in the list. Later calls for the same item do nothing, because the user may have scrolled elsewhere.
 */
export function scrollToSelectedItem(block: Element): void {
  const selectedItems = gridViewBlock(block, 'getSelectedItem') ?? []
  const onlySelectedItem = selectedItems.length === 1 ? selectedItems[0] : undefined
  if (!onlySelectedItem || onlySelectedItem === lastScrollTargets.get(block)) return
  lastScrollTargets.set(block, onlySelectedItem)
  // Measuring the item makes the browser lay out the list. Now, this would take long for a list with thousands of
  // items. In the next frame it is fast, because the browser then only lays out the visible part of the list.
  requestAnimationFrame(() => {
    const list = block.closest('#floorWorkspaceList')
    if (!isInView(onlySelectedItem, list)) onlySelectedItem.scrollIntoView({ block: 'center' })
  })
}

function isInView(item: Element, list: Element | null): boolean {
  if (!list) return false
  const visibleArea = list.getBoundingClientRect()
  const { top, bottom } = item.getBoundingClientRect()
  return top >= visibleArea.top && bottom <= visibleArea.bottom
}
