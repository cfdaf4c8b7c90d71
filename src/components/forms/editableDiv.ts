/** A text of any length, in a block that grows with it. Since framework 2.6. */
import { registerComponent } from '../../core/component.ts'
import type { Options } from '../elements.ts'
import { type FieldOptions, setUpField, textFieldFactoryFor } from './field.ts'

export type EditableDivOptions = FieldOptions &
  Options<{
    value: string
  }>

/** Browsers make a block of each line where several come at once, and show no line behind the last break in a block. */
function textIn(block: Node): string {
  let text = ''
  for (const node of block.childNodes) {
    if (node.nodeName === 'DIV') {
      if (text && !text.endsWith('\n')) text += '\n'
      text += `${textIn(node)}\n`
    } else text += node.nodeName === 'BR' ? '\n' : node.textContent
  }
  return text.replace(/\n$/, '')
}

const blockValue = {
  read: textIn,
  write(block: HTMLElement, value: string | number | null) {
    // Of a line break from Windows, Safari takes back one character alone.
    const text = String(value ?? '').replaceAll('\r\n', '\n')
    block.textContent = text.endsWith('\n') ? `${text}\n` : text
    partLines(block)
  },
}

/**
 * While somebody types, Firefox shows only elements as line breaks (forms.css), but texts come with characters, and so does
 * what is dictated. The caret stays where it is.
 */
function partLines(block: HTMLElement): void {
  if (!CSS.supports('white-space', '-moz-pre-space')) return
  const texts = document.createTreeWalker(block, NodeFilter.SHOW_TEXT)
  while (texts.nextNode()) {
    const text = texts.currentNode as Text
    const end = text.data.indexOf('\n')
    if (end < 0) continue
    const next = text.splitText(end)
    next.deleteData(0, 1)
    next.before(document.createElement('br'))
  }
}

/** While an input method composes a word, the text is left to it. */
function partEntered(event: Event): void {
  if (!(event as InputEvent).isComposing) partLines(event.currentTarget as HTMLElement)
}

/** Where a block takes markup: nothing but text gets in, whether it is pasted, dropped or given a look. */
function enterAsText(event: InputEvent): void {
  if (!/^(insertFrom|format)/.test(event.inputType)) return
  event.preventDefault()
  const text = event.dataTransfer?.getData('text/plain')
  if (text) document.execCommand('insertText', false, text)
}

export const editableDiv = registerComponent(
  'editableDiv',
  {
    init(block, options: EditableDivOptions = {}) {
      setUpField(block, 'editableDiv', options)
      block.setAttribute('role', 'textbox')
      block.setAttribute('aria-multiline', 'true')
      if (block.hasAttribute('disabled')) block.removeAttribute('contenteditable')
      else {
        block.setAttribute('contenteditable', 'plaintext-only')
        // Firefox before 136 edits no plain text.
        if (block.contentEditable !== 'plaintext-only') {
          block.contentEditable = 'true'
          block.addEventListener('beforeinput', enterAsText)
        }
        for (const type of ['focus', 'input']) block.addEventListener(type, partEntered)
      }
      if (options.value) blockValue.write(block, options.value)
    },
  },
  {},
  { setUp: 'always', destroy: false, values: { value: blockValue } },
)

export const newEditableDiv = textFieldFactoryFor<EditableDivOptions>(editableDiv)
