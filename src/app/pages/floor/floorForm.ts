/** The differences between framework versions on the floor page. */
import { framework } from '../../../core/framework.ts'
import { formAt } from '../../../core/versions.ts'

interface FloorForm {
  /** Whether the server returns the doors and windows of a floor. They are then listed and selected like components. */
  hasDoorsAndWindows: boolean
  /**
   * Whether the button "Unselect all" unselects both workspaces and components, or only the type that the user
   * currently selects. In framework 2.6, scripts can therefore keep components selected while the user selects
   * workspaces.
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
