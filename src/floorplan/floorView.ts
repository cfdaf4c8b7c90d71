/**
 * The interface between a floor page and the pictures of floors, which are drawings or 3D scenes. The page keeps the
 * selection, the colours, the buttons and the floor's data. A view only draws them, and reports what the user taps. The
 * generation's profile names the kind of view that it uses.
 */
import type { Floor, FloorInfo, FloorWorkspaceInfo, NamedRecord } from '../catalogue/records.ts'
import type { Result } from '../core/deferred.ts'
import type { FailedResponse } from '../core/failedResponse.ts'

declare module '../core/events.ts' {
  interface Events {
    /**
     * The browser has taken the graphics context from the view, which can't draw any more. The page has to create a new
     * view when the user retries. Raised on the view's container.
     */
    pictureLost: null
  }
}

export type SelectableKind = 'workspace' | 'component' | 'door' | 'window'

/** The colour of a workspace, or its colours if it has several at once. */
export type Fill = string | readonly string[]

export type FloorResult<Data> = Result<Data, FailedResponse>

/** The floor to show. The page caches its data, so views can call these functions several times. */
export interface FloorSource {
  readonly id: number
  getBuildingInfo(): FloorResult<NamedRecord>
  getFloors(): FloorResult<Floor[]>
  getFloorInfo(): FloorResult<FloorInfo>
  getWorkspaceInfos(): FloorResult<FloorWorkspaceInfo[]>
}

/**
 * The picture of a floor. The page creates one view, and shows one floor after another in it. While a floor is loading,
 * the view may ignore all other calls: the page repeats them when `show` has succeeded or failed.
 */
export interface FloorView {
  /**
   * Removes the previous floor at once, then loads this one and shows it in 2D. Called again for the same floor when
   * the user reloads its data. The result always settles, because the page shows a spinner until then. If another floor
   * is opened meanwhile, this one isn't drawn any more.
   */
  show(floor: FloorSource): Result<unknown>
  /**
   * Adds the names of the rooms, in views that first show the floor without them. From then on, selected rooms can have
   * an outline. Called again if the names couldn't be loaded.
   */
  showNames?(floor: FloorSource): Result<unknown>
  /**
   * Sets what the user can select from now on. The page ignores taps on everything else, and a view may pass them on to
   * what is below.
   */
  setSelectableKinds?(kinds: readonly SelectableKind[]): void
  /**
   * Shows which things of a kind are selected. Called with all selected ids after each change; ids that the picture
   * doesn't contain are ignored. With `withoutScriptEvents`, the view raises no events for scripts, and may leave the
   * colour of workspaces unchanged.
   */
  showSelection(kind: SelectableKind, ids: ReadonlySet<number>, withoutScriptEvents?: boolean): void
  /**
   * Returns the components that "Select all" selects, in views where scripts can hide some of them. Returns null or
   * undefined before the floor is shown: then, as with other views, the page selects all components of the floor.
   */
  getVisibleComponentIds?(): readonly number[] | null | undefined
  /** Colours a workspace. The colour is visible while the workspace isn't selected. Null restores the initial look. */
  setFill(workspaceId: number, fill: Fill | null): void
  resetFills(): void
  /** Adapts the picture to a new size of its container. */
  resize(): void
  /** Views with a single mode don't have this function. The page then shows no button for it. */
  setMode?(mode: '2d' | '3d'): void
  /** Shows the whole floor. The page only has a button for it if the view has this function. */
  fitBest?(): void
  /** Shows something that the user has chosen in the list or in a search. */
  zoomTo?(kind: SelectableKind, id: number): void
  /** Removes the picture from its container, and stops everything that still runs for it. */
  destroy(): void
}

export type OnTap = (kind: SelectableKind, id: number) => void

export type FloorViewFactory = (container: HTMLElement, onTap: OnTap) => FloorView
