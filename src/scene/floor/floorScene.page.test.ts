import type { LineSegments2 } from 'three/examples/jsm/lines/LineSegments2.js'
import { beforeEach, expect, test, vi } from 'vitest'
import { type FakeServer, fakeServer } from '../../../test/fakeServer.ts'
import { ended, showPicture } from '../../../test/floorPicture.ts'
import { at, smallBuilding, smallFloor, squares } from '../../../test/smallModel.ts'
import type { FloorWorkspaceInfo } from '../../catalogue/records.ts'
import { type Result, successfulResult } from '../../core/deferred.ts'
import type { FloorSource, FloorView } from '../../floorplan/floorView.ts'
import { gBuildingScene } from '../building/gBuildingScene.ts'
import { gScene } from '../generic/gScene.ts'
import { gBuildingSceneModelObjType } from '../model/graphModel.ts'
import { newFloorScene } from './floorScene.ts'
import { spaceAround } from './spaceAround.ts'

let server: FakeServer
let view: FloorView
let taps: string[]

beforeEach(() => {
  server = fakeServer({ '/building/1/gmodel': smallBuilding(), '/floor/1/gmodel': smallFloor(1) })
  ;({ view, taps } = showPicture(newFloorScene, 200))
})

function floor(id: number): FloorSource {
  const building = { id: 1, name: 'Town Hall' }
  const coords = [at(0, 0), at(10, 0), at(10, 10), at(0, 10), at(0, 0)]
  const room = {
    id: id * 10 + 7,
    name: 'Fjord',
    grossarea: 100,
    netarea: 100,
    utilityCoord: { x: 5, y: 8 },
    outline: { coords },
  }
  return {
    id,
    getBuildingInfo: () => successfulResult(building),
    getFloors: () => successfulResult([]),
    getFloorInfo: () => successfulResult({ ...building, buildingId: 1, buildingName: '', grossarea: 0, netarea: 0 }),
    getWorkspaceInfos: () => successfulResult([room as FloorWorkspaceInfo]),
  }
}

const canvases = () => document.querySelectorAll('canvas')

/** Where a point of the floor, which is 20 metres wide and 10 deep, lies in the view. */
function placeOf(x: number, y: number): { x: number; y: number } {
  const { below: space } = spaceAround({ x: 20, y: 10 }, { width: 400, height: 200 }, 72)
  const metre = 200 / (1.1 * (10 + space))
  return { x: 200 + (x - 10) * metre, y: 100 - (y - (10 - space) / 2) * metre }
}

function tap(x: number, y: number): string[] {
  const { x: clientX, y: clientY } = placeOf(x, y)
  for (const type of ['mousemove', 'mousedown', 'mouseup']) {
    canvases()[0]!.dispatchEvent(new MouseEvent(type, { clientX, clientY, bubbles: true }))
  }
  return taps.splice(0)
}

test('furniture that is not being selected lets taps through to its room', async () => {
  expect(await ended(view.show(floor(1)))).toBe('drawn')
  view.setSelectableKinds!(['workspace'])
  expect(tap(5, 5)).toEqual(['workspace 17'])
  view.setSelectableKinds!(['component', 'door', 'window'])
  expect([...tap(5, 5), ...tap(15, 5)]).toEqual(['component 15', 'door 13'])
})

test.each([
  ['left out', undefined],
  ['null', null],
])('a floor is whole where what is empty is %s', async (_how, missing) => {
  const empty = ['[]', JSON.stringify(at(0, 0))]
  const send = (model: object) =>
    JSON.parse(JSON.stringify(model, (_name, value) => (empty.includes(JSON.stringify(value)) ? missing : value)))
  const furnished = smallFloor(1)
  furnished.templateInstances[0]!.texts = [{ outputValue: 'H', position: at(0, 0, 1), color: missing } as never]
  for (const list of [furnished.templates, furnished.templateInstances, furnished.geometries]) list.push(null as never)
  const building = smallBuilding()
  building.lights[0]!.color.g = missing as never
  server.answers['/building/1/gmodel'] = send(building)
  server.answers['/floor/1/gmodel'] = send(furnished)
  server.answers['/floor/2/gmodel'] = send({ ...smallFloor(2), templates: [], templateInstances: [] })
  expect(await ended(view.show(floor(1)))).toBe('drawn')
  expect([...tap(1, 1), ...tap(5, 5)]).toEqual(['workspace 17', 'component 15'])
  const black = 0xff000000
  expect(await count(black)).toBeGreaterThan(0)
  expect(await colourAt(1, 1)).toBe('#0000ff')
  expect(await ended(view.show(floor(2)))).toBe('drawn')
  expect(tap(5, 5)).toEqual(['workspace 27'])
})

test('the furniture of a large floor joins its rooms, unless another floor is shown by then', async () => {
  const large = smallFloor(1)
  const [chair] = large.templateInstances
  const more = (objId: number) => ({ ...chair!, objId, position: { x: 12, y: 2, z: 1 } })
  large.templateInstances.push(...Array.from({ length: 600 }, (_, index) => more(100 + index)))
  server.answers['/floor/1/gmodel'] = large
  server.answers['/floor/2/gmodel'] = smallFloor(2)
  expect([await ended(view.show(floor(1))), await ended(view.show(floor(2)))]).toEqual(['drawn', 'drawn'])
  expect(tap(5, 5)).toEqual(['component 25'])

  expect(await ended(view.show(floor(1)))).toBe('drawn')
  view.showSelection('component', new Set([15]))
  expect(tap(5, 5)).toEqual(['workspace 17'])
  const red = 0xff0000ff
  await expect.poll(async () => (await nextPicture()).pixels.includes(red)).toBe(true)
  expect(tap(12, 2)).toEqual([expect.stringMatching(/^component \d{3}$/)])
})

/** The view's pixels, as the next frame shows them. Afterwards the canvas is empty for who reads it. */
async function nextPicture(): Promise<{ pixels: Uint32Array; width: number }> {
  view.resize()
  await null
  const [canvas] = canvases()
  const { clientWidth: width, clientHeight: height } = canvas!
  const drawing = new OffscreenCanvas(width, height).getContext('2d')!
  drawing.drawImage(canvas!, 0, 0, width, height)
  return { pixels: new Uint32Array(drawing.getImageData(0, 0, width, height).data.buffer), width }
}

async function colourInView(x: number, y: number): Promise<string> {
  const { pixels, width } = await nextPicture()
  const pixel = pixels[Math.floor(y) * width + Math.floor(x)]!
  return `#${[0, 8, 16].map(place => ((pixel >> place) & 0xff).toString(16).padStart(2, '0')).join('')}`
}

function colourAt(x: number, y: number): Promise<string> {
  const place = placeOf(x, y)
  return colourInView(place.x, place.y)
}

async function colourAfter(shown: Result<unknown>, x: number, y: number): Promise<string> {
  expect(await ended(shown)).toBe('drawn')
  return colourAt(x, y)
}

const count = async (colour: number) => (await nextPicture()).pixels.filter(pixel => pixel === colour).length

test('the rooms have their names written in them, in black with a white edge', async () => {
  await ended(view.show(floor(1)))
  view.showNames!(floor(1))
  await expect.poll(() => count(0xff000000)).toBeGreaterThan(20)
  expect(await count(0xffffffff)).toBeGreaterThan(20)

  // In the middle, as long as the area below it is too small to be read.
  const { pixels, width } = await nextPicture()
  const first = Math.floor(pixels.indexOf(0xff000000) / width)
  const last = Math.floor(pixels.lastIndexOf(0xff000000) / width)
  expect(Math.abs((first + last + 1) / 2 - placeOf(5, 8).y)).toBeLessThan(1.5)
})

test('a room shows the colour that it is filled with, and red with a dark edge over it while it is selected, but not quietly', async () => {
  await ended(view.show(floor(1)))
  view.showNames!(floor(1))
  const before = await colourAt(1, 1)
  view.setFill(17, '#7aa6d1')
  view.showSelection('workspace', new Set([17]), true)
  expect(await colourAt(1, 1)).toBe('#7aa6d1')
  view.showSelection('workspace', new Set([17, 99]))
  expect([await colourAt(1, 1), await colourAt(10, 2)]).toEqual(['#ff2626', '#000000'])
  view.showSelection('workspace', new Set())
  expect([await colourAt(1, 1), await colourAt(10, 2)]).toEqual(['#7aa6d1', '#0000ff'])
  view.resetFills()
  expect(await colourAt(1, 1)).toBe(before)

  view.setMode!('3d')
  const black = await count(0xff000000)
  view.showSelection('workspace', new Set([17]))
  expect(await count(0xff000000)).toBeGreaterThan(black + 100)
})

test('in three dimensions the edge of a selected room lies on its walls, however high each of them is', async () => {
  const model = smallFloor(1)
  const tops = [
    { x: 9.5, y: 4.5, z: 2.5, side: 1 },
    { x: -0.5, y: 4.5, z: 3, side: 1 },
  ]
  model.geometries.push(squares(tops))
  server.answers['/floor/1/gmodel'] = model
  await ended(view.show(floor(1)))
  view.showNames!(floor(1))
  view.setMode!('3d')
  view.showSelection('workspace', new Set([17]))
  const scene = gBuildingScene(document.querySelector('#picture_gBuildingScene'), 'getGScene')
  const edge = gScene(scene, 'getObjExtra', gBuildingSceneModelObjType.FLOOR, 1, 'selectedWorkspaces') as LineSegments2
  const starts = edge.geometry.getAttribute('instanceStart')
  const heights = [0, 1, 2, 3].map(line => starts.getZ(line))
  expect(heights).toEqual([0, 2.5, 0, 3].map(top => expect.closeTo(top + 0.05)))
})

test('a room that was selected while its floor was being built is red when the page tells it again', async () => {
  const shown = ended(view.show(floor(1)))
  view.showSelection('workspace', new Set([17]))
  expect(await shown).toBe('drawn')
  view.showSelection('workspace', new Set([17]))
  expect(await colourAt(1, 1)).toBe('#ff2626')
})

test('the whole floor stays in sight when the view gets another shape, until the user has moved it', async () => {
  await ended(view.show(floor(1)))
  const container = document.getElementById('picture')!
  container.style.width = '100px'
  expect(await colourInView(10, 100)).toBe('#0000ff')
  canvases()[0]!.dispatchEvent(new PointerEvent('pointermove', { buttons: 1, bubbles: true }))
  container.style.width = '400px'
  expect(await colourInView(10, 100)).not.toBe('#0000ff')
})

test('a floor without a model fails and leaves nothing of the former one, and the next one is drawn', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const ground = await colourAfter(view.show(floor(1)), -1, 5)
  const failing = view.show(floor(2))
  await vi.waitFor(() => server.answer('/floor/2/gmodel', 500), 15_000)
  expect(await ended(failing)).toBe('failed')
  expect(await colourAt(1, 1)).toBe(ground)
  expect(await colourAfter(view.show(floor(1)), 1, 1)).toBe('#0000ff')
})

test('of a floor that another one has overtaken nothing is drawn', async () => {
  const first = ended(view.show(floor(2)))
  const second = ended(view.show(floor(1)))
  await Promise.all([first, second])
  for (const { end } of server.waiting) end(smallFloor(2))
  view.setSelectableKinds!(['workspace'])
  expect(tap(5, 5)).toEqual(['workspace 17'])
})

test('25 floors in a row are drawn on one canvas, which keeps its graphics context', async () => {
  const lost = vi.fn()
  for (let shown = 0; shown < 25; shown++) {
    expect(await ended(view.show(floor(1)))).toBe('drawn')
    if (shown === 0) canvases()[0]!.addEventListener('webglcontextlost', lost)
  }
  expect(canvases()).toHaveLength(1)
  expect(await colourAt(1, 1)).toBe('#0000ff')
  expect(lost).not.toHaveBeenCalled()
  view.destroy()
  expect(canvases()).toHaveLength(0)
})
