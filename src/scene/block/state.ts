/** What a block scene keeps on its element. */
import type { Group, Material, Mesh, Object3D, Scene, Vector2Like, WebGLRenderer } from 'three'
import type { LineSegments2 } from 'three/examples/jsm/lines/LineSegments2.js'
import type { FloorWorkspaceInfo } from '../../catalogue/records.ts'
import type { Result } from '../../core/deferred.ts'
import { type Id, sameId } from '../../core/ids.ts'
import type { LoadTracker } from '../../core/trackLoads.ts'
import type { CameraState } from '../core/cameraState.ts'
import type { SceneCamera } from '../core/cameras.ts'
import type { DrawList } from '../core/drawList.ts'
import type { CameraControl } from '../core/mapControl.ts'
import type { RenderLoop } from '../core/renderLoop.ts'
import { retainedComponentState } from '../core/retainedState.ts'
import type { SceneRaycaster } from '../core/sceneRaycaster.ts'
import type { BlockSceneSettings, ComponentInfo } from './hostData.ts'
import type { IdMap } from './idMap.ts'
import type { Ring } from './rooms.ts'
import type { ComponentLocation, ComponentSymbol } from './symbols.ts'

export interface ComponentType {
  symbol: ComponentSymbol
  model: Object3D | null
}

/** A workspace's colour at one level. */
export interface ColorLevel {
  material: Material
  colors: string[]
  labels: (string | undefined)[]
}

export interface Room {
  id: number
  info: FloorWorkspaceInfo
  /** Tells scripts whose it is. */
  mesh: Mesh & { workspaceId: number }
  border: Object3D
  levels: Map<number, ColorLevel>
}

/** A label, with its heights for the cameras that look from the side and from above. */
export type Label = Mesh & { zPos3d: number; zPos2d: number }

export interface BlockFloor {
  id: number
  height: number
  originalHeight: number
  group: Group
  /** Holds the floor's shapes. It lies at one of its corners, and they count from there. */
  ground: Group
  isLoaded: boolean
  /** Who waits for the floor while it is loading. */
  waiting: (() => void)[] | null
  rooms: Room[]
  components: ComponentInfo[]
  /** The same, to be found by their ids: thousands may be marked or labelled at once. */
  infos: IdMap<ComponentInfo>
  /** The furniture that is drawn, and the areas by which it is hit. */
  furniture: Object3D | null
  hits: Mesh | null
  locations: IdMap<ComponentLocation>
  /** By type and id, joined by a colon: the rings, and how high each of them lies. */
  markers: Map<string, Ring & { height: number }>
  /** What is drawn of them. */
  rings: Label[]
}

export interface Paper {
  width?: number
  height?: number
  /** From the place of its floor. */
  offset: Vector2Like
  shown?: { lookThrough(camera: SceneCamera): void; end(): void } | undefined
}

/** What a scene has once it was started. */
export interface BlockView extends CameraState {
  scene: Scene
  /** Holds all that is drawn. */
  root: Group
  buildingId: number
  floors: BlockFloor[]
  types: IdMap<ComponentType>
  rooms: IdMap<Room>
  renderer: WebGLRenderer
  drawList: DrawList
  loop: RenderLoop
  camera: SceneCamera
  control: CameraControl
  /** What is tapped, each by itself: a desk doesn't hide its room. */
  raycasters: Record<'workspace' | 'component' | 'icon', SceneRaycaster>
  componentLabels: IdMap<Label>
  workspaceLabels: Map<number, Label>
  circles: Map<number, Label>
  icons: IdMap<Mesh>
  /** The newest icon that each component was asked to have. */
  iconLoads: IdMap<LoadTracker>
  iconRings: Object3D[]
  /** The icons' pictures, by their ids. */
  pictures: Map<number, Result<string | undefined>>
  /** The floors that were asked for last: one, or "all". */
  wanted: Id | null
  borderSelections: LineSegments2[]
  /** Numbers the questions for them: a later clearing overtakes an answer. */
  borderQuestions: number
  paper: Paper
}

export interface BlockState {
  life: AbortSignal
  settings: BlockSceneSettings
  hidden: { groupNames: string[]; typeIds: number[]; componentIds: number[] }
  flags: Record<'showWorkspaceIdLabels' | 'showWorkspaceAreaLabels' | 'showWorkspaceGraphicalSearchLabels', boolean>
  view?: BlockView
}

export const { startLife, stateOf } = retainedComponentState<BlockState>('blockScene')

/** What can be moved and drawn: nothing before the scene has started, nor once it has ended. */
export function viewOf(element: Element): BlockView | undefined {
  const { view, life } = stateOf(element)
  return life.aborted ? undefined : view
}

/** Something was added, removed, hidden or moved, or has another material. */
export function redrawAll({ drawList, raycasters, loop }: BlockView): void {
  drawList.invalidate()
  for (const ray of Object.values(raycasters)) ray.invalidate()
  loop.requestRender()
}

export const shownFloors = ({ floors }: BlockView) => floors.filter(({ isLoaded, group }) => isLoaded && group.visible)

export const shownFloor = (view: BlockView, floorId: Id) => shownFloors(view).find(({ id }) => sameId(id, floorId))
