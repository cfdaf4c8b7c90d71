/** A text field of several lines that grows with its text. Since framework 2.6. */
import { registerComponent } from '../../core/component.ts'
import type { Options } from '../elements.ts'
import { type FieldOptions, setUpField, textFieldFactoryFor } from './field.ts'

export type EditableDivOptions = FieldOptions &
  Options<{
    value: string
  }>

/**
 * Returns the text as the user sees it. If several lines are inserted at once, browsers put each into a `<div>`. A line
 * break at the end of a block isn't visible.
 */
function readText(block: Node): string {
  let text = ''
  for (const node of block.childNodes) {
    const isLine = node.nodeName === 'DIV'
    if (isLine) {
      const followsOtherText = text !== '' && !text.endsWith('\n')
      if (followsOtherText) text += '\n'
      text += `${readText(node)}\n`
    } else if (node.nodeName === 'BR') text += '\n'
    else text += node.textContent
  }
  return text.replace(/\n$/, '')
}

function writeText(block: HTMLElement, value: string | number | null): void {
  // Safari's Backspace would delete only one of the two characters of a Windows line break.
  const text = String(value ?? '').replaceAll('\r\n', '\n')
  const endsWithEmptyLine = text.endsWith('\n')
  // Browsers don't show a line break at the end, so an empty last line needs a second one.
  block.textContent = endsWithEmptyLine ? `${text}\n` : text
  insertLineBreakElements(block)
}

/**
 * Replaces line break characters by `<br>` elements in Firefox. While the user edits the block, Firefox only shows
 * these elements as line breaks (see forms.css), but stored and dictated texts contain characters. The caret keeps its
 * position.
 */
function insertLineBreakElements(block: HTMLElement): void {
  const isFirefox = CSS.supports('white-space', '-moz-pre-space')
  if (!isFirefox) return
  const textNodes = document.createTreeWalker(block, NodeFilter.SHOW_TEXT)
  while (textNodes.nextNode()) {
    const textNode = textNodes.currentNode as Text
    const lineBreakIndex = textNode.data.indexOf('\n')
    if (lineBreakIndex < 0) continue
    const nextLine = textNode.splitText(lineBreakIndex)
    nextLine.deleteData(0, 1)
    nextLine.before(document.createElement('br'))
  }
}

/** Updates the line breaks after each input, except while an input method is composing a word. */
function updateLineBreaks(event: Event): void {
  if (!(event as InputEvent).isComposing) insertLineBreakElements(event.currentTarget as HTMLElement)
}

/** Keeps markup out of the block: pasted and dropped content is inserted as text, and formatting is prevented. */
function insertAsPlainText(event: InputEvent): void {
  const mayAddMarkup = /^(insertFrom|format)/.test(event.inputType)
  if (!mayAddMarkup) return
  event.preventDefault()
  const text = event.dataTransfer?.getData('text/plain')
  if (text) document.execCommand('insertText', false, text)
}

function makeEditable(block: HTMLElement): void {
  block.setAttribute('contenteditable', 'plaintext-only')
  const supportsPlainText = block.contentEditable === 'plaintext-only'
  if (!supportsPlainText) {
    // Firefox before 136 can't edit plain text only.
    block.contentEditable = 'true'
    block.addEventListener('beforeinput', insertAsPlainText)
  }
  block.addEventListener('focus', updateLineBreaks)
  block.addEventListener('input', updateLineBreaks)
}

export const editableDiv = registerComponent(
  'editableDiv',
  {
    init(block, options: EditableDivOptions = {}) {
      setUpField(block, 'editableDiv', options)
      block.setAttribute('role', 'textbox')
      block.setAttribute('aria-multiline', 'true')
      if (block.hasAttribute('disabled')) block.removeAttribute('contenteditable')
      else makeEditable(block)
      if (options.value) writeText(block, options.value)
    },
  },
  {},
  { setUp: 'always', destroy: false, values: { value: { read: readText, write: writeText } } },
)

export const newEditableDiv = textFieldFactoryFor<EditableDivOptions>(editableDiv)
