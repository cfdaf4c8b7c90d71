/**
 * The row of buttons over a floor, which is the same in all versions of the app. The button "Components" determines
 * what the user selects on the floor: components while it is active, and workspaces otherwise. Buttons that only some
 * versions have, such as "3D", are in `src/app/pages/floor/pageFloor.html`.
 */
import { isNotInitialized } from '../core/component.ts'
import { listen } from '../core/events.ts'
import { actionButton, actionButtons } from './actionButton.ts'

export type SelectionType = 'workspace' | 'component'

/** The functions that the buttons call. If an optional function is missing, its button is missing, too. */
export interface FloorButtonActions {
  /** Opens or closes the panel in which the user chooses the floor's colours. */
  setColorPanelOpen(isOpen: boolean): void
  fitBest?(): void
  selectAll(type: SelectionType): void
  unselectAll(type: SelectionType): void
  /** Called when the user has switched between selecting workspaces and selecting components. */
  changeSelectionType?(type: SelectionType): void
}

/** Adds the buttons to an empty row. Scripts find them by their `data-name`. */
export function addFloorButtons(row: HTMLElement, actions: FloorButtonActions): void {
  const { setColorPanelOpen, fitBest, changeSelectionType } = actions
  const selectAll = () => actions.selectAll(selectionType())
  const unselectAll = () => actions.unselectAll(selectionType())
  if (isNotInitialized(row)) actionButtons(row, 'init')
  row.append(createFillToggle(setColorPanelOpen))
  if (fitBest) row.append(createButton({ name: 'bestFit', icon: 'bestfit', label: 'Best fit' }, fitBest))
  row.append(createButton({ name: 'selectAll', icon: 'selall', label: 'Select all' }, selectAll))
  row.append(createButton({ name: 'selectNone', icon: 'selnone', label: 'Unselect all' }, unselectAll))
  if (changeSelectionType) row.append(createSelectionTypeToggle(changeSelectionType))
  actionButton(row.children, 'init')
}

/** The `data-` attributes of a button. */
interface ButtonData {
  name: string
  icon: string
  label: string
}

function createButton(data: ButtonData, onTap?: () => void): HTMLElement {
  const button = document.createElement('div')
  Object.assign(button.dataset, data)
  if (onTap) button.addEventListener('click', onTap)
  return button
}

/** Creates a button that the user can switch on and off. Only one toggle of a group can be on. */
function createToggle(data: ButtonData & { group: string }, onToggle: (isOn: boolean) => void): HTMLElement {
  const toggle = createButton(data)
  toggle.dataset['activatable'] = 'true'
  listen(toggle, 'actionButtonActivated', () => onToggle(true))
  listen(toggle, 'actionButtonDeactivated', () => onToggle(false))
  return toggle
}

function createFillToggle(setColorPanelOpen: (isOpen: boolean) => void): HTMLElement {
  const data = { name: 'fill', icon: 'fill', label: 'Fill', group: 'infoBoxActivator' }
  return createToggle(data, setColorPanelOpen)
}

function createSelectionTypeToggle(onChange: (type: SelectionType) => void): HTMLElement {
  const onToggle = (isOn: boolean) => onChange(isOn ? 'component' : 'workspace')
  const data = { name: 'selectionType', icon: 'chair', label: 'Components', group: 'selectionTypeInfoBoxActivator' }
  const toggle = createToggle(data, onToggle)
  toggle.id = 'selectionTypeButton'
  return toggle
}

const selectionTypeButton = () => document.getElementById('selectionTypeButton')

/** Returns what the user can currently select: either workspaces or components. */
export function selectionType(): SelectionType {
  return actionButton(selectionTypeButton(), 'isActive') ? 'component' : 'workspace'
}

export function enableWorkspaceSelectionType(): void {
  if (selectionType() === 'component') actionButton(selectionTypeButton(), 'deactivate')
}

export function enableWorkspaceComponentSelectionType(): void {
  actionButton(selectionTypeButton(), 'activate')
}
