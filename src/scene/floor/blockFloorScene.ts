/**
 * The view on the floor page of the app's generation 1_30: a floor in 2D or 3D, built from the server's records of its
 * walls, rooms and furniture. Selected workspaces get a blinking border and keep their colour, because the user chooses
 * the colours of workspaces.
 */

import type { Box3 } from 'three'
import { dataSources } from '../../catalogue/dataSources.ts'
import { fetchList } from '../../catalogue/serverCalls.ts'
import { prefersReducedMotion } from '../../core/browser.ts'
import type { Deferred, Result } from '../../core/deferred.ts'
import { listen, raise } from '../../core/events.ts'
import { toList } from '../../core/toList.ts'
import { toCssColorOrWhite, white } from '../../floorplan/fill/colors.ts'
import type { Fill, FloorSource, FloorView, FloorViewFactory, SelectableKind } from '../../floorplan/floorView.ts'
import { blockScene, newBlockScene } from '../block/blockScene.ts'
import type { DataProvider } from '../block/hostData.ts'
import { cameraType } from '../core/cameras.ts'
import { isVisible } from '../core/renderLoop.ts'
import { BaseFloorScene, lens } from './baseFloorScene.ts'

declare module '../../core/events.ts' {
  interface Events {
    /** Raised on the scene's element when other components are selected. */
    componentSelectionChanged: null
  }
}

export const newBlockFloorScene: FloorViewFactory = (container, onTap) => new BlockFloorScene(container, onTap)

/**
 * The levels for `setWorkspaceColor`. All workspaces are white at the level `ground`. The colours that the user chooses
 * are at the level `fill`, and hide the white.
 */
const colorLevel = { ground: 0, fill: 2 } as const

/** The free space on each side of an object after `zoomTo`, as a fraction of the object's size. */
const zoomMargin = { workspace: 1, component: 5 } as const

/** The time in ms after which the borders of selected workspaces are hidden or shown again. */
const blinkInterval = 500

class BlockFloorScene extends BaseFloorScene implements FloorView {
  #floorId = 0
  #selectedWorkspaceIds: ReadonlySet<number> = new Set()
  #blinkTimer: ReturnType<typeof setInterval> | undefined

  show(floor: FloorSource): Result<unknown> {
    const loading = this.startLoading()
    this.#floorId = floor.id
    const dataProvider = requestFloorData(floor, loading.fail)
    const scene = newBlockScene(this.container, {
      id: `${this.container.id}_blockScene`,
      holdsGround: true,
      lens,
      renderer: this.renderer,
      ...dataProvider,
      fnGetWorkspaceBorderSelections: onData => onData([...this.#selectedWorkspaceIds]),
    })
    this.setScene(scene)
    listen(scene, 'workspaceClicked', ({ detail }) => this.onTap('workspace', detail.workspaceId))
    listen(scene, 'componentClicked', ({ detail }) => this.onTap('component', detail.componentId))
    blockScene(scene, 'start', cameraType.CT2D, () => {
      // The floor must not be drawn before its workspaces are white and the camera shows all of it.
      blockScene(scene, 'pauseRendering', true)
      blockScene(scene, 'setVisibleFloor', floor.id, () => this.#onFloorLoaded(scene, loading))
    })
    return loading.result
  }

  #onFloorLoaded(scene: HTMLElement, loading: Deferred<void, unknown>): void {
    if (!this.getFloorBox()) {
      loading.fail(`The building has no floor ${this.#floorId}.`)
      return
    }
    blockScene(scene, 'setAllWorkspaceColors', colorLevel.ground, white)
    this.fitBest()
    blockScene(scene, 'pauseRendering', false)
    loading.succeed()
  }

  showSelection(kind: SelectableKind, ids: ReadonlySet<number>, notifiesScripts = true): void {
    if (kind === 'workspace') this.#showSelectedWorkspaces(ids)
    if (kind !== 'component' || !this.scene) return
    blockScene(this.scene, 'removeAllComponentSelectionMarkers')
    blockScene(this.scene, 'addComponentSelectionMarker', [...ids])
    if (notifiesScripts) raise(this.scene, 'componentSelectionChanged')
  }

  #showSelectedWorkspaces(ids: ReadonlySet<number>): void {
    this.#selectedWorkspaceIds = ids
    blockScene(this.scene, 'updateWorkspaceBorderSelections')
    clearInterval(this.#blinkTimer)
    if (ids.size > 0 && !prefersReducedMotion()) this.#startBlinking()
  }

  #startBlinking(): void {
    let areBordersVisible = true
    this.#blinkTimer = setInterval(() => {
      if (!this.scene || !isVisible(this.scene)) return
      areBordersVisible = !areBordersVisible
      blockScene(this.scene, 'showWorkspaceBorderSelections', areBordersVisible)
    }, blinkInterval)
  }

  /** Returns null if the floor is still loading or has no components. */
  getVisibleComponentIds(): readonly number[] | null {
    const hasComponents = Boolean(blockScene(this.scene, 'getComponentInfos')?.length)
    return hasComponents ? blockScene(this.scene, 'getVisibleComponentIds') : null
  }

  setFill(workspaceId: number, fill: Fill | null): void {
    if (fill) {
      const colors = toList(fill).map(toCssColorOrWhite)
      blockScene(this.scene, 'setWorkspaceColor', colorLevel.fill, workspaceId, colors)
    } else {
      blockScene(this.scene, 'resetWorkspaceColor', colorLevel.fill, workspaceId)
    }
  }

  resetFills(): void {
    blockScene(this.scene, 'resetAllWorkspaceColors', colorLevel.fill)
  }

  setMode(mode: '2d' | '3d'): void {
    this.mode = mode
    blockScene(this.scene, 'setCameraType', mode === '2d' ? cameraType.CT2D : cameraType.CT3D)
    blockScene(this.scene, 'resetCameraToFloor', this.#floorId)
    this.fitBest()
    // The borders have a fixed width in pixels in 2D, and in metres in 3D.
    blockScene(this.scene, 'updateWorkspaceBorderSelections')
  }

  protected resizeScene(): void {
    blockScene(this.scene, 'updateRenderSize')
  }

  protected showBox(box: Box3, margin: number, freePixelsAtBottom: number, isAnimated: boolean): void {
    if (this.mode === '2d') blockScene(this.scene, 'resetCameraToBox', box, margin)
    else blockScene(this.scene, 'approachBox', box, margin, freePixelsAtBottom, isAnimated)
  }

  protected getFloorBox(): Box3 | null | undefined {
    return blockScene(this.scene, 'getBox', 'floor', this.#floorId)
  }

  zoomTo(kind: SelectableKind, id: number): void {
    if (kind !== 'workspace' && kind !== 'component') return
    const box = blockScene(this.scene, 'getBox', kind, id)
    if (!box) return
    blockScene(this.scene, 'approachBox', box, zoomMargin[kind])
    this.cameraTarget = { kind, id }
  }

  protected override closeScene(): void {
    clearInterval(this.#blinkTimer)
    this.#selectedWorkspaceIds = new Set()
    super.closeScene()
  }
}

const { componentTypesWithGraphics } = dataSources.floor

/**
 * Sends all requests for the floor's data at once, and returns the functions with which the scene asks for one response
 * after another. `onError` is called if a request fails, or if the floor can't be built from the data.
 */
function requestFloorData(floor: FloorSource, onError: (error: unknown) => void): DataProvider {
  const floorInfo = floor.getFloorInfo()
  const workspaceInfos = floor.getWorkspaceInfos()
  const componentTypes = fetchList(componentTypesWithGraphics.used.all.get, floor.id, {
    polygonReductionTolerance: 0.1,
  })
  const buildingInfo = floor.getBuildingInfo()
  const floors = floor.getFloors()
  const requests: Result<unknown, unknown>[] = [floorInfo, workspaceInfos, componentTypes, buildingInfo, floors]
  for (const request of requests) request.fail(onError)
  // The scene builds the floor in the callbacks that receive the data. They throw if a record is invalid.
  const onBuildError = (error: unknown) => {
    console.error(`The floor ${floor.id} can't be drawn.`, error)
    onError(error)
  }
  return {
    fnGetBuildingInfo: onData => callWithResponse(buildingInfo, onData, onBuildError),
    fnGetFloors: onData => callWithResponse(floors, onData, onBuildError),
    fnGetFloorInfo: (_floorId, onData) => callWithResponse(floorInfo, onData, onBuildError),
    fnGetFloorWorkspaceInfos: (_floorId, onData) => callWithResponse(workspaceInfos, onData, onBuildError),
    fnGetAllComponentTypesWithGraphicsInFloor: (_floorId, _loadedFloorIds, onData) => {
      callWithResponse(componentTypes, onData, onBuildError)
    },
  }
}

function callWithResponse<Data>(
  request: Result<Data>,
  onData: (data: Data) => void,
  onCallbackError: (error: unknown) => void,
): void {
  request.done(data => {
    try {
      onData(data)
    } catch (error) {
      onCallbackError(error)
    }
  })
}
