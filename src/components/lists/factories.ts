/** Creates the elements of lists and detail pages. Strings are shown as text, even if they look like markup. */
import { raise } from '../../core/events.ts'
import { formatAs } from '../../core/format/values.ts'
import { newElementWithRole } from '../elements.ts'
import { gridViewItem } from './gridViewItem.ts'
import { loadOrganisationPath } from './organisationPath.ts'
import { descriptionText, labeledText, simpleText, type TextValue } from './texts.ts'

/**
 * Formats a value and returns it as a text node, because text components interpret strings as markup. An area is
 * returned unchanged: the component formats it with markup, because the unit has a superscript.
 */
export function asPlainText(value: TextValue, format?: string): TextValue {
  if (!value || value instanceof Node || format === 'area') return value
  return document.createTextNode(String(formatAs(format, value)))
}

/**
 * Creates a list item. `displayType` determines its icon: use "link" if a tap opens something, and "selectable" if a
 * tap selects the item.
 */
export function createGridViewItem(displayType?: string): HTMLElement {
  const item = newElementWithRole('gridViewItem', { 'data-displayType': displayType })
  gridViewItem(item, 'init')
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
 * Creates an element that shows an organisation's path, such as "Group / Division". The element is returned
 * immediately, and gets its text when the server has responded.
 */
export function createOrganisationDescription({ id }: { id: number }): HTMLElement {
  const description = document.createElement('span')
  const showPath = (path: string) => description.append(path)
  const reportFailure = () => raise(description, 'loadFailed', { again: loadPath })
  const loadPath = () => loadOrganisationPath(id).done(showPath, reportFailure)
  loadPath()
  return description
}
