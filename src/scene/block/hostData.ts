/**
 * What a block scene asks its page for. The page answers each question by its last argument, at once or later. Without an
 * answer the scene waits.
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
import type { Lens } from '../core/cameras.ts'
import type { BorderStyle } from '../helpers/borders.ts'

type Answer<Value> = (value: Value) => void

/** Furniture as a floor's record has it. */
export interface ComponentInfo extends PlacedComponentInfo {
  /** What its label says. */
  componentAttributeId?: string | null | undefined
}

export interface CircleNumber {
  color: string
  number?: number | string
  letterAndNumber?: string | null
}

export interface HostData {
  fnGetBuildingInfo(answer: Answer<Pick<NamedRecord, 'id'>>): void
  fnGetFloors(answer: Answer<Pick<Floor, 'id' | 'height' | 'referenceHeight'>[]>): void
  fnGetFloorInfo(floorId: number, answer: Answer<FloorInfo>): void
  fnGetFloorWorkspaceInfos(floorId: number, answer: Answer<FloorWorkspaceInfo[]>): void
  /** Types that came with a floor that is loaded already may be left out. */
  fnGetAllComponentTypesWithGraphicsInFloor(
    floorId: number,
    alreadyLoadedFloorIds: number[],
    answer: Answer<ComponentTypeWithGraphics[]>,
  ): void
  fnGetWorkspaceBorderSelections?: (answer: (ids?: readonly number[] | null, style?: BorderStyle) => void) => void
  fnGetWorkspaceCircleNumbers?: (answer: Answer<Record<number, CircleNumber>>) => void
  fnGetComponentTypeIconData?: (componentTypeId: number, answer: Answer<{ id: number } | null | undefined>) => void
}

export interface BlockSceneSettings extends HostData {
  id: string
  /** Of so many levels of a workspace's colour, the highest that is set shows. */
  workspaceColorLevels: number
  showWorkspaceIdLabels: boolean
  showWorkspaceAreaLabels: boolean
  showWorkspaceGraphicalSearchLabels: boolean
  showWorkspaceBorders: boolean
  hiddenComponentTypeGroupNames: readonly string[]
  hiddenComponentTypeIds: readonly number[]
  hiddenComponentIds: readonly number[]
  /** The ground stays under the fingers, as in the building scene, and the view is never turned below it. */
  holdsGround: boolean
  /** In place of the framework's own, for who doesn't walk. */
  lens?: Lens
  /** Draws with this one, from `newRenderer`. Its owner releases it, and can hand it on to the next scene. */
  renderer?: WebGLRenderer
}

export type BlockSceneOptions = { [Name in keyof BlockSceneSettings]?: BlockSceneSettings[Name] | undefined }
