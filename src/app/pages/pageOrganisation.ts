/** The page of one organisation. */
import { registerComponent } from '../../core/component.ts'

declare module '../../core/events.ts' {
  interface Events {
    /** The page turns to another organisation. */
    beforeOpeningOrganisation: { organisationId: number }
  }
}

export const pageOrganisation = registerComponent(
  'pageOrganisation',
  {
    init() {},
    open(_page, _organisationId: number) {},
  },
  {},
  { setUp: 'onceEach' },
)
