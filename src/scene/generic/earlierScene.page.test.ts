import { afterEach, expect, test, vi } from 'vitest'

// Before the imports, which read the page's version.
vi.hoisted(() => {
  document.documentElement.dataset['framework'] = '2.0'
})

import type { OrthographicCamera, PerspectiveCamera } from 'three'
import { createGraphModel, createSquareGeometry, vector } from '../../../test/graphModels.ts'
import { listen } from '../../core/events.ts'
import { gScene, newGScene } from './gScene.ts'

const workspace = 3

let scene: HTMLElement

/** A busy machine can take a second for a frame. */
const until = (condition: () => boolean) => vi.waitUntil(condition, { timeout: 15_000 })

afterEach(() => {
  gScene(scene, 'destroy')
  document.body.replaceChildren()
})

function show(): void {
  const frame = document.createElement('div')
  frame.style.cssText = 'position:absolute; top:0; left:0; width:400px; height:200px'
  document.body.append(frame)
  scene = newGScene(frame, { hoverables: [{ objType: workspace }] })
  const room = (objId: number, x: number) => createSquareGeometry([{ x }], { objType: workspace, objId })
  gScene(scene, 'setModel', createGraphModel([room(17, 0), room(18, 10)]))
}

test('colours are lists, and later methods fail by name', () => {
  show()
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

test('a plan is fitted with a tenth to spare, and the view turns freely', async () => {
  show()
  expect((gScene(scene, 'getCamera') as OrthographicCamera).right).toBeCloseTo(12)
  gScene(scene, 'cameraType', gScene.cameraType.CT3D)
  const camera = gScene(scene, 'getCamera') as PerspectiveCamera
  expect([camera.fov, camera.far, ...camera.up.toArray()]).toEqual([75, 1000, 0, 1, 0])
  expect(camera.position.toArray().map(Math.round)).toEqual([10, 5, 7])
  expect(gScene.cameraControlType).toEqual({ TRACKBALL: 0, POINTERLOCK: 1 })
  const canvas = scene.querySelector('canvas')!
  // There is no real pointer to capture.
  Object.assign(canvas, { setPointerCapture() {}, releasePointerCapture() {} })
  const point = (type: string, clientY: number) =>
    canvas.dispatchEvent(new PointerEvent(type, { pointerType: 'mouse', clientX: 200, clientY, bubbles: true }))
  point('pointerdown', 20)
  point('pointermove', 180)
  point('pointerup', 180)
  await until(() => Math.abs(camera.position.y - 5) > 3)
})

test('a thing that is disabled under the pointer is left with an event', () => {
  show()
  const left = vi.fn()
  listen(scene, 'objUnhover', left)
  const move = (clientX: number) =>
    scene.dispatchEvent(new MouseEvent('mousemove', { clientX, clientY: 100, bubbles: true }))
  move(100)
  gScene(scene, 'disableTriggersForHoverable', { objType: workspace, objId: 17 })
  move(101)
  expect(left).toHaveBeenCalledTimes(1)
})

test('somebody walks at 4 metres a second, until either of two opposite keys is let go', async () => {
  show()
  gScene(scene, 'cameraType', gScene.cameraType.FPS, vector(5, 1, 1.6))
  const camera = gScene(scene, 'getCamera')!
  const press = (type: string, key: string) => document.dispatchEvent(new KeyboardEvent(type, { key }))
  press('keydown', 'w')
  await until(() => camera.position.y > 2)
  press('keydown', 's')
  await until(() => camera.position.y < 1.5)
  press('keyup', 's')
  press('keydown', ' ')
  const { x, y, z } = camera.position
  await new Promise(requestAnimationFrame)
  await new Promise(requestAnimationFrame)
  expect(camera.position.toArray()).toEqual([x, y, z])
})
