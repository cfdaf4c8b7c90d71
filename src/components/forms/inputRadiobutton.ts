/** A radio button with its label. Only one button of the same name can be selected. */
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
  /** Whether the button is selected at first, and after `reset`. */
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
      // Without a value, or with 0, the button has the browser's default value "on".
      if (value) button.value = String(value)
      labelField(button, { for: button.id, label, description, inline: true }, newLabelAfter)
    },
    /** Selects the button or clears it, without raising an event. */
    set(button, checked?: boolean) {
      if (checked !== undefined) (button as HTMLInputElement).checked = checked
    },
    /** Returns the button to its initial state, without raising an event. */
    reset(element) {
      const button = element as HTMLInputElement
      button.checked = button.defaultChecked
    },
  },
  {
    /** Returns the name and value as a form would send them, or null if it would send nothing. */
    serialize(button) {
      const { checked, name, value } = button as HTMLInputElement
      return checked && name ? `${encodeURIComponent(name)}=${encodeURIComponent(value)}` : null
    },
  },
  {
    setUp: 'always',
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
