/** A radio button with its label. Of all buttons with the same name, only one can be selected. */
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
  /** Whether the button is selected initially and after `reset`. */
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
      // If the value is missing or 0, the button keeps the browser's default value, which is "on".
      if (value) button.value = String(value)
      labelField(button, { for: button.id, label, description, inline: true }, newLabelAfter)
    },
    /** Selects or deselects the button without raising an event. */
    set(button, checked?: boolean) {
      if (checked !== undefined) (button as HTMLInputElement).checked = checked
    },
    /** Restores the initial state of the button without raising an event. */
    reset(element) {
      const button = element as HTMLInputElement
      button.checked = button.defaultChecked
    },
  },
  {
    /** Returns the text that a form would send, such as "name=value", or null if a form would send nothing. */
    serialize(button) {
      const { checked, name, value } = button as HTMLInputElement
      return checked && name ? `${encodeURIComponent(name)}=${encodeURIComponent(value)}` : null
    },
  },
  {
    runInit: 'always',
    nullableOptions: ['checked'],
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
