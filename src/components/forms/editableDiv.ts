/** A text field with several lines that grows with its text. Available since framework 2.6. */
import { registerComponent } from '../../core/component.ts'
import type { Options } from '../elements.ts'
import { type FieldOptions, setUpField, textFieldFactoryFor } from './field.ts'

export type EditableDivOptions = FieldOptions &
  Options<{
    value: string
  }>

/**
 * Returns the text as the user sees it. If the user inserts several lines, browsers put each line into its own `<div>`.
 * A line break at the end of a block isn't visible, so it isn't part of the text.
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
  // Windows line breaks have two characters, and Backspace would only delete one of them in Safari.
  const text = String(value ?? '').replaceAll('\r\n', '\n')
  const endsWithEmptyLine = text.endsWith('\n')
  // Browsers don't show the last line break in a block, so a second one is added if the last line is empty.
  block.textContent = endsWithEmptyLine ? `${text}\n` : text
  insertLineBreakElements(block)
}

/**
 * In Firefox, replaces line break characters with `<br>` elements, without moving the caret. While the user edits the
 * block, Firefox shows only `<br>` elements as line breaks (see forms.css), but stored and dictated texts contain line
 * break characters.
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

/** Updates the line breaks when the text has changed, except while the keyboard is still composing a word. */
function updateLineBreaks(event: Event): void {
  if (!(event as InputEvent).isComposing) insertLineBreakElements(event.currentTarget as HTMLElement)
}

/** Inserts pasted and dropped content without its formatting, and prevents the user from formatting the text. */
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
    // Before version 136, Firefox doesn't support `plaintext-only`.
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
  { runInit: 'always', destroy: false, values: { value: { read: readText, write: writeText } } },
)

export const newEditableDiv = textFieldFactoryFor<EditableDivOptions>(editableDiv)
