/** What a block scene draws, from its start to its end. */
import { AmbientLight, DirectionalLight, Group, type Mesh, type Object3D, Scene } from 'three'
import { emptyElement } from '../../components/elements.ts'
import type { CameraType } from '../core/cameras.ts'
import { drawListOf } from '../core/drawList.ts'
import { endDrawing } from '../core/endDrawing.ts'
import { sizeOf } from '../core/look.ts'
import { frameLoop } from '../core/loop.ts'
import { fitCanvas, newRenderer, whenOutdated } from '../core/renderer.ts'
import { rayServiceOf } from '../core/taps.ts'
import { cachedMaterials } from '../helpers/materialCache.ts'
import { newLook } from './cameras.ts'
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
  const drawList = drawListOf(scene, root)
  const renderer = settings.renderer ?? newRenderer({ alpha: true, sorts: true, precision: 'highp', pixelRatio: null })
  const sceneSize = sizeOf(element)
  renderer.setSize(sceneSize.width, sceneSize.height)
  emptyElement(element)
  element.append(renderer.domElement)

  const settled = (list: () => Object3D[]) =>
    rayServiceOf(() => {
      drawList.settle()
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
    loop: frameLoop({
      element,
      step(seconds) {
        view.control.update(seconds)
        pointer.update()
      },
      camera: () => view.camera,
      draw() {
        fitCanvas(renderer, view.sceneSize)
        drawList.draw(renderer, view.camera)
        pointer.outdated()
      },
    }),
    sceneSize,
    ...newLook(type, renderer.domElement, sceneSize, settings),
    rays: {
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
  whenOutdated(renderer, view.loop.ask, life)
  life.addEventListener('abort', () => close(element, view, settings.renderer !== undefined))
  return view
}

/** The toolkit deals out a light's brightness by half a ball of directions. */
const brightness = (share: number) => share * Math.PI

function newLights() {
  const main = new DirectionalLight('#ffffff', brightness(1))
  main.position.set(-50, -30, 60)
  const background = new DirectionalLight('#ddddff', brightness(0.75))
  background.position.set(25, 15, -30)
  return [new AmbientLight('#ffffff', brightness(0.25)), main, background]
}

function close(element: Element, view: BlockView, isGiven: boolean): void {
  view.paper.shown?.end()
  const materials = new Set(cachedMaterials(element))
  view.scene.traverse(object => {
    for (const material of [(object as Partial<Mesh>).material ?? []].flat()) {
      // A renderer that goes on keeps what the next scene draws with too.
      if (!isGiven || !isShared(material)) materials.add(material)
    }
  })
  endDrawing(view, materials, view.renderer, isGiven)
}
