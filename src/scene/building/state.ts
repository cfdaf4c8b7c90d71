/** The state that a building scene keeps for its element. */

import type { Box3, BufferGeometry, Mesh } from 'three'
import type { FillColor } from '../core/fillColor.ts'
import { retainedComponentState } from '../core/retainedState.ts'
import { gScene } from '../generic/gScene.ts'
import type { GModelInst } from '../model/gModelInst.ts'
import type { ModelSource } from './gSceneSetup.ts'
import type { ReadableTextMaterial } from './readableTexts.ts'
import type { BlockLine } from './textBlocks.ts'

export interface ViewModeOptions {
  /** The start position in first person. */
  cameraPosition?: { x: number; y: number; z: number }
}

/** A ring around a component. Its coordinates are relative to the floor. */
export interface ComponentMarker {
  floorId: number
  componentId: number
  geometry: BufferGeometry
}

export interface BuildingState {
  readonly signal: AbortSignal
  /** The element of the `gScene` that draws the building. */
  readonly scene: HTMLElement
  readonly source: ModelSource
  readonly publishedOnly: boolean
  /** Undefined until the building's model is in the scene. */
  buildingId?: number
  /** Whether a building is loaded or being loaded. If so, no other building can be set. */
  isBuildingSetOrLoading: boolean
  /** The floors that are being loaded, by id. */
  readonly pendingFloors: Map<number, Promise<void>>
  viewMode?: number
  viewModeOptions?: ViewModeOptions | undefined
  previousViewMode?: number | undefined
  previousViewModeOptions?: ViewModeOptions | undefined
  extraFloorSeparation: number
  showWorkspacesOutlines: boolean
  /**
   * The fill colours by workspace id. The ids are strings, because scripts pass the same id as a number or a string.
   */
  readonly workspacesFillColors: Map<string, FillColor[]>
  componentMarkers: ComponentMarker[]
  /** The bounding box of each floor at its original position. */
  readonly floorBounds: Map<number, Box3>
  /** Whether texts are enlarged and rotated so that they are readable from any distance and direction. */
  readonly keepsTextsReadable: boolean
  /** The material that enlarges and rotates texts if `keepsTextsReadable` is true. Created with the first text. */
  readableTextMaterial?: ReadableTextMaterial
  /** The lines in each mesh with readable texts, in the order in which they are drawn. */
  readonly linesByMesh: Map<Mesh, readonly BlockLine[]>
}

export const { initState, stateOf } = retainedComponentState<BuildingState>('gBuildingScene')

/** Returns the element of the `gScene` that draws the building. */
export const gSceneOf = (element: Element) => stateOf(element).scene

/** Returns the three.js objects of the building and its floors. */
export const modelsOf = (element: Element) => gScene(gSceneOf(element), 'getGModel') as GModelInst
