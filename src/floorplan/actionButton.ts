/**
 * The round buttons over the picture of a floor. One either acts on a tap, which its page binds, or is a toggle; of the
 * toggles of one group only one is active at a time.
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
const detailOf = (button: Element) => ({ buttonName: button.getAttribute('data-name') ?? undefined })

function setActive(button: Element, active: boolean): void {
  button.classList.toggle('active', active)
  if (isActivatable(button)) button.setAttribute('aria-pressed', String(active))
}

function activate(button: HTMLElement): void {
  if (isActive(button)) return
  for (const other of groupOf(button)) setActive(other, false)
  setActive(button, true)
  raise(button, 'actionButtonActivated', detailOf(button))
}

function groupOf(button: Element): Element[] {
  const group = button.getAttribute('data-group')
  const siblings = group ? [...(button.parentElement?.children ?? [])] : []
  return siblings.filter(it => it.classList.contains('actionButton') && it.getAttribute('data-group') === group)
}

/** Tells of it also when the button was not active: its page then puts right what goes with it. */
function deactivate(button: HTMLElement, skipTriggerDeactivationEvent?: boolean): void {
  setActive(button, false)
  if (skipTriggerDeactivationEvent !== true) raise(button, 'actionButtonDeactivated', detailOf(button))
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
