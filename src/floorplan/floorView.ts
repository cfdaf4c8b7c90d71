/**
 * The interface between a floor page and the views that show a floor, such as a 3D scene. The page stores the
 * selection, the colours and the floor's data. A view only draws the floor, and reports what the user taps.
 */
import type { Floor, FloorInfo, FloorWorkspaceInfo, NamedRecord } from '../catalogue/records.ts'
import type { Result } from '../core/deferred.ts'
import type { FailedResponse } from '../core/failedResponse.ts'

declare module '../core/events.ts' {
  interface Events {
    /**
     * The view can't draw any more, because it has lost its graphics context. The page has to create a new view when
     * the user retries. Raised on the view's container.
     */
    pictureLost: null
  }
}

export type SelectableKind = 'workspace' | 'component' | 'door' | 'window'

/** The colour of a workspace, or a list if the workspace has several colours at once. */
export type Fill = string | readonly string[]

export type FloorResult<Data> = Result<Data, FailedResponse>

/** The floor to show. The functions return cached data, so views can call them several times. */
export interface FloorSource {
  readonly id: number
  getBuildingInfo(): FloorResult<NamedRecord>
  getFloors(): FloorResult<Floor[]>
  getFloorInfo(): FloorResult<FloorInfo>
  getWorkspaceInfos(): FloorResult<FloorWorkspaceInfo[]>
}

/**
 * The page creates one view, and shows one floor after another in it. While a floor is loading, the view may ignore all
 * other calls: the page repeats them when `show` has succeeded or failed.
 */
export interface FloorView {
  /**
   * Removes the previous floor at once, then loads the new one and shows it in 2D. Called again for the same floor when
   * the user reloads its data. The result must always settle, because the page shows a spinner until then. If `show` is
   * called for another floor meanwhile, the earlier floor isn't drawn.
   */
  show(floor: FloorSource): Result<unknown>
  /**
   * Adds the names of the rooms, in views that first show the floor without them. Only after this call can these views
   * outline selected rooms. Called again if the names couldn't be loaded.
   */
  showNames?(floor: FloorSource): Result<unknown>
  /**
   * Sets what the user can select from now on. The page ignores taps on everything else. A view can also let such taps
   * through to what is beneath: if only rooms are selectable, a tap on a desk then selects the room.
   */
  setSelectableKinds?(kinds: readonly SelectableKind[]): void
  /**
   * Shows which things of a kind are selected. Called with all selected ids after each change; ids that the picture
   * doesn't contain are ignored. If `notifiesScripts` is false, the view raises no events for scripts, and may leave
   * the colour of workspaces unchanged. By default, it is true.
   */
  showSelection(kind: SelectableKind, ids: ReadonlySet<number>, notifiesScripts?: boolean): void
  /**
   * Returns the components that "Select all" selects. Only views in which scripts can hide components need this
   * function. Returns null or undefined before the floor is shown. Without a list, the page selects all components.
   */
  getVisibleComponentIds?(): readonly number[] | null | undefined
  /** Colours a workspace. The colour is visible while the workspace isn't selected. Null restores the initial look. */
  setFill(workspaceId: number, fill: Fill | null): void
  resetFills(): void
  /** Adapts the picture to a new size of its container. */
  resize(): void
  /** Switches between 2D and 3D. Views with a single mode don't have this function, and the page shows no button. */
  setMode?(mode: '2d' | '3d'): void
  /** Shows the whole floor. The page only has the button "Best fit" if the view has this function. */
  fitBest?(): void
  /** Zooms to something that the user has chosen in the list or in a search. */
  zoomTo?(kind: SelectableKind, id: number): void
  /** Removes the view from its container, and ends its requests, timers and listeners. */
  destroy(): void
}

export type OnTap = (kind: SelectableKind, id: number) => void

export type FloorViewFactory = (container: HTMLElement, onTap: OnTap) => FloorView
