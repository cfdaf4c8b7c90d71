/** A text of one line. */
import { registerComponent } from '../../core/component.ts'
import { framework } from '../../core/framework.ts'
import { formAt } from '../../core/versions.ts'
import type { Options } from '../elements.ts'
import { type FieldOptions, setUpField, textFieldFactoryFor } from './field.ts'

export type InputTextOptions = FieldOptions &
  Options<{
    value: string | number
    /** Shown while the field is empty, since framework 1.28. */
    placeholder: string
    /** These two in framework 1.32 only. */
    type: string
    name: string
  }>

type OwnOption = 'placeholder' | 'type' | 'name'

const ownOptions = () =>
  formAt<{ known: OwnOption[] }>(
    {
      '1.22': { known: [] },
      '1.28': { known: ['placeholder'] },
      '1.32': { known: ['placeholder', 'type', 'name'] },
      '1.33': { known: ['placeholder'] },
    },
    framework,
  ).known

type TextField = HTMLInputElement | HTMLTextAreaElement

/** Null and the empty text empty the field. */
export const fieldValue = {
  read: (field: HTMLElement) => (field as TextField).value,
  write(field: HTMLElement, value: string | number | null) {
    ;(field as TextField).value = String(value ?? '')
  },
}

export const inputText = registerComponent(
  'inputText',
  {
    init(field, options: InputTextOptions = {}) {
      setUpField(field, 'inputText', options)
      field.setAttribute('type', 'text')
      for (const name of ownOptions()) if (options[name]) field.setAttribute(name, options[name])
      if (options.value) fieldValue.write(field, options.value)
    },
  },
  {},
  { setUp: 'always', destroy: false, values: { value: fieldValue } },
)

export const newInputText = textFieldFactoryFor<InputTextOptions>(inputText, 'input')
