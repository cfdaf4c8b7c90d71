/** What a block scene draws, from its start to its end. */
import { AmbientLight, DirectionalLight, Group, type Mesh, type Object3D, Scene } from 'three'
import { emptyElement } from '../../components/elements.ts'
import { clientSizeOf } from '../core/cameraState.ts'
import type { CameraType } from '../core/cameras.ts'
import { disposeScene } from '../core/disposeScene.ts'
import { createDrawList } from '../core/drawList.ts'
import { newRenderer, onRedrawNeeded, resizeCanvas } from '../core/renderer.ts'
import { createRenderLoop } from '../core/renderLoop.ts'
import { createSceneRaycaster } from '../core/sceneRaycaster.ts'
import { lightUnit } from '../core/threeSetup.ts'
import { cachedMaterialsOf } from '../helpers/materialCache.ts'
import { newCameraState } from './cameras.ts'
import { IdMap } from './idMap.ts'
import { watchPointer } from './pointer.ts'
import { isShared } from './shapes.ts'
import { type BlockFloor, type BlockState, type BlockView, shownFloors } from './state.ts'

/** It ends with the scene's life. */
export function newView(
  element: HTMLElement,
  { settings, life }: BlockState,
  buildingId: number,
  floors: BlockFloor[],
  type: CameraType,
): BlockView {
  const scene = new Scene()
  const root = new Group().add(...newLights())
  scene.add(root)
  const drawList = createDrawList(scene, root)
  const renderer =
    settings.renderer ?? newRenderer({ alpha: true, sortObjects: true, precision: 'highp', pixelRatio: null })
  const sceneSize = clientSizeOf(element)
  renderer.setSize(sceneSize.width, sceneSize.height)
  emptyElement(element)
  element.append(renderer.domElement)

  const settled = (list: () => Object3D[]) =>
    createSceneRaycaster(() => {
      drawList.updateMatrices()
      return list()
    })
  const view: BlockView = {
    scene,
    root,
    buildingId,
    floors,
    types: new IdMap(),
    rooms: new IdMap(),
    renderer,
    drawList,
    loop: createRenderLoop({
      element,
      onFrame(seconds) {
        view.control.update(seconds)
        pointer.update()
      },
      getCamera: () => view.camera,
      render() {
        resizeCanvas(renderer, view.sceneSize)
        drawList.render(renderer, view.camera)
        pointer.outdated()
      },
    }),
    sceneSize,
    ...newCameraState(type, renderer.domElement, sceneSize, settings),
    raycasters: {
      workspace: settled(() => shownFloors(view).flatMap(({ rooms }) => rooms.map(({ mesh }) => mesh))),
      component: settled(() => shownFloors(view).flatMap(({ hits }) => hits ?? [])),
      icon: settled(() => view.iconRings),
    },
    componentLabels: new IdMap(),
    workspaceLabels: new Map(),
    circles: new Map(),
    icons: new IdMap(),
    iconLoads: new IdMap(),
    iconRings: [],
    pictures: new Map(),
    wanted: null,
    borderSelections: [],
    borderQuestions: 0,
    paper: { offset: { x: 0, y: 0 } },
  }
  const pointer = watchPointer(element, () => view, life)
  onRedrawNeeded(renderer, view.loop.requestRender, life)
  life.addEventListener('abort', () => close(element, view, settings.renderer !== undefined))
  return view
}

function newLights() {
  const main = new DirectionalLight('#ffffff', lightUnit)
  main.position.set(-50, -30, 60)
  const background = new DirectionalLight('#ddddff', 0.75 * lightUnit)
  background.position.set(25, 15, -30)
  return [new AmbientLight('#ffffff', 0.25 * lightUnit), main, background]
}

function close(element: Element, view: BlockView, isGiven: boolean): void {
  view.paper.shown?.end()
  const materials = new Set(cachedMaterialsOf(element))
  view.scene.traverse(object => {
    for (const material of [(object as Partial<Mesh>).material ?? []].flat()) {
      // A renderer that goes on keeps what the next scene draws with too.
      if (!isGiven || !isShared(material)) materials.add(material)
    }
  })
  disposeScene(view, materials, view.renderer, isGiven)
}
