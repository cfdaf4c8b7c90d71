/**
 * The interface between the app and the page that shows floors. This page is `pageFloorplan` in older versions of the
 * app, and `pageFloor` in newer ones. The page registers itself here when it is set up.
 */
import type { Result } from '../core/deferred.ts'
import type { SelectionType } from '../floorplan/floorButtons.ts'

export interface FloorPage {
  /** The name by which the page container finds the page. */
  readonly name: string
  /** Returns the id of the floor that the page has opened last, even while the page is hidden. */
  getFloorId(): number | undefined
  selectionType(): SelectionType
  /** Returns the selected ids in the order in which they were selected. */
  getSelectedIds(type: SelectionType): number[]
  /** Shows the current node, which must be a floor. */
  showCurrentFloor(): void
  retryFailedLoads(): void
  /**
   * Whether the page loads a floor as soon as the user chooses it, even while another page is visible. Otherwise, the
   * floor is loaded when the user opens the page.
   */
  readonly opensFloorsWhileHidden?: boolean
  /** Shows a floor, which must already be the current node. */
  openFloor(floorId: number, unselectWorkspaces?: boolean): void
  /** Shows the current floor with only this workspace selected, and calls `onShown` when the user can see it. */
  openWorkspace(workspaceId: number, onShown: () => void, zoom?: boolean): void
  /**
   * Shows the current floor with only this component selected, and calls `onShown` when the user can see it. Missing if
   * the page can't show a single component.
   */
  openComponent?(componentId: number, onShown: () => void, zoom?: boolean): void
  /** Returns the id of the building that the page's back button opens. Missing if the page has no back button. */
  fetchBuildingId?(): Result<number>
}

let registeredPage: FloorPage | undefined

/** Returns the floor page, or undefined before it is set up. */
export const floorPage = () => registeredPage

export function setFloorPage(page: FloorPage): void {
  registeredPage = page
}
