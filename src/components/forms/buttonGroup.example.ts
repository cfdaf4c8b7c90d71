import type { Example } from '../../core/example.ts'
import { button, newButton, newButtonPrepend } from './button.ts'
import { newButtonGroup } from './buttonGroup.ts'
import { newExamplePage } from './examplePage.ts'

const arrow = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 8 8" fill="none" stroke="white"><path d="M4 1v6M1 4l3 3 3-3"/></svg>',
)}`

export default {
  title: 'Buttons',
  show(body, { print }) {
    const container = newExamplePage(body)
    const group = newButtonGroup(container)
    newButton(group, { label: 'Save', icon: 'save', onClick: () => print('Save') })
    newButton(group, { label: 'Next', icon: 'rightArrow1', iconPosition: 'right', onClick: () => print('Next') })
    newButton(group, { label: 'Delete', styleClass: 'delete', onClick: () => print('Delete') })
    newButton(group, { label: 'Later', styleClass: 'quiet', onClick: () => print('Later') })
    newButton(group, { label: 'Delete quietly', styleClass: 'quiet delete', onClick: () => print('Delete') })
    newButtonPrepend(group, { label: 'Prepended', onClick: () => print('Prepended') })

    const right = newButtonGroup(container, { buttonsAlignment: 'right', noPaddingTop: true })
    const disabledButton = newButton(right, { label: 'Disabled', disabled: true, onClick: () => print('Enabled') })
    newButton(right, { label: 'Enable it', onClick: () => button(disabledButton, 'disabled', false) })
    newButton(right, { label: 'With a picture', iconUrl: arrow, iconPosition: 'right' })

    const center = newButtonGroup(container, { buttonsAlignment: 'center', noPadding: true })
    for (const size of ['smaller', 'x-small', 'xx-small'] as const) newButton(center, { label: size, size })
  },
} satisfies Example
