/** The text that tells what a field is for. */
import './forms.css'
import { registerComponent } from '../../core/component.ts'
import { div, factoryFor, type Options } from '../elements.ts'
import { parseFormattedText } from '../markup.ts'

export type LabelOptions = Options<{
  id: string
  /** The id of the field. */
  for: string
  /** Beside the field, not above it. */
  inline: boolean
  label: string
  /** The label is markup, as one is that marks a required field. */
  forceAppendLabel: boolean
  /** A second line, below the text. */
  description: string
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
      const { description, forceAppendDescription } = options
      if (description)
        element.append(
          div('description', forceAppendDescription === true ? parseFormattedText(description) : description),
        )
    },
  },
  {},
  { setUp: 'always', destroy: false },
)

export const newLabel = factoryFor<LabelOptions>(label, 'label')
export const newLabelBefore = factoryFor<LabelOptions>(label, 'label', 'before')
export const newLabelAfter = factoryFor<LabelOptions>(label, 'label', 'after')
