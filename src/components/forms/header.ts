/** Headings, from `<h1>` to `<h3>`. */
import './forms.css'
import { registerComponent } from '../../core/component.ts'
import { addClasses, factoryFor, type Options, setContent } from '../elements.ts'
import { parseFormattedText } from '../markup.ts'

export type HeaderOptions = Options<{
  styleClass: string
  value: string | Node
  /** Whether `value` is markup. This option has no effect if `value` is a node. */
  forceAppendValue: boolean
}>

export const header = registerComponent(
  'header',
  {
    init(element, { styleClass, value, forceAppendValue }: HeaderOptions = {}) {
      addClasses(element, styleClass)
      if (!value) return
      const isMarkup = forceAppendValue === true && typeof value === 'string'
      setContent(element, isMarkup ? parseFormattedText(value) : value)
    },
  },
  {},
  { runInit: 'always', destroy: false },
)

export const newHeader1 = factoryFor<HeaderOptions>(header, 'h1')
export const newHeader2 = factoryFor<HeaderOptions>(header, 'h2')
export const newHeader3 = factoryFor<HeaderOptions>(header, 'h3')
