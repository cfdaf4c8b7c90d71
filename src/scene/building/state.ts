/** What a building scene keeps on its element. */
import type { Box3, BufferGeometry, Mesh } from 'three'
import type { FillColor } from '../core/fillColor.ts'
import { retainedComponentState } from '../core/retainedState.ts'
import { gScene } from '../generic/gScene.ts'
import type { GModelInst } from '../model/gModelInst.ts'
import type { ModelSource } from './gSceneSetup.ts'
import type { ReadableTexts } from './readableTexts.ts'

export interface ViewModeOptions {
  /** Where somebody in the first person begins. */
  cameraPosition?: { x: number; y: number; z: number }
}

/** A ring around a component, in the frame of its floor. */
export interface ComponentMarker {
  floorId: number
  componentId: number
  geometry: BufferGeometry
}

export interface BuildingState {
  readonly life: AbortSignal
  /** The element of the scene that draws the building. */
  readonly scene: HTMLElement
  readonly source: ModelSource
  readonly publishedOnly: boolean
  /** None while no building is set. */
  buildingId?: number
  /** Set from the moment a building is asked for: it can't be changed afterwards. */
  isBuildingTaken: boolean
  /** The floors that are on their way. */
  readonly floorsToCome: Map<number, Promise<void>>
  viewMode?: number
  viewModeOptions?: ViewModeOptions | undefined
  previousViewMode?: number | undefined
  previousViewModeOptions?: ViewModeOptions | undefined
  extraFloorSeparation: number
  showWorkspacesOutlines: boolean
  /** By ids as texts: scripts name a workspace by its number or by the same number as text. */
  readonly workspacesFillColors: Map<string, FillColor[]>
  componentMarkers: ComponentMarker[]
  /** What each floor takes up where its model puts it. */
  readonly floorAreas: Map<number, Box3>
  /** How large the texts of each mesh can be drawn, the largest first. */
  readonly floorTexts: Map<Mesh, number[]>
  /** Whether texts are fitted to the distance and the side that they are seen from. */
  readonly readsFromAfar: boolean
  readable?: ReadableTexts
}

export const { startLife, stateOf } = retainedComponentState<BuildingState>('gBuildingScene')

export const gSceneOf = (element: Element) => stateOf(element).scene

export const modelsOf = (element: Element) => gScene(gSceneOf(element), 'getGModel') as GModelInst
