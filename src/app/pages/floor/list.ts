/**
 * What can be selected on a floor: its workspaces, or what stands in them. The list shows the page's selection and keeps
 * none.
 */
import type { AssetInfo } from '../../../catalogue/records.ts'
import { createDescriptionText, createGridViewItem, createSimpleText } from '../../../components/lists/factories.ts'
import { gridViewBlock } from '../../../components/lists/gridViewBlock.ts'
import { gridViewItem } from '../../../components/lists/gridViewItem.ts'
import { converted } from '../../../core/deferred.ts'
import { locale } from '../../../core/locale.ts'
import type { SelectionType } from '../../../floorplan/floorButtons.ts'
import type { FloorAnswer, SelectableKind } from '../../../floorplan/floorView.ts'
import { type FloorplanData, hasAssetInfos } from './floorplanData.ts'

export interface Selectable {
  kind: SelectableKind
  id: number
  name: string
}

type Ask = (floor: FloorplanData) => FloorAnswer<Selectable[]>

const workspaces: Ask = floor =>
  converted(floor.getWorkspaceInfos(), infos => infos.map(({ id, name }) => ({ kind: 'workspace', id, name })))

const components: Ask = floor =>
  converted(floor.getComponentInfos(), infos =>
    infos.map(({ id, typeName }) => ({ kind: 'component', id, name: typeName })),
  )

const assets: Ask = floor => converted(floor.getAssetInfos(), infos => infos.map(selectableAsset))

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

export function fillList(block: Element, found: readonly Selectable[], onTap: (tapped: Selectable) => void): void {
  const items = found.map(selectable => newItem(selectable, onTap))
  gridViewBlock(block, 'getItemsContainer')?.replaceChildren(...(items.length > 0 ? items : [emptyItem()]))
}

function newItem(selectable: Selectable, onTap: (tapped: Selectable) => void): HTMLElement {
  const { kind, id, name } = selectable
  const item = createGridViewItem('selectable')
  item.setAttribute('role', 'checkbox')
  item.setAttribute('aria-checked', 'false')
  item.setAttribute(kind === 'workspace' ? 'data-workspaceid' : 'data-componentid', String(id))
  gridViewItem(item, 'setValue', createSimpleText(name, 'text'))
  item.addEventListener('click', () => onTap(selectable))
  selectableOf.set(item, selectable)
  return item
}

function emptyItem(): HTMLElement {
  const item = createGridViewItem()
  gridViewItem(item, 'setValue', createDescriptionText(locale.messages.roomvio.pages.floor.noWorkspaceMessageText))
  return item
}

export function markSelected(block: Element, kind: SelectableKind, ids: ReadonlySet<number>): void {
  for (const item of gridViewBlock(block, 'getItems') ?? []) {
    const selectable = selectableOf.get(item)
    const isSelected = item.classList.contains('selected')
    if (selectable?.kind !== kind || ids.has(selectable.id) === isSelected) continue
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
