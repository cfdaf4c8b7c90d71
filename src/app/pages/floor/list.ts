/**
 * What can be selected on a floor: its workspaces, or what stands in them. The list shows the page's selection and keeps
 * none.
 */
import type { AssetInfo } from '../../../catalogue/records.ts'
import { appendInChunks } from '../../../components/lists/appendInChunks.ts'
import { createDescriptionText, createGridViewItem, createSimpleText } from '../../../components/lists/factories.ts'
import { gridViewBlock } from '../../../components/lists/gridViewBlock.ts'
import { gridViewItem } from '../../../components/lists/gridViewItem.ts'
import { mapResult } from '../../../core/deferred.ts'
import { locale } from '../../../core/locale.ts'
import type { SelectionType } from '../../../floorplan/floorButtons.ts'
import type { FloorAnswer, SelectableKind } from '../../../floorplan/floorView.ts'
import { type FloorplanData, hasAssetInfos } from './floorData.ts'

export interface Selectable {
  kind: SelectableKind
  id: number
  name: string
}

type Ask = (floor: FloorplanData) => FloorAnswer<Selectable[]>

const workspaces: Ask = floor =>
  mapResult(floor.getWorkspaceInfos(), infos => infos.map(({ id, name }) => ({ kind: 'workspace', id, name })))

const components: Ask = floor =>
  mapResult(floor.getComponentInfos(), infos =>
    infos.map(({ id, typeName }) => ({ kind: 'component', id, name: typeName })),
  )

const assets: Ask = floor => mapResult(floor.getAssetInfos(), infos => infos.map(selectableAsset))

function selectableAsset({ entityType, entityId, typeName }: AssetInfo): Selectable {
  const kind = entityType === 'DOOR' ? 'door' : entityType === 'WINDOW' ? 'window' : 'component'
  return { kind, id: entityId, name: typeName }
}

export const listed: Record<SelectionType, Ask> = {
  workspace: workspaces,
  component: hasAssetInfos ? assets : components,
}

/** Of the server's lists, the one that tells of all entities of a kind. */
export const allOfKind: Record<SelectableKind, Ask> = {
  workspace: workspaces,
  component: components,
  door: assets,
  window: assets,
}

const selectableOf = new WeakMap<Element, Selectable>()

interface FloorList {
  isSelected(selectable: Selectable): boolean
  onTap(tapped: Selectable): void
  /** Whether the list still shows this floor. */
  isWanted(): boolean
}

/** The first rows stand at once, and those of a large floor follow bit by bit. */
export function fillList(block: Element, found: readonly Selectable[], list: FloorList): void {
  const items = gridViewBlock(block, 'getItemsContainer')
  if (found.length === 0) items?.append(emptyItem())
  else {
    const { isWanted } = list
    appendInChunks(items, found, selectable => newItem(selectable, list), {
      isWanted,
      onEnd: () => bringIntoSight(block),
    })
  }
}

function newItem(selectable: Selectable, { isSelected, onTap }: FloorList): HTMLElement {
  const { kind, id, name } = selectable
  const item = createGridViewItem('selectable')
  item.setAttribute('role', 'checkbox')
  item.setAttribute(kind === 'workspace' ? 'data-workspaceid' : 'data-componentid', String(id))
  markItem(item, isSelected(selectable))
  gridViewItem(item, 'setValue', createSimpleText(name, 'text'))
  item.addEventListener('click', () => onTap(selectable))
  selectableOf.set(item, selectable)
  return item
}

function markItem(item: HTMLElement, isSelected: boolean): void {
  item.classList.toggle('selected', isSelected)
  item.setAttribute('aria-checked', String(isSelected))
}

function emptyItem(): HTMLElement {
  const item = createGridViewItem()
  gridViewItem(item, 'setValue', createDescriptionText(locale.messages.roomvio.pages.floor.noWorkspaceMessageText))
  return item
}

export function markSelected(block: Element, isSelected: FloorList['isSelected']): void {
  for (const item of gridViewBlock(block, 'getItems') ?? []) {
    const selectable = selectableOf.get(item)
    if (!selectable) continue
    const isMarked = isSelected(selectable)
    if (isMarked !== item.classList.contains('selected')) markItem(item, isMarked)
  }
}

const lastInSight = new WeakMap<Element, Element>()

/**
 * Scrolls to the one selected row: chosen in the picture or by a search, it may be anywhere in the list. That is done
 * once, and then the user's own place in the list stays.
 */
export function bringIntoSight(block: Element): void {
  const [row, another] = gridViewBlock(block, 'getSelectedItem') ?? []
  if (!row || another || lastInSight.get(block) === row) return
  lastInSight.set(block, row)
  // By then a long list has set its far rows aside, and is laid out in no time.
  requestAnimationFrame(() => {
    const scroller = block.closest('#floorWorkspaceList')?.getBoundingClientRect()
    const { top, bottom } = row.getBoundingClientRect()
    const isInSight = scroller && top >= scroller.top && bottom <= scroller.bottom
    if (!isInSight) row.scrollIntoView({ block: 'center' })
  })
}
