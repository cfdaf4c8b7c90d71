/** One text, looked for in everything that the organisation's servers hold. */
import { registerComponent } from '../../core/component.ts'

export const pageSearch = registerComponent(
  'pageSearch',
  {
    init() {},
    search(_page, _value: string) {},
  },
  {},
  { setUp: 'onceEach' },
)
