/** The page of one component. */
import { registerComponent } from '../../core/component.ts'

declare module '../../core/events.ts' {
  interface Events {
    /** The page turns to another component. */
    beforeOpeningComponent: { componentId: number }
  }
}

export const pageComponent = registerComponent(
  'pageComponent',
  {
    init() {},
    open(_page, _componentId: number) {},
  },
  {},
  { setUp: 'onceEach' },
)
