/** What the organisation's servers know about the place where the user stands, or about what is selected there. */
import { registerComponent } from '../../core/component.ts'

export const pageInformation = registerComponent(
  'pageInformation',
  {
    init() {},
    update(_page) {},
  },
  {},
  { setUp: 'onceEach' },
)
