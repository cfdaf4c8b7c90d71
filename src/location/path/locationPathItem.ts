/** The items in a strip of breadcrumbs. Each item shows a label, and stores the entity that it represents. */
import { newElementWithRole } from '../../components/elements.ts'
import { newIcon } from '../../components/icons.ts'
import { makePressable } from '../../components/pressable.ts'
import { registerComponent } from '../../core/component.ts'
import { locationBehaviour } from '../locationBehaviour.ts'
import type { NodeData, SelectionData } from '../nodeData.ts'
import { locationPath, rowOf } from './locationPath.ts'

export type PathNodeType = NodeData['nodeTypeId'] | SelectionData['nodeTypeId']

/** A node of the navigation tree, an organisation, a person or a component. */
export interface PathEntity {
  nodeTypeId?: PathNodeType | undefined
  nodeId?: number
  organisationId?: number
  personId?: number
  componentId?: number
}

export interface PathItem {
  icon: string | undefined
  /** Missing if the server's record has no name. */
  label: string | null | undefined
  entity: PathEntity
}

const entities = new WeakMap<Element, PathEntity>()

export const locationPathItem = registerComponent(
  'locationPathItem',
  { init() {} },
  { getEntity: (item): PathEntity => entities.get(item) ?? {} },
)

function createItem({ icon: iconName, label, entity }: PathItem): HTMLElement {
  const item = newElementWithRole('locationPathItem', { 'data-icon': iconName })
  const showsIcon = iconName !== 'navigationFolder' || locationBehaviour().pathHasFolderIcons
  if (iconName && showsIcon) item.append(newIcon(iconName))
  item.append(label ?? '(unset)')
  makePressable(item)
  entities.set(item, entity)
  return item
}

/**
 * Shows a path in the strip, beginning with the root. With `keepsLeadingItems`, the items that the new path shares with
 * the previous one remain unchanged, including their labels.
 */
export function showPath(strip: HTMLElement, path: PathItem[], { keepsLeadingItems = false } = {}): void {
  const row = rowOf(strip)
  if (!row) return
  const previousItems = [...row.children]
  const keptCount = keepsLeadingItems ? countSameLeadingItems(previousItems, path) : 0
  for (const item of previousItems.slice(keptCount)) item.remove()
  row.append(...path.slice(keptCount).map(createItem))
  for (const item of row.children) item.ariaCurrent = item.nextElementSibling ? null : 'location'
  locationPath(strip, 'updateItemsMargin')
}

function countSameLeadingItems(items: Element[], path: PathItem[]): number {
  const firstDifferent = items.findIndex((item, index) => !isSameEntity(entities.get(item), path[index]?.entity))
  return firstDifferent < 0 ? items.length : firstDifferent
}

const isSameEntity = (a: PathEntity | undefined, b: PathEntity | undefined) => JSON.stringify(a) === JSON.stringify(b)
