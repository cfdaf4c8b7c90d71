import type { Vector2Like, WebGLRenderer } from 'three'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { type FakeServer, startFakeServer } from '../../../test/fakeServer.ts'
import { createFloorInfo, createWorkspaceInfos, deskType } from '../../../test/floorRecords.ts'
import { outcomeOf, showFloorView } from '../../../test/floorView.ts'
import { successfulResult } from '../../core/deferred.ts'
import type { FloorSource, FloorView } from '../../floorplan/floorView.ts'
import { blockScene } from '../block/blockScene.ts'
import { newBlockFloorScene } from './blockFloorScene.ts'

let server: FakeServer
let view: FloorView
let taps: string[]

const componentTypesUrl = (floorId: number) => `/floor/${floorId}/componenttypewithgraphics/used/all`

beforeEach(() => {
  server = startFakeServer({ [componentTypesUrl(1)]: [deskType] })
  ;({ view, taps } = showFloorView(newBlockFloorScene, 400))
})

function floor(id: number): FloorSource {
  const floors = [1, 2].map(id => ({ id, height: 3, referenceHeight: 3 * id }))
  return {
    id,
    getBuildingInfo: () => successfulResult({ id: 1, name: 'Town Hall' }),
    getFloors: () => successfulResult(floors as never),
    getFloorInfo: () => successfulResult(createFloorInfo(id)),
    getWorkspaceInfos: () => successfulResult(createWorkspaceInfos(id)),
  }
}

const canvas = () => document.querySelector('canvas')

/**
 * Taps halfway up the view, where the centre of the floor is, and returns what the view reports, such as "workspace
 * 17".
 */
function tap(clientX: number): string[] {
  for (const type of ['mousedown', 'click']) {
    canvas()!.dispatchEvent(new MouseEvent(type, { clientX, clientY: 200, bubbles: true }))
  }
  return taps.splice(0)
}

async function readPixels(): Promise<Uint32Array> {
  await new Promise(resolve => requestAnimationFrame(() => setTimeout(resolve)))
  view.resize()
  await null
  const context = new OffscreenCanvas(400, 400).getContext('2d')!
  context.drawImage(canvas()!, 0, 0, 400, 400)
  return new Uint32Array(context.getImageData(0, 0, 400, 400).data.buffer)
}

/** Only the borders of selected workspaces are black. */
const countBlackPixels = async () => (await readPixels()).filter(pixel => pixel === 0xff000000).length

const isBorderVisible = async () => (await countBlackPixels()) > 100

/** Stops the timers. The returned function lets the borders blink once, and returns whether they are visible then. */
function controlBlinking(): () => Promise<boolean> {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  onTestFinished(() => void vi.useRealTimers())
  return () => {
    vi.advanceTimersByTime(500)
    return isBorderVisible()
  }
}

test('reports taps on rooms and furniture in 2D and 3D', async () => {
  expect(await outcomeOf(view.show(floor(1)))).toBe('drawn')
  expect([tap(300), tap(105)]).toEqual([['workspace 18'], ['workspace 17', 'component 15']])
  view.setMode!('3d')
  expect(tap(300)).toEqual(['workspace 18'])
})

test('raises an event on the scene when other components are selected, except for changes without events', async () => {
  await outcomeOf(view.show(floor(1)))
  const onChange = vi.fn()
  document.getElementById('picture_blockScene')!.addEventListener('componentSelectionChanged', onChange)
  view.showSelection('component', new Set([15]), false)
  expect(onChange).not.toHaveBeenCalled()
  view.showSelection('component', new Set())
  expect(onChange).toHaveBeenCalledOnce()
})

test('shows a whole floor in 3D even if it is two kilometres long', async () => {
  const enlarge = ({ x, y }: Vector2Like) => ({ x: 100 * x, y: 100 * y })
  const rooms = createWorkspaceInfos(1).map(room => ({
    ...room,
    outline: { coords: room.outline!.coords.map(enlarge) },
  }))
  await outcomeOf(view.show({ ...floor(1), getWorkspaceInfos: () => successfulResult(rooms) }))
  view.setMode!('3d')
  const [background, ...otherPixels] = await readPixels()
  expect(otherPixels.filter(pixel => pixel !== background).length).toBeGreaterThan(20_000)
})

test('lets the borders of selected workspaces blink until none is selected', async () => {
  await outcomeOf(view.show(floor(1)))
  expect(await countBlackPixels()).toBe(0)
  view.showSelection('workspace', new Set([17, 99]))
  for (const isVisible of [true, false, true]) {
    await vi.waitUntil(async () => (await isBorderVisible()) === isVisible, { timeout: 15_000 })
  }
  view.showSelection('workspace', new Set())
  expect(await countBlackPixels()).toBe(0)
})

test('fills a room with the colour of a fill that also has a pattern', async () => {
  await outcomeOf(view.show(floor(1)))
  view.setFill(18, '{"fillPatternName": "Dots", "color": "#000000"}')
  expect(await countBlackPixels()).toBeGreaterThan(1000)
})

test("doesn't let borders blink while the floor is hidden by another page", async () => {
  const blink = controlBlinking()
  await outcomeOf(view.show(floor(1)))
  view.showSelection('workspace', new Set([17]))
  const blinkWhile = (visibility: string) => {
    document.getElementById('picture')!.style.visibility = visibility
    return blink()
  }
  expect([await blinkWhile('hidden'), await blinkWhile('visible')]).toEqual([true, false])
})

test.each([
  ['blinking borders', false],
  ['steady borders if the user prefers reduced motion', true],
])('shows %s for a selection without events, and removes them with the selection', async (_, isSteady) => {
  vi.spyOn(window, 'matchMedia').mockReturnValue(Object.assign(new EventTarget(), { matches: isSteady }) as never)
  const blink = controlBlinking()
  await outcomeOf(view.show(floor(1)))
  view.showSelection('workspace', new Set([17]), false)
  expect([await blink(), await blink()]).toEqual([isSteady, true])
  view.showSelection('workspace', new Set(), false)
  expect([await blink(), await blink()]).toEqual([false, false])
})

test('returns the visible components once the floor is loaded, without those that scripts have hidden', async () => {
  const loading = outcomeOf(view.show(floor(1)))
  const idsWhileLoading = view.getVisibleComponentIds!()
  await loading
  const allIds = view.getVisibleComponentIds!()
  blockScene(document.getElementById('picture_blockScene'), 'setComponentVisibility', 15, false)
  expect([idsWhileLoading, allIds, view.getVisibleComponentIds!()]).toEqual([null, [15], []])
})

test('keeps the whole floor visible when the view is resized, until the user has moved the camera', async () => {
  await outcomeOf(view.show(floor(1)))
  const resize = (width: number) => {
    document.getElementById('picture')!.style.width = `${width}px`
    view.resize()
  }
  resize(100)
  expect(tap(27)).toEqual(['workspace 17', 'component 15'])
  canvas()!.dispatchEvent(new PointerEvent('pointermove', { buttons: 1, bubbles: true }))
  resize(400)
  expect(tap(105)).toEqual([])
})

test('fails if a record of the floor is invalid, and can show the next floor', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const invalidInfo = { ...createFloorInfo(1), wallInfos: {} } as never
  expect(await outcomeOf(view.show({ ...floor(1), getFloorInfo: () => successfulResult(invalidInfo) }))).toBe('failed')
  expect(await outcomeOf(view.show(floor(1)))).toBe('drawn')
})

test("fails without component types, and doesn't draw a floor if another one was opened meanwhile", async () => {
  const failing = outcomeOf(view.show(floor(2)))
  await vi.waitFor(() => server.respond(componentTypesUrl(2), 500), 15_000)
  expect(await failing).toBe('failed')

  const replaced = outcomeOf(view.show(floor(2)))
  expect(await outcomeOf(view.show(floor(1)))).toBe('drawn')
  await replaced
  server.respond(componentTypesUrl(2), [deskType])
  expect(document.querySelectorAll('canvas')).toHaveLength(1)
  expect(tap(300)).toEqual(['workspace 18'])
  view.destroy()
  expect(canvas()).toBeNull()
})

test('disposes the striped fills of a floor when another one is shown', async () => {
  const { memory } = (view as unknown as { renderer: WebGLRenderer }).renderer.info
  const textures: number[] = []
  for (let visit = 0; visit < 4; visit++) {
    await outcomeOf(view.show(floor(1)))
    view.setFill(17, ['#ff0000', '#00ff00'])
    for (let frame = 0; frame < 3; frame++) await new Promise(resolve => requestAnimationFrame(resolve))
    // The floor page also resets the fills before it shows another floor.
    view.resetFills()
    textures.push(memory.textures)
  }
  expect(textures).toEqual([1, 1, 1, 1])
})
