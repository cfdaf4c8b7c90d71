/** The state of a block scene: the three.js objects of its floors, rooms and furniture, and what scripts have set. */

import type { Group, LineSegments, Material, Mesh, Object3D, Scene, Vector2Like, WebGLRenderer } from 'three'
import type { LineSegments2 } from 'three/examples/jsm/lines/LineSegments2.js'
import type { FloorWorkspaceInfo } from '../../catalogue/records.ts'
import type { Result } from '../../core/deferred.ts'
import { type Id, sameId } from '../../core/ids.ts'
import type { LoadTracker } from '../../core/trackLoads.ts'
import type { CameraControl } from '../core/cameraControl.ts'
import type { CameraState } from '../core/cameraState.ts'
import type { SceneCamera } from '../core/cameras.ts'
import type { DrawList } from '../core/drawList.ts'
import type { RenderLoop } from '../core/renderLoop.ts'
import { retainedComponentState } from '../core/retainedState.ts'
import type { SceneRaycaster } from '../core/sceneRaycaster.ts'
import type { BlockSceneSettings, ComponentInfo } from './hostData.ts'
import type { IdMap } from './idMap.ts'
import type { Ring } from './selectionRing.ts'
import type { ComponentLocation } from './symbolPlacement.ts'
import type { ComponentSymbol } from './symbols.ts'

export interface ComponentType {
  id: number
  symbol: ComponentSymbol
  /** The 3D model, which is shown instead of the symbol. Null if the type has none. */
  model: Object3D | null
}

/** A colour that scripts have given to a workspace, or several colours that are shown as stripes. */
export interface WorkspaceFill {
  material: Material
  colors: string[]
  labels: (string | undefined)[]
}

/** A workspace on a loaded floor. */
export interface Room {
  id: number
  info: FloorWorkspaceInfo
  /** The coloured surface of the room's floor. Scripts find this mesh by raycasting, and read its `workspaceId`. */
  mesh: Mesh & { workspaceId: number }
  border: LineSegments
  /** The fill at each level. Only the fill at the highest level is visible. */
  fills: Map<number, WorkspaceFill>
}

/** A label, circle or selection marker that has one height for the 3D and first-person cameras, and another for the 2D camera. */
export type MeshWithHeights = Mesh & { zPos3d: number; zPos2d: number }

export interface SelectionMarker extends Ring {
  /** The height above the floor in metres. */
  height: number
}

export interface BlockFloor {
  id: number
  /** The height of the floor's walls in metres. */
  height: number
  /** The height of the floor above the ground, in metres. */
  referenceHeight: number
  /** Contains all objects on the floor. Scripts can move this group, to show floors side by side. */
  group: Group
  /**
   * Contains the walls, rooms, furniture and markers. The group is at a corner of the floor, and the vertices of the
   * objects in it are relative to this corner: see `meshes.ts`.
   */
  shapes: Group
  /** Succeeds when the floor is loaded. Null before the floor is requested for the first time. */
  loading: Result<void> | null
  isLoaded: boolean
  rooms: Room[]
  components: ComponentInfo[]
  componentsById: IdMap<ComponentInfo>
  /** The objects that draw the furniture, without hidden components. Null until the floor is shown. */
  furniture: Group | null
  /** The invisible mesh that receives taps on components. */
  hitMesh: Mesh | null
  /** Where the visible components are on the floor, by id. */
  componentLocations: IdMap<ComponentLocation>
  /** The selection markers. The keys consist of the type and the id of the selected object, such as "component:7". */
  markers: Map<string, SelectionMarker>
  /** The three.js objects that draw the markers. */
  markerObjects: MeshWithHeights[]
}

/** The size and position of the paper with which the user chooses the area of a floor that is printed. */
export interface PaperPlacement {
  width?: number
  height?: number
  /** The position of the paper relative to its floor, in metres. */
  offset: Vector2Like
}

/** Updates or removes the three.js objects of the paper. */
export interface VisiblePaper {
  setCamera(camera: SceneCamera): void
  remove(): void
}

/** The building with its floors, and the objects that are shown on them. */
export interface SceneContent {
  buildingId: number
  floors: BlockFloor[]
  /** The id of the floor that was requested last, or "all". */
  requestedFloorId: Id | null
  componentTypes: IdMap<ComponentType>
  /** The workspaces of all loaded floors. */
  rooms: IdMap<Room>
  workspaceLabels: Map<number, MeshWithHeights>
  workspaceCircles: Map<number, MeshWithHeights>
  /** The borders around selected workspaces: one object for each floor. */
  selectionBorders: LineSegments2[]
  selectionBorderLoads: LoadTracker
  componentLabels: IdMap<MeshWithHeights>
  componentIcons: IdMap<Mesh>
  componentIconLoads: IdMap<LoadTracker>
  /** The rings that receive taps on the icons. They are hidden below the floor. */
  iconHitAreas: Object3D[]
  /** The content of the icon files, by their ids. */
  iconFiles: Map<number, Result<string | undefined>>
  /** Stays when the paper is removed: the next paper starts at the same position. */
  paperPlacement: PaperPlacement
  visiblePaper?: VisiblePaper | undefined
}

/** A scene that has been started: its content, and the three.js objects that draw the content. */
export interface BlockView extends CameraState, SceneContent {
  scene: Scene
  /** Contains the lights and the floors. */
  root: Group
  renderer: WebGLRenderer
  drawList: DrawList
  loop: RenderLoop
  camera: SceneCamera
  control: CameraControl
  /** Each kind of object has its own raycaster, because a tap on a desk also selects the room below it. */
  raycasters: Record<'workspace' | 'component' | 'icon', SceneRaycaster>
}

export interface BlockState {
  signal: AbortSignal
  settings: BlockSceneSettings
  /** The type groups, types and single components that scripts have hidden. */
  hidden: { groupNames: string[]; typeIds: number[]; componentIds: number[] }
  /** Which texts the labels of workspaces contain. */
  labelFlags: Record<LabelFlag, boolean>
  view?: BlockView
}

export type LabelFlag = 'showWorkspaceIdLabels' | 'showWorkspaceAreaLabels' | 'showWorkspaceGraphicalSearchLabels'

export const { initState, stateOf } = retainedComponentState<BlockState>('blockScene')

/** Returns the view of a scene, or undefined before the scene is started and after it was destroyed. */
export function viewOf(element: Element): BlockView | undefined {
  const { view, signal } = stateOf(element)
  return signal.aborted ? undefined : view
}

/** Draws the scene again. Needed after an object was added, removed, hidden or moved, or got another material. */
export function redrawAll({ drawList, raycasters, loop }: BlockView): void {
  drawList.invalidate()
  for (const raycaster of Object.values(raycasters)) raycaster.invalidate()
  loop.requestRender()
}

/** Returns whether a floor should be visible once it is loaded. */
export const isRequested = ({ requestedFloorId }: BlockView, { id }: BlockFloor) =>
  requestedFloorId === 'all' || sameId(requestedFloorId, id)

export const visibleFloorsOf = ({ floors }: BlockView) =>
  floors.filter(({ isLoaded, group }) => isLoaded && group.visible)

export const findVisibleFloor = (view: BlockView, floorId: Id) =>
  visibleFloorsOf(view).find(({ id }) => sameId(id, floorId))
