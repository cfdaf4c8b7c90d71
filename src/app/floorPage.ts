/**
 * What the rest of the app needs from the page that shows floors. Generations have different pages for that; the one
 * that exists registers itself here when it is set up.
 */
import type { Result } from '../core/deferred.ts'
import type { SelectionType } from '../floorplan/floorButtons.ts'

export interface FloorPage {
  /** The page's name in the page container. */
  readonly name: string
  /** Returns the floor that the page shows, or will show when the user opens the page. */
  getFloorId(): number | undefined
  selectionType(): SelectionType
  /** Returns the selected ids in the order in which they were selected. */
  getSelectedIds(type: SelectionType): number[]
  /** Shows the current node, which must be a floor. */
  showCurrentFloor(): void
  /** Loads everything again that couldn't be loaded. */
  retryFailedLoads(): void
  /** Whether the page opens each floor that the user chooses immediately, even while another page is shown. */
  readonly opensFloorsWhileHidden?: boolean
  /** Shows a floor that the user has chosen. It must be the current node already. */
  openFloor(floorId: number, unselectWorkspaces?: boolean): void
  /** Shows the current floor with only this workspace selected, and calls `onShown` when the user can see it. */
  openWorkspace(workspaceId: number, onShown: () => void, zoom?: boolean): void
  /** Like `openWorkspace`, on pages that can show a single component. */
  openComponent?(componentId: number, onShown: () => void, zoom?: boolean): void
  /** Returns the floor's building, to which the back button leads. Only pages with a back button have this function. */
  fetchBuildingId?(): Result<number>
}

let registeredPage: FloorPage | undefined

/** Returns the generation's floor page, or undefined before the pages are set up. */
export const floorPage = () => registeredPage

export function setFloorPage(page: FloorPage): void {
  registeredPage = page
}
