/**
 * The smallest blocks of the pages: a value with its label, a value alone, a description. Their strings may hold markup
 * (an area's unit does), which is sanitised. Text that must stay as it is written, such as a name from the server, goes
 * in as a text node: `createLabeledText` and its neighbours in `factories.ts` see to it, and `asPlainText` there does.
 */
import './texts.css'
import { registerComponent } from '../../core/component.ts'
import { formatAs } from '../../core/format/values.ts'
import { childWithClass, div, emptyElement } from '../elements.ts'
import { parseFormattedText } from '../markup.ts'

export type TextValue = string | number | false | Node | null | undefined

function shownAs(value: TextValue): Node[] {
  if (value == null || value === false || value === '') return []
  return [value instanceof Node ? value : parseFormattedText(String(value))]
}

function show(element: Element | null | undefined, value: TextValue): void {
  element?.replaceChildren(...shownAs(value))
}

/** Shows a value as the element's `data-format` has it; an element is shown as it is. */
function showFormatted(element: Element, cell: Element | null | undefined, value: TextValue): void {
  show(cell, value instanceof Node ? value : formatAs(element.getAttribute('data-format'), value))
}

function setSecondaryValue(element: HTMLElement, value?: TextValue): void {
  let line = childWithClass(element, 'secondaryValue')
  if (!line) {
    line = div('secondaryValue')
    element.append(line)
  }
  show(line, value)
}

/** With its content, which would stand there twice when the element is set up again. */
function destroy(element: HTMLElement): void {
  emptyElement(element)
  element.remove()
}

const primaryCell = (element: Element, className: string) =>
  element.querySelector(`:scope > .primaryRow > .${className}`)

export const labeledText = registerComponent('labeledText', {
  init(element, label?: TextValue, value?: TextValue, secondaryValue?: TextValue) {
    const [labelCell, valueCell] = [div('label'), div('value')]
    show(labelCell, label || element.getAttribute('data-label'))
    showFormatted(element, valueCell, value)
    element.append(div('primaryRow', labelCell, valueCell))
    if (secondaryValue) setSecondaryValue(element, secondaryValue)
  },
  setLabel: (element, label?: TextValue) => show(primaryCell(element, 'label'), label),
  setValue: (element, value?: TextValue) => showFormatted(element, primaryCell(element, 'value'), value),
  setSecondaryValue,
  destroy,
})

export const simpleText = registerComponent('simpleText', {
  init(element, value?: TextValue, secondaryValue?: TextValue) {
    const cell = div('value')
    showFormatted(element, cell, value)
    element.append(cell)
    if (secondaryValue) setSecondaryValue(element, secondaryValue)
  },
  setValue: (element, value?: TextValue) => showFormatted(element, childWithClass(element, 'value'), value),
  setSecondaryValue,
  destroy,
})

export const descriptionText = registerComponent('descriptionText', {
  init: (element, value?: TextValue) => element.append(...shownAs(value)),
  setValue: show,
  destroy,
})
