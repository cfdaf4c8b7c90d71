/** A text field with a single line. */
import { registerComponent } from '../../core/component.ts'
import { framework } from '../../core/framework.ts'
import { behaviourAt } from '../../core/versions.ts'
import type { Options } from '../elements.ts'
import { type FieldOptions, setUpField, textFieldFactoryFor } from './field.ts'

export type InputTextOptions = FieldOptions &
  Options<{
    value: string | number
    /** The text that is shown while the field is empty. Ignored before framework 1.28. */
    placeholder: string
    /** The attribute `type`. Only used in framework 1.32. */
    type: string
    /** The attribute `name`. Only used in framework 1.32. */
    name: string
  }>

interface TextBehaviour {
  /** The names of the options that are set as attributes of the field. */
  attributeOptions: ('placeholder' | 'type' | 'name')[]
}

const textBehaviour = () =>
  behaviourAt<TextBehaviour>(
    {
      '1.22': { attributeOptions: [] },
      '1.28': { attributeOptions: ['placeholder'] },
      '1.32': { attributeOptions: ['placeholder', 'type', 'name'] },
      '1.33': { attributeOptions: ['placeholder'] },
    },
    framework,
  )

type TextField = HTMLInputElement | HTMLTextAreaElement

/** Reads and writes the text in a native field. Null clears the field. */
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
      for (const name of textBehaviour().attributeOptions) {
        if (options[name]) field.setAttribute(name, options[name])
      }
      if (options.value) fieldValue.write(field, options.value)
    },
  },
  {},
  { runInit: 'always', destroy: false, values: { value: fieldValue } },
)

export const newInputText = textFieldFactoryFor<InputTextOptions>(inputText, 'input')
