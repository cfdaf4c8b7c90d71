import { div, newElementWithRole } from '../components/elements.ts'
import type { Example } from '../core/example.ts'
import { actionButton, actionButtons } from './actionButton.ts'

export default {
  title: 'The buttons over the picture of a floor',
  show(container) {
    const buttons = div(
      '',
      newElementWithRole('actionButton', { 'data-icon': 'selall', 'data-label': 'Select all' }),
      newElementWithRole('actionButton', {
        'data-icon': 'chair',
        'data-label': 'Components',
        'data-activatable': 'true',
      }),
    )
    container.append(buttons)
    actionButtons(buttons, 'init')
    actionButton(buttons.children, 'init')
  },
} satisfies Example
