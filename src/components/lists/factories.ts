/** Ready-made elements for the pages' lists and details. Texts that come from the server stay texts in them. */
import { raise } from '../../core/events.ts'
import { formatAs } from '../../core/format/values.ts'
import { newElementWithRole } from '../elements.ts'
import { gridViewItem } from './gridViewItem.ts'
import { loadOrganisationPath } from './organisationPath.ts'
import { descriptionText, labeledText, simpleText, type TextValue } from './texts.ts'

/** Keeps a value's characters as they are; only an area is markup, for its unit. */
export function asPlainText(value: TextValue, format?: string): TextValue {
  if (!value || value instanceof Node || format === 'area') return value
  return document.createTextNode(String(formatAs(format, value)))
}

/** A list's entry, with the icon of its display type: "link" for what opens something, "selectable" for a choice. */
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

/** An organisation's place in the tree, at once as an empty element, which is filled when the server has answered. */
export function createOrganisationDescription({ id }: { id: number }): HTMLElement {
  const description = document.createElement('span')
  const again = () =>
    void loadOrganisationPath(id).done(
      place => description.append(place),
      () => raise(description, 'loadFailed', { again }),
    )
  again()
  return description
}
