/**
 * What a floor page and the picture of its floors expect of each other. The page keeps the selection, the fills, the
 * buttons and the floor's data; a view draws them and tells of taps. Each kind of picture is a function of the type
 * `FloorViewFactory`, and the generation's profile names the one that it shows.
 */
import type { Floor, FloorInfo, FloorWorkspaceInfo, NamedRecord } from '../catalogue/records.ts'
import type { Result } from '../core/deferred.ts'
import type { FailedResponse } from '../core/failedResponse.ts'

declare module '../core/events.ts' {
  interface Events {
    /** On a view's container: the device lets the view draw no more. What asks for the floor again needs a new view. */
    pictureLost: null
  }
}

export type SelectableKind = 'workspace' | 'component' | 'door' | 'window'

/** One colour, or the several that a workspace has at once. */
export type Fill = string | readonly string[]

export type FloorResult<Data> = Result<Data, FailedResponse>

/** The floor to be drawn. Its data comes from the page's cache: asking again costs nothing. */
export interface FloorSource {
  readonly id: number
  getBuildingInfo(): FloorResult<NamedRecord>
  getFloors(): FloorResult<Floor[]>
  getFloorInfo(): FloorResult<FloorInfo>
  getWorkspaceInfos(): FloorResult<FloorWorkspaceInfo[]>
}

/**
 * The picture on a floor page. The page makes it once, has it show one floor after another, and destroys it at its own
 * end. While a floor is being built the other calls may do nothing: the page repeats them when the build has ended, well
 * or badly.
 */
export interface FloorView {
  /**
   * Takes the former floor away at once and builds this one, seen in `2d`. The same floor comes again when the user has
   * its data read anew. Ends once, also when the floor cannot be drawn: the page shows its loading signal until then. Of
   * a floor that another one has overtaken nothing is drawn any more.
   */
  show(floor: FloorSource): Result<unknown>
  /**
   * Writes the rooms' names on the floor shown, in a view whose floor stands without them, and lets selected rooms have an
   * edge from then on. Called again when they could not be read.
   */
  showNames?(floor: FloorSource): Result<unknown>
  /** What a tap selects from now on. The page ignores taps on anything else; a view may let them through to what lies beneath. */
  setSelectableKinds?(kinds: readonly SelectableKind[]): void
  /**
   * All that is selected of a kind, each time it changes. Ids that the picture doesn't show are passed over. A view that
   * tells scripts of it says nothing of a quiet change, and may leave the look of workspaces as it was.
   */
  showSelection(kind: SelectableKind, ids: ReadonlySet<number>, withoutScriptEvents?: boolean): void
  /**
   * The components that "Select all" takes, in a view where scripts can hide the others. Nothing before the floor stands;
   * the page then takes all that the floor has, as it does with the other views.
   */
  getVisibleComponentIds?(): readonly number[] | null | undefined
  /** Colours a workspace beneath its selection; without a colour it looks as at first. */
  setFill(workspaceId: number, fill: Fill | null): void
  resetFills(): void
  /** The container has another size. */
  resize(): void
  /** A view that has only one picture leaves this out, and the page then offers no choice. */
  setMode?(mode: '2d' | '3d'): void
  /** Brings the whole floor into sight. The page offers a button for it to the views that can. */
  fitBest?(): void
  /** Brings into sight what the user has chosen elsewhere: in the list, or by a search. */
  zoomTo?(kind: SelectableKind, id: number): void
  /** Takes the picture out of the container and ends whatever still runs for it. */
  destroy(): void
}

export type OnTap = (kind: SelectableKind, id: number) => void

export type FloorViewFactory = (container: HTMLElement, onTap: OnTap) => FloorView
