/** A text of any length, in a block that grows with it. Since framework 2.6. */
import { registerComponent } from '../../core/component.ts'
import type { Options } from '../elements.ts'
import { type FieldOptions, setUpField, textFieldCreatorOf } from './field.ts'

export type EditableDivOptions = FieldOptions &
  Options<{
    value: string
  }>

/** The browser holds a line break more than it shows at the end of a text. */
const blockValue = {
  read: (block: HTMLElement) => block.textContent.replace(/\n$/, ''),
  write(block: HTMLElement, value: string | number | null) {
    const text = String(value ?? '')
    block.textContent = text.endsWith('\n') ? `${text}\n` : text
  },
}

export const editableDiv = registerComponent(
  'editableDiv',
  {
    init(block, options: EditableDivOptions = {}) {
      setUpField(block, 'editableDiv', options)
      block.setAttribute('role', 'textbox')
      block.setAttribute('aria-multiline', 'true')
      // As plain text it keeps the line breaks that are typed and pasted.
      if (block.hasAttribute('disabled')) block.removeAttribute('contenteditable')
      else block.setAttribute('contenteditable', 'plaintext-only')
      if (options.value) blockValue.write(block, options.value)
    },
  },
  {},
  { setUp: 'always', destroy: false, values: { value: blockValue } },
)

export const newEditableDiv = textFieldCreatorOf<EditableDivOptions>(editableDiv)
