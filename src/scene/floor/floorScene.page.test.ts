/*
 * Runs the floor scene in a browser page against a fake server and checks it mainly from the
 * outside, by what taps report and by the colours of pixels. A new server and view are created
 * before each test. Points on the floor are given in metres, and `toPixels` converts them with the
 * same padding as the scene, for taps as well as for colours. The scene is built asynchronously,
 * so a test waits for the outcome of `show` before it taps or reads pixels.
 */
import type { LineSegments2 } from 'three/examples/jsm/lines/LineSegments2.js'
import { beforeEach, expect, test, vi } from 'vitest'
import { type FakeServer, startFakeServer } from '../../../test/fakeServer.ts'
import { outcomeOf, showFloorView } from '../../../test/floorView.ts'
import { createBuildingModel, createFloorModel, createSquareGeometry, vector } from '../../../test/graphModels.ts'
import type { FloorWorkspaceInfo } from '../../catalogue/records.ts'
import { type Result, successfulResult } from '../../core/deferred.ts'
import type { FloorSource, FloorView } from '../../floorplan/floorView.ts'
import { gBuildingScene } from '../building/gBuildingScene.ts'
import { gScene } from '../generic/gScene.ts'
import { gBuildingSceneModelObjType } from '../model/graphModel.ts'
import { calculateFloorPadding } from './floorPadding.ts'
import { newFloorScene } from './floorScene.ts'

let server: FakeServer
let view: FloorView
let taps: string[]

beforeEach(() => {
  // Floor 2 has no response here. A test that shows it must set one or answer the request itself.
  server = startFakeServer({ '/building/1/gmodel': createBuildingModel(), '/floor/1/gmodel': createFloorModel(1) })
  ;({ view, taps } = showFloorView(newFloorScene, 200))
})

function floor(id: number): FloorSource {
  const building = { id: 1, name: 'Town Hall' }
  const coords = [vector(0, 0), vector(10, 0), vector(10, 10), vector(0, 10), vector(0, 0)]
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

/** Converts a point of the floor, which is 20 by 10 metres large, to pixels in the view. */
function toPixels(x: number, y: number): { x: number; y: number } {
  // The buttons take up 72 / 10.98 = 6.56 metres below the floor, and nothing is added above it,
  // so `below` is enough here. The centre of the view is then at y = (10 - 6.56) / 2 = 1.72, and
  // the point (5, 5) is at the pixel (145, 64).
  const { below } = calculateFloorPadding({ width: 20, height: 10 }, { width: 400, height: 200 }, 72)
  const pixelsPerMetre = 200 / (1.1 * (10 + below))
  return { x: 200 + (x - 10) * pixelsPerMetre, y: 100 - (y - (10 - below) / 2) * pixelsPerMetre }
}

/** Taps a point of the floor, and returns what the view reports, such as "workspace 17". */
function tap(x: number, y: number): string[] {
  const { x: clientX, y: clientY } = toPixels(x, y)
  for (const type of ['mousemove', 'mousedown', 'mouseup']) {
    canvases()[0]!.dispatchEvent(new MouseEvent(type, { clientX, clientY, bubbles: true }))
  }
  // Empties the list, so that each call returns just its own taps and the results of several calls
  // can be joined.
  return taps.splice(0)
}

test("selects the room with a tap on furniture if furniture can't be selected", async () => {
  expect(await outcomeOf(view.show(floor(1)))).toBe('drawn')
  view.setSelectableKinds!(['workspace'])
  expect(tap(5, 5)).toEqual(['workspace 17'])
  view.setSelectableKinds!(['component', 'door', 'window'])
  expect([...tap(5, 5), ...tap(15, 5)]).toEqual(['component 15', 'door 13'])
})

test.each([
  ['left out', undefined],
  ['null', null],
])('draws the whole floor if empty fields of its model are %s', async (_, missing) => {
  const emptyValues = ['[]', JSON.stringify(vector(0, 0))]
  // The replacer sees a value before its children, and replaces it if its JSON is that of an empty
  // list or of `vector(0, 0)`. If it returns undefined, a property is left out, but an element of
  // a list becomes null, because JSON lists can't have gaps.
  const withMissingFields = (model: object) =>
    JSON.parse(JSON.stringify(model, (_name, value) => (emptyValues.includes(JSON.stringify(value)) ? missing : value)))
  const floorModel = createFloorModel(1)
  floorModel.templateInstances[0]!.texts = [{ outputValue: 'H', position: vector(0, 0, 1), color: missing } as never]
  for (const list of [floorModel.templates, floorModel.templateInstances, floorModel.geometries])
    list.push(null as never)
  const building = createBuildingModel()
  building.lights[0]!.color.g = missing as never
  server.responses['/building/1/gmodel'] = withMissingFields(building)
  server.responses['/floor/1/gmodel'] = withMissingFields(floorModel)
  server.responses['/floor/2/gmodel'] = withMissingFields({
    ...createFloorModel(2),
    templates: [],
    templateInstances: [],
  })
  expect(await outcomeOf(view.show(floor(1)))).toBe('drawn')
  expect([...tap(1, 1), ...tap(5, 5)]).toEqual(['workspace 17', 'component 15'])
  expect(await countPixels(black)).toBeGreaterThan(0)
  expect(await colorAt(1, 1)).toBe('#0000ff')
  expect(await outcomeOf(view.show(floor(2)))).toBe('drawn')
  expect(tap(5, 5)).toEqual(['workspace 27'])
})

test('adds the furniture of a large floor after its rooms, unless another floor is shown by then', async () => {
  const largeFloor = createFloorModel(1)
  const [chair] = largeFloor.templateInstances
  const copyOfChair = (objId: number) => ({ ...chair!, objId, position: { x: 12, y: 2, z: 1 } })
  // 600 copies exceed the 500 objects from which furniture is added later. Their ids are 100 to
  // 699, and they stand outside the room, which ends at x = 10.
  largeFloor.templateInstances.push(...Array.from({ length: 600 }, (_, index) => copyOfChair(100 + index)))
  server.responses['/floor/1/gmodel'] = largeFloor
  server.responses['/floor/2/gmodel'] = createFloorModel(2)
  expect([await outcomeOf(view.show(floor(1))), await outcomeOf(view.show(floor(2)))]).toEqual(['drawn', 'drawn'])
  expect(tap(5, 5)).toEqual(['component 25'])

  expect(await outcomeOf(view.show(floor(1)))).toBe('drawn')
  // Component 15 isn't in the scene yet, so the next tap reaches the room. Its marker is drawn
  // after all furniture has been added, so the red pixels also tell that the copies can be tapped.
  view.showSelection('component', new Set([15]))
  expect(tap(5, 5)).toEqual(['workspace 17'])
  await expect.poll(() => countPixels(red)).toBeGreaterThan(0)
  expect(tap(12, 2)).toEqual([expect.stringMatching(/^component \d{3}$/)])
})

/** Colours as they are in the pixels of a canvas: alpha, blue, green and red. */
const black = 0xff000000
const white = 0xffffffff
const red = 0xff0000ff

/** Draws a frame and returns its pixels. They must be read in the same task, because the browser clears the canvas. */
async function drawFrame(): Promise<{ pixels: Uint32Array; width: number }> {
  view.resize()
  // Lets waiting microtasks run without ending the task. After a timer or an animation frame, the
  // canvas could already be cleared.
  await null
  const [canvas] = canvases()
  const { clientWidth: width, clientHeight: height } = canvas!
  // A WebGL canvas has no `getImageData`, so it is copied to a 2D canvas. The copy is measured in
  // CSS pixels, so that positions from `toPixels` fit at any pixel density of the screen.
  const context = new OffscreenCanvas(width, height).getContext('2d')!
  context.drawImage(canvas!, 0, 0, width, height)
  return { pixels: new Uint32Array(context.getImageData(0, 0, width, height).data.buffer), width }
}

async function colorAtPixel(x: number, y: number): Promise<string> {
  const { pixels, width } = await drawFrame()
  const pixel = pixels[Math.floor(y) * width + Math.floor(x)]!
  return `#${[0, 8, 16].map(bits => ((pixel >> bits) & 0xff).toString(16).padStart(2, '0')).join('')}`
}

/** Returns the colour at a point of the floor. */
function colorAt(x: number, y: number): Promise<string> {
  const pixel = toPixels(x, y)
  return colorAtPixel(pixel.x, pixel.y)
}

async function colorAfterLoading(loading: Result<unknown>, x: number, y: number): Promise<string> {
  expect(await outcomeOf(loading)).toBe('drawn')
  return colorAt(x, y)
}

const countPixels = async (color: number) => (await drawFrame()).pixels.filter(pixel => pixel === color).length

test('writes the names of the rooms in black with a white outline', async () => {
  await outcomeOf(view.show(floor(1)))
  view.showNames!(floor(1))
  await expect.poll(() => countPixels(black)).toBeGreaterThan(20)
  expect(await countPixels(white)).toBeGreaterThan(20)

  // The name is in the centre of the label, because the area below it is too small to be readable.
  const { pixels, width } = await drawFrame()
  // The pixels are stored row by row, so the first and last black pixels are in the top and bottom
  // rows of the name. The bottom row counts in full, hence the + 1: rows 28 to 33 have their
  // centre at 31, and `toPixels(5, 8).y` is 31.05.
  const firstRow = Math.floor(pixels.indexOf(black) / width)
  const lastRow = Math.floor(pixels.lastIndexOf(black) / width)
  expect(Math.abs((firstRow + lastRow + 1) / 2 - toPixels(5, 8).y)).toBeLessThan(1.5)
})

test('shows selected rooms in red with a dark outline, except for selections without events', async () => {
  await outcomeOf(view.show(floor(1)))
  view.showNames!(floor(1))
  const originalColor = await colorAt(1, 1)
  view.setFill(17, '#7aa6d1')
  view.showSelection('workspace', new Set([17]), false)
  expect(await colorAt(1, 1)).toBe('#7aa6d1')
  // The selection without events wasn't recorded, so room 17 counts as newly selected here. There
  // is no room 99, which must not matter.
  view.showSelection('workspace', new Set([17, 99]))
  expect([await colorAt(1, 1), await colorAt(10, 2)]).toEqual(['#ff2626', '#000000'])
  view.showSelection('workspace', new Set())
  expect([await colorAt(1, 1), await colorAt(10, 2)]).toEqual(['#7aa6d1', '#0000ff'])
  view.resetFills()
  expect(await colorAt(1, 1)).toBe(originalColor)

  view.setMode!('3d')
  const blackPixelsBefore = await countPixels(black)
  view.showSelection('workspace', new Set([17]))
  expect(await countPixels(black)).toBeGreaterThan(blackPixelsBefore + 100)
})

test('draws the outline of a selected room on top of its walls in 3D, at the height of each wall', async () => {
  const model = createFloorModel(1)
  const topsOfWalls = [
    { x: 9.5, y: 4.5, z: 2.5, side: 1 },
    { x: -0.5, y: 4.5, z: 3, side: 1 },
  ]
  model.geometries.push(createSquareGeometry(topsOfWalls))
  server.responses['/floor/1/gmodel'] = model
  await outcomeOf(view.show(floor(1)))
  // The scene knows the outlines of the rooms only after `showNames`. Without this call, there
  // would be no lines to read below.
  view.showNames!(floor(1))
  view.setMode!('3d')
  view.showSelection('workspace', new Set([17]))
  const scene = gBuildingScene(document.querySelector('#picture_gBuildingScene'), 'getGScene')
  const outline = gScene(
    scene,
    'getObjExtra',
    gBuildingSceneModelObjType.FLOOR,
    1,
    'selectedWorkspaces',
  ) as LineSegments2
  const starts = outline.geometry.getAttribute('instanceStart')
  const heights = [0, 1, 2, 3].map(line => starts.getZ(line))
  // The lines follow the room's outline from (0, 0): the bottom edge, the right edge with its wall
  // top at 2.5, the upper edge, and the left edge with its wall top at 3. Edges without a wall
  // count as 0, and each line is 0.05 above its height.
  expect(heights).toEqual([0, 2.5, 0, 3].map(wallHeight => expect.closeTo(wallHeight + 0.05)))
})

test('shows a selection that was set while the floor was loading when the page sets it again', async () => {
  const loading = outcomeOf(view.show(floor(1)))
  view.showSelection('workspace', new Set([17]))
  expect(await loading).toBe('drawn')
  view.showSelection('workspace', new Set([17]))
  expect(await colorAt(1, 1)).toBe('#ff2626')
})

test('keeps the whole floor visible when the view is resized, until the user has moved the camera', async () => {
  await outcomeOf(view.show(floor(1)))
  const container = document.getElementById('picture')!
  container.style.width = '100px'
  // Reading the pixel also calls `view.resize()`. The floor is then fitted at 100 / 1.1 / 20 = 4.5
  // pixels per metre and starts 4.5 pixels from the left, so it covers this pixel. At a width of
  // 400 pixels, it started at about x = 90.
  expect(await colorAtPixel(10, 100)).toBe('#0000ff')
  canvases()[0]!.dispatchEvent(new PointerEvent('pointermove', { buttons: 1, bubbles: true }))
  container.style.width = '400px'
  expect(await colorAtPixel(10, 100)).not.toBe('#0000ff')
})

test("removes the last floor if the next one can't be loaded, and can show a floor again afterwards", async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const background = await colorAfterLoading(view.show(floor(1)), -1, 5)
  const failing = view.show(floor(2))
  // No response is set for this floor, so its request stays open. `waitFor` tries again until the
  // request has been sent and can be answered.
  await vi.waitFor(() => server.respond('/floor/2/gmodel', 500), 15_000)
  expect(await outcomeOf(failing)).toBe('failed')
  expect(await colorAt(1, 1)).toBe(background)
  expect(await colorAfterLoading(view.show(floor(1)), 1, 1)).toBe('#0000ff')
})

test("doesn't draw a floor if another one was opened meanwhile", async () => {
  const first = outcomeOf(view.show(floor(2)))
  const second = outcomeOf(view.show(floor(1)))
  await Promise.all([first, second])
  // Answers the open requests late, when floor 1 is already visible. If the scene still used floor
  // 2, the tap would report room 27.
  for (const request of server.pendingRequests) request.respond(createFloorModel(2))
  view.setSelectableKinds!(['workspace'])
  expect(tap(5, 5)).toEqual(['workspace 17'])
})

test('draws 25 floors one after another with the same WebGL context', async () => {
  // Browsers limit how many WebGL contexts a page can have, and drop the oldest one beyond that.
  // The listener is on the first canvas, which would lose its context if each visit created
  // another.
  const onContextLost = vi.fn()
  for (let visit = 0; visit < 25; visit++) {
    expect(await outcomeOf(view.show(floor(1)))).toBe('drawn')
    if (visit === 0) canvases()[0]!.addEventListener('webglcontextlost', onContextLost)
  }
  expect(canvases()).toHaveLength(1)
  expect(await colorAt(1, 1)).toBe('#0000ff')
  expect(onContextLost).not.toHaveBeenCalled()
  view.destroy()
  expect(canvases()).toHaveLength(0)
})
