/**
 * The options of a block scene. The scene gets its data from functions of the host page (`fn…`): each calls the
 * callback in its last parameter with the data, synchronously or later.
 */

import type { WebGLRenderer } from 'three'
import type {
  ComponentTypeWithGraphics,
  Floor,
  FloorInfo,
  FloorWorkspaceInfo,
  NamedRecord,
  PlacedComponentInfo,
} from '../../catalogue/records.ts'
import { deferred, type Result } from '../../core/deferred.ts'
import type { Lens } from '../core/cameras.ts'
import type { BorderStyle } from '../helpers/borders.ts'

type DataCallback<Data> = (data: Data) => void

/** A piece of furniture or equipment on a floor. */
export interface ComponentInfo extends PlacedComponentInfo {
  /** The component's attribute id. Labels on components show this text. */
  componentAttributeId?: string | null | undefined
}

/** The number or text that is shown in a circle on a workspace. */
export interface CircleNumber {
  color: string
  number?: number | string
  letterAndNumber?: string | null
}

/** The functions with which the host page provides the data of the building. */
export interface DataProvider {
  fnGetBuildingInfo(onData: DataCallback<Pick<NamedRecord, 'id'>>): void
  fnGetFloors(onData: DataCallback<Pick<Floor, 'id' | 'height' | 'referenceHeight'>[]>): void
  fnGetFloorInfo(floorId: number, onData: DataCallback<FloorInfo>): void
  fnGetFloorWorkspaceInfos(floorId: number, onData: DataCallback<FloorWorkspaceInfo[]>): void
  /** The host may leave out component types that are used on the loaded floors, because the scene already has them. */
  fnGetAllComponentTypesWithGraphicsInFloor(
    floorId: number,
    loadedFloorIds: number[],
    onData: DataCallback<ComponentTypeWithGraphics[]>,
  ): void
  fnGetWorkspaceBorderSelections?: (
    onData: (workspaceIds?: readonly number[] | null, style?: BorderStyle) => void,
  ) => void
  /** Calls `onData` with the numbers to show in circles on workspaces, by workspace id. */
  fnGetWorkspaceCircleNumbers?: (onData: DataCallback<Record<number, CircleNumber>>) => void
  /**
   * Calls `onData` with the id of the icon file on the server, or with null or undefined if the component type has no
   * icon.
   */
  fnGetComponentTypeIconData?: (
    componentTypeId: number,
    onData: DataCallback<{ id: number } | null | undefined>,
  ) => void
}

export interface BlockSceneSettings extends DataProvider {
  id: string
  /** The number of levels at which a workspace can have a colour. The highest level with a colour is visible. */
  workspaceColorLevels: number
  showWorkspaceIdLabels: boolean
  showWorkspaceAreaLabels: boolean
  showWorkspaceGraphicalSearchLabels: boolean
  showWorkspaceBorders: boolean
  hiddenComponentTypeGroupNames: readonly string[]
  hiddenComponentTypeIds: readonly number[]
  hiddenComponentIds: readonly number[]
  /**
   * Whether the 3D camera moves as on a map: the ground stays under the fingers, and the camera stays above the ground.
   */
  holdsGround: boolean
  /** Overrides the default lens, except in first person. */
  lens?: Lens
  /** A renderer that several scenes use one after another. The caller has to dispose it. */
  renderer?: WebGLRenderer
}

export type BlockSceneOptions = { [Name in keyof BlockSceneSettings]?: BlockSceneSettings[Name] | undefined }

/**
 * Calls a function of the host page, and returns a `Result` that succeeds with the data. If the signal is aborted
 * first, the result never settles, so that the code that waits for it doesn't run.
 */
export function requestFromHost<Data>(
  signal: AbortSignal,
  callHost: (onData: DataCallback<Data>) => void,
): Result<Data> {
  const { result, succeed } = deferred<Data>()
  callHost(data => {
    if (!signal.aborted) succeed(data)
  })
  return result
}
