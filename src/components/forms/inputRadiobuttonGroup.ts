/** One radio button for each choice. */
import { registerComponent } from '../../core/component.ts'
import { addClasses, emptyElement, factoryFor, type Options } from '../elements.ts'
import { labelField, setUpField } from './field.ts'
import { type InputRadiobuttonOptions, inputRadiobutton, newInputRadiobutton } from './inputRadiobutton.ts'

type Value = string | number | null | undefined

export type InputRadiobuttonGroupOptions = Options<{
  id: string
  styleClass: string
  /** `onChange` runs when the user chooses the button. */
  buttons: readonly (Omit<InputRadiobuttonOptions, 'name'> & Options<{ onChange(event: Event): void }>)[]
  /** The name that all of the buttons get. */
  name: string
  label: string
  labelDescription: string
  /** The label is markup. */
  forceAppendLabel: boolean
  /** On one line, not one below the other. */
  inline: boolean
  /** Is asked once for each button, and may answer late and more than once. */
  value(answer: (value: Value) => void): void
  disabled: boolean
}>

export const inputRadiobuttonGroup = registerComponent(
  'inputRadiobuttonGroup',
  {
    init(group, options: InputRadiobuttonGroupOptions = {}) {
      const {
        id,
        styleClass,
        buttons,
        name,
        label,
        labelDescription: description,
        forceAppendLabel,
        disabled,
      } = options
      setUpField(group, 'inputRadiobuttonGroup', { id, disabled: disabled && true })
      group.setAttribute('role', 'radiogroup')
      addClasses(group, styleClass)
      labelField(group, { for: group.id, label, description, forceAppendLabel, inline: true })
      if (!buttons) return
      emptyElement(group)
      let isTouched = false
      for (const { onChange, ...buttonOptions } of buttons) {
        const button = newInputRadiobutton(group, { ...buttonOptions, name })
        if (typeof onChange === 'function') button.addEventListener('change', onChange)
        button.addEventListener('change', () => {
          isTouched = true
        })
        // On one line they may wrap, each with its label.
        group.append(document.createElement(options.inline === true ? 'wbr' : 'br'))
        if (group.hasAttribute('disabled')) inputRadiobutton(button, 'disabled', true)
        if (typeof options.value !== 'function') continue
        let isAwaited = true
        options.value(value => {
          // The user was quicker than the answer: what they chose stays, until there is news.
          const isLate = isAwaited && isTouched
          isAwaited = false
          if (!isLate && value && String(value) === String(buttonOptions.value)) inputRadiobutton(button, 'set', true)
        })
      }
    },
  },
  {},
  { setUp: 'always', destroy: false },
)

export const newInputRadiobuttonGroup = factoryFor<InputRadiobuttonGroupOptions>(inputRadiobuttonGroup)
