/** Creates the three.js scene, the canvas and the render loop of a block scene, and disposes them with the scene. */

import {
  AmbientLight,
  DirectionalLight,
  Group,
  type Light,
  type Material,
  type Mesh,
  type Object3D,
  Scene,
} from 'three'
import { emptyElement } from '../../components/elements.ts'
import { trackLoads } from '../../core/trackLoads.ts'
import { clientSizeOf } from '../core/cameraState.ts'
import type { CameraType } from '../core/cameras.ts'
import { disposeScene } from '../core/disposeScene.ts'
import { DrawList } from '../core/drawList.ts'
import { newRenderer, onRedrawNeeded, resizeCanvas } from '../core/renderer.ts'
import { createRenderLoop } from '../core/renderLoop.ts'
import { createSceneRaycaster } from '../core/sceneRaycaster.ts'
import { lightUnit } from '../core/threeSetup.ts'
import { cachedMaterialsOf } from '../helpers/materialCache.ts'
import { createCamera } from './cameras.ts'
import { IdMap } from './idMap.ts'
import { isShared } from './materials.ts'
import { PointerEvents } from './pointerEvents.ts'
import { type BlockFloor, type BlockState, type BlockView, type SceneContent, visibleFloorsOf } from './state.ts'

/**
 * Replaces the content of the element with a canvas that shows the scene. The canvas is removed when the scene
 * is destroyed.
 */
export function createView(
  element: HTMLElement,
  { settings, signal }: BlockState,
  buildingId: number,
  floors: BlockFloor[],
  type: CameraType,
): BlockView {
  const scene = new Scene()
  const root = new Group().add(...createLights())
  scene.add(root)
  const drawList = new DrawList(scene, root)
  const renderer =
    settings.renderer ?? newRenderer({ alpha: true, sortObjects: true, precision: 'highp', pixelRatio: null })
  const sceneSize = clientSizeOf(element)
  renderer.setSize(sceneSize.width, sceneSize.height)
  emptyElement(element)
  element.append(renderer.domElement)

  const view: BlockView = {
    ...newContent(buildingId, floors),
    scene,
    root,
    renderer,
    drawList,
    sceneSize,
    ...createCamera(type, renderer.domElement, sceneSize, settings),
    loop: createRenderLoop({
      element,
      onFrame(seconds) {
        view.control.update(seconds)
        pointerEvents.updateHover()
      },
      getCamera: () => view.camera,
      render() {
        resizeCanvas(renderer, view.sceneSize)
        drawList.render(renderer, view.camera)
        pointerEvents.invalidate()
      },
    }),
    raycasters: createRaycasters(() => view),
  }
  const pointerEvents = new PointerEvents(element, view, signal)
  onRedrawNeeded(renderer, view.loop.requestRender, signal)
  signal.addEventListener('abort', () => disposeView(element, view, settings.renderer !== undefined))
  return view
}

function createLights(): Light[] {
  const mainLight = new DirectionalLight('#ffffff', lightUnit)
  mainLight.position.set(-50, -30, 60)
  const backgroundLight = new DirectionalLight('#ddddff', 0.75 * lightUnit)
  backgroundLight.position.set(25, 15, -30)
  return [new AmbientLight('#ffffff', 0.25 * lightUnit), mainLight, backgroundLight]
}

function createRaycasters(getView: () => BlockView): BlockView['raycasters'] {
  const listRooms = () => visibleFloorsOf(getView()).flatMap(({ rooms }) => rooms.map(({ mesh }) => mesh))
  const listComponents = () => visibleFloorsOf(getView()).flatMap(({ hitMesh }) => hitMesh ?? [])
  const listIcons = () => getView().iconHitAreas
  const createRaycaster = (listObjects: () => Object3D[]) =>
    createSceneRaycaster(() => {
      getView().drawList.updateMatrices()
      return listObjects()
    })
  return {
    workspace: createRaycaster(listRooms),
    component: createRaycaster(listComponents),
    icon: createRaycaster(listIcons),
  }
}

function newContent(buildingId: number, floors: BlockFloor[]): SceneContent {
  return {
    buildingId,
    floors,
    requestedFloorId: null,
    componentTypes: new IdMap(),
    rooms: new IdMap(),
    workspaceLabels: new Map(),
    workspaceCircles: new Map(),
    selectionBorders: [],
    selectionBorderLoads: trackLoads(),
    componentLabels: new IdMap(),
    componentIcons: new IdMap(),
    componentIconLoads: new IdMap(),
    iconHitAreas: [],
    iconFiles: new Map(),
    paperPlacement: { offset: { x: 0, y: 0 } },
  }
}

/**
 * Releases the GPU memory of the scene. If later scenes use the same renderer, the materials that all block scenes
 * share aren't disposed.
 */
function disposeView(element: Element, view: BlockView, isRendererShared: boolean): void {
  view.visiblePaper?.remove()
  // The cache also contains materials that the scene no longer uses, such as earlier colours of rooms.
  const materials = new Set([...materialsIn(view.scene), ...cachedMaterialsOf(element)])
  const unusedMaterials = isRendererShared ? [...materials].filter(material => !isShared(material)) : materials
  disposeScene(view, unusedMaterials, view.renderer, isRendererShared)
}

function materialsIn(scene: Scene): Set<Material> {
  const materials = new Set<Material>()
  scene.traverse(object => {
    const { material } = object as Partial<Mesh>
    if (Array.isArray(material)) for (const each of material) materials.add(each)
    else if (material) materials.add(material)
  })
  return materials
}
