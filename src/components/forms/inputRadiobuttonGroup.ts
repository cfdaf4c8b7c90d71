/** A field for one of several values. It creates a radio button for each value, and a common label. */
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
   * Provides the initial selection: calls `callback` with the value of the selected button, immediately or later. The
   * group calls `value` once for each of its buttons.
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
  { runInit: 'always', destroy: false },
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
  for (const buttonOptions of buttons) {
    const button = addButton(group, buttonOptions, options)
    button.addEventListener('change', () => {
      hasUserSelected = true
    })
    selectWhenValueProvided(button, buttonOptions.value, options, () => hasUserSelected)
  }
}

function addButton(
  group: HTMLElement,
  { onChange, ...buttonOptions }: ButtonOptions,
  { name, inline }: InputRadiobuttonGroupOptions,
): HTMLElement {
  const button = newInputRadiobutton(group, { ...buttonOptions, name })
  // A `<wbr>` lets the line wrap between two buttons, but not between a button and its label.
  const lineBreak = document.createElement(inline === true ? 'wbr' : 'br')
  group.append(lineBreak)
  if (group.hasAttribute('disabled')) inputRadiobutton(button, 'disabled', true)
  if (typeof onChange === 'function') button.addEventListener('change', onChange)
  return button
}

/**
 * Selects the button when `options.value` provides the value of this button. The first provided value is ignored if it
 * comes too late: the user has already selected a button of the group.
 */
function selectWhenValueProvided(
  button: HTMLElement,
  buttonValue: Value,
  options: InputRadiobuttonGroupOptions,
  hasUserSelected: () => boolean,
): void {
  if (typeof options.value !== 'function') return
  let isFirstValue = true
  const onValueProvided = (selectedValue: Value) => {
    const isTooLate = isFirstValue && hasUserSelected()
    isFirstValue = false
    const isValueOfButton = selectedValue && String(selectedValue) === String(buttonValue)
    if (isValueOfButton && !isTooLate) inputRadiobutton(button, 'set', true)
  }
  options.value(onValueProvided)
}
