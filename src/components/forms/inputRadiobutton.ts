/** A radio button with its label. Buttons of one name exclude each other. */
import './inputRadiobutton.css'
import { registerComponent } from '../../core/component.ts'
import { addClasses, factoryFor, type Options } from '../elements.ts'
import { labelField, setDisabled, setUpField } from './field.ts'
import { newLabelAfter } from './label.ts'

export type InputRadiobuttonOptions = Options<{
  id: string
  name: string
  styleClass: string
  label: string
  labelDescription: string
  value: string | number
  /** `reset` comes back to it. */
  checked: boolean
  disabled: boolean
}>

export const inputRadiobutton = registerComponent(
  'inputRadiobutton',
  {
    init(element, options: InputRadiobuttonOptions = {}) {
      const button = element as HTMLInputElement
      const { id, name, styleClass, label, labelDescription: description, value, checked, disabled } = options
      setUpField(button, 'inputRadiobutton', { id, disabled })
      button.type = 'radio'
      if (checked !== undefined) {
        button.defaultChecked = checked
        button.checked = checked
      }
      addClasses(button, styleClass)
      if (name) button.name = name
      // Without one it reports "on", as such buttons do.
      if (value) button.value = String(value)
      labelField(button, { for: button.id, label, description, inline: true }, newLabelAfter)
    },
    /** Raises no event, as `reset` doesn't. */
    set(button, checked?: boolean) {
      if (checked !== undefined) (button as HTMLInputElement).checked = checked
    },
    reset(button) {
      ;(button as HTMLInputElement).checked = (button as HTMLInputElement).defaultChecked
    },
  },
  {
    /** As a form would send it; null when it would not. */
    serialize(button) {
      const { checked, name, value } = button as HTMLInputElement
      return checked && name ? `${encodeURIComponent(name)}=${encodeURIComponent(value)}` : null
    },
  },
  {
    setUp: 'always',
    takesNull: ['checked'],
    destroy: false,
    values: {
      disabled: {
        read: button => button.hasAttribute('disabled'),
        write: (button, disabled: unknown) => setDisabled(button, disabled === true || disabled === 1),
        nullReads: true,
      },
    },
  },
)

export const newInputRadiobutton = factoryFor<InputRadiobuttonOptions>(inputRadiobutton, 'input')
