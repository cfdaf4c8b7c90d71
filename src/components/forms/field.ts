/** What all form fields have in common: the id, the label and the disabled state. */
import './forms.css'
import type { AnyComponent, Elements } from '../../core/component.ts'
import { componentState } from '../../core/componentState.ts'
import { generateElementId } from '../../core/siblings.ts'
import { div, factoryFor, type Options } from '../elements.ts'
import { parseContentMarkup } from '../markup.ts'
import { type LabelOptions, newLabelBefore } from './label.ts'

export type FieldOptions = Options<{
  /** The field's id: by default, a generated one. */
  id: string
  disabled: boolean
  label: string
  /** Whether the label is markup. */
  forceAppendLabel: boolean
}>

/**
 * Returns a factory like that of `factoryFor`, which also accepts markup such as "<div>" as the container: the field is
 * then created in a new element of that markup, outside the document.
 */
export function textFieldFactoryFor<Known extends FieldOptions>(component: AnyComponent, tagName?: string) {
  const createField = factoryFor<Known>(component, tagName)
  return (appendTo: Elements | string, options?: Known): HTMLElement => {
    if (typeof appendTo !== 'string') return createField(appendTo, options)
    const newContainers = div('', parseContentMarkup(appendTo)).children
    return createField(newContainers, options)
  }
}

/** Applies the common options to a field. Options that a later set-up leaves out keep their earlier values. */
export function setUpField(field: HTMLElement, role: string, options: FieldOptions): void {
  field.id = options.id || field.id || generateElementId()
  field.setAttribute('data-role', role)
  setDisabled(field, options.disabled)
  labelField(field, { for: field.id, label: options.label, forceAppendLabel: options.forceAppendLabel })
}

/** Disables or enables the element. Scripts may pass other values than true and false: they change nothing. */
export function setDisabled(element: HTMLElement, disabled: unknown): void {
  if (disabled === true) element.setAttribute('disabled', 'disabled')
  if (disabled === false) element.removeAttribute('disabled')
}

const { startLifetime: startLabelLifetime } = componentState<void>('fieldLabel')

/** Adds a label to the field. A label that an earlier call has added is replaced. */
export function labelField(field: HTMLElement, options: LabelOptions, createLabel = newLabelBefore): void {
  if (!options.label) return
  startLabelLifetime(field, signal => {
    const label = createLabel(field, options) as HTMLLabelElement
    signal.addEventListener('abort', () => label.remove())
    if (!isLabelledByBrowser(field)) connectLabel(label, field)
  })
}

/**
 * Whether the browser connects the field with its label. Browsers only do so for their own form fields, and only for
 * the first element with an id. A dialog may show a field of the page a second time, with the same id.
 */
function isLabelledByBrowser(field: HTMLElement): boolean {
  const firstWithId = document.getElementById(field.id) ?? field
  return 'labels' in field && firstWithId === field
}

/** Does what browsers do for labels: names the field for screen readers, and focuses it when the label is clicked. */
function connectLabel(label: HTMLLabelElement, field: HTMLElement): void {
  field.setAttribute('aria-label', label.textContent)
  label.addEventListener('click', event => {
    const isConnectedByBrowser = label.control === field
    if (isConnectedByBrowser) return
    event.preventDefault()
    field.focus()
    const isBrowserField = 'labels' in field
    // Browsers also click the field of a clicked label, which selects a radio button.
    if (isBrowserField) field.click()
  })
}
