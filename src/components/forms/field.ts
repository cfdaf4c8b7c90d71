/** What all fields have in common. */
import './forms.css'
import type { AnyComponent, Elements } from '../../core/component.ts'
import { componentState } from '../../core/componentState.ts'
import { generateElementId } from '../../core/siblings.ts'
import { div, factoryFor, type Options } from '../elements.ts'
import { parseContentMarkup } from '../markup.ts'
import { type LabelOptions, newLabelBefore } from './label.ts'

export type FieldOptions = Options<{
  /** A new one without it. */
  id: string
  disabled: boolean
  label: string
  /** The label is markup. */
  forceAppendLabel: boolean
}>

/** As `factoryFor`. Markup such as "<div>" stands for a new container, which is in no document yet. */
export function textFieldFactoryFor<Known extends FieldOptions>(component: AnyComponent, tagName?: string) {
  const create = factoryFor<Known>(component, tagName)
  return (appendTo: Elements | string, options?: Known): HTMLElement =>
    create(typeof appendTo === 'string' ? div('', parseContentMarkup(appendTo)).children : appendTo, options)
}

/** A second set-up lays over what stands: what it doesn't name stays as it is. */
export function setUpField(field: HTMLElement, role: string, options: FieldOptions): void {
  field.id = options.id || field.id || generateElementId()
  field.setAttribute('data-role', role)
  setDisabled(field, options.disabled)
  labelField(field, { for: field.id, label: options.label, forceAppendLabel: options.forceAppendLabel })
}

/** Any other value than true and false changes nothing. */
export function setDisabled(element: HTMLElement, disabled: unknown): void {
  if (disabled === true) element.setAttribute('disabled', 'disabled')
  if (disabled === false) element.removeAttribute('disabled')
}

const labels = componentState<void>('fieldLabel')

/** Gives a field its label, in the place of the one that it had from here. */
export function labelField(field: HTMLElement, options: LabelOptions, create = newLabelBefore): void {
  if (!options.label) return
  labels.startLife(field, life => {
    const label = create(field, options) as HTMLLabelElement
    life.addEventListener('abort', () => label.remove())
    // The browser ties labels to its own fields alone, and to the first of an id: a dialog may show a field once more.
    const first = document.getElementById(field.id) ?? field
    if ('labels' in field && first === field) return
    field.setAttribute('aria-label', label.textContent)
    label.addEventListener('click', event => {
      if (label.control === field) return
      event.preventDefault()
      field.focus()
      // As the browser does: it chooses a radio button.
      if ('labels' in field) field.click()
    })
  })
}
