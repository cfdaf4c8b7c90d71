/** A group of radio buttons, of which one can be selected. */
import { registerComponent } from '../../core/component.ts'
import { addClasses, emptyElement, factoryFor, type Options } from '../elements.ts'
import { labelField, setUpField } from './field.ts'
import { type InputRadiobuttonOptions, inputRadiobutton, newInputRadiobutton } from './inputRadiobutton.ts'

type Value = string | number | null | undefined

type ButtonOptions = Omit<InputRadiobuttonOptions, 'name'> &
  Options<{
    /** Called when the user selects the button. */
    onChange(event: Event): void
  }>

export type InputRadiobuttonGroupOptions = Options<{
  id: string
  styleClass: string
  buttons: readonly ButtonOptions[]
  /** The `name` attribute of all buttons. */
  name: string
  label: string
  labelDescription: string
  /** Whether the label is markup. */
  forceAppendLabel: boolean
  /** Whether the buttons are on the same line. Otherwise, each button is on its own line. */
  inline: boolean
  /**
   * Passes the value of the selected button to the callback, immediately or later. Called once for each button.
   */
  value(callback: (value: Value) => void): void
  disabled: boolean
}>

export const inputRadiobuttonGroup = registerComponent(
  'inputRadiobuttonGroup',
  {
    init(group, options: InputRadiobuttonGroupOptions = {}) {
      const { id, styleClass, buttons, label, labelDescription: description, forceAppendLabel, disabled } = options
      setUpField(group, 'inputRadiobuttonGroup', { id, disabled: disabled && true })
      group.setAttribute('role', 'radiogroup')
      addClasses(group, styleClass)
      labelField(group, { for: group.id, label, description, forceAppendLabel, inline: true })
      if (buttons) addButtons(group, buttons, options)
    },
  },
  {},
  { setUp: 'always', destroy: false },
)

export const newInputRadiobuttonGroup = factoryFor<InputRadiobuttonGroupOptions>(inputRadiobuttonGroup)

/** Replaces the group's buttons. */
function addButtons(
  group: HTMLElement,
  buttons: readonly ButtonOptions[],
  options: InputRadiobuttonGroupOptions,
): void {
  let hasUserSelected = false
  emptyElement(group)
  for (const { onChange, ...buttonOptions } of buttons) {
    const button = newInputRadiobutton(group, { ...buttonOptions, name: options.name })
    // A `<wbr>` lets the line wrap between two buttons, but not between a button and its label.
    const lineBreak = document.createElement(options.inline === true ? 'wbr' : 'br')
    group.append(lineBreak)
    if (group.hasAttribute('disabled')) inputRadiobutton(button, 'disabled', true)
    if (typeof onChange === 'function') button.addEventListener('change', onChange)
    button.addEventListener('change', () => {
      hasUserSelected = true
    })
    if (typeof options.value === 'function') {
      const selectIfValueMatches = newValueCallback(button, buttonOptions.value, () => hasUserSelected)
      options.value(selectIfValueMatches)
    }
  }
}

/**
 * Returns a callback that selects the button if it is called with the button's value. Its first call is ignored if the
 * user has already selected a button of the group.
 */
function newValueCallback(button: HTMLElement, buttonValue: Value, hasUserSelected: () => boolean) {
  let isFirstCall = true
  return (selectedValue: Value) => {
    const isOutdated = isFirstCall && hasUserSelected()
    isFirstCall = false
    const isButtonSelected = selectedValue && String(selectedValue) === String(buttonValue)
    if (isButtonSelected && !isOutdated) inputRadiobutton(button, 'set', true)
  }
}
