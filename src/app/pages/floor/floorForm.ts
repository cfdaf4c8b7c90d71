/** The differences between framework versions on the floor page. */
import { framework } from '../../../core/framework.ts'
import { formAt } from '../../../core/versions.ts'

export interface FloorForm {
  /** Whether the server returns a floor's doors and windows, so that they can be listed and selected with the components. */
  hasDoorsAndWindows: boolean
  /**
   * Whether "Unselect all" unselects everything, or only the type that taps select at the moment. Since framework 2.6,
   * scripts can keep components selected in this way while the user selects workspaces.
   */
  unselectsBothTypes: boolean
}

export const floorForm = () =>
  formAt<FloorForm>(
    {
      '1.30': { hasDoorsAndWindows: false, unselectsBothTypes: true },
      '2.6': { hasDoorsAndWindows: true, unselectsBothTypes: false },
    },
    framework,
  )
