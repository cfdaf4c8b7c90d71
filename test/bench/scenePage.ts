/** The page for `scene.ts`. Shows a floor in the app's 3D scene, turns it and taps it. */
import '../../src/components/theme.css'
import type { BufferGeometry, Mesh } from 'three'
import { successfulResult } from '../../src/core/deferred.ts'
import type { FloorSource, FloorView } from '../../src/floorplan/floorView.ts'
import { gSceneSetup } from '../../src/scene/building/gSceneSetup.ts'
import { afterNextPaint } from '../../src/scene/core/renderLoop.ts'
import { newFloorScene } from '../../src/scene/floor/floorScene.ts'
import { gScene } from '../../src/scene/generic/gScene.ts'
import { nextFrame } from './frames.ts'

const container = document.getElementById('scene')!

const building = { id: 5, name: 'Central Storage' }
const floorSource: FloorSource = {
  id: 28,
  getBuildingInfo: () => successfulResult(building),
  getFloors: () => successfulResult([]),
  getFloorInfo: () => successfulResult({ ...building, buildingId: 5, buildingName: '', grossarea: 0, netarea: 0 }),
  getWorkspaceInfos: () => successfulResult([]),
}

/** The graph models as the server sends them, in JSON. */
interface ModelTexts {
  building: string
  floor: string
}

async function loadModelTexts(): Promise<ModelTexts> {
  const loadText = async (name: string) => (await fetch(`models/${name}`)).text()
  return { building: await loadText('building'), floor: await loadText('floor') }
}

const getScene = () => container.querySelector<HTMLElement>('[data-role="gScene"]')!
const getRenderer = () => gScene(getScene(), 'getRenderer')!

/** Waits until the scene has drawn a frame, and the graphics processor has finished it. */
async function waitForNextDrawnFrame(): Promise<void> {
  const previousFrame = getRenderer().info.render.frame
  while (getRenderer().info.render.frame === previousFrame) await new Promise<void>(afterNextPaint)
  const gl = getRenderer().getContext()
  // Reading a pixel makes the browser wait for all pending drawing.
  gl.readPixels(0, 0, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, new Uint8Array(4))
}

interface ShownFloor {
  view: FloorView
  /** The milliseconds from the response with the floor until its first picture. */
  firstPicture: number
  /** The milliseconds from that response until the floor and its furniture are drawn. */
  wholeFloor: number
}

async function showFloor(models: ModelTexts): Promise<ShownFloor> {
  let responseTime = 0
  let firstPicture = 0
  const recordFirstPicture = async () => {
    await waitForNextDrawnFrame()
    firstPicture = performance.now() - responseTime
  }
  gSceneSetup.getBuildingGModel = async () => JSON.parse(models.building)
  gSceneSetup.getFloorGModel = async () => {
    // The measurement starts when the building has been drawn, and only the floor is missing.
    await waitForNextDrawnFrame()
    responseTime = performance.now()
    void recordFirstPicture()
    return JSON.parse(models.floor)
  }
  const view = newFloorScene(container, () => {})
  await new Promise<unknown>(resolve => view.show(floorSource).done(resolve))
  await waitForNextDrawnFrame()
  await waitForNextDrawnFrame()
  return { view, firstPicture, wholeFloor: performance.now() - responseTime }
}

function getGeometriesOfScene(): Set<BufferGeometry> {
  const geometries = new Set<BufferGeometry>()
  gScene(getScene(), 'getScene')!.traverse(object => {
    if ('geometry' in object) geometries.add((object as Mesh).geometry)
  })
  return geometries
}

/**
 * Returns the milliseconds to parse the response and to copy the floor's numbers to the graphics processor. No program
 * could show the floor in less time.
 */
function measureParseAndUpload(floorText: string, geometries: Set<BufferGeometry>): number {
  const gl = document.createElement('canvas').getContext('webgl2')!
  const startTime = performance.now()
  JSON.parse(floorText)
  for (const { attributes, index } of geometries) {
    const buffers = Object.values(attributes)
    if (index) buffers.push(index)
    for (const { array } of buffers) {
      gl.bindBuffer(gl.ARRAY_BUFFER, gl.createBuffer())
      gl.bufferData(gl.ARRAY_BUFFER, array as Float32Array, gl.STATIC_DRAW)
    }
  }
  gl.finish()
  return performance.now() - startTime
}

/** Turns the 3D view by dragging with the mouse, and returns the duration of the longest frame. */
async function measureLongestFrameOfTurn(): Promise<number> {
  const canvas = getRenderer().domElement
  const sendPointerEvent = (type: string, target: EventTarget, x: number) => {
    const position = { clientX: x, clientY: 300 + x / 4 }
    target.dispatchEvent(new PointerEvent(type, { pointerType: 'mouse', buttons: 1, ...position, bubbles: true }))
  }
  sendPointerEvent('pointerdown', canvas, 50)
  let longestFrame = 0
  let previousTime = performance.now()
  for (let step = 0; step < 40; step++) {
    sendPointerEvent('pointermove', document, 50 + step * 8)
    await nextFrame()
    const time = performance.now()
    const hasStartedTurning = step > 1
    if (hasStartedTurning) longestFrame = Math.max(longestFrame, time - previousTime)
    previousTime = time
  }
  sendPointerEvent('pointerup', document, 370)
  return longestFrame
}

/** Taps different points of the floor for a second, and returns how many taps the scene has handled. */
function countTapsPerSecond(): number {
  const canvas = getRenderer().domElement
  const startTime = performance.now()
  let tapCount = 0
  while (performance.now() - startTime < 1000) {
    const position = { clientX: (tapCount * 37) % 400, clientY: (tapCount * 61) % 690, bubbles: true }
    for (const type of ['mousemove', 'mousedown', 'mouseup']) canvas.dispatchEvent(new MouseEvent(type, position))
    tapCount++
  }
  return tapCount
}

export interface SceneTimes {
  firstPicture: number
  wholeFloor: number
  parseAndUpload: number
  longestFrame: number
  tapsPerSecond: number
  drawCalls: number
}

const measureScene = {
  async floor(): Promise<SceneTimes> {
    const models = await loadModelTexts()
    const { view, firstPicture, wholeFloor } = await showFloor(models)
    const parseAndUpload = measureParseAndUpload(models.floor, getGeometriesOfScene())
    view.setMode!('3d')
    await waitForNextDrawnFrame()
    const longestFrame = await measureLongestFrameOfTurn()
    const tapsPerSecond = countTapsPerSecond()
    const drawCalls = getRenderer().info.render.calls
    view.destroy()
    return { firstPicture, wholeFloor, parseAndUpload, longestFrame, tapsPerSecond, drawCalls }
  },
  /** Opens the floor this many times, each time in a new view. */
  async openFloors(count: number): Promise<void> {
    const models = await loadModelTexts()
    for (let opened = 0; opened < count; opened++) {
      const { view } = await showFloor(models)
      view.destroy()
    }
  },
}

declare global {
  interface Window {
    measureScene: typeof measureScene
  }
}

window.measureScene = measureScene
