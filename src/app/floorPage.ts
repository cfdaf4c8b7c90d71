/**
 * The page that shows a floor, as the rest of the app knows it: generations have different ones. The page enters itself
 * here when it is set up.
 */
import type { Result } from '../core/deferred.ts'
import type { SelectionType } from '../floorplan/floorButtons.ts'

export interface FloorPage {
  /** Its name in the page container. */
  readonly name: string
  /** The floor that it shows, or will show when the user turns to it. */
  getFloorId(): number | undefined
  selectionType(): SelectionType
  /** What is selected on the floor, in the order of selection. */
  getSelectedIds(type: SelectionType): number[]
  /** Brings the page in line with the current node, which is a floor. */
  update(): void
  /** Asks again for what could not be read: the user has tapped the active Map item. */
  readMissing(): void
  /** Whether it turns to whatever floor the user chooses at once, also while another page stays shown. */
  readonly turnsUnseen?: boolean
  /** Shows a floor that the user has chosen. It is the current node already. */
  openFloor(floorId: number, unselectWorkspaces?: boolean): void
  /** Shows the current node's floor with the workspace as all that is selected, and calls back when it can be seen. */
  openWorkspace(workspaceId: number, onComplete: () => void, zoom?: boolean): void
  /** The same for a component, on the pages that can show one. */
  openComponent?(componentId: number, onComplete: () => void, zoom?: boolean): void
  /** For the page's own back button. */
  askBuildingId?(): Result<number>
}

let current: FloorPage | undefined

/** None before the pages are set up. */
export const floorPage = () => current

export function setFloorPage(page: FloorPage): void {
  current = page
}
