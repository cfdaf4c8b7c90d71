/**
 * Components for the texts on detail pages: a value with its label, a value alone, and a description. Strings can
 * contain markup, such as the unit of an area, and are sanitised. To show a string exactly as it is, pass a text node:
 * the functions in `factories.ts` do that.
 */
import './texts.css'
import { registerComponent } from '../../core/component.ts'
import { formatAs } from '../../core/format/values.ts'
import { childWithClass, div, emptyElement } from '../elements.ts'
import { parseFormattedText } from '../markup.ts'

export type TextValue = string | number | false | Node | null | undefined

function toNode(value: TextValue): Node | null {
  const isEmpty = value == null || value === false || value === ''
  if (isEmpty) return null
  return value instanceof Node ? value : parseFormattedText(String(value))
}

function setText(element: Element | null, value: TextValue): void {
  const node = toNode(value)
  if (node) element?.replaceChildren(node)
  else element?.replaceChildren()
}

function setFormattedText(element: Element, valueElement: Element | null, value: TextValue): void {
  const isNode = value instanceof Node
  setText(valueElement, isNode ? value : formatAs(element.getAttribute('data-format'), value))
}

function setSecondaryValue(element: HTMLElement, value?: TextValue): void {
  let line = childWithClass(element, 'secondaryValue')
  if (!line) {
    line = div('secondaryValue')
    element.append(line)
  }
  setText(line, value)
}

/**
 * Removes the element, and empties it: if it is set up again, the old content would otherwise remain beside the new.
 */
function destroy(element: HTMLElement): void {
  emptyElement(element)
  element.remove()
}

const findInPrimaryRow = (element: Element, className: string) =>
  element.querySelector(`:scope > .primaryRow > .${className}`)

export const labeledText = registerComponent('labeledText', {
  init(element, label?: TextValue, value?: TextValue, secondaryValue?: TextValue) {
    const labelElement = div('label')
    const valueElement = div('value')
    setText(labelElement, label || element.getAttribute('data-label'))
    setFormattedText(element, valueElement, value)
    element.append(div('primaryRow', labelElement, valueElement))
    if (secondaryValue) setSecondaryValue(element, secondaryValue)
  },
  setLabel: (element, label?: TextValue) => setText(findInPrimaryRow(element, 'label'), label),
  setValue: (element, value?: TextValue) => setFormattedText(element, findInPrimaryRow(element, 'value'), value),
  setSecondaryValue,
  destroy,
})

export const simpleText = registerComponent('simpleText', {
  init(element, value?: TextValue, secondaryValue?: TextValue) {
    const valueElement = div('value')
    setFormattedText(element, valueElement, value)
    element.append(valueElement)
    if (secondaryValue) setSecondaryValue(element, secondaryValue)
  },
  setValue: (element, value?: TextValue) => setFormattedText(element, childWithClass(element, 'value'), value),
  setSecondaryValue,
  destroy,
})

export const descriptionText = registerComponent('descriptionText', {
  init(element, value?: TextValue) {
    const node = toNode(value)
    if (node) element.append(node)
  },
  setValue: setText,
  destroy,
})
