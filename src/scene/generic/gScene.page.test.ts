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

/** The object types of rooms and furniture. */
const workspace = 3
const component = 6
const { CT2D, CT3D, FPS } = gScene.cameraType

const createRoom = (objId: number, square: Square) => createSquareGeometry([square], { objType: workspace, objId })

/** Returns a model with two rooms side by side: 17 on the left and 70,000 on the right. */
const createTwoRooms = () => createGraphModel([createRoom(17, { x: 0 }), createRoom(70000, { x: 10 })])

let scene: HTMLElement

/** On a busy machine, a frame can take a second. */
const waitUntil = (condition: () => boolean) => vi.waitUntil(condition, { timeout: 15_000 })

/** Shows the model in a scene of 400 × 200 pixels. */
function showScene(model: GModel = createTwoRooms(), options: GSceneOptions = {}): HTMLElement {
  const container = document.createElement('div')
  container.style.cssText = 'position:absolute; top:0; left:0; width:400px; height:200px'
  document.body.append(container)
  scene = newGScene(container, { hoverables: [{ objType: workspace }], ...options })
  gScene(scene, 'setModel', model)
  return scene
}

afterEach(() => {
  gScene(document.querySelectorAll('[data-role="gScene"]'), 'destroy')
  document.body.replaceChildren()
  vi.restoreAllMocks()
})

const nextFrame = () => new Promise(resolve => requestAnimationFrame(resolve))

const getRenderer = () => gScene(scene, 'getRenderer')!
const countRenderedFrames = () => getRenderer().info.render.frame

/** Returns the number of frames that are rendered because of the change. */
async function countFramesAfter(change: () => void): Promise<number> {
  for (let frame = 0; frame < 3; frame++) await nextFrame()
  const countBefore = countRenderedFrames()
  change()
  for (let frame = 0; frame < 5; frame++) await nextFrame()
  return countRenderedFrames() - countBefore
}

/** Returns the colour of a pixel in the next frame. */
async function colorAt(x: number, y: number): Promise<string> {
  contextOf(scene).loop.requestRender()
  await nextFrame()
  const gl = getRenderer().getContext()
  const ratio = getRenderer().getPixelRatio()
  const pixel = new Uint8Array(4)
  gl.readPixels(x * ratio, gl.drawingBufferHeight - y * ratio - 1, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, pixel)
  return `#${[...pixel.slice(0, 3)].map(part => part.toString(16).padStart(2, '0')).join('')}`
}

/** Positions in the left and in the right room. */
const left = [100, 100] as const
const right = [300, 100] as const

test('renders one frame for each change, except for `appendModel` and while rendering is stopped', async () => {
  showScene()
  expect(await countFramesAfter(() => {})).toBe(0)
  expect(await countFramesAfter(() => gScene(scene, 'forceRender'))).toBe(1)
  expect(await countFramesAfter(() => gScene(scene, 'setObjTopColor', workspace, 17, '#ff0000'))).toBe(1)
  expect(await countFramesAfter(() => gScene(scene, 'appendModel', createTwoRooms()))).toBe(0)
  expect(await countFramesAfter(() => gScene(scene, 'stopRendering'))).toBe(0)
  expect(await countFramesAfter(() => gScene(scene, 'forceRender'))).toBe(0)
  expect(await countFramesAfter(() => gScene(scene, 'startRendering'))).toBe(1)
})

test('shows the top colour, or else the fill colour, or else the colour of the model', async () => {
  showScene()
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

test('raises events for the object under the pointer, also if its id is greater than 65,535', () => {
  const events = recordPointerEvents()
  showScene()
  const canvas = getRenderer().domElement
  tap(canvas, ...right)
  expect(events).toEqual(['objHover 70000', 'objMousedown 70000', 'objMouseup 70000', 'objClick 70000'])
  events.length = 0
  // Releasing the mouse at another position ends a drag, and isn't a click.
  dispatchMouse(canvas, 'mousemove', ...left)
  dispatchMouse(canvas, 'mousedown', ...left)
  dispatchMouse(canvas, 'mouseup', left[0] + 1, left[1])
  dispatchMouse(canvas, 'mousemove', 5, 5)
  expect(events).toEqual(['objUnhover 70000', 'objHover 17', 'objMousedown 17', 'objMouseup 17', 'objUnhover 17'])
})

test('a click is for the nearest object that is visible and enabled', () => {
  const events = recordPointerEvents()
  const chairTemplate = { objType: 4, objId: 9, templateType: 'GEOMETRY' as const, texts: [] }
  const invisibleShape = createSquareGeometry([{ x: 0, side: 4 }], { materialName: 'invisible' })
  const roomIn3D = createSquareGeometry([{ x: 10, z: 2 }], { objType: workspace, objId: 18, viewMode: 2 })
  const model = createGraphModel([createRoom(17, { x: 0 }), createRoom(70000, { x: 10 }), roomIn3D], {
    templates: [{ ...chairTemplate, geometries: [invisibleShape] }],
    templateInstances: [
      createTemplateInstance({ objType: component, objId: 5, position: vector(3, 3, 1) }),
      createTemplateInstance({ objType: component, objId: 6, position: vector(13, 3, 1) }),
    ],
  })
  showScene(model, { hoverables: [{ objType: workspace }, { objType: component, objId: 5 }] })
  const canvas = getRenderer().domElement
  const click = (x: number, y: number) => {
    events.length = 0
    tap(canvas, x, y)
    return events.find(event => event.startsWith('objClick'))
  }
  // Component 5 receives clicks although its material is invisible. Component 6 isn't in `hoverables`, and room 18 is
  // only visible in 3D.
  expect([click(...left), click(...right)]).toEqual(['objClick 5', 'objClick 70000'])
  gScene(scene, 'disableTriggersForHoverable', { objType: component })
  gScene(scene, 'enableTriggersForHoverable', { objType: component, objId: 5 })
  expect(click(...left)).toBe('objClick 17')
  gScene(scene, 'enableTriggersForHoverable', { objType: component })
  expect(click(...left)).toBe('objClick 5')
  gScene(scene, 'hideObj', component, 5)
  expect(click(...left)).toBe('objClick 17')
  gScene(scene, 'cameraType', CT3D)
  expect(click(...right)).toBe('objClick 18')
})

test('a click on an extra names the extra and the object that it belongs to', () => {
  showScene()
  const flag = new Mesh(new PlaneGeometry(4, 4).translate(5, 5, 1))
  gScene(scene, 'addObjExtra', 1, 1, 'flag', flag, true)
  const pole = new Mesh(new PlaneGeometry(4, 4).translate(15, 5, 1))
  gScene(scene, 'addObjExtra', 1, 1, 'pole', pole, true)
  const hoveredNames: unknown[] = []
  listen(scene, 'objHover', ({ detail }) => hoveredNames.push('isExtra' in detail && detail.extraName))
  const clicks: unknown[] = []
  listen(scene, 'objClick', ({ detail }) => clicks.push({ ...detail, point: detail.point.toArray().map(Math.round) }))
  dispatchMouse(getRenderer().domElement, 'mousemove', 290, 100)
  tap(getRenderer().domElement, 110, 100)
  expect(hoveredNames).toEqual(['pole', 'flag'])
  gScene(scene, 'removeObjExtra', 1, 1, 'flag')
  tap(getRenderer().domElement, 110, 100)
  expect(clicks).toEqual([
    { isExtra: true, parentObjType: 1, parentObjId: 1, extraName: 'flag', point: [5, 5, 1] },
    { objType: workspace, objId: 17, point: [5, 5, 0] },
  ])
})

test('each camera shows its own layers, fits the model into the view, and adapts to a new size', async () => {
  const shapeIn2D = createSquareGeometry([{ x: 0, z: 1, color: [1, 0, 0] }], { viewMode: 1 })
  const shapeIn3D = createSquareGeometry([{ x: 10, z: 1, color: [0, 1, 0] }], { viewMode: 2 })
  showScene(createGraphModel([createRoom(17, { x: 0 }), createRoom(18, { x: 10 }), shapeIn2D, shapeIn3D]))
  const cameraTypes: number[] = []
  listen(scene, 'cameraTypeChanged', ({ detail }) => cameraTypes.push(detail.cameraType))
  expect([await colorAt(...left), await colorAt(...right)]).toEqual(['#ff0000', '#0000ff'])
  const camera2D = gScene(scene, 'getCamera') as OrthographicCamera
  expect([camera2D.right, camera2D.top, ...camera2D.position.toArray().map(Math.round)]).toEqual([11, 5.5, 10, 5, 30])
  scene.parentElement!.style.height = '400px'
  const { height } = getRenderer().domElement
  gScene(scene, 'updateRenderSize')
  expect([camera2D.right, camera2D.top]).toEqual([5.5, 5.5])
  // Resizing clears the canvas, so it only gets its new size when the next frame is rendered: in a microtask.
  expect(getRenderer().domElement.height).toBe(height)
  await null
  expect(getRenderer().domElement.height).toBe(2 * height)

  gScene(scene, 'cameraType', CT3D)
  expect([await colorAt(100, 200), await colorAt(300, 200)]).toEqual(['#0000ff', '#00ff00'])
  const camera3D = gScene(scene, 'getCamera') as PerspectiveCamera
  expect([camera3D.fov, camera3D.far, camera3D.up.z, gScene(scene, 'cameraType')]).toEqual([65, 10000, 1, CT3D])
  scene.parentElement!.style.height = '200px'
  gScene(scene, 'updateRenderSize')
  expect(camera3D.aspect).toBe(2)
  gScene(scene, 'cameraType', FPS, vector(2, 3, 1.6))
  const firstPersonCamera = gScene(scene, 'getCamera')!
  expect(firstPersonCamera.getWorldDirection(new Vector3()).y).toBeCloseTo(1)
  gScene(scene, 'cameraType', CT2D)
  const unknownType = 9 as never
  gScene(scene, 'cameraType', unknownType)
  gScene(scene, 'cameraType', CT2D)
  expect(cameraTypes).toEqual([CT3D, FPS, CT2D, unknownType, CT2D])
  expect(gScene(scene, 'getScene')!.children).toHaveLength(1)
})

test('fits the model when the element gets a size, and doesn’t move the camera if nothing is visible', () => {
  const container = document.createElement('div')
  container.style.cssText = 'position:absolute; width:0; height:0'
  document.body.append(container)
  scene = newGScene(container)
  gScene(scene, 'setModel', createTwoRooms())
  container.style.cssText = 'position:absolute; width:400px; height:200px'
  gScene(scene, 'updateRenderSize')
  expect((gScene(scene, 'getCamera') as OrthographicCamera).right).toBeCloseTo(11)
  gScene(scene, 'hideObj', 1, 1)
  gScene(scene, 'resetCameraToAll')
  expect(gScene(scene, 'getCamera')!.position.toArray().map(Math.round)).toEqual([10, 5, 30])
})

test('accepts a model without materials', () => {
  const error = vi.spyOn(console, 'error')
  showScene(createGraphModel([], { materials: [] }))
  expect(error).not.toHaveBeenCalled()
})

test('renders many small objects with two draw calls, and can still hide, move and colour each of them', async () => {
  const seatShape = createSquareGeometry([{ x: 0, side: 1, color: [0, 1, 0] }])
  const template = { objType: 4, objId: 9, templateType: 'GEOMETRY' as const, geometries: [seatShape], texts: [] }
  const positions = Array.from({ length: 200 }, (_, index) => ({ x: index % 20, y: Math.floor(index / 20) }))
  const model = createGraphModel(
    positions.map(({ x, y }, index) => createRoom(index + 1, { x, y, side: 1 })),
    {
      templates: [template],
      templateInstances: positions.map(({ x, y }, index) =>
        createTemplateInstance({ objType: component, objId: index + 1, position: vector(x, y + 100) }),
      ),
    },
  )
  showScene(model)
  gScene(scene, 'resetCameraToBox', new Box3(new Vector3(0, 0, 0), new Vector3(20, 10, 0)))
  const firstPosition = [28, 190] as const
  const secondPosition = [46, 190] as const
  expect(await colorAt(...firstPosition)).toBe('#0000ff')
  expect(getRenderer().info.render.calls).toBe(2)

  gScene(scene, 'setObjTopColor', workspace, 1, '#ff0000')
  expect([await colorAt(...firstPosition), await colorAt(...secondPosition)]).toEqual(['#ff0000', '#0000ff'])
  const { m: colouredRoom } = gScene(scene, 'getGModel')!.objTable[`${workspace}_1`] as MeshEntry
  expect(colouredRoom.geometry.getAttribute('color')).toMatchObject({ updateRanges: [] })
  gScene(scene, 'hideObj', workspace, 2)
  expect([await colorAt(...firstPosition), await colorAt(...secondPosition)]).toEqual(['#ff0000', '#eef2f6'])
  gScene(scene, 'setObjPosition', component, 1, vector(1, 0))
  expect(await colorAt(...secondPosition)).toBe('#00ff00')
  gScene(scene, 'setObjTopColor', component, 1, '#7aa6d1')
  expect(await colorAt(...secondPosition)).toBe('#7aa6d1')
  gScene(scene, 'resetObjTopColor', component, 1)
  gScene(scene, 'resetObjPosition', workspace, 2)
  expect(await colorAt(...secondPosition)).toBe('#00ff00')
})

test('copies of a shape are at their exact positions even if the building is far from the origin', async () => {
  const seatShape = createSquareGeometry([{ x: 0, side: 0.4, color: [0, 1, 0] }])
  const model = createGraphModel([], {
    position: vector(597000.1, 6643000.1),
    templates: [{ objType: 4, objId: 9, templateType: 'GEOMETRY', geometries: [seatShape], texts: [] }],
    templateInstances: [0, 0.8, 1.6].map(x => createTemplateInstance({ position: vector(x, 0.3) })),
  })
  showScene(model, { cameraType: CT3D })
  expect(await Promise.all([40, 120, 200, 280, 360].map(x => colorAt(x, 100)))).toEqual([
    '#00ff00',
    '#eef2f6',
    '#00ff00',
    '#eef2f6',
    '#00ff00',
  ])
})

test('`beforeDraw` gets the camera’s matrix for the frame that is rendered next', async () => {
  // With reduced motion, the camera moves without an animation.
  vi.spyOn(window, 'matchMedia').mockReturnValue(Object.assign(new EventTarget(), { matches: true }) as MediaQueryList)
  const angleDifferences: number[] = []
  function beforeDraw() {
    const { quaternion, matrixWorld } = gScene(scene, 'getCamera')!
    const hasRotated = quaternion.angleTo(new Quaternion()) > 0.2
    if (hasRotated) angleDifferences.push(quaternion.angleTo(new Quaternion().setFromRotationMatrix(matrixWorld)))
  }
  showScene(createTwoRooms(), { cameraType: CT3D, beforeDraw })
  gScene(scene, 'approachObj', 1, 1)
  await waitUntil(() => angleDifferences.length > 0)
  expect(angleDifferences[0]).toBeCloseTo(0)
})

test('only renders the shadows of small objects if they are large enough to be seen', async () => {
  const [opaqueMaterial] = createGraphModel([]).materials
  const shadowShape = createSquareGeometry([{ x: 0, side: 1 }], { materialName: 'shadow' })
  const createShadows = (side: number) =>
    createGraphModel([], {
      materials: [{ ...opaqueMaterial!, name: 'shadow', transparent: true, opacity: 0.07 }],
      templates: [{ objType: 4, objId: 9, templateType: 'GEOMETRY', geometries: [shadowShape], texts: [] }],
      templateInstances: [0, 200].map(x =>
        createTemplateInstance({ position: vector(x, 0), scale: vector(side, side, 1) }),
      ),
    })
  showScene(createShadows(1))
  const countDrawCalls = async (width: number) => {
    gScene(scene, 'resetCameraToBox', new Box3(new Vector3(0, 0, 0), new Vector3(width, width / 2, 0)))
    await countFramesAfter(() => {})
    return getRenderer().info.render.calls
  }
  expect([await countDrawCalls(200), await countDrawCalls(20), await countDrawCalls(200)]).toEqual([0, 1, 0])
  showScene(createShadows(50))
  expect(await countDrawCalls(200)).toBe(1)
})

test('the gizmo moves a copy, and reports the distance at the end of the drag', async () => {
  showScene()
  const eventDetails: unknown[] = []
  listen(scene, 'transformationStart', ({ detail }) => eventDetails.push(detail.objs))
  listen(scene, 'transformationPerformed', ({ detail }) => {
    const [{ objId, transformation }] = detail.transformations as [(typeof detail.transformations)[0]]
    eventDetails.push([objId, transformation.position.toArray().map(Math.round), Math.abs(transformation.degrees.z)])
  })
  gScene(scene, 'enableTransformControls', 1, 1, { objType: workspace, objId: 17 })
  const countGizmos = () => gScene(scene, 'getScene')!.children.length - 1
  expect(countGizmos()).toBe(0)
  gScene(scene, 'setTransformationControlsMode', 'translate')
  gScene(scene, 'transformationControlsTranslationSnap', 2)
  await nextFrame()

  // The gizmo is at the origin of the room, its lower left corner. The handle of the x axis points to the right.
  const canvas = getRenderer().domElement
  const pixelsPerMetre = 400 / 22
  const movePointer = (type: string, metres: number, options: PointerEventInit) =>
    canvas.dispatchEvent(
      new PointerEvent(type, {
        clientX: pixelsPerMetre * (1 + metres),
        clientY: 191,
        pointerId: 1,
        bubbles: true,
        ...options,
      }),
    )
  vi.spyOn(canvas, 'setPointerCapture').mockImplementation(() => {})
  movePointer('pointermove', 1, { pointerType: 'mouse' })
  movePointer('pointerdown', 1, { pointerType: 'mouse', buttons: 1 })
  movePointer('pointermove', 5, { pointerType: 'mouse', button: -1, buttons: 1 })
  movePointer('pointerup', 5, { pointerType: 'mouse' })
  expect(eventDetails).toEqual([[{ objType: workspace, objId: 17 }], [17, [4, 0, 0], 0]])
  expect(gScene(scene, 'getObjPosition', workspace, 17)!.toArray()).toEqual([0, 0, 0])

  expect(await countFramesAfter(() => {})).toBe(0)
  gScene(scene, 'hideTransformControls')
  expect(countGizmos()).toBe(0)
  gScene(scene, 'showTransformControls')
  expect(countGizmos()).toBe(1)
  gScene(scene, 'disableTransformControls')
  gScene(scene, 'showTransformControls')
  expect(countGizmos()).toBe(0)
})

test('in first person, the keys move the camera until a scene switches to another camera', async () => {
  showScene()
  gScene(scene, 'cameraType', FPS, vector(5, 1, 1.6))
  const camera = gScene(scene, 'getCamera')!
  const dispatchKey = (type: string, key: string) => document.dispatchEvent(new KeyboardEvent(type, { key }))
  dispatchKey('keydown', 'w')
  await waitUntil(() => camera.position.y > 1.5)
  dispatchKey('keyup', 'w')
  dispatchKey('keydown', ' ')
  await waitUntil(() => camera.position.z > 1.7)
  expect(camera.position.x).toBeCloseTo(5)
  await waitUntil(() => camera.position.z === 1.6)
  gScene(scene, 'appendModel', createTwoRooms())
  expect(gScene(scene, 'getCamera')).toBe(camera)
  gScene(scene, 'cameraType', CT3D)
  dispatchKey('keydown', 'w')
  expect(await countFramesAfter(() => {})).toBe(0)
})

test('`destroy` releases the WebGL context, and `startRendering` creates a new one', async () => {
  // Browsers warn if a page has too many WebGL contexts.
  const warn = vi.spyOn(console, 'warn')
  for (let sceneCount = 0; sceneCount < 18; sceneCount++) {
    showScene()
    await nextFrame()
    gScene(scene, 'destroy')
    gScene(scene, 'destroy')
    scene.parentElement!.remove()
  }
  expect(warn).not.toHaveBeenCalled()
  document.body.append(scene.parentElement!)
  expect(scene.querySelector('canvas')).toBeNull()
  gScene(scene, 'forceRender')
  gScene(scene, 'startRendering')
  expect(await colorAt(...left)).toBe('#0000ff')
  const previousRenderer = getRenderer()
  gScene(scene, 'init', { onReady: () => expect(document.getElementById(scene.id)).toBe(scene) })
  expect([previousRenderer.getContext().isContextLost(), scene.querySelectorAll('canvas').length]).toEqual([true, 1])
})

/** Returns a list to which each pointer event is added with the id of its object. */
function recordPointerEvents(): string[] {
  const events: string[] = []
  const names = ['objHover', 'objUnhover', 'objMousedown', 'objMouseup', 'objClick'] as const
  for (const name of names) {
    listen(document.body, name, ({ detail }) => events.push(`${name} ${'objId' in detail && detail.objId}`))
  }
  return events
}

function dispatchMouse(target: Element, type: string, clientX: number, clientY: number): void {
  target.dispatchEvent(new MouseEvent(type, { clientX, clientY, bubbles: true }))
}

function tap(target: Element, x: number, y: number): void {
  for (const type of ['mousemove', 'mousedown', 'mouseup']) dispatchMouse(target, type, x, y)
}
