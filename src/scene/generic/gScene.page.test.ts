import { Box3, Mesh, type OrthographicCamera, type PerspectiveCamera, PlaneGeometry, Quaternion, Vector3 } from 'three'
import { afterEach, expect, test, vi } from 'vitest'
import {
  createGraphModel,
  createSquareGeometry,
  createTemplateInstance,
  type Square,
  vector,
} from '../../../test/graphModels.ts'
import { listen } from '../../core/events.ts'
import type { MeshEntry } from '../model/gModelInst.ts'
import type { GModel } from '../model/graphModel.ts'
import { contextOf } from './context.ts'
import { type GSceneOptions, gScene, newGScene } from './gScene.ts'

const workspace = 3
const component = 6
const { CT2D, CT3D, FPS } = gScene.cameraType

/** Two rooms side by side, each a geometry of its own: 17 on the left, 70,000 on the right. */
const room = (objId: number, square: Square) => createSquareGeometry([square], { objType: workspace, objId })
const rooms = () => createGraphModel([room(17, { x: 0 }), room(70000, { x: 10 })])

let scene: HTMLElement

/** A busy machine can take a second for a frame. */
const until = (condition: () => boolean) => vi.waitUntil(condition, { timeout: 15_000 })

function show(model: GModel = rooms(), options: GSceneOptions = {}): HTMLElement {
  const frame = document.createElement('div')
  frame.style.cssText = 'position:absolute; top:0; left:0; width:400px; height:200px'
  document.body.append(frame)
  scene = newGScene(frame, { hoverables: [{ objType: workspace }], ...options })
  gScene(scene, 'setModel', model)
  return scene
}

afterEach(() => {
  gScene(document.querySelectorAll('[data-role="gScene"]'), 'destroy')
  document.body.replaceChildren()
  vi.restoreAllMocks()
})

const nextFrame = () => new Promise(resolve => requestAnimationFrame(resolve))

const renderer = () => gScene(scene, 'getRenderer')!
const drawnFrames = () => renderer().info.render.frame

/** Waits for the scene to rest, and answers how many frames it has drawn since. */
async function framesAfter(change: () => void): Promise<number> {
  for (let resting = 0; resting < 3; resting++) await nextFrame()
  const before = drawnFrames()
  change()
  for (let resting = 0; resting < 5; resting++) await nextFrame()
  return drawnFrames() - before
}

/** The colour at a place of the element, in the frame that is drawn next. */
async function colorAt(x: number, y: number): Promise<string> {
  contextOf(scene).loop.requestRender()
  await nextFrame()
  const gl = renderer().getContext()
  const ratio = renderer().getPixelRatio()
  const pixel = new Uint8Array(4)
  gl.readPixels(x * ratio, gl.drawingBufferHeight - y * ratio - 1, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, pixel)
  return `#${[...pixel.slice(0, 3)].map(part => part.toString(16).padStart(2, '0')).join('')}`
}

const left = [100, 100] as const
const right = [300, 100] as const

test('a scene draws when something has changed, and once for each change', async () => {
  show()
  expect(await framesAfter(() => {})).toBe(0)
  expect(await framesAfter(() => gScene(scene, 'forceRender'))).toBe(1)
  expect(await framesAfter(() => gScene(scene, 'setObjTopColor', workspace, 17, '#ff0000'))).toBe(1)
  expect(await framesAfter(() => gScene(scene, 'appendModel', rooms()))).toBe(0)
  expect(await framesAfter(() => gScene(scene, 'stopRendering'))).toBe(0)
  expect(await framesAfter(() => gScene(scene, 'forceRender'))).toBe(0)
  expect(await framesAfter(() => gScene(scene, 'startRendering'))).toBe(1)
})

test('colours are on the screen as they were sent, the highest level first', async () => {
  show()
  expect([await colorAt(...left), await colorAt(...right)]).toEqual(['#0000ff', '#0000ff'])
  gScene(scene, 'setObjFillColor', workspace, 17, '#7aa6d1')
  expect([await colorAt(...left), await colorAt(...right)]).toEqual(['#7aa6d1', '#0000ff'])
  gScene(scene, 'setObjTopColor', workspace, 17, 0xff2626)
  expect(await colorAt(...left)).toBe('#ff2626')
  gScene(scene, 'resetObjFillColor', workspace, 17)
  expect(await colorAt(...left)).toBe('#ff2626')
  gScene(scene, 'setObjFillColor', workspace, 17, '#7aa6d1')
  gScene(scene, 'resetObjTopColor', workspace, 17)
  expect(await colorAt(...left)).toBe('#7aa6d1')
  gScene(scene, 'resetObjFillColor', workspace, 17)
  expect(await colorAt(...left)).toBe('#0000ff')
})

test('a tap tells whose the thing under the finger is, also of ids beyond 65,535', () => {
  const heard = hear()
  show()
  const canvas = renderer().domElement
  tap(canvas, ...right)
  expect(heard).toEqual(['objHover 70000', 'objMousedown 70000', 'objMouseup 70000', 'objClick 70000'])
  heard.length = 0
  // A release beside the press ends a drag.
  point(canvas, 'mousemove', ...left)
  point(canvas, 'mousedown', ...left)
  point(canvas, 'mouseup', left[0] + 1, left[1])
  point(canvas, 'mousemove', 5, 5)
  expect(heard).toEqual(['objUnhover 70000', 'objHover 17', 'objMousedown 17', 'objMouseup 17', 'objUnhover 17'])
})

test('the nearest thing that counts is picked', () => {
  const heard = hear()
  const chair = { objType: 4, objId: 9, templateType: 'GEOMETRY' as const, texts: [] }
  const unseen = createSquareGeometry([{ x: 0, side: 4 }], { materialName: 'invisible' })
  const plan = createSquareGeometry([{ x: 10, z: 2 }], { objType: workspace, objId: 18, viewMode: 2 })
  const model = createGraphModel([room(17, { x: 0 }), room(70000, { x: 10 }), plan], {
    templates: [{ ...chair, geometries: [unseen] }],
    templateInstances: [
      createTemplateInstance({ objType: component, objId: 5, position: vector(3, 3, 1) }),
      createTemplateInstance({ objType: component, objId: 6, position: vector(13, 3, 1) }),
    ],
  })
  show(model, { hoverables: [{ objType: workspace }, { objType: component, objId: 5 }] })
  const canvas = renderer().domElement
  const clicked = (x: number, y: number) => {
    heard.length = 0
    tap(canvas, x, y)
    return heard.find(line => line.startsWith('objClick'))
  }
  // The component is invisible and counts; the other one isn't listed; the upper room is seen only in three dimensions.
  expect([clicked(...left), clicked(...right)]).toEqual(['objClick 5', 'objClick 70000'])
  gScene(scene, 'disableTriggersForHoverable', { objType: component })
  gScene(scene, 'enableTriggersForHoverable', { objType: component, objId: 5 })
  expect(clicked(...left)).toBe('objClick 17')
  gScene(scene, 'enableTriggersForHoverable', { objType: component })
  expect(clicked(...left)).toBe('objClick 5')
  gScene(scene, 'hideObj', component, 5)
  expect(clicked(...left)).toBe('objClick 17')
  gScene(scene, 'cameraType', CT3D)
  expect(clicked(...right)).toBe('objClick 18')
})

test('what hangs on an object is told by its name', () => {
  show()
  const flag = new Mesh(new PlaneGeometry(4, 4).translate(5, 5, 1))
  gScene(scene, 'addObjExtra', 1, 1, 'flag', flag, true)
  const clicks: unknown[] = []
  listen(scene, 'objClick', ({ detail }) => clicks.push({ ...detail, point: detail.point.toArray().map(Math.round) }))
  tap(renderer().domElement, 110, 100)
  gScene(scene, 'removeObjExtra', 1, 1, 'flag')
  tap(renderer().domElement, 110, 100)
  expect(clicks).toEqual([
    { isExtra: true, parentObjType: 1, parentObjId: 1, extraName: 'flag', point: [5, 5, 1] },
    { objType: workspace, objId: 17, point: [5, 5, 0] },
  ])
})

test('each camera shows its own layers, fits the model and follows another size', async () => {
  const flat = createSquareGeometry([{ x: 0, z: 1, color: [1, 0, 0] }], { viewMode: 1 })
  const spatial = createSquareGeometry([{ x: 10, z: 1, color: [0, 1, 0] }], { viewMode: 2 })
  show(createGraphModel([room(17, { x: 0 }), room(18, { x: 10 }), flat, spatial]))
  const types: number[] = []
  listen(scene, 'cameraTypeChanged', ({ detail }) => types.push(detail.cameraType))
  expect([await colorAt(...left), await colorAt(...right)]).toEqual(['#ff0000', '#0000ff'])
  const plan = gScene(scene, 'getCamera') as OrthographicCamera
  expect([plan.right, plan.top, ...plan.position.toArray().map(Math.round)]).toEqual([11, 5.5, 10, 5, 30])
  scene.parentElement!.style.height = '400px'
  const { height } = renderer().domElement
  gScene(scene, 'updateRenderSize')
  expect([plan.right, plan.top]).toEqual([5.5, 5.5])
  // With another size it is blank until it is drawn, which is before the browser shows it.
  expect(renderer().domElement.height).toBe(height)
  await null
  expect(renderer().domElement.height).toBe(2 * height)

  gScene(scene, 'cameraType', CT3D)
  expect([await colorAt(100, 200), await colorAt(300, 200)]).toEqual(['#0000ff', '#00ff00'])
  const camera = gScene(scene, 'getCamera') as PerspectiveCamera
  expect([camera.fov, camera.far, camera.up.z, gScene(scene, 'cameraType')]).toEqual([65, 10000, 1, CT3D])
  gScene(scene, 'cameraType', FPS, vector(2, 3, 1.6))
  const walker = gScene(scene, 'getCamera')!
  expect(walker.getWorldDirection(new Vector3()).y).toBeCloseTo(1)
  gScene(scene, 'cameraType', CT2D)
  expect(types).toEqual([CT3D, FPS, CT2D])
  expect(gScene(scene, 'getScene')!.children).toHaveLength(1)
})

test('a view without a size is fitted when it has one, and an empty model leaves the camera alone', () => {
  const frame = document.createElement('div')
  frame.style.cssText = 'position:absolute; width:0; height:0'
  document.body.append(frame)
  scene = newGScene(frame)
  gScene(scene, 'setModel', rooms())
  frame.style.cssText = 'position:absolute; width:400px; height:200px'
  gScene(scene, 'updateRenderSize')
  expect((gScene(scene, 'getCamera') as OrthographicCamera).right).toBeCloseTo(11)
  gScene(scene, 'hideObj', 1, 1)
  gScene(scene, 'resetCameraToAll')
  expect(gScene(scene, 'getCamera')!.position.toArray().map(Math.round)).toEqual([10, 5, 30])
})

test('a building that brings no materials is no mistake', () => {
  const error = vi.spyOn(console, 'error')
  show(createGraphModel([], { materials: [] }))
  expect(error).not.toHaveBeenCalled()
})

test('many small things are a few calls, and each can still be hidden, moved and coloured', async () => {
  const seat = createSquareGeometry([{ x: 0, side: 1, color: [0, 1, 0] }])
  const template = { objType: 4, objId: 9, templateType: 'GEOMETRY' as const, geometries: [seat], texts: [] }
  const fields = Array.from({ length: 200 }, (_, index) => ({ x: index % 20, y: Math.floor(index / 20) }))
  const model = createGraphModel(
    fields.map(({ x, y }, index) => room(index + 1, { x, y, side: 1 })),
    {
      templates: [template],
      templateInstances: fields.map(({ x, y }, index) =>
        createTemplateInstance({ objType: component, objId: index + 1, position: vector(x, y + 100) }),
      ),
    },
  )
  show(model)
  gScene(scene, 'resetCameraToBox', new Box3(new Vector3(0, 0, 0), new Vector3(20, 10, 0)))
  const first = [28, 190] as const
  const second = [46, 190] as const
  expect(await colorAt(...first)).toBe('#0000ff')
  expect(renderer().info.render.calls).toBe(2)

  gScene(scene, 'setObjTopColor', workspace, 1, '#ff0000')
  expect([await colorAt(...first), await colorAt(...second)]).toEqual(['#ff0000', '#0000ff'])
  const { m: coloured } = gScene(scene, 'getGModel')!.objTable[`${workspace}_1`] as MeshEntry
  expect(coloured.geometry.getAttribute('color')).toMatchObject({ updateRanges: [] })
  gScene(scene, 'hideObj', workspace, 2)
  expect([await colorAt(...first), await colorAt(...second)]).toEqual(['#ff0000', '#eef2f6'])
  gScene(scene, 'setObjPosition', component, 1, vector(1, 0))
  expect(await colorAt(...second)).toBe('#00ff00')
  gScene(scene, 'setObjTopColor', component, 1, '#7aa6d1')
  expect(await colorAt(...second)).toBe('#7aa6d1')
  gScene(scene, 'resetObjTopColor', component, 1)
  gScene(scene, 'resetObjPosition', workspace, 2)
  expect(await colorAt(...second)).toBe('#00ff00')
})

test('copies keep their places in a building that stands at survey coordinates', async () => {
  const seat = createSquareGeometry([{ x: 0, side: 0.4, color: [0, 1, 0] }])
  const seats = createGraphModel([], {
    position: vector(597000.1, 6643000.1),
    templates: [{ objType: 4, objId: 9, templateType: 'GEOMETRY', geometries: [seat], texts: [] }],
    templateInstances: [0, 0.8, 1.6].map(x => createTemplateInstance({ position: vector(x, 0.3) })),
  })
  show(seats, { cameraType: CT3D })
  expect(await Promise.all([40, 120, 200, 280, 360].map(x => colorAt(x, 100)))).toEqual([
    '#00ff00',
    '#eef2f6',
    '#00ff00',
    '#eef2f6',
    '#00ff00',
  ])
})

test('what is changed right before a frame sees where the camera looks in that frame', async () => {
  // The camera turns at once.
  vi.spyOn(window, 'matchMedia').mockReturnValue(Object.assign(new EventTarget(), { matches: true }) as MediaQueryList)
  const lags: number[] = []
  function beforeDraw() {
    const { quaternion, matrixWorld } = gScene(scene, 'getCamera')!
    const hasTurned = quaternion.angleTo(new Quaternion()) > 0.2
    if (hasTurned) lags.push(quaternion.angleTo(new Quaternion().setFromRotationMatrix(matrixWorld)))
  }
  show(rooms(), { cameraType: CT3D, beforeDraw })
  gScene(scene, 'approachObj', 1, 1)
  await until(() => lags.length > 0)
  expect(lags[0]).toBeCloseTo(0)
})

test('the shades of small things are drawn when one is near enough to see them', async () => {
  const [surface] = createGraphModel([]).materials
  const shade = createSquareGeometry([{ x: 0, side: 1 }], { materialName: 'shade' })
  const shades = (side: number) =>
    createGraphModel([], {
      materials: [{ ...surface!, name: 'shade', transparent: true, opacity: 0.07 }],
      templates: [{ objType: 4, objId: 9, templateType: 'GEOMETRY', geometries: [shade], texts: [] }],
      templateInstances: [0, 200].map(x =>
        createTemplateInstance({ position: vector(x, 0), scale: vector(side, side, 1) }),
      ),
    })
  show(shades(1))
  const callsFor = async (width: number) => {
    gScene(scene, 'resetCameraToBox', new Box3(new Vector3(0, 0, 0), new Vector3(width, width / 2, 0)))
    await framesAfter(() => {})
    return renderer().info.render.calls
  }
  expect([await callsFor(200), await callsFor(20), await callsFor(200)]).toEqual([0, 1, 0])
  show(shades(50))
  expect(await callsFor(200)).toBe(1)
})

test('the gizmo moves a copy, and tells at the end of the drag how far', async () => {
  show()
  const told: unknown[] = []
  listen(scene, 'transformationStart', ({ detail }) => told.push(detail.objs))
  listen(scene, 'transformationPerformed', ({ detail }) => {
    const [{ objId, transformation }] = detail.transformations as [(typeof detail.transformations)[0]]
    told.push([objId, transformation.position.toArray().map(Math.round), Math.abs(transformation.degrees.z)])
  })
  gScene(scene, 'enableTransformControls', 1, 1, { objType: workspace, objId: 17 })
  const helpers = () => gScene(scene, 'getScene')!.children.length - 1
  expect(helpers()).toBe(0)
  gScene(scene, 'setTransformationControlsMode', 'translate')
  gScene(scene, 'transformationControlsTranslationSnap', 2)
  await nextFrame()

  // The room's copy and its gizmo stand at the corner that the room is placed by. The handle of x points to the right.
  const canvas = renderer().domElement
  const metre = 400 / 22
  const drag = (type: string, metres: number, more: PointerEventInit) =>
    canvas.dispatchEvent(
      new PointerEvent(type, { clientX: metre * (1 + metres), clientY: 191, pointerId: 1, bubbles: true, ...more }),
    )
  vi.spyOn(canvas, 'setPointerCapture').mockImplementation(() => {})
  drag('pointermove', 1, { pointerType: 'mouse' })
  drag('pointerdown', 1, { pointerType: 'mouse', buttons: 1 })
  drag('pointermove', 5, { pointerType: 'mouse', button: -1, buttons: 1 })
  drag('pointerup', 5, { pointerType: 'mouse' })
  expect(told).toEqual([[{ objType: workspace, objId: 17 }], [17, [4, 0, 0], 0]])
  expect(gScene(scene, 'getObjPosition', workspace, 17)!.toArray()).toEqual([0, 0, 0])

  expect(await framesAfter(() => {})).toBe(0)
  gScene(scene, 'hideTransformControls')
  expect(helpers()).toBe(0)
  gScene(scene, 'showTransformControls')
  expect(helpers()).toBe(1)
  gScene(scene, 'disableTransformControls')
  gScene(scene, 'showTransformControls')
  expect(helpers()).toBe(0)
})

test('somebody in the first person walks by the keys, until any scene changes its camera', async () => {
  show()
  gScene(scene, 'cameraType', FPS, vector(5, 1, 1.6))
  const camera = gScene(scene, 'getCamera')!
  const press = (type: string, key: string) => document.dispatchEvent(new KeyboardEvent(type, { key }))
  press('keydown', 'w')
  await until(() => camera.position.y > 1.5)
  press('keyup', 'w')
  press('keydown', ' ')
  await until(() => camera.position.z > 1.7)
  expect(camera.position.x).toBeCloseTo(5)
  await until(() => camera.position.z === 1.6)
  gScene(scene, 'appendModel', rooms())
  expect(gScene(scene, 'getCamera')).toBe(camera)
  gScene(scene, 'cameraType', CT3D)
  press('keydown', 'w')
  expect(await framesAfter(() => {})).toBe(0)
})

test('the end releases the graphics context, and a later start makes a new one', async () => {
  const lost = vi.spyOn(console, 'warn')
  for (let opened = 0; opened < 18; opened++) {
    show()
    await nextFrame()
    gScene(scene, 'destroy')
    gScene(scene, 'destroy')
    scene.parentElement!.remove()
  }
  expect(lost).not.toHaveBeenCalled()
  document.body.append(scene.parentElement!)
  expect(scene.querySelector('canvas')).toBeNull()
  gScene(scene, 'forceRender')
  gScene(scene, 'startRendering')
  expect(await colorAt(...left)).toBe('#0000ff')
  const [former] = [renderer()]
  gScene(scene, 'init', { onReady: () => expect(document.getElementById(scene.id)).toBe(scene) })
  expect([former.getContext().isContextLost(), scene.querySelectorAll('canvas').length]).toEqual([true, 1])
})

function hear(): string[] {
  const heard: string[] = []
  const names = ['objHover', 'objUnhover', 'objMousedown', 'objMouseup', 'objClick'] as const
  for (const name of names) {
    listen(document.body, name, ({ detail }) => heard.push(`${name} ${'objId' in detail && detail.objId}`))
  }
  return heard
}

function point(target: Element, type: string, clientX: number, clientY: number): void {
  target.dispatchEvent(new MouseEvent(type, { clientX, clientY, bubbles: true }))
}

function tap(target: Element, x: number, y: number): void {
  for (const type of ['mousemove', 'mousedown', 'mouseup']) point(target, type, x, y)
}
