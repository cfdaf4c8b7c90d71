/** A floor in three dimensions, or as a plan seen from above: the picture on the newest floor pages. */
import type { Box3 } from 'three'
import type { FloorWorkspaceInfo } from '../../catalogue/records.ts'
import type { Result } from '../../core/deferred.ts'
import { listen } from '../../core/events.ts'
import type { Fill, FloorSource, FloorView, FloorViewFactory, SelectableKind } from '../../floorplan/floorView.ts'
import { gBuildingScene, newGBuildingScene } from '../building/gBuildingScene.ts'
import type { FloorTextBlock } from '../building/textBlocks.ts'
import { gBuildingSceneViewMode } from '../building/viewModes.ts'
import { afterNextPaint } from '../core/renderLoop.ts'
import { gScene } from '../generic/gScene.ts'
import { boldFont, loadGlyphs } from '../model/fonts.ts'
import { gBuildingSceneModelObjType as types } from '../model/graphModel.ts'
import { measureText } from '../model/textGeometry.ts'
import { type Furniture, furnitureOfFloor } from './furniture.ts'
import { roomNames } from './roomNames.ts'
import { lens, SceneView } from './sceneView.ts'
import { markRooms } from './selectedRooms.ts'

export const newFloorScene: FloorViewFactory = (container, onTap) => new FloorScene(container, onTap)

const selectionColor = { mesh: '#ff2626', line: '#992626' }

/** What is brought into sight, and how much around it: a share of its size on each side. */
const seenAs: Record<SelectableKind, { type: number; margin: number }> = {
  workspace: { type: types.WORKSPACE, margin: 1 },
  component: { type: types.COMPONENT, margin: 5 },
  door: { type: types.DOOR_TRIGGER, margin: 5 },
  window: { type: types.WINDOW_TRIGGER, margin: 5 },
}

const namesAtOnce = 250

class FloorScene extends SceneView implements FloorView {
  /** What the scene shows as selected. */
  #selected = nothingSelected()
  /** Those of the shown floor, once they are known. */
  #rooms: readonly FloorWorkspaceInfo[] = []

  show(floor: FloorSource): Result<unknown> {
    const building = this.begin()
    const isLeft = () => this.building !== building
    const furniture = furnitureOfFloor()
    floor.getBuildingInfo().done(({ id }) => {
      if (isLeft()) return
      this.#newScene(id, floor.id, furniture, () => {
        if (!gBuildingScene(this.scene, 'hasFloor', floor.id))
          return building.fail(`The floor ${floor.id} has no model.`)
        this.fitBest()
        // What was selected meanwhile had nothing to show it. The page tells it again.
        this.#selected = nothingSelected()
        building.succeed()
        furniture.bring(this.#inner()!, floor.id, isLeft, () => this.#chooseFurniture())
      })
      // For the names, which come when the floor stands.
      floor.getWorkspaceInfos()
    }, building.fail)
    return building.result
  }

  #newScene(buildingId: number, floorId: number, { source }: Furniture, onReady: () => void): void {
    const scene = newGBuildingScene(this.container, {
      id: `${this.container.id}_gBuildingScene`,
      viewMode: gBuildingSceneViewMode.C2D_GRID,
      workspaceTriggers: true,
      componentTriggers: true,
      doorTriggers: true,
      windowTriggers: true,
      buildingId,
      floorId,
      source,
      holdsGround: true,
      lens,
      renderer: this.renderer,
      readableTexts: true,
      onReady,
    })
    this.take(scene)
    listen(scene, 'workspaceClick', ({ detail }) => this.onTap('workspace', detail.workspaceId))
    listen(scene, 'componentClick', ({ detail }) => this.onTap('component', detail.componentId))
    listen(scene, 'doorClick', ({ detail }) => this.onTap('door', detail.doorId))
    listen(scene, 'windowClick', ({ detail }) => this.onTap('window', detail.windowId))
  }

  showNames(floor: FloorSource): Result<unknown> {
    const building = this.building
    const isLeft = () => this.building !== building
    return floor.getWorkspaceInfos().done(workspaces => {
      if (isLeft()) return
      this.#rooms = workspaces
      this.#markRooms()
      this.#writeAll(floor.id, workspaces, isLeft)
    })
  }

  async #writeAll(floorId: number, workspaces: readonly FloorWorkspaceInfo[], isLeft: () => boolean): Promise<void> {
    await loadGlyphs(workspaces.map(({ name }) => name))
    this.#writePortion(floorId, roomNames(workspaces, widthOf), isLeft)
  }

  /** The floor itself comes first, and thousands of names come in portions: no finger is held up by them. */
  #writePortion(floorId: number, names: readonly FloorTextBlock[], isLeft: () => boolean, portion = 0): void {
    const written = names.slice(portion * namesAtOnce, (portion + 1) * namesAtOnce)
    if (written.length === 0) return
    afterNextPaint(() => {
      if (isLeft()) return
      gBuildingScene(this.scene, 'addFloorTexts', floorId, `workspacesTexts${portion || ''}`, written)
      this.#writePortion(floorId, names, isLeft, portion + 1)
    })
  }

  /** Furniture that can't be selected lets taps through to its room. */
  setSelectableKinds(kinds: readonly SelectableKind[]): void {
    const isOn = kinds.includes('component')
    gBuildingScene(this.scene, isOn ? 'enableTriggersForComponents' : 'disableTriggersForComponents')
  }

  showSelection(kind: SelectableKind, ids: ReadonlySet<number>, withoutScriptEvents?: boolean): void {
    // Scripts count on it that a room which they select quietly keeps its colour.
    if (kind === 'workspace' && withoutScriptEvents) return
    const former = this.#selected[kind]
    const added = [...ids].filter(id => !former.has(id))
    const removed = [...former].filter(id => !ids.has(id))
    const { mesh, line } = selectionColor
    if (kind === 'workspace') {
      gBuildingScene(this.scene, 'resetWorkspaceTopColor', removed)
      gBuildingScene(this.scene, 'setWorkspaceTopColor', added, mesh)
    } else if (kind === 'component') {
      gBuildingScene(this.scene, 'removeComponentMarker', removed)
      gBuildingScene(this.scene, 'addComponentMarker', added)
    } else if (kind === 'door') {
      gBuildingScene(this.scene, 'resetDoorTopColor', removed)
      gBuildingScene(this.scene, 'setDoorTopColor', added, mesh, line)
    } else {
      gBuildingScene(this.scene, 'resetWindowTopColor', removed)
      gBuildingScene(this.scene, 'setWindowTopColor', added, mesh, line)
    }
    if (!this.scene) return
    this.#selected[kind] = ids
    if (kind === 'workspace') this.#markRooms()
  }

  #markRooms(): void {
    const [floorId] = gBuildingScene(this.scene, 'getVisibleFloorIds') ?? []
    if (!this.scene || floorId === undefined) return
    const selected = this.#rooms.filter(({ id }) => this.#selected.workspace.has(id))
    markRooms(this.scene, floorId, this.mode, selected)
  }

  setFill(workspaceId: number, fill: Fill | null): void {
    gBuildingScene(this.scene, 'setWorkspaceFillColor', workspaceId, fill)
  }

  resetFills(): void {
    gBuildingScene(this.scene, 'resetVisibleWorkspacesFillColor')
  }

  setMode(mode: '2d' | '3d'): void {
    this.mode = mode
    const { C2D_GRID, C3D_STACKED } = gBuildingSceneViewMode
    gBuildingScene(this.scene, 'viewMode', mode === '2d' ? C2D_GRID : C3D_STACKED)
    // How high an edge lies depends on where it is seen from.
    this.#markRooms()
    this.fitBest()
  }

  protected updateSize(): void {
    gScene(this.#inner(), 'updateRenderSize')
  }

  protected lookAt(box: Box3, margin: number, below: number, isCalm: boolean): void {
    if (this.mode === '2d') gScene(this.#inner(), 'resetCameraToBox', box, margin)
    else gScene(this.#inner(), 'approachBox', box, margin, below, isCalm)
  }

  protected floorBox(): Box3 | null {
    const [floorId] = gBuildingScene(this.scene, 'getVisibleFloorIds') ?? []
    return floorId === undefined ? null : gScene(this.#inner(), 'getObjBoundingBox', types.FLOOR, floorId)
  }

  zoomTo(kind: SelectableKind, id: number): void {
    const { type, margin } = seenAs[kind]
    gScene(this.#inner(), 'approachObj', type, id, margin)
    this.inSight = { kind, id }
  }

  /** Furniture may have been chosen before it stood. */
  #chooseFurniture(): void {
    const chosen = this.#selected.component
    this.#selected.component = new Set()
    this.showSelection('component', chosen)
    if (this.inSight && this.inSight !== 'floor') this.zoomTo(this.inSight.kind, this.inSight.id)
  }

  #inner = () => gBuildingScene(this.scene, 'getGScene')

  protected override leave(): void {
    this.#selected = nothingSelected()
    this.#rooms = []
    super.leave()
  }
}

function widthOf(text: string): number {
  const extent = measureText(boldFont, text, 1)
  return extent ? extent.right - extent.left : 0
}

const nothingSelected = (): Record<SelectableKind, ReadonlySet<number>> => ({
  workspace: new Set(),
  component: new Set(),
  door: new Set(),
  window: new Set(),
})
