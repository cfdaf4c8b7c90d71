/**
 * What a floor page and the picture of its floor expect of each other. The page keeps the selection, the buttons and the
 * floor's data; a view draws them and tells of taps. Each kind of picture is a function of the type `NewFloorView`.
 */
import type { Floor, FloorInfo, FloorWorkspaceInfo, Named } from '../catalogue/records.ts'
import type { Result } from '../core/deferred.ts'
import type { FailedResponse } from '../core/refusals.ts'

export type SelectableKind = 'workspace' | 'component' | 'door' | 'window'

/** One colour, or the several that a workspace has at once. */
export type Fill = string | readonly string[]

type Answer<Data> = Result<Data, FailedResponse>

/** The floor to be drawn. Its data comes from the page's cache: asking again costs nothing. */
export interface FloorSource {
  readonly id: number
  getBuildingInfo(): Answer<Named>
  getFloors(): Answer<Floor[]>
  getFloorInfo(): Answer<FloorInfo>
  getWorkspaceInfos(): Answer<FloorWorkspaceInfo[]>
}

/**
 * The picture of one floor. The page makes it, has it build once, and destroys it when the user moves on. Until the
 * build has ended the other calls may do nothing: the page repeats the selection then.
 */
export interface FloorView {
  /** Ends once, also when the floor cannot be drawn: the page shows its loading signal until then. */
  build(floor: FloorSource): Result<unknown>
  /** All that is selected of a kind, each time it changes. Ids that the picture doesn't show are passed over. */
  showSelection(kind: SelectableKind, ids: ReadonlySet<number>): void
  /** Colours a workspace beneath its selection; without a colour it looks as at first. */
  setFill(workspaceId: number, fill: Fill | null): void
  resetFills(): void
  /** The container has another size. */
  resize(): void
  /** A view that has only one picture leaves this out, and the page then offers no choice. It starts in `2d`. */
  setMode?(mode: '2d' | '3d'): void
  /** Takes the picture out of the container and ends whatever still runs for it. */
  destroy(): void
}

/** `onTap` tells of everything under the finger, whatever is being selected at the moment: the page decides. */
export type NewFloorView = (container: HTMLElement, onTap: (kind: SelectableKind, id: number) => void) => FloorView
