/** What `scene.ts` measures, inside the page: a floor from the server's answer to the picture, and what is done with it. */
import '../../src/components/theme.css'
import type { BufferGeometry, Mesh } from 'three'
import { successfulResult } from '../../src/core/deferred.ts'
import type { FloorSource, FloorView } from '../../src/floorplan/floorView.ts'
import { gSceneSetup } from '../../src/scene/building/gSceneSetup.ts'
import { afterNextPaint } from '../../src/scene/core/renderLoop.ts'
import { newFloorScene } from '../../src/scene/floor/floorScene.ts'
import { gScene } from '../../src/scene/generic/gScene.ts'
import { nextFrame } from './timeToScreen.ts'

const frame = document.getElementById('scene')!
const textOf = async (name: string) => (await fetch(`models/${name}`)).text()

const building = { id: 5, name: 'Central Storage' }
const source: FloorSource = {
  id: 28,
  getBuildingInfo: () => successfulResult(building),
  getFloors: () => successfulResult([]),
  getFloorInfo: () => successfulResult({ ...building, buildingId: 5, buildingName: '', grossarea: 0, netarea: 0 }),
  getWorkspaceInfos: () => successfulResult([]),
}

const sceneIn = () => frame.querySelector<HTMLElement>('[data-role="gScene"]')!
const renderer = () => gScene(sceneIn(), 'getRenderer')!

/** The picture stands when the graphics processor has done all that was asked of it. */
async function untilDrawn(): Promise<void> {
  const before = renderer().info.render.frame
  while (renderer().info.render.frame === before) await new Promise<void>(afterNextPaint)
  const gl = renderer().getContext()
  gl.readPixels(0, 0, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, new Uint8Array(4))
}

interface ShownFloor {
  view: FloorView
  /** From the floor's answer, which comes when its building is in place. */
  firstPicture: number
  wholeFloor: number
}

async function showFloor(models: { building: string; floor: string }): Promise<ShownFloor> {
  let start = 0
  let firstPicture = 0
  gSceneSetup.getBuildingGModel = async () => JSON.parse(models.building)
  gSceneSetup.getFloorGModel = async () => {
    await untilDrawn()
    start = performance.now()
    untilDrawn().then(() => {
      firstPicture = performance.now() - start
    })
    return JSON.parse(models.floor)
  }
  const view = newFloorScene(frame, () => {})
  await new Promise<unknown>(resolve => view.show(source).done(resolve))
  await untilDrawn()
  await untilDrawn()
  return { view, firstPicture, wholeFloor: performance.now() - start }
}

/** The least that any way to the first picture takes: to read the answer, and to hand its numbers to the graphics. */
function readAndUpload(floor: string, geometries: Set<BufferGeometry>): number {
  const gl = document.createElement('canvas').getContext('webgl2')!
  const start = performance.now()
  JSON.parse(floor)
  for (const { attributes, index } of geometries) {
    for (const { array } of [...Object.values(attributes), ...(index ? [index] : [])]) {
      gl.bindBuffer(gl.ARRAY_BUFFER, gl.createBuffer())
      gl.bufferData(gl.ARRAY_BUFFER, array as Float32Array, gl.STATIC_DRAW)
    }
  }
  gl.finish()
  return performance.now() - start
}

export interface SceneTimes {
  firstPicture: number
  wholeFloor: number
  readAndUpload: number
  longestFrame: number
  tapsPerSecond: number
  drawCalls: number
}

const models = async () => ({ building: await textOf('building'), floor: await textOf('floor') })

const measureScene = {
  async floor(): Promise<SceneTimes> {
    const texts = await models()
    const { view, firstPicture, wholeFloor } = await showFloor(texts)
    const geometries = new Set<BufferGeometry>()
    gScene(sceneIn(), 'getScene')!.traverse(object => {
      if ('geometry' in object) geometries.add((object as Mesh).geometry)
    })
    const reading = readAndUpload(texts.floor, geometries)
    view.setMode!('3d')
    await untilDrawn()
    const times = {
      firstPicture,
      wholeFloor,
      readAndUpload: reading,
      longestFrame: await longestFrameOfTurn(),
      tapsPerSecond: tapsPerSecond(),
      drawCalls: renderer().info.render.calls,
    }
    view.destroy()
    return times
  },
  /** Opens the floor so often, each time in a view of its own. */
  async openFloors(count: number): Promise<void> {
    const texts = await models()
    for (let opened = 0; opened < count; opened++) (await showFloor(texts)).view.destroy()
  },
}

async function longestFrameOfTurn(): Promise<number> {
  const canvas = renderer().domElement
  const point = (type: string, target: EventTarget, x: number) =>
    target.dispatchEvent(
      new PointerEvent(type, { pointerType: 'mouse', buttons: 1, clientX: x, clientY: 300 + x / 4, bubbles: true }),
    )
  point('pointerdown', canvas, 50)
  let longest = 0
  let before = performance.now()
  for (let step = 0; step < 40; step++) {
    point('pointermove', document, 50 + step * 8)
    await nextFrame()
    const now = performance.now()
    if (step > 1) longest = Math.max(longest, now - before)
    before = now
  }
  point('pointerup', document, 370)
  return longest
}

function tapsPerSecond(): number {
  const canvas = renderer().domElement
  const start = performance.now()
  let taps = 0
  for (; performance.now() - start < 1000; taps++) {
    const place = { clientX: (taps * 37) % 400, clientY: (taps * 61) % 690, bubbles: true }
    for (const type of ['mousemove', 'mousedown', 'mouseup']) canvas.dispatchEvent(new MouseEvent(type, place))
  }
  return taps
}

declare global {
  interface Window {
    measureScene: typeof measureScene
  }
}
window.measureScene = measureScene
