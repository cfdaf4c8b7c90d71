/** How the floor page behaves in different framework versions. */
import { framework } from '../../../core/framework.ts'
import { behaviourAt } from '../../../core/versions.ts'

interface FloorBehaviour {
  /** Whether the user can select doors and windows. The floor page then treats them like components. */
  hasDoorsAndWindows: boolean
  /**
   * Whether the button "Unselect all" unselects workspaces and components, or only those that the user can select at
   * the moment. In framework 2.6, components that a script has selected therefore remain selected while the user
   * selects workspaces.
   */
  unselectsBothTypes: boolean
}

export const floorBehaviour = () =>
  behaviourAt<FloorBehaviour>(
    {
      '1.30': { hasDoorsAndWindows: false, unselectsBothTypes: true },
      '2.6': { hasDoorsAndWindows: true, unselectsBothTypes: false },
    },
    framework,
  )
