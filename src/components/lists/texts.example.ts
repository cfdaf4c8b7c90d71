/** Shows a value alone, an area with its unit, and a text from the server that looks like markup. */
import '../forms/paddingBox.ts'
import type { Example } from '../../core/example.ts'
import { newElementWithRole } from '../elements.ts'
import { createLabeledText, createSimpleText } from './factories.ts'

export default {
  title: 'Texts and values',
  show(container) {
    const box = newElementWithRole('paddingBox', { 'data-topBottomPadded': 'true' })
    box.append(
      createSimpleText('Ada Lindqvist', 'text', 'Group / Property / Workplace'),
      createLabeledText('Net area:', 1234.5, 'area'),
      createLabeledText('Server text stays text:', '<img src=x onerror=alert(1)>', 'text'),
    )
    container.append(box)
  },
} satisfies Example
