/** What `scene.ts` measures, inside the page: a floor from the server's answer to the picture, and what is done with it. */
import '../../src/components/theme.css'
import type { BufferGeometry, Mesh } from 'three'
import { emptyElement } from '../../src/components/elements.ts'
import { gScene, newGScene } from '../../src/scene/generic/gScene.ts'
import { boldFont } from '../../src/scene/model/fonts.ts'
import { gModel } from '../../src/scene/model/gModel.ts'
import { gBuildingSceneModelObjType as types } from '../../src/scene/model/graphModel.ts'

const frame = document.getElementById('scene')!
const nextFrame = () => new Promise(requestAnimationFrame)
const textOf = async (name: string) => (await fetch(`models/${name}`)).text()
const hoverables = [types.WORKSPACE, types.COMPONENT, types.COMPONENT_PRESSURE_PLATE].map(objType => ({ objType }))

/** The building is in place before its floor is asked for, as on the floor's page. */
async function showBuilding(building: string): Promise<HTMLElement> {
  const scene = newGScene(frame, { hoverables, cameraType: gScene.cameraType.CT3D })
  gScene(scene, 'setModel', JSON.parse(building), boldFont)
  await untilDrawn(scene)
  return scene
}

function showFloor(scene: Element, floor: string): void {
  const [buildingId] = gModel.getObjIdsOfObjType(gScene(scene, 'getGModel')!, types.BUILDING)
  gScene(scene, 'appendModel', JSON.parse(floor), types.BUILDING, buildingId)
  gScene(scene, 'resetCameraToAll')
}

const rendererOf = (scene: Element) => gScene(scene, 'getRenderer')!

/** The picture stands when the graphics processor has done all that was asked of it. */
async function untilDrawn(scene: Element): Promise<void> {
  const before = rendererOf(scene).info.render.frame
  while (rendererOf(scene).info.render.frame === before) await nextFrame()
  const gl = rendererOf(scene).getContext()
  gl.readPixels(0, 0, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, new Uint8Array(4))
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
  readAndUpload: number
  longestFrame: number
  tapsPerSecond: number
  drawCalls: number
}

const measureScene = {
  async floor(): Promise<SceneTimes> {
    const [building, floor] = await Promise.all([textOf('building'), textOf('floor')])
    const scene = await showBuilding(building)
    const start = performance.now()
    showFloor(scene, floor)
    await untilDrawn(scene)
    const firstPicture = performance.now() - start

    const geometries = new Set<BufferGeometry>()
    gScene(scene, 'getScene')!.traverse(object => {
      if ('geometry' in object) geometries.add((object as Mesh).geometry)
    })
    const times = {
      firstPicture,
      readAndUpload: readAndUpload(floor, geometries),
      longestFrame: await longestFrameOfTurn(scene),
      tapsPerSecond: tapsPerSecond(scene),
      drawCalls: rendererOf(scene).info.render.calls,
    }
    emptyElement(frame)
    return times
  },
  /** Opens the floor so often, each time in a scene of its own. */
  async openFloors(count: number): Promise<void> {
    const [building, floor] = await Promise.all([textOf('building'), textOf('floor')])
    for (let opened = 0; opened < count; opened++) {
      const scene = await showBuilding(building)
      showFloor(scene, floor)
      await untilDrawn(scene)
      emptyElement(frame)
    }
  },
}

async function longestFrameOfTurn(scene: Element): Promise<number> {
  const canvas = scene.querySelector('canvas')!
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

function tapsPerSecond(scene: Element): number {
  const canvas = scene.querySelector('canvas')!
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
