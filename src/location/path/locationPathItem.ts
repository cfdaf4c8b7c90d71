/** What a breadcrumb shows: items with a name, each of which knows the entity that it stands for. */
import { newElement } from '../../components/elements.ts'
import { icon } from '../../components/icons.ts'
import { makePressable } from '../../components/pressable.ts'
import { registerComponent } from '../../core/component.ts'
import type { NodeData, SelectionData } from '../nodeData.ts'
import { options } from '../options.ts'
import { locationPath, rowOf } from './locationPath.ts'

export type PathNodeType = NodeData['nodeTypeId'] | SelectionData['nodeTypeId']

/** The entity behind an item: a node of the tree, an organisation, a person or a component. */
export interface PathEntity {
  nodeTypeId?: PathNodeType | undefined
  nodeId?: number
  organisationId?: number
  personId?: number
  componentId?: number
}

export interface PathItem {
  icon: string | undefined
  /** Missing where the server's record has no name. */
  label: string | null | undefined
  entity: PathEntity
}

const entities = new WeakMap<Element, PathEntity>()

export const locationPathItem = registerComponent(
  'locationPathItem',
  { init() {} },
  { getEntity: (item): PathEntity => entities.get(item) ?? {} },
)

function newItem({ icon: iconName, label, entity }: PathItem): HTMLElement {
  const item = newElement('locationPathItem', { 'data-icon': iconName })
  if (iconName && (iconName !== 'navigationFolder' || options.hasFolderIcon)) item.append(icon(iconName))
  item.append(label ?? '(unset)')
  makePressable(item)
  entities.set(item, entity)
  return item
}

const isSame = (a: PathEntity | undefined, b: PathEntity | undefined) => JSON.stringify(a) === JSON.stringify(b)

/** Fills the strip's row, root first. Leading items that stay the same can be kept as they are, labels included. */
export function showPath(strip: HTMLElement, path: PathItem[], { keepLeading = false } = {}): void {
  const row = rowOf(strip)
  if (!row) return
  const shown = [...row.children]
  const firstOther = shown.findIndex((item, position) => !isSame(entities.get(item), path[position]?.entity))
  const kept = keepLeading ? (firstOther < 0 ? shown.length : firstOther) : 0
  for (const item of shown.slice(kept)) item.remove()
  row.append(...path.slice(kept).map(newItem))
  for (const item of row.children) item.ariaCurrent = item.nextElementSibling ? null : 'location'
  locationPath(strip, 'updateItemsMargin')
}
