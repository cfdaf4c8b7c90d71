import { afterEach, expect, test, vi } from 'vitest'

// Before the imports, which read the page's version.
vi.hoisted(() => {
  document.documentElement.dataset['framework'] = '2.0'
})

import type { OrthographicCamera, PerspectiveCamera } from 'three'
import { createGraphModel, createSquareGeometry, vector } from '../../../test/graphModels.ts'
import { listen } from '../../core/events.ts'
import { gScene, newGScene } from './gScene.ts'

/** The object type of rooms. */
const workspace = 3

let scene: HTMLElement

/** On a busy machine, a frame can take a second. */
const waitUntil = (condition: () => boolean) => vi.waitUntil(condition, { timeout: 15_000 })

afterEach(() => {
  gScene(scene, 'destroy')
  document.body.replaceChildren()
})

/** Shows two rooms side by side: 17 on the left, and 18 on the right. */
function showScene(): void {
  const container = document.createElement('div')
  container.style.cssText = 'position:absolute; top:0; left:0; width:400px; height:200px'
  document.body.append(container)
  scene = newGScene(container, { hoverables: [{ objType: workspace }] })
  const createRoom = (objId: number, x: number) => createSquareGeometry([{ x }], { objType: workspace, objId })
  gScene(scene, 'setModel', createGraphModel([createRoom(17, 0), createRoom(18, 10)]))
}

test('in framework 2.0, colours are lists of red, green and blue, and later methods don’t exist', () => {
  showScene()
  gScene(scene, 'setObjFillColor', workspace, 17, [1, 0, 0] as never)
  const entry = gScene(scene, 'getGModel')!.objTable[`${workspace}_17`] as { fC: unknown }
  expect(entry.fC).toMatchObject({ color: { r: 1, g: 0, b: 0 } })
  gScene(scene, 'setObjFillColor', workspace, 17, [[1, 0, 0], [0, 0, 1]] as never) // biome-ignore format: two colours
  expect(entry.fC).toHaveLength(2)
  gScene(scene, 'setObjFillColor', workspace, 17, 0xff0000)
  expect(entry.fC).toBeNull()
  for (const method of ['isObjHidden', 'getScene', 'enableTransformControls'] as const) {
    expect(() => gScene(scene, method as 'getScene')).toThrow(`gScene has no method ${method}`)
  }
})

test('in framework 2.0, the 2D view has a margin of 10 %, and the 3D view rotates freely', async () => {
  showScene()
  expect((gScene(scene, 'getCamera') as OrthographicCamera).right).toBeCloseTo(12)
  gScene(scene, 'cameraType', gScene.cameraType.CT3D)
  const camera = gScene(scene, 'getCamera') as PerspectiveCamera
  expect([camera.fov, camera.far, ...camera.up.toArray()]).toEqual([75, 1000, 0, 1, 0])
  expect(camera.position.toArray().map(Math.round)).toEqual([10, 5, 7])
  expect(gScene.cameraControlType).toEqual({ TRACKBALL: 0, POINTERLOCK: 1 })
  const canvas = scene.querySelector('canvas')!
  // Capturing the pointer fails for events that a script has dispatched.
  Object.assign(canvas, { setPointerCapture() {}, releasePointerCapture() {} })
  const dispatchPointer = (type: string, clientY: number) =>
    canvas.dispatchEvent(new PointerEvent(type, { pointerType: 'mouse', clientX: 200, clientY, bubbles: true }))
  dispatchPointer('pointerdown', 20)
  dispatchPointer('pointermove', 180)
  dispatchPointer('pointerup', 180)
  await waitUntil(() => Math.abs(camera.position.y - 5) > 3)
})

test('in framework 2.0, `objUnhover` is raised for an object that was disabled while the pointer was over it', () => {
  showScene()
  const onUnhover = vi.fn()
  listen(scene, 'objUnhover', onUnhover)
  const moveMouse = (clientX: number) =>
    scene.dispatchEvent(new MouseEvent('mousemove', { clientX, clientY: 100, bubbles: true }))
  moveMouse(100)
  gScene(scene, 'disableTriggersForHoverable', { objType: workspace, objId: 17 })
  moveMouse(101)
  expect(onUnhover).toHaveBeenCalledTimes(1)
})

test('in framework 2.0, releasing one of two opposite keys stops the walk, and space doesn’t jump', async () => {
  showScene()
  gScene(scene, 'cameraType', gScene.cameraType.FPS, vector(5, 1, 1.6))
  const camera = gScene(scene, 'getCamera')!
  const dispatchKey = (type: string, key: string) => document.dispatchEvent(new KeyboardEvent(type, { key }))
  dispatchKey('keydown', 'w')
  await waitUntil(() => camera.position.y > 2)
  dispatchKey('keydown', 's')
  await waitUntil(() => camera.position.y < 1.5)
  dispatchKey('keyup', 's')
  dispatchKey('keydown', ' ')
  const { x, y, z } = camera.position
  await new Promise(requestAnimationFrame)
  await new Promise(requestAnimationFrame)
  expect(camera.position.toArray()).toEqual([x, y, z])
})
