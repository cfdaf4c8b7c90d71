import type { Vector2Like, WebGLRenderer } from 'three'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { type FakeServer, fakeServer } from '../../../test/fakeServer.ts'
import { ended, showPicture } from '../../../test/floorPicture.ts'
import { deskType, smallFloorInfo, smallRooms } from '../../../test/smallBlocks.ts'
import { successfulResult } from '../../core/deferred.ts'
import type { FloorSource, FloorView } from '../../floorplan/floorView.ts'
import { blockScene } from '../block/blockScene.ts'
import { newBlockFloorScene } from './blockFloorScene.ts'

let server: FakeServer
let view: FloorView
let taps: string[]

const typesOf = (floorId: number) => `/floor/${floorId}/componenttypewithgraphics/used/all`

beforeEach(() => {
  server = fakeServer({ [typesOf(1)]: [deskType] })
  ;({ view, taps } = showPicture(newBlockFloorScene, 400))
})

function floor(id: number): FloorSource {
  const floors = [1, 2].map(id => ({ id, height: 3, referenceHeight: 3 * id }))
  return {
    id,
    getBuildingInfo: () => successfulResult({ id: 1, name: 'Town Hall' }),
    getFloors: () => successfulResult(floors as never),
    getFloorInfo: () => successfulResult(smallFloorInfo(id)),
    getWorkspaceInfos: () => successfulResult(smallRooms(id)),
  }
}

const canvas = () => document.querySelector('canvas')

/** In the middle of the view's height lies the floor's. */
function tap(clientX: number): string[] {
  for (const type of ['mousedown', 'click']) {
    canvas()!.dispatchEvent(new MouseEvent(type, { clientX, clientY: 200, bubbles: true }))
  }
  return taps.splice(0)
}

async function pixels(): Promise<Uint32Array> {
  await new Promise(resolve => requestAnimationFrame(() => setTimeout(resolve)))
  view.resize()
  await null
  const drawing = new OffscreenCanvas(400, 400).getContext('2d')!
  drawing.drawImage(canvas()!, 0, 0, 400, 400)
  return new Uint32Array(drawing.getImageData(0, 0, 400, 400).data.buffer)
}

/** Only borders are black. */
const blackPixels = async () => (await pixels()).filter(pixel => pixel === 0xff000000).length

/** Has borders blink when the test says so, and tells after each beat whether one is seen. */
function beats(): () => Promise<boolean> {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  onTestFinished(() => void vi.useRealTimers())
  return async () => {
    vi.advanceTimersByTime(500)
    return (await blackPixels()) > 100
  }
}

test('taps tell of rooms and furniture, on the plan and in three dimensions', async () => {
  expect(await ended(view.show(floor(1)))).toBe('drawn')
  expect([tap(300), tap(105)]).toEqual([['workspace 18'], ['workspace 17', 'component 15']])
  view.setMode!('3d')
  expect(tap(300)).toEqual(['workspace 18'])
})

test('scripts hear on the scene that other components are selected, unless they want not to', async () => {
  await ended(view.show(floor(1)))
  const heard = vi.fn()
  document.getElementById('picture_blockScene')!.addEventListener('componentSelectionChanged', heard)
  view.showSelection('component', new Set([15]), true)
  expect(heard).not.toHaveBeenCalled()
  view.showSelection('component', new Set())
  expect(heard).toHaveBeenCalledOnce()
})

test('in three dimensions a floor is seen whole that is two kilometres long', async () => {
  const far = ({ x, y }: Vector2Like) => ({ x: 100 * x, y: 100 * y })
  const rooms = smallRooms(1).map(room => ({ ...room, outline: { coords: room.outline!.coords.map(far) } }))
  await ended(view.show({ ...floor(1), getWorkspaceInfos: () => successfulResult(rooms) }))
  view.setMode!('3d')
  const [ground, ...others] = await pixels()
  expect(others.filter(pixel => pixel !== ground).length).toBeGreaterThan(20_000)
})

test('the border of what is selected blinks until nothing is', async () => {
  await ended(view.show(floor(1)))
  expect(await blackPixels()).toBe(0)
  view.showSelection('workspace', new Set([17, 99]))
  for (const shows of [true, false, true]) {
    await vi.waitUntil(async () => (await blackPixels()) > 100 === shows, { timeout: 15_000 })
  }
  view.showSelection('workspace', new Set())
  expect(await blackPixels()).toBe(0)
})

test('a room is filled with a colour that names its pattern too', async () => {
  await ended(view.show(floor(1)))
  view.setFill(18, '{"fillPatternName": "Dots", "color": "#000000"}')
  expect(await blackPixels()).toBeGreaterThan(1000)
})

test('a border rests while another page lies over the floor', async () => {
  const beat = beats()
  await ended(view.show(floor(1)))
  view.showSelection('workspace', new Set([17]))
  const shownAfterBeat = (visibility: string) => {
    document.getElementById('picture')!.style.visibility = visibility
    return beat()
  }
  expect([await shownAfterBeat('hidden'), await shownAfterBeat('visible')]).toEqual([true, false])
})

test.each([
  ['blinks', false],
  ['stands still where people want stillness', true],
])('the border of what a script selects quietly %s, and goes with the selection', async (_look, isStill) => {
  vi.spyOn(window, 'matchMedia').mockReturnValue(Object.assign(new EventTarget(), { matches: isStill }) as never)
  const beat = beats()
  await ended(view.show(floor(1)))
  view.showSelection('workspace', new Set([17]), true)
  expect([await beat(), await beat()]).toEqual([isStill, true])
  view.showSelection('workspace', new Set(), true)
  expect([await beat(), await beat()]).toEqual([false, false])
})

test('"Select all" takes no furniture that scripts hide, and learns that once the floor stands', async () => {
  const building = ended(view.show(floor(1)))
  const atFirst = view.getVisibleComponentIds!()
  await building
  const all = view.getVisibleComponentIds!()
  blockScene(document.getElementById('picture_blockScene'), 'setComponentVisibility', 15, false)
  expect([atFirst, all, view.getVisibleComponentIds!()]).toEqual([null, [15], []])
})

test('the whole floor stays in sight when the view gets another shape, until the user has moved it', async () => {
  await ended(view.show(floor(1)))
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

test('a floor with a record that can’t be read fails, and the next one is drawn', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const broken = { ...smallFloorInfo(1), wallInfos: {} } as never
  expect(await ended(view.show({ ...floor(1), getFloorInfo: () => successfulResult(broken) }))).toBe('failed')
  expect(await ended(view.show(floor(1)))).toBe('drawn')
})

test('a floor without its furniture fails, and of one that was overtaken nothing is drawn', async () => {
  const failing = ended(view.show(floor(2)))
  await vi.waitFor(() => server.answer(typesOf(2), 500), 15_000)
  expect(await failing).toBe('failed')

  const overtaken = ended(view.show(floor(2)))
  expect(await ended(view.show(floor(1)))).toBe('drawn')
  await overtaken
  server.answer(typesOf(2), [deskType])
  expect(document.querySelectorAll('canvas')).toHaveLength(1)
  expect(tap(300)).toEqual(['workspace 18'])
  view.destroy()
  expect(canvas()).toBeNull()
})

test('disposes the striped fills of a floor when another one is shown', async () => {
  const { memory } = (view as unknown as { renderer: WebGLRenderer }).renderer.info
  const textures: number[] = []
  for (let visit = 0; visit < 4; visit++) {
    await ended(view.show(floor(1)))
    view.setFill(17, ['#ff0000', '#00ff00'])
    for (let frame = 0; frame < 3; frame++) await new Promise(resolve => requestAnimationFrame(resolve))
    // The floor page also resets the fills before it shows another floor.
    view.resetFills()
    textures.push(memory.textures)
  }
  expect(textures).toEqual([1, 1, 1, 1])
})
