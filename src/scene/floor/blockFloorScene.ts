/**
 * A floor built from the server's records of its walls, rooms and furniture, as a plan or in three dimensions. Selected
 * workspaces have a border that blinks: their colour tells something else.
 */
import type { Box3 } from 'three'
import { dataSources } from '../../catalogue/dataSources.ts'
import { fetchList } from '../../catalogue/serverCalls.ts'
import { prefersReducedMotion } from '../../core/browser.ts'
import type { Result } from '../../core/deferred.ts'
import { listen, raise } from '../../core/events.ts'
import { toCssColorOrWhite, white } from '../../floorplan/fill/colors.ts'
import type { Fill, FloorSource, FloorView, FloorViewFactory, SelectableKind } from '../../floorplan/floorView.ts'
import { blockScene, newBlockScene } from '../block/blockScene.ts'
import { cameraType } from '../core/cameras.ts'
import { isVisible } from '../core/renderLoop.ts'
import { lens, SceneView } from './sceneView.ts'

declare module '../../core/events.ts' {
  interface Events {
    /** On the scene: other components are selected than before. */
    componentSelectionChanged: null
  }
}

export const newBlockFloorScene: FloorViewFactory = (container, onTap) => new BlockFloorScene(container, onTap)

/** What a workspace is coloured by: its ground, and what the user wants to see of it. */
const colorLevel = { ground: 0, fill: 2 } as const

/** Around what the user has chosen, a share of its size on each side. */
const margins = { workspace: 1, component: 5 } as const

const blinkTime = 500

const componentTypes = dataSources.floor.componentTypesWithGraphics

class BlockFloorScene extends SceneView implements FloorView {
  #floorId = 0
  #selectedWorkspaces: ReadonlySet<number> = new Set()
  #blinking: ReturnType<typeof setInterval> | undefined

  show(floor: FloorSource): Result<unknown> {
    const building = this.begin()
    this.#floorId = floor.id
    /** All is asked for at once: the scene takes it in turn. */
    const answered = <Data>(data: Result<Data>) => {
      data.fail(building.fail)
      return (answer: (data: Data) => void) => void data.done(value => attempt(() => answer(value)))
    }
    /** The scene builds while it is answered. A record that it can't read must not leave the page waiting. */
    const attempt = (build: () => void) => {
      try {
        build()
      } catch (failure) {
        console.error(`The floor ${floor.id} can't be drawn.`, failure)
        building.fail(failure)
      }
    }
    const floorInfo = answered(floor.getFloorInfo())
    const workspaceInfos = answered(floor.getWorkspaceInfos())
    const types = answered(fetchList(componentTypes.used.all.get, floor.id, { polygonReductionTolerance: 0.1 }))
    const scene = newBlockScene(this.container, {
      id: `${this.container.id}_blockScene`,
      holdsGround: true,
      lens,
      renderer: this.renderer,
      fnGetBuildingInfo: answered(floor.getBuildingInfo()),
      fnGetFloors: answered(floor.getFloors()),
      fnGetFloorInfo: (_id, answer) => floorInfo(answer),
      fnGetFloorWorkspaceInfos: (_id, answer) => workspaceInfos(answer),
      fnGetAllComponentTypesWithGraphicsInFloor: (_id, _loaded, answer) => types(answer),
      fnGetWorkspaceBorderSelections: answer => answer([...this.#selectedWorkspaces]),
    })
    this.take(scene)
    listen(scene, 'workspaceClicked', ({ detail }) => this.onTap('workspace', detail.workspaceId))
    listen(scene, 'componentClicked', ({ detail }) => this.onTap('component', detail.componentId))
    blockScene(scene, 'start', cameraType.CT2D, () => {
      blockScene(scene, 'pauseRendering', true)
      blockScene(scene, 'setVisibleFloor', floor.id, () => {
        if (!this.#boxOf('floor', floor.id)) return building.fail(`The building has no floor ${floor.id}.`)
        blockScene(scene, 'setAllWorkspaceColors', colorLevel.ground, white)
        this.fitBest()
        blockScene(scene, 'pauseRendering', false)
        building.succeed()
      })
    })
    return building.result
  }

  showSelection(kind: SelectableKind, ids: ReadonlySet<number>, withoutScriptEvents?: boolean): void {
    if (kind === 'workspace') this.#showSelectedWorkspaces(ids)
    if (kind !== 'component' || !this.scene) return
    blockScene(this.scene, 'removeAllComponentSelectionMarkers')
    blockScene(this.scene, 'addComponentSelectionMarker', [...ids])
    if (!withoutScriptEvents) raise(this.scene, 'componentSelectionChanged')
  }

  #showSelectedWorkspaces(ids: ReadonlySet<number>): void {
    this.#selectedWorkspaces = ids
    blockScene(this.scene, 'updateWorkspaceBorderSelections')
    clearInterval(this.#blinking)
    if (ids.size === 0 || prefersReducedMotion()) return
    let shows = true
    this.#blinking = setInterval(() => {
      if (!this.scene || !isVisible(this.scene)) return
      shows = !shows
      blockScene(this.scene, 'showWorkspaceBorderSelections', shows)
    }, blinkTime)
  }

  getVisibleComponentIds(): readonly number[] | null {
    const stands = blockScene(this.scene, 'getComponentInfos')?.length
    return stands ? blockScene(this.scene, 'getVisibleComponentIds') : null
  }

  setFill(workspaceId: number, fill: Fill | null): void {
    if (fill)
      blockScene(this.scene, 'setWorkspaceColor', colorLevel.fill, workspaceId, [fill].flat().map(toCssColorOrWhite))
    else blockScene(this.scene, 'resetWorkspaceColor', colorLevel.fill, workspaceId)
  }

  resetFills(): void {
    blockScene(this.scene, 'resetAllWorkspaceColors', colorLevel.fill)
  }

  setMode(mode: '2d' | '3d'): void {
    this.mode = mode
    blockScene(this.scene, 'setCameraType', mode === '2d' ? cameraType.CT2D : cameraType.CT3D)
    blockScene(this.scene, 'resetCameraToFloor', this.#floorId)
    this.fitBest()
    // How wide a border is depends on where it is seen from.
    blockScene(this.scene, 'updateWorkspaceBorderSelections')
  }

  protected updateSize(): void {
    blockScene(this.scene, 'updateRenderSize')
  }

  protected lookAt(box: Box3, margin: number, below: number, isCalm: boolean): void {
    if (this.mode === '2d') blockScene(this.scene, 'resetCameraToBox', box, margin)
    else blockScene(this.scene, 'approachBox', box, margin, below, isCalm)
  }

  protected floorBox(): Box3 | null | undefined {
    return this.#boxOf('floor', this.#floorId)
  }

  zoomTo(kind: SelectableKind, id: number): void {
    if (kind !== 'workspace' && kind !== 'component') return
    const box = this.#boxOf(kind, id)
    if (!box) return
    blockScene(this.scene, 'approachBox', box, margins[kind])
    this.inSight = { kind, id }
  }

  #boxOf(kind: 'floor' | 'workspace' | 'component', id: number): Box3 | null | undefined {
    return blockScene(this.scene, 'getBox', kind, id)
  }

  protected override leave(): void {
    clearInterval(this.#blinking)
    this.#selectedWorkspaces = new Set()
    super.leave()
  }
}
