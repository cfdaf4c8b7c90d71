/**
 * Selects workspaces and components on the drawing. The selection isn't stored anywhere else: selected shapes have the
 * class `selected`.
 */
import { raise } from '../../core/events.ts'
import type { Id } from '../../core/ids.ts'
import { getRecord } from '../../core/records.ts'
import { settings } from '../../core/settings.ts'
import { actionButton } from '../actionButton.ts'
import { white } from '../fill/colors.ts'
import type { SelectionType } from '../floorButtons.ts'
import { findById, setGroupVisible } from './drawing.ts'
import { stateOf } from './floorplanState.ts'

declare module '../../core/events.ts' {
  interface Events {
    workspaceSelected: null
    workspaceUnselected: null
    workspaceComponentSelected: null
    workspaceComponentUnselected: null
  }
}

/** The ids and the events of one type of selectable shapes: either workspaces or components. */
interface ShapeType {
  /** The beginning of a shape's id, which is followed by the id of the workspace or component. */
  readonly idPrefix: string
  /** The id of the SVG group that contains all shapes of this type. */
  readonly groupId: string
  readonly selectedEvent: 'workspaceSelected' | 'workspaceComponentSelected'
  readonly unselectedEvent: 'workspaceUnselected' | 'workspaceComponentUnselected'
}

const shapeTypes: Record<SelectionType, ShapeType> = {
  workspace: {
    idPrefix: 'wsF',
    groupId: 'workspacesFrontGroup',
    selectedEvent: 'workspaceSelected',
    unselectedEvent: 'workspaceUnselected',
  },
  component: {
    idPrefix: 'scol',
    groupId: 'workspaceCompOutlinesGroup',
    selectedEvent: 'workspaceComponentSelected',
    unselectedEvent: 'workspaceComponentUnselected',
  },
}

export const findShape = (type: SelectionType, id: Id) => findById(shapeTypes[type].idPrefix + id)

export const findShapeGroup = (type: SelectionType) => findById(shapeTypes[type].groupId)

const selectedShapes = (type: SelectionType) => [
  ...(findShapeGroup(type)?.querySelectorAll<SVGGraphicsElement>('.selected') ?? []),
]

export const selectedIds = (type: SelectionType) =>
  selectedShapes(type).map(({ id }) => Number(id.slice(shapeTypes[type].idPrefix.length)))

function setSelected(shape: SVGGraphicsElement | null, isSelected: boolean): void {
  if (!shape) return
  const { selectedWorkspaceFillColor, selectedWorkspaceOpacity } = settings.commonMobile.floorplan
  shape.classList.toggle('selected', isSelected)
  shape.classList.toggle('unpainted', !isSelected)
  shape.style.opacity = String(isSelected ? selectedWorkspaceOpacity : 0)
  shape.style.fill = isSelected ? selectedWorkspaceFillColor : white
}

/**
 * Selects a workspace or component on the drawing. Unless `dontTriggerSelectEvent` is true, also raises an event such
 * as `workspaceSelected`, even if the shape was already selected.
 */
export function select(
  element: HTMLElement,
  type: SelectionType,
  id: Id,
  dontTriggerSelectEvent?: boolean,
  zoom?: boolean,
): void {
  setSelected(findShape(type, id), true)
  if (zoom) zoomToShape(element, type, id)
  if (!dontTriggerSelectEvent) raise(element, shapeTypes[type].selectedEvent)
}

export function unselect(element: HTMLElement, type: SelectionType, id: Id): void {
  setSelected(findShape(type, id), false)
  raise(element, shapeTypes[type].unselectedEvent)
}

export function toggleSelected(element: HTMLElement, type: SelectionType, id: Id): void {
  const isSelected = findShape(type, id)?.classList.contains('selected')
  if (isSelected) unselect(element, type, id)
  else select(element, type, id)
}

export function selectAll(element: HTMLElement, type: SelectionType): void {
  const records = getRecord(element, type === 'workspace' ? 'workspaces' : 'components') ?? []
  for (const { id } of records) setSelected(findShape(type, id), true)
  if (records.length > 0) raise(element, shapeTypes[type].selectedEvent)
}

export function unselectAll(element: HTMLElement, type: SelectionType): void {
  for (const shape of selectedShapes(type)) setSelected(shape, false)
  raise(element, shapeTypes[type].unselectedEvent)
}

export function zoomToShape(element: Element, type: SelectionType, id: Id): void {
  const shape = findShape(type, id)
  if (shape) stateOf(element).panZoom.zoomTo(shape)
}

/** Hides the components that belong to no workspace. The user can't select them. */
export const hideFloorComponents = () => setGroupVisible('floorCompOutlinesGroup', false)

/**
 * Makes either workspaces or components selectable by hiding the others, and updates the button "Components". The page
 * listens to this button, and then unselects what is hidden.
 */
export function enableSelectionType(type: SelectionType): void {
  setGroupVisible(shapeTypes.workspace.groupId, type === 'workspace')
  setGroupVisible(shapeTypes.component.groupId, type === 'component')
  hideFloorComponents()
  const button = findById<HTMLElement>('selectionTypeButton')
  const isActive = actionButton(button, 'isActive') === true
  const shouldBeActive = type === 'component'
  if (isActive !== shouldBeActive) actionButton(button, shouldBeActive ? 'activate' : 'deactivate')
}
