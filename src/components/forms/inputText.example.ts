/*
 * Builds a demo page with two text fields, a text area with a mention menu and an editable block.
 * Each one that can be edited gets a listener, which reads the current value back through the
 * component function and hands it to `print`.
 */
import type { Example } from '../../core/example.ts'
import { editableDiv, newEditableDiv } from './editableDiv.ts'
import { exampleUsers, newExamplePage } from './examplePage.ts'
import { inputText, newInputText } from './inputText.ts'
import { inputTextArea, newInputTextArea } from './inputTextArea.ts'
import { newMentionMenu } from './mentionMenu.ts'

export default {
  title: 'Text fields',
  show(body, { print }) {
    const container = newExamplePage(body)
    const text = newInputText(container, { label: 'Name', placeholder: 'Name, room or code' })
    text.addEventListener('change', () => print('text', inputText(text, 'value')))

    newInputText(container, { label: 'Can’t be changed', value: 'Harbour House', disabled: true })

    const area = newInputTextArea(container, {
      label: 'Comment: "@" mentions somebody',
      mentionMenu: newMentionMenu(exampleUsers),
    })
    area.addEventListener('change', () => {
      print('text area', inputTextArea(area, 'value'), 'mentions', inputTextArea(area, 'taggedUsers'))
    })

    const label = 'Description <span class="requiredClass">*</span>'
    const block = newEditableDiv(container, { label, forceAppendLabel: true, value: 'Two\nlines' })
    // Editable content fires no native `change` event as input fields do, so the value is read
    // when the focus leaves the block.
    block.addEventListener('focusout', () => print('editable block', editableDiv(block, 'value')))
  },
} satisfies Example
