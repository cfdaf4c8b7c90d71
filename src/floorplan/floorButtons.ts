/**
 * The row of buttons over a floor, the same on every generation's floor page. What taps on the floor select is held by
 * the Components button and nowhere else: components while it is active, workspaces otherwise.
 */
import { listen } from '../core/events.ts'
import { actionButton, actionButtons } from './actionButton.ts'

export type SelectionType = 'workspace' | 'component'

/** What the buttons do on their page. One that the page leaves out has no button. */
export interface FloorButtonActions {
  fitBest?(): void
  selectAll(type: SelectionType): void
  unselectAll(type: SelectionType): void
  /** From now on taps select things of the other type. */
  changeSelectionType?(type: SelectionType): void
}

/** Fills a new row. Its buttons are known by their `data-name`. */
export function addFloorButtons(row: HTMLElement, actions: FloorButtonActions): void {
  const add = (name: string, icon: string, label: string, onTap?: () => void) => {
    const button = document.createElement('div')
    Object.assign(button.dataset, { name, icon, label })
    if (onTap) button.addEventListener('click', onTap)
    row.append(button)
    return button
  }

  actionButtons(row)
  const { fitBest, changeSelectionType } = actions
  if (fitBest) add('bestFit', 'bestfit', 'Best fit', fitBest)
  add('selectAll', 'selall', 'Select all', () => actions.selectAll(selectionType()))
  add('selectNone', 'selnone', 'Unselect all', () => actions.unselectAll(selectionType()))
  if (changeSelectionType) {
    const button = add('selectionType', 'chair', 'Components')
    button.id = 'selectionTypeButton'
    Object.assign(button.dataset, { activatable: 'true', group: 'selectionTypeInfoBoxActivator' })
    listen(button, 'actionButtonActivated', () => changeSelectionType('component'))
    listen(button, 'actionButtonDeactivated', () => changeSelectionType('workspace'))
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
