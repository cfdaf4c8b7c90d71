/**
 * Creates the elements of lists and detail pages. Strings from the server are shown as they are, not read as markup.
 */
import { raise } from '../../core/events.ts'
import { formatAs } from '../../core/format/values.ts'
import { newElementWithRole } from '../elements.ts'
import { gridViewItem } from './gridViewItem.ts'
import { loadOrganisationPath } from './organisationPath.ts'
import { descriptionText, labeledText, simpleText, type TextValue } from './texts.ts'

/**
 * Formats a value as a text node, so that a text component can't read it as markup. An area is returned unchanged,
 * because the component formats it with markup: its unit has a superscript.
 */
export function asPlainText(value: TextValue, format?: string): TextValue {
  if (!value || value instanceof Node || format === 'area') return value
  return document.createTextNode(String(formatAs(format, value)))
}

/**
 * Creates a list item. Its icon depends on `displayType`: "link" if a tap opens something, "selectable" for a choice.
 */
export function createGridViewItem(displayType?: string): HTMLElement {
  const item = newElementWithRole('gridViewItem', { 'data-displayType': displayType })
  gridViewItem(item)
  return item
}

export function createDescriptionText(value?: TextValue): HTMLElement {
  const text = newElementWithRole('descriptionText')
  descriptionText(text, 'init', asPlainText(value))
  return text
}

export function createSimpleText(value?: TextValue, format?: string, secondaryValue?: TextValue): HTMLElement {
  const text = newElementWithRole('simpleText', { 'data-format': format })
  simpleText(text, 'init', asPlainText(value, format), asPlainText(secondaryValue))
  return text
}

export function createLabeledText(
  label?: TextValue,
  value?: TextValue,
  format?: string,
  secondaryValue?: TextValue,
): HTMLElement {
  const text = newElementWithRole('labeledText', { 'data-format': format })
  labeledText(text, 'init', asPlainText(label), asPlainText(value, format), asPlainText(secondaryValue))
  return text
}

export function createIndexedText(index: number, value: string | number): string {
  return `${index}. ${value}`
}

/**
 * Creates an element that shows an organisation's path, such as "Group / Division". It is returned immediately, and
 * filled when the server has responded.
 */
export function createOrganisationDescription({ id }: { id: number }): HTMLElement {
  const description = document.createElement('span')
  const loadPath = () => {
    const showPath = (path: string) => description.append(path)
    const reportFailure = () => raise(description, 'loadFailed', { again: loadPath })
    loadOrganisationPath(id).done(showPath, reportFailure)
  }
  loadPath()
  return description
}
