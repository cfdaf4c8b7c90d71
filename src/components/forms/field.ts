/** The options that all form fields support: an id, a label, and whether the field is disabled. */
import './forms.css'
import type { AnyComponent, Elements } from '../../core/component.ts'
import { componentState } from '../../core/componentState.ts'
import { generateElementId } from '../../core/siblings.ts'
import { div, factoryFor, type Options } from '../elements.ts'
import { parseContentMarkup } from '../markup.ts'
import { type LabelOptions, newLabelBefore } from './label.ts'

export type FieldOptions = Options<{
  /** The id of the field: by default, a generated one. */
  id: string
  disabled: boolean
  label: string
  /** Whether the label is markup. */
  forceAppendLabel: boolean
}>

/**
 * Returns a function that creates a field in a container. Like the functions from `factoryFor`, it accepts an element
 * as the container. It also accepts markup such as "<div>", and then creates the container outside the document.
 */
export function textFieldFactoryFor<Known extends FieldOptions>(component: AnyComponent, tagName?: string) {
  const createField = factoryFor<Known>(component, tagName)
  return (appendTo: Elements | string, options?: Known): HTMLElement => {
    if (typeof appendTo !== 'string') return createField(appendTo, options)
    const newContainers = div('', parseContentMarkup(appendTo)).children
    return createField(newContainers, options)
  }
}

/**
 * Applies the common options to a field. If an option is missing in a later set-up, the field keeps the earlier value.
 */
export function setUpField(field: HTMLElement, role: string, options: FieldOptions): void {
  field.id = options.id || field.id || generateElementId()
  field.setAttribute('data-role', role)
  setDisabled(field, options.disabled)
  labelField(field, { for: field.id, label: options.label, forceAppendLabel: options.forceAppendLabel })
}

/** Disables or enables the element. Scripts may also pass values that aren't booleans, which have no effect. */
export function setDisabled(element: HTMLElement, disabled: unknown): void {
  if (disabled === true) element.setAttribute('disabled', 'disabled')
  if (disabled === false) element.removeAttribute('disabled')
}

const { initState: initLabelState } = componentState<void>('fieldLabel')

/** Adds a label to the field. If the field already has a label from an earlier call, that label is replaced. */
export function labelField(field: HTMLElement, options: LabelOptions, createLabel = newLabelBefore): void {
  if (!options.label) return
  initLabelState(field, signal => {
    const label = createLabel(field, options) as HTMLLabelElement
    signal.addEventListener('abort', () => label.remove())
    if (!isLabelledByBrowser(field)) connectLabel(label, field)
  })
}

/**
 * Whether the browser connects the field with its label. Browsers only do this for native form fields, and only for
 * the first element with the id in the document. A dialog may contain a field with the same id as a field of the page.
 */
function isLabelledByBrowser(field: HTMLElement): boolean {
  const firstWithId = document.getElementById(field.id) ?? field
  return 'labels' in field && firstWithId === field
}

/**
 * Connects a label with a field that the browser doesn't connect itself: screen readers read the label, and a click on
 * the label has the same effect as on a native label.
 */
function connectLabel(label: HTMLLabelElement, field: HTMLElement): void {
  field.setAttribute('aria-label', label.textContent)
  label.addEventListener('click', event => {
    const isHandledByBrowser = label.control === field
    if (isHandledByBrowser) return
    event.preventDefault()
    imitateNativeLabelClick(field)
  })
}

/** A click on a native label focuses its field and also clicks it, which selects a radio button, for example. */
function imitateNativeLabelClick(field: HTMLElement): void {
  field.focus()
  const isNativeField = 'labels' in field
  if (isNativeField) field.click()
}
