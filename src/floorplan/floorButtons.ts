/**
 * The row of buttons over a floor, the same on every generation's floor page. What taps on the floor select is held by
 * the Components button and nowhere else: components while it is active, workspaces otherwise.
 */
import { isNotInitialized } from '../core/component.ts'
import { listen } from '../core/events.ts'
import { actionButton, actionButtons } from './actionButton.ts'

export type SelectionType = 'workspace' | 'component'

/** What the buttons do on their page. One that the page leaves out has no button. */
export interface FloorButtonActions {
  /** Opens or closes the panel that colours the floor. */
  setFillPanelOpen(isShown: boolean): void
  fitBest?(): void
  selectAll(type: SelectionType): void
  unselectAll(type: SelectionType): void
  /** From now on taps select things of the other type. */
  changeSelectionType?(type: SelectionType): void
}

/** Fills an empty row. Its buttons are known by their `data-name`. */
export function addFloorButtons(row: HTMLElement, actions: FloorButtonActions): void {
  const add = (name: string, icon: string, label: string, onTap?: () => void) => {
    const button = document.createElement('div')
    Object.assign(button.dataset, { name, icon, label })
    if (onTap) button.addEventListener('click', onTap)
    row.append(button)
    return button
  }
  const addToggle = (name: string, icon: string, label: string, group: string, onToggle: (isOn: boolean) => void) => {
    const button = add(name, icon, label)
    Object.assign(button.dataset, { activatable: 'true', group })
    listen(button, 'actionButtonActivated', () => onToggle(true))
    listen(button, 'actionButtonDeactivated', () => onToggle(false))
    return button
  }

  if (isNotInitialized(row)) actionButtons(row)
  const { fitBest, changeSelectionType } = actions
  addToggle('fill', 'fill', 'Fill', 'infoBoxActivator', actions.setFillPanelOpen)
  if (fitBest) add('bestFit', 'bestfit', 'Best fit', fitBest)
  add('selectAll', 'selall', 'Select all', () => actions.selectAll(selectionType()))
  add('selectNone', 'selnone', 'Unselect all', () => actions.unselectAll(selectionType()))
  if (changeSelectionType) {
    const button = addToggle('selectionType', 'chair', 'Components', 'selectionTypeInfoBoxActivator', isOn =>
      changeSelectionType(isOn ? 'component' : 'workspace'),
    )
    button.id = 'selectionTypeButton'
  }
  actionButton(row.children)
}

const selectionTypeButton = () => document.getElementById('selectionTypeButton')

export function selectionType(): SelectionType {
  return actionButton(selectionTypeButton(), 'isActive') ? 'component' : 'workspace'
}

export function enableWorkspaceSelectionType(): void {
  if (selectionType() === 'component') actionButton(selectionTypeButton(), 'deactivate')
}

export function enableWorkspaceComponentSelectionType(): void {
  actionButton(selectionTypeButton(), 'activate')
}
