/** The page of one person. */
import { registerComponent } from '../../core/component.ts'

declare module '../../core/events.ts' {
  interface Events {
    /** The page turns to another person. */
    beforeOpeningPerson: { personId: number }
  }
}

export const pagePerson = registerComponent(
  'pagePerson',
  {
    init() {},
    open(_page, _personId: number) {},
  },
  {},
  { setUp: 'onceEach' },
)
