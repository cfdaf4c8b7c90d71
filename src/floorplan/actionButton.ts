/**
 * The round buttons over the picture of a floor. A button with `data-activatable` is a toggle, and only one toggle of
 * each `data-group` can be active. Other buttons do nothing by themselves: the page adds a click listener.
 */
import './actionButton.css'
import { div } from '../components/elements.ts'
import { newIcon } from '../components/icons.ts'
import { makePressable } from '../components/pressable.ts'
import { registerComponent } from '../core/component.ts'
import { raise } from '../core/events.ts'

declare module '../core/events.ts' {
  interface Events {
    actionButtonActivated: { buttonName?: string | undefined }
    actionButtonDeactivated: { buttonName?: string | undefined }
  }
}

const isActive = (button: Element) => button.classList.contains('active')
const isActivatable = (button: Element) => button.getAttribute('data-activatable') === 'true'
const createEventDetail = (button: Element) => ({ buttonName: button.getAttribute('data-name') ?? undefined })

function setActive(button: Element, active: boolean): void {
  button.classList.toggle('active', active)
  if (isActivatable(button)) button.setAttribute('aria-pressed', String(active))
}

function activate(button: HTMLElement): void {
  if (isActive(button)) return
  for (const buttonInGroup of buttonsInGroupOf(button)) setActive(buttonInGroup, false)
  setActive(button, true)
  raise(button, 'actionButtonActivated', createEventDetail(button))
}

/** Returns the buttons beside this one that have the same `data-group`, and the button itself. */
function buttonsInGroupOf(button: Element): Element[] {
  const group = button.getAttribute('data-group')
  if (!group) return []
  const siblings = [...(button.parentElement?.children ?? [])]
  return siblings.filter(
    sibling => sibling.classList.contains('actionButton') && sibling.getAttribute('data-group') === group,
  )
}

/** Deactivates a button. Raises the event even if the button wasn't active. */
function deactivate(button: HTMLElement, skipTriggerDeactivationEvent?: boolean): void {
  setActive(button, false)
  if (skipTriggerDeactivationEvent !== true) raise(button, 'actionButtonDeactivated', createEventDetail(button))
}

function toggleActive(button: HTMLElement): void {
  if (isActive(button)) deactivate(button)
  else activate(button)
}

export const actionButton = registerComponent(
  'actionButton',
  {
    init(button) {
      const label = button.getAttribute('data-label')
      button.classList.add('actionButton')
      button.append(newIcon(button.getAttribute('data-icon')))
      if (label !== null) button.append(div('label', label))
      makePressable(button)
      setActive(button, isActive(button))
      if (isActivatable(button)) button.addEventListener('click', () => toggleActive(button))
    },
    activate,
    deactivate,
    toggleActive,
  },
  { isActivatable, isActive },
)

export const actionButtons = registerComponent('actionButtons', {
  init: container => container.classList.add('actionButtons'),
})
