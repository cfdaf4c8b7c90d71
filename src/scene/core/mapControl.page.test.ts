import { OrthographicCamera, PerspectiveCamera, Plane, Raycaster, Vector3 } from 'three'
import { afterEach, expect, test } from 'vitest'
import type { CameraControl } from './cameraControl.ts'
import { createMapControl } from './mapControl.ts'
import { toDeviceCoordinates } from './sceneRaycaster.ts'

type SceneCamera = PerspectiveCamera | OrthographicCamera

let canvas: HTMLCanvasElement
let control: CameraControl

function createControl(camera: SceneCamera, keepsGroundUnderPointer = true): void {
  canvas = document.createElement('canvas')
  canvas.style.cssText = 'position:absolute; left:0; top:0; width:400px; height:300px'
  document.body.append(canvas)
  camera.up.set(0, 0, 1)
  control = createMapControl(camera, canvas, { zoomSpeed: 0.2, keepsGroundUnderPointer })
}

afterEach(() => {
  control.dispose()
  canvas.remove()
})

function createViewFromAbove(keepsGroundUnderPointer?: boolean): SceneCamera {
  const camera = new OrthographicCamera(-20, 20, 15, -15, -500, 10000)
  createControl(camera, keepsGroundUnderPointer)
  control.setPose({ position: { x: 50, y: 30, z: 30 }, target: { x: 50, y: 30, z: 0 } })
  return camera
}

function createViewFromSide(keepsGroundUnderPointer?: boolean): SceneCamera {
  const camera = new PerspectiveCamera(65, 4 / 3, 0.1, 10000)
  createControl(camera, keepsGroundUnderPointer)
  control.setPose({ position: { x: 50, y: -10, z: 40 }, target: { x: 50, y: 30, z: 0 } })
  return camera
}

/** Returns the coordinates of the ground under a point of the screen, to the centimetre. */
function groundAt(camera: SceneCamera, clientX: number, clientY: number): string {
  const raycaster = new Raycaster()
  camera.updateMatrixWorld()
  raycaster.setFromCamera(toDeviceCoordinates({ clientX, clientY }, canvas), camera)
  const ground = raycaster.ray.intersectPlane(new Plane(new Vector3(0, 0, 1)), new Vector3())!
  return ground
    .toArray()
    .map(coordinate => (Math.round(coordinate * 100) / 100 + 0).toFixed(2))
    .join(' ')
}

/** A position in the page, in pixels. */
type ClientPoint = readonly [clientX: number, clientY: number]

function dispatchPointer(type: string, [clientX, clientY]: ClientPoint, options: PointerEventInit): void {
  const target = type === 'pointerdown' ? canvas : document
  target.dispatchEvent(new PointerEvent(type, { clientX, clientY, bubbles: true, cancelable: true, ...options }))
}

/** Moves several fingers at the same time, each along its own path. */
function moveFingers(...paths: ClientPoint[][]): void {
  const dispatchForAll = (type: string, step: number, buttons = 1) => {
    for (const [index, path] of paths.entries()) {
      dispatchPointer(type, path.at(step)!, { pointerId: index + 1, pointerType: 'touch', buttons })
    }
  }
  dispatchForAll('pointerdown', 0)
  for (let step = 1; step < paths[0]!.length; step++) {
    dispatchForAll('pointermove', step)
    control.update(0.016)
  }
  dispatchForAll('pointerup', -1, 0)
  control.update(0.016)
}

function dragMouse(button: 0 | 2, from: ClientPoint, to: ClientPoint): void {
  const options = { pointerId: 1, pointerType: 'mouse', button, buttons: button === 0 ? 1 : 2 }
  dispatchPointer('pointerdown', from, options)
  dispatchPointer('pointermove', to, options)
  control.update(0.016)
  dispatchPointer('pointerup', to, { ...options, buttons: 0 })
}

const turnWheel = (deltaY: number, [clientX, clientY]: ClientPoint) => {
  canvas.dispatchEvent(new WheelEvent('wheel', { deltaY, clientX, clientY, bubbles: true, cancelable: true }))
  control.update(0.016)
}

for (const [direction, createView] of [
  ['from above', createViewFromAbove],
  ['from the side', createViewFromSide],
] as const) {
  test(`${direction}, zooming keeps the ground under the fingers or the pointer`, () => {
    const camera = createView()
    const groundBetweenFingers = groundAt(camera, 150, 200)
    moveFingers([[100, 200], [80, 200], [50, 210]], [[200, 200], [240, 200], [290, 210]]) // biome-ignore format: one path per finger
    expect(groundAt(camera, 170, 210)).toBe(groundBetweenFingers)
    const groundUnderPointer = groundAt(camera, 300, 100)
    turnWheel(-100, [300, 100])
    turnWheel(250, [300, 100])
    expect(groundAt(camera, 300, 100)).toBe(groundUnderPointer)
  })
}

test('from above, one finger or the left button drags the ground, which stops at once when released', () => {
  const camera = createViewFromAbove()
  const grabbedGround = groundAt(camera, 100, 100)
  moveFingers([[100, 100], [140, 130], [250, 170]]) // biome-ignore format: one path per finger
  expect(groundAt(camera, 250, 170)).toBe(grabbedGround)
  dragMouse(0, [250, 170], [40, 60])
  expect(groundAt(camera, 40, 60)).toBe(grabbedGround)
  control.update(1)
  expect(groundAt(camera, 40, 60)).toBe(grabbedGround)
})

test('from the side, one finger or the left button rotates the view, and the right button drags the ground', () => {
  const camera = createViewFromSide()
  const middle = groundAt(camera, 200, 150)
  moveFingers([[100, 100], [140, 100], [250, 100]]) // biome-ignore format: one path per finger
  const rotatedPosition = camera.position.clone()
  expect([groundAt(camera, 200, 150), Math.round(rotatedPosition.z)]).toEqual([middle, 40])
  expect(rotatedPosition.x).not.toBeCloseTo(50)
  dragMouse(0, [100, 100], [140, 100])
  expect(camera.position.x).not.toBeCloseTo(rotatedPosition.x)
  const grabbedGround = groundAt(camera, 100, 200)
  dragMouse(2, [100, 200], [180, 160])
  expect(groundAt(camera, 180, 160)).toBe(grabbedGround)
})

test('one notch of the wheel zooms in by a fifth, or according to `zoomSpeed` without `keepsGroundUnderPointer`', () => {
  const camera = createViewFromAbove()
  turnWheel(-100, [200, 150])
  expect(camera.zoom).toBeCloseTo(1.2)
  control.dispose()
  const slow = createViewFromAbove(false)
  turnWheel(-100, [200, 150])
  expect(slow.zoom).toBeGreaterThan(1)
  expect(slow.zoom).toBeLessThan(1.1)
  // Even without `keepsGroundUnderPointer`, one finger drags the ground.
  const grabbedGround = groundAt(slow, 100, 100)
  moveFingers([[100, 100], [100, 100], [180, 140]]) // biome-ignore format: one path per finger
  expect(groundAt(slow, 180, 140)).toBe(grabbedGround)
})

test('an animation ends at its destination, or where the user interrupts it', () => {
  const camera = createViewFromSide()
  const destination = { position: { x: 0, y: -20, z: 20 }, target: { x: 0, y: 0, z: 0 } }
  control.animateTo(destination, 0.4)
  control.update(0.2)
  expect(camera.position.x).toBeGreaterThan(5)
  control.update(0.2)
  expect(camera.position.toArray().map(Math.round)).toEqual([0, -20, 20])
  control.animateTo({ ...destination, target: { x: 50, y: 0, z: 0 } }, 0.4)
  control.update(0.1)
  dispatchPointer('pointerdown', [5, 5], { pointerId: 1, pointerType: 'touch', buttons: 1 })
  const stopped = camera.position.clone()
  control.update(0.3)
  expect(camera.position.distanceTo(stopped)).toBeCloseTo(0)
  control.animateTo(destination, 0)
  expect(camera.position.toArray().map(Math.round)).toEqual([0, -20, 20])
})

test('a view from straight above has north at the top, and an animation to the south only tilts it', () => {
  const camera = new PerspectiveCamera(65, 4 / 3, 0.1, 10000)
  createControl(camera)
  const target = { x: 50, y: 5, z: 0 }
  for (const z of [12, 24, 48]) {
    control.setPose({ position: { ...target, z }, target })
    control.animateTo({ position: { x: 50, y: -20, z: 50 }, target }, 0.4)
    for (const step of [0, 0.1, 0.2]) {
      control.update(step)
      expect(new Vector3(0, 1, 0).applyQuaternion(camera.quaternion).y).toBeGreaterThan(0.7)
    }
  }
})
