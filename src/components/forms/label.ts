/** The label of a field, optionally with a description. */
import './forms.css'
import { registerComponent } from '../../core/component.ts'
import { div, factoryFor, type Options } from '../elements.ts'
import { parseFormattedText } from '../markup.ts'

export type LabelOptions = Options<{
  id: string
  /** The id of the field that the label belongs to. */
  for: string
  /** Whether the label is beside the field. Otherwise, it is above the field. */
  inline: boolean
  label: string
  /** Whether the label is markup, for example with the mark of a required field. */
  forceAppendLabel: boolean
  /** Text below the label. */
  description: string
  /** Whether the description is markup. */
  forceAppendDescription: boolean
}>

export const label = registerComponent(
  'label',
  {
    init(element, options: LabelOptions = {}) {
      if (options.id) element.id = options.id
      if (options.for) element.setAttribute('for', options.for)
      if (options.inline === true) element.classList.add('inline')
      if (!options.label) return
      if (options.forceAppendLabel === true) element.append(parseFormattedText(options.label))
      else element.textContent = options.label
      if (options.description)
        element.append(newDescription(options.description, options.forceAppendDescription === true))
    },
  },
  {},
  { runInit: 'always', destroy: false },
)

export const newLabel = factoryFor<LabelOptions>(label, 'label')
export const newLabelBefore = factoryFor<LabelOptions>(label, 'label', 'beforebegin')
export const newLabelAfter = factoryFor<LabelOptions>(label, 'label', 'afterend')

function newDescription(description: string, isMarkup: boolean): HTMLElement {
  return div('description', isMarkup ? parseFormattedText(description) : description)
}
