/**
 * The view on the floor page of the app's latest generation: a floor in 2D or 3D, built from the server's graph models.
 */

import type { Box3 } from 'three'
import type { FloorWorkspaceInfo } from '../../catalogue/records.ts'
import type { Deferred, Result } from '../../core/deferred.ts'
import { listen } from '../../core/events.ts'
import type { Fill, FloorSource, FloorView, FloorViewFactory, SelectableKind } from '../../floorplan/floorView.ts'
import { gBuildingScene, newGBuildingScene } from '../building/gBuildingScene.ts'
import { gBuildingSceneViewMode } from '../building/viewModes.ts'
import { afterNextPaint } from '../core/renderLoop.ts'
import { gScene } from '../generic/gScene.ts'
import { boldFont, loadGlyphs } from '../model/fonts.ts'
import { gBuildingSceneModelObjType as objType } from '../model/graphModel.ts'
import { measureText } from '../model/textGeometry.ts'
import { BaseFloorScene, lens } from './baseFloorScene.ts'
import { DeferredFurniture } from './deferredFurniture.ts'
import { createRoomLabels } from './roomLabels.ts'
import { updateRoomOutlines } from './roomOutlines.ts'

export const newFloorScene: FloorViewFactory = (container, onTap) => new FloorScene(container, onTap)

const selectionColor = { mesh: '#ff2626', line: '#992626' }

/**
 * The objects that the camera can zoom to. `margin` is the free space on each side, as a fraction of the object's size.
 */
const zoomTargets: Record<SelectableKind, { type: number; margin: number }> = {
  workspace: { type: objType.WORKSPACE, margin: 1 },
  component: { type: objType.COMPONENT, margin: 5 },
  door: { type: objType.DOOR_TRIGGER, margin: 5 },
  window: { type: objType.WINDOW_TRIGGER, margin: 5 },
}

/** The number of room labels that are added before the next frame is drawn. */
const labelsPerFrame = 250

class FloorScene extends BaseFloorScene implements FloorView {
  /** The ids of the objects that the scene currently shows as selected. */
  #selectedIds = noSelectedIds()
  /** The rooms of the current floor. Empty until `showNames` has loaded them. */
  #rooms: readonly FloorWorkspaceInfo[] = []

  show(floor: FloorSource): Result<unknown> {
    const loading = this.startLoading()
    floor.getBuildingInfo().done(building => {
      const isOutdated = this.loading !== loading
      if (isOutdated) return
      this.#createScene(building.id, floor.id, loading)
      prefetchNames(floor)
    }, loading.fail)
    return loading.result
  }

  #createScene(buildingId: number, floorId: number, loading: Deferred<void, unknown>): void {
    const furniture = new DeferredFurniture()
    const scene = newGBuildingScene(this.container, {
      id: `${this.container.id}_gBuildingScene`,
      viewMode: gBuildingSceneViewMode.C2D_GRID,
      workspaceTriggers: true,
      componentTriggers: true,
      doorTriggers: true,
      windowTriggers: true,
      buildingId,
      floorId,
      source: furniture.source,
      holdsGround: true,
      lens,
      renderer: this.renderer,
      readableTexts: true,
      onReady: () => this.#onSceneReady(floorId, furniture, loading),
    })
    this.setScene(scene)
    listen(scene, 'workspaceClick', ({ detail }) => this.onTap('workspace', detail.workspaceId))
    listen(scene, 'componentClick', ({ detail }) => this.onTap('component', detail.componentId))
    listen(scene, 'doorClick', ({ detail }) => this.onTap('door', detail.doorId))
    listen(scene, 'windowClick', ({ detail }) => this.onTap('window', detail.windowId))
  }

  #onSceneReady(floorId: number, furniture: DeferredFurniture, loading: Deferred<void, unknown>): void {
    if (!gBuildingScene(this.scene, 'hasFloor', floorId)) {
      loading.fail(`The floor ${floorId} has no model.`)
      return
    }
    this.fitBest()
    // Selections that the page made while the floor was loading aren't visible. The page repeats them after
    // `loading.succeed()`. The ids are cleared so that the repeated selections count as new and are drawn.
    this.#selectedIds = noSelectedIds()
    loading.succeed()
    const isOutdated = () => this.loading !== loading
    furniture.addToScene(this.#getGScene()!, floorId, isOutdated, () => this.#showSelectedComponents())
  }

  showNames(floor: FloorSource): Result<unknown> {
    const { loading } = this
    const isOutdated = () => this.loading !== loading
    return floor.getWorkspaceInfos().done(rooms => {
      if (isOutdated()) return
      this.#rooms = rooms
      this.#updateOutlines()
      this.#addRoomLabels(floor.id, rooms, isOutdated)
    })
  }

  /** Adds some labels after each frame, so that the page can respond to the user in between. */
  async #addRoomLabels(
    floorId: number,
    rooms: readonly FloorWorkspaceInfo[],
    isOutdated: () => boolean,
  ): Promise<void> {
    await loadGlyphs(rooms.map(({ name }) => name))
    const labels = createRoomLabels(rooms, measureTextWidth)
    for (let start = 0; start < labels.length; start += labelsPerFrame) {
      await new Promise<void>(resolve => afterNextPaint(resolve))
      if (isOutdated()) return
      const name = start === 0 ? 'workspacesTexts' : `workspacesTexts${start / labelsPerFrame}`
      gBuildingScene(this.scene, 'addFloorTexts', floorId, name, labels.slice(start, start + labelsPerFrame))
    }
  }

  /** Makes the scene ignore taps on components if they can't be selected. Such taps select the room below. */
  setSelectableKinds(kinds: readonly SelectableKind[]): void {
    const areComponentsSelectable = kinds.includes('component')
    gBuildingScene(this.scene, areComponentsSelectable ? 'enableTriggersForComponents' : 'disableTriggersForComponents')
  }

  showSelection(kind: SelectableKind, ids: ReadonlySet<number>, notifiesScripts = true): void {
    if (!this.scene) return
    // If `notifiesScripts` is false, a script has selected the workspace without raising events. Such scripts rely on
    // the workspace keeping its colour.
    const isSelectedByScript = !notifiesScripts
    if (kind === 'workspace' && isSelectedByScript) return
    const previousIds = this.#selectedIds[kind]
    const addedIds = [...ids].filter(id => !previousIds.has(id))
    const removedIds = [...previousIds].filter(id => !ids.has(id))
    highlightObjects(this.scene, kind, addedIds, removedIds)
    this.#selectedIds[kind] = ids
    if (kind === 'workspace') this.#updateOutlines()
  }

  #updateOutlines(): void {
    const floorId = this.#getFloorId()
    if (!this.scene || floorId === undefined) return
    const selectedRooms = this.#rooms.filter(({ id }) => this.#selectedIds.workspace.has(id))
    updateRoomOutlines(this.scene, floorId, this.mode, selectedRooms)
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
    // The outlines are on the floor in 2D, and on top of the walls in 3D.
    this.#updateOutlines()
    this.fitBest()
  }

  protected resizeScene(): void {
    gScene(this.#getGScene(), 'updateRenderSize')
  }

  protected showBox(box: Box3, margin: number, freePixelsAtBottom: number, isAnimated: boolean): void {
    if (this.mode === '2d') gScene(this.#getGScene(), 'resetCameraToBox', box, margin)
    else gScene(this.#getGScene(), 'approachBox', box, margin, freePixelsAtBottom, isAnimated)
  }

  protected getFloorBox(): Box3 | null {
    const floorId = this.#getFloorId()
    return floorId === undefined ? null : gScene(this.#getGScene(), 'getObjBoundingBox', objType.FLOOR, floorId)
  }

  zoomTo(kind: SelectableKind, id: number): void {
    const { type, margin } = zoomTargets[kind]
    gScene(this.#getGScene(), 'approachObj', type, id, margin)
    this.cameraTarget = { kind, id }
  }

  /**
   * Marks the components that were selected before they were added to the scene. If the camera should show one of them,
   * zooms to it.
   */
  #showSelectedComponents(): void {
    const selectedIds = this.#selectedIds.component
    this.#selectedIds.component = new Set()
    this.showSelection('component', selectedIds)
    if (this.cameraTarget && this.cameraTarget !== 'floor') this.zoomTo(this.cameraTarget.kind, this.cameraTarget.id)
  }

  /** Returns undefined while the floor isn't loaded. */
  #getFloorId(): number | undefined {
    return gBuildingScene(this.scene, 'getVisibleFloorIds')?.[0]
  }

  #getGScene(): HTMLElement | null {
    return gBuildingScene(this.scene, 'getGScene')
  }

  protected override closeScene(): void {
    this.#selectedIds = noSelectedIds()
    this.#rooms = []
    super.closeScene()
  }
}

/** Requests the names of the rooms while the models are loading. The response is cached until `showNames` needs it. */
function prefetchNames(floor: FloorSource): void {
  floor.getWorkspaceInfos()
}

const noSelectedIds = (): Record<SelectableKind, ReadonlySet<number>> => ({
  workspace: new Set(),
  component: new Set(),
  door: new Set(),
  window: new Set(),
})

function highlightObjects(scene: HTMLElement, kind: SelectableKind, addedIds: number[], removedIds: number[]): void {
  const { mesh, line } = selectionColor
  switch (kind) {
    case 'workspace':
      gBuildingScene(scene, 'resetWorkspaceTopColor', removedIds)
      gBuildingScene(scene, 'setWorkspaceTopColor', addedIds, mesh)
      break
    case 'component':
      gBuildingScene(scene, 'removeComponentMarker', removedIds)
      gBuildingScene(scene, 'addComponentMarker', addedIds)
      break
    case 'door':
      gBuildingScene(scene, 'resetDoorTopColor', removedIds)
      gBuildingScene(scene, 'setDoorTopColor', addedIds, mesh, line)
      break
    case 'window':
      gBuildingScene(scene, 'resetWindowTopColor', removedIds)
      gBuildingScene(scene, 'setWindowTopColor', addedIds, mesh, line)
      break
  }
}

/** Returns the width of a text with font size 1. */
function measureTextWidth(text: string): number {
  const bounds = measureText(boldFont, text, 1)
  return bounds ? bounds.right - bounds.left : 0
}
