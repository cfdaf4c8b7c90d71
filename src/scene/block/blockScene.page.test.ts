import type { MeshBasicMaterial, Vector2Like } from 'three'
import { afterEach, expect, onTestFinished, test, vi } from 'vitest'
import { deskType, smallFloorInfo, smallRooms, square } from '../../../test/smallBlocks.ts'
import { listen } from '../../core/events.ts'
import { cameraType } from '../core/cameras.ts'
import { blockScene, newBlockScene } from './blockScene.ts'
import { floorLayoutType } from './floors.ts'
import type { BlockSceneOptions } from './hostData.ts'
import { viewOf } from './state.ts'

let scene: HTMLElement

const floors = [1, 2, 3].map(id => ({ id, height: 3, referenceHeight: 40 * id }))

const data: BlockSceneOptions = {
  fnGetBuildingInfo: answer => answer({ id: 1 }),
  fnGetFloors: answer => answer(floors),
  fnGetFloorInfo: (id, answer) => answer(smallFloorInfo(id)),
  fnGetFloorWorkspaceInfos: (id, answer) => answer(smallRooms(id)),
  fnGetAllComponentTypesWithGraphicsInFloor: (_id, _loaded, answer) => answer([deskType]),
}

/** Shows floor 1 as a plan, unless told otherwise. */
function show(options: BlockSceneOptions = {}, floor: number | 'all' | null = 1): void {
  const frame = document.createElement('div')
  frame.style.cssText = 'position:absolute; top:0; left:0; width:400px; height:200px'
  document.body.append(frame)
  scene = newBlockScene(frame, { ...data, ...options })
  blockScene(scene, 'start', cameraType.CT2D)
  if (floor === null) return
  blockScene(scene, 'setVisibleFloor', floor)
  blockScene(scene, 'resetCameraToFloor', 1)
}

afterEach(() => {
  blockScene(scene, 'destroy')
  document.body.replaceChildren()
})

const nextFrame = () => new Promise(resolve => requestAnimationFrame(resolve))
const renderer = () => viewOf(scene)!.renderer

async function framesAfter(change: () => void): Promise<number> {
  for (let resting = 0; resting < 3; resting++) await nextFrame()
  const before = renderer().info.render.frame
  change()
  for (let resting = 0; resting < 5; resting++) await nextFrame()
  return renderer().info.render.frame - before
}

/** Where a point of the floor lies in the view: 20 metres and a tenth on each side fill its width. */
const placeOf = (x: number, y: number) => ({ x: 200 + ((x - 10) * 400) / 24, y: 100 - ((y - 5) * 400) / 24 })

/** Red, green, blue: the parts of the colour that are bright, or "white", or "none". */
async function hueAt(x: number, y: number): Promise<string> {
  viewOf(scene)!.loop.requestRender()
  await nextFrame()
  const gl = renderer().getContext()
  const ratio = renderer().getPixelRatio()
  const place = placeOf(x, y)
  const pixel = new Uint8Array(4)
  gl.readPixels(place.x * ratio, gl.drawingBufferHeight - place.y * ratio, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, pixel)
  const bright = ['red', 'green', 'blue'].filter((_, part) => pixel[part]! > 128)
  return bright.length === 3 ? 'white' : bright.join(' ') || 'none'
}

function tap(x: number, y: number, moved = 0): string[] {
  const told: string[] = []
  const life = new AbortController()
  for (const name of ['workspaceClicked', 'componentClicked', 'componentTypeIconClicked'] as const) {
    listen(scene, name, ({ detail }) => told.push(`${name} ${Object.values(detail)[0]}`), { signal: life.signal })
  }
  const { x: clientX, y: clientY } = placeOf(x, y)
  const press = (type: string, clientX: number) =>
    renderer().domElement.dispatchEvent(new MouseEvent(type, { clientX, clientY, bubbles: true }))
  press('mousedown', clientX)
  press('click', clientX + moved)
  life.abort()
  return told
}

test('a floor at survey coordinates keeps its shape', async () => {
  const moved = ({ x, y }: Vector2Like) => ({ x: x + 597_000, y: y + 6_643_000 })
  const rooms = smallRooms(1).map(room => ({ ...room, outline: { coords: room.outline!.coords.map(moved) } }))
  const info = smallFloorInfo(1)
  const [desk] = info.workspaceComponentInfos!
  show({
    fnGetFloorInfo: (_id, answer) =>
      answer({ ...info, workspaceComponentInfos: [{ ...desk!, ...moved({ x: 5, y: 5.3 }) }] }),
    fnGetFloorWorkspaceInfos: (_id, answer) => answer(rooms),
  })
  blockScene(scene, 'setAllWorkspaceColors', 0, '#ff0000')
  expect([await hueAt(5, 3.2), await hueAt(5, 3.4), await hueAt(5, 7.2), await hueAt(5, 7.4)]).toEqual([
    'red',
    'green',
    'green',
    'red',
  ])
  expect([tap(5, 3.2), tap(5, 3.4)]).toEqual([['workspaceClicked 17'], ['workspaceClicked 17', 'componentClicked 15']])
})

/** Records as other servers send them: what is empty or as usual is null, or left out. */
const thinned = <Records>(records: Records, nothing: null | undefined): Records =>
  JSON.parse(
    JSON.stringify(records, (name, value) => {
      const isUsual = /^(trans|flip|scale|rotation|typeThreshold|referenceHeight)/.test(name)
      return isUsual || value === '' || value?.length === 0 ? nothing : value
    }),
  )

test.each([null, undefined])('a floor is drawn whole when what is empty in its records is %s', async nothing => {
  const warned = vi.spyOn(console, 'warn').mockImplementation(() => {})
  onTestFinished(() => warned.mockRestore())
  const none = nothing as never
  const info = smallFloorInfo(1)
  const [desk] = info.workspaceComponentInfos!
  const opening = { x: 5, y: 0, typeWidth: 1, typeHeight: 2, typeThreshold: 0 }
  const wall = { startX: 20, startY: 0, endX: 0, endY: 0, typeThickness: 0.1 }
  const wallInfos = [
    { ...wall, doorInfos: [{ ...opening, typeLayoutType: 'NORMAL' }], windowInfos: [{ ...opening, x: none }] },
    { ...wall, startY: 10, endY: 10, doorInfos: [], windowInfos: [{ ...opening, y: 10 }] },
    { ...wall, endY: none },
    none,
  ]
  const components = [desk!, { ...desk!, id: 16, x: none, y: 500 }, none]
  const corner = { x: none, y: -500 }
  const rooms = smallRooms(1).map(({ outline, ...room }) => {
    return { ...room, outline: { coords: [corner, ...outline!.coords] }, outlineHoles: [] }
  })
  const column = { outline: { coords: [corner] } }
  const shape = { style: '', coords: [] }
  show({
    fnGetFloors: answer => answer(thinned([none, { id: 1, height: 3, referenceHeight: 0 }], nothing)),
    fnGetFloorInfo: (_id, answer) =>
      answer(
        thinned({ ...info, wallInfos, columnInfos: [none, column], workspaceComponentInfos: components }, nothing),
      ),
    fnGetFloorWorkspaceInfos: (_id, answer) => answer(thinned([none, ...rooms], nothing)),
    fnGetAllComponentTypesWithGraphicsInFloor: (_id, _loaded, answer) =>
      answer(
        thinned(
          [none, { id: 5, graphics: [] }, { ...deskType, graphics: [none, shape, ...deskType.graphics!] }],
          nothing,
        ),
      ),
  })
  expect([tap(15, 5), tap(5, 3.2)]).toEqual([['workspaceClicked 18'], ['workspaceClicked 17', 'componentClicked 15']])
  expect(await hueAt(5, 3.2)).toBe('green')
  // The window, the wall and the chair that have no place.
  expect(warned.mock.calls.filter(([text]) => text.startsWith('Left out'))).toHaveLength(3)
})

test.each([
  ['as texts of records with numbers', Number, String],
  ['as numbers of records with texts', String, Number],
])('ids are found %s', async (_, sent, given) => {
  const sentWith = <Records>(records: Records): Records =>
    JSON.parse(JSON.stringify(records, (name, value) => (/^(id|typeId)$/.test(name) ? sent(value) : value)))
  show({
    fnGetFloorInfo: (_id, answer) => answer(sentWith(smallFloorInfo(1))),
    fnGetFloorWorkspaceInfos: (_id, answer) => answer(sentWith(smallRooms(1))),
    fnGetAllComponentTypesWithGraphicsInFloor: (_id, _loaded, answer) => answer(sentWith([deskType])),
  })
  blockScene(scene, 'setWorkspaceColor', 0, given(18), '#ff0000')
  expect(await hueAt(15, 5)).toBe('red')
  blockScene(scene, 'addComponentSelectionMarker', given(15))
  expect(await hueAt(3, 5)).toBe('red')
  blockScene(scene, 'addComponentAttributeIdLabel', [given(15)])
  expect(viewOf(scene)!.componentLabels.size).toBe(1)
  await new Promise<void>(resolve => {
    blockScene(scene, 'createComponentIcons', [given(4)], null, [given(15)], '#ff0000', resolve)
  })
  await new Promise<void>(resolve => blockScene(scene, 'setComponentColor', given(15), '#0000ff', resolve))
  expect(tap(5, 5.6)).toEqual(['workspaceClicked 17', 'componentClicked 15', 'componentTypeIconClicked 15'])
})

test('a floor that lies higher than plans usually reach is seen, and the next one as usual', async () => {
  const high = { id: 1, height: 3, referenceHeight: 2000 }
  show({ fnGetFloors: answer => answer([high, floors[1]!]) })
  blockScene(scene, 'setAllWorkspaceColors', 0, '#ff0000')
  expect([await hueAt(15, 5), tap(15, 5)]).toEqual(['red', ['workspaceClicked 18']])
  blockScene(scene, 'setVisibleFloor', 2)
  blockScene(scene, 'resetCameraToFloor', 2)
  expect(viewOf(scene)!.camera).toMatchObject({ near: -500 })
})

test('draws when something has changed, once for each change, and not while it is paused', async () => {
  show()
  expect(await framesAfter(() => {})).toBe(0)
  expect(await framesAfter(() => blockScene(scene, 'setWorkspaceColor', 0, [17, 18], '#ffffff'))).toBe(1)
  expect(await framesAfter(() => blockScene(scene, 'setComponentVisibility', 15, true))).toBe(0)
  expect(await framesAfter(() => blockScene(scene, 'pauseRendering', true))).toBe(0)
  expect(await framesAfter(() => blockScene(scene, 'setComponentVisibility', 15, false))).toBe(0)
  expect(await framesAfter(() => blockScene(scene, 'pauseRendering', false))).toBe(1)
})

test('who starts a scene a second time is called back, and finds it as it was', () => {
  show()
  const told = vi.fn()
  blockScene(scene, 'start', cameraType.CT2D, told)
  expect(told).toHaveBeenCalledOnce()
  expect(blockScene(scene, 'getVisibleWorkspaceIds')).toEqual([17, 18])
})

test('a view that gets another size has its new picture before the browser shows it', async () => {
  show()
  const { width } = renderer().domElement
  scene.parentElement!.style.width = '200px'
  blockScene(scene, 'updateRenderSize')
  expect(renderer().domElement.width).toBe(width)
  await null
  expect(renderer().domElement.width).toBe(width / 2)
})

test('a tap tells of the room and of what stands in it, and a drag of nothing', () => {
  show()
  expect(tap(15, 5)).toEqual(['workspaceClicked 18'])
  expect(tap(5, 5)).toEqual(['workspaceClicked 17', 'componentClicked 15'])
  expect(tap(5, 5, 1)).toEqual([])
  expect(tap(-1, 5)).toEqual([])
  blockScene(scene, 'setComponentTypeVisibility', deskType.id, false)
  expect(tap(5, 5)).toEqual(['workspaceClicked 17'])
  expect(blockScene(scene, 'getVisibleComponentIds')).toEqual([])
  expect(blockScene(scene, 'getComponentInfos')).toHaveLength(1)
})

test('scripts are told of the building and its floors, also before the scene has started', () => {
  scene = newBlockScene(document.body, data)
  const told = vi.fn()
  blockScene(scene, 'getData', told)
  const buildings = [{ id: 1, floors: floors.map(({ id, height }) => ({ id, height, initialized: false })) }]
  expect(told.mock.calls[0]![0]).toMatchObject({ buildings })
  expect([viewOf(scene), blockScene(scene, 'getWorkspaceInfo', 17)]).toEqual([undefined, undefined])
})

test('a callback that is none is passed over', () => {
  show()
  blockScene(scene, 'start', cameraType.CT2D, {} as never)
  blockScene(scene, 'setVisibleFloor', 2, 'none' as never)
  expect(blockScene(scene, 'getVisibleWorkspaceIds')).toEqual([27, 28])
})

test('what comes under the pointer is told once, and again when something else comes there', async () => {
  const told: string[] = []
  show({}, null)
  for (const name of ['workspaceHovered', 'workspaceUnhovered', 'componentHovered', 'componentUnhovered'] as const) {
    listen(scene, name, ({ detail }) => told.push(`${name} ${Object.values(detail)[0]}`))
  }
  const toldAfter = async (change: () => void) => {
    change()
    await framesAfter(() => {})
    return told.splice(0)
  }
  const move = (x: number, y: number) => () => {
    const { x: clientX, y: clientY } = placeOf(x, y)
    renderer().domElement.dispatchEvent(new MouseEvent('mousemove', { clientX, clientY, bubbles: true }))
  }
  const showFloor = () => {
    blockScene(scene, 'setVisibleFloor', 1)
    blockScene(scene, 'resetCameraToFloor', 1)
  }
  expect(await toldAfter(move(15, 5))).toEqual([])
  expect(await toldAfter(showFloor)).toEqual(['workspaceHovered 18'])
  expect(await toldAfter(move(5, 5))).toEqual(['workspaceUnhovered 18', 'workspaceHovered 17', 'componentHovered 15'])
  expect(await toldAfter(move(5, 6))).toEqual([])
  expect(await toldAfter(() => blockScene(scene, 'setCameraType', cameraType.FPS, false, 17))).toEqual([
    'workspaceUnhovered 17',
    'componentUnhovered 15',
  ])
})

test('scripts find what lies at a point, with the id of its workspace', () => {
  show()
  const hit = blockScene(scene, 'checkWorkspaceIntersection', { x: -0.5, y: 0 })
  expect(hit!.object).toMatchObject({ workspaceId: 17 })
})

test('a workspace shows the highest of its colours, and keeps the last when all are gone', async () => {
  show()
  const color = (level: number, color: string | null) =>
    color
      ? blockScene(scene, 'setWorkspaceColor', level, 18, color)
      : blockScene(scene, 'resetWorkspaceColor', level, 18)
  const steps = [
    [0, '#ffffff', 'white'],
    [2, '#ff0000', 'red'],
    [1, '#0000ff', 'red'],
    [4, '#00ff00', 'red'],
    [2, null, 'blue'],
    [1, null, 'white'],
    [0, null, 'white'],
  ] as const
  for (const [level, value, seen] of steps) {
    color(level, value)
    expect([level, value, await hueAt(12, 2)]).toEqual([level, value, seen])
  }
  expect(blockScene(scene, 'getWorkspaceColors', 4)).toEqual({ 18: ['#00ff00'] })
  expect(await hueAt(5, 5)).toBe('green')
})

test('a floor is read once, and the one that was asked for last shows, however late it comes', () => {
  const waiting = new Map<number, () => void>()
  const asked: number[] = []
  const completed: string[] = []
  const fnGetFloorInfo: BlockSceneOptions['fnGetFloorInfo'] = (id, answer) => {
    asked.push(id)
    waiting.set(id, () => answer(smallFloorInfo(id)))
  }
  const ask = (floor: number | 'all') =>
    blockScene(scene, 'setVisibleFloor', floor, () => completed.push(`${floor}: ${visible()}`))
  const visible = () => blockScene(scene, 'getVisibleWorkspaceIds')
  show({ fnGetFloorInfo }, null)
  ask(1)
  ask(1)
  ask(2)
  waiting.get(2)!()
  waiting.get(1)!()
  expect(completed).toEqual(['2: 27,28', '1: 27,28', '1: 27,28'])
  ask('all')
  expect(completed).toHaveLength(3)
  waiting.get(3)!()
  expect(completed.slice(3)).toEqual(['all: 17,18,27,28,37,38'])
  ask(1)
  expect([completed.at(-1), asked]).toEqual(['1: 17,18', [1, 2, 3]])
})

test('a floor that comes after the others were laid out stands where it is built', () => {
  show()
  blockScene(scene, 'setFloorLayoutType', floorLayoutType.FLATFIT)
  blockScene(scene, 'setVisibleFloor', 'all')
  const heights = () => floors.map(({ id }) => Math.round(blockScene(scene, 'getBox', 'floor', id)!.min.z))
  expect(heights()).toEqual([0, 80, 120])
  blockScene(scene, 'setFloorLayoutType', floorLayoutType.FLATFIT)
  expect(heights()).toEqual([0, 0, 0])
})

test('selected workspaces have a border: that of the last answer, and none once it was cleared', async () => {
  const answers: ((ids: number[]) => void)[] = []
  show({ fnGetWorkspaceBorderSelections: answer => answers.push(answer) })
  blockScene(scene, 'setAllWorkspaceColors', 0, '#ffffff')
  const answer = async (at: number, ids: number[]) => {
    answers[at]!(ids)
    return [await hueAt(10, 2), await hueAt(20, 2)]
  }
  const update = () => blockScene(scene, 'updateWorkspaceBorderSelections')
  update()
  update()
  expect(await answer(1, [18])).toEqual(['none', 'none'])
  expect(await answer(0, [17])).toEqual(['none', 'none'])
  const released = vi.fn()
  viewOf(scene)!.selectionBorders[0]!.material.addEventListener('dispose', released)
  update()
  blockScene(scene, 'clearWorkspaceBorderSelections')
  expect((await answer(2, [18]))[0]).toBe('white')
  expect(released).toHaveBeenCalled()
})

test('the border of a corridor runs around the core that it encloses, too', async () => {
  const [room, corridor] = smallRooms(1)
  show({
    fnGetFloorWorkspaceInfos: (_id, answer) =>
      answer([room!, { ...corridor!, outlineHoles: [{ coords: square(13, 3, 4) }] }]),
    fnGetWorkspaceBorderSelections: answer => answer([18]),
  })
  blockScene(scene, 'setAllWorkspaceColors', 0, '#ffffff')
  blockScene(scene, 'updateWorkspaceBorderSelections')
  expect([await hueAt(13, 5), await hueAt(11.5, 5)]).toEqual(['none', 'white'])
})

test('the thin ring of a marker is seen on a whole floor, and in a plan over all that stands there', async () => {
  show()
  blockScene(scene, 'setAllWorkspaceColors', 0, '#ffffff')
  blockScene(scene, 'addFloorSelectionMarker', 1, 15, 5, -1, 1, 1, 'place', 1)
  blockScene(scene, 'addComponentSelectionMarker', 15)
  expect([await hueAt(15.5, 5), await hueAt(3, 5)]).toEqual(['red', 'red'])
  blockScene(scene, 'removeAllComponentSelectionMarkers')
  expect([await hueAt(15.5, 5), await hueAt(3, 5)]).toEqual(['red', 'green'])
  blockScene(scene, 'setCameraType', cameraType.CT3D)
  blockScene(scene, 'setCameraType', cameraType.CT2D)
  blockScene(scene, 'resetCameraToFloor', 1)
  expect(await hueAt(15.5, 5)).toBe('red')
  blockScene(scene, 'removeFloorSelectionMarker', 1, 'place')
  expect(await hueAt(15.5, 5)).toBe('white')
})

test('labels that are written anew leave nothing of the former ones in the graphics memory', async () => {
  const number = { color: '#000000', number: 1 }
  show({ fnGetWorkspaceCircleNumbers: answer => answer({ 17: number, 18: number }) })
  const memoryAfterWriting = async () => {
    await framesAfter(() => {
      blockScene(scene, 'updateWorkspaceCircleNumbers')
      blockScene(scene, 'showWorkspaceIdLabels', true)
      blockScene(scene, 'addComponentAttributeIdLabel', 15)
    })
    return { ...renderer().info.memory }
  }
  const before = await memoryAfterWriting()
  expect(before.textures).toBeGreaterThan(4)
  expect(await memoryAfterWriting()).toEqual(before)
})

test('icons stand over the components of a kind, and tell of taps', async () => {
  show({ fnGetComponentTypeIconData: (_typeId, answer) => answer(null) })
  const completed = (typeIds: number[]) =>
    new Promise<void>(resolve => {
      blockScene(scene, 'createComponentIcons', typeIds, null, null, '#ff0000', resolve)
    })
  await completed([99])
  expect(tap(5, 5)).not.toContain('componentTypeIconClicked 15')
  await completed([deskType.id])
  expect(tap(5, 5.6)).toContain('componentTypeIconClicked 15')
  await completed([deskType.id])
  const { componentIcons, iconHitRings } = viewOf(scene)!
  expect([componentIcons.size, iconHitRings.length]).toEqual([1, 1])
})

test.each([
  [3, 4],
  [6, 6.1],
])('in a storey of %s metres icons stand at %s, where no wall cuts into them', async (height, place) => {
  show({ fnGetFloors: answer => answer([{ id: 1, height, referenceHeight: 0 }]) })
  await new Promise<void>(resolve => {
    blockScene(scene, 'createComponentIcons', [deskType.id], null, null, '#ff0000', resolve)
  })
  expect(viewOf(scene)!.componentIcons.get(15)!.position.z).toBe(place)
})

test('an icon has the colour that was asked for last, also when that one comes first', async () => {
  const answers: ((data: null) => void)[] = []
  show({ fnGetComponentTypeIconData: (_typeId, answer) => answers.push(answer) })
  const told = vi.fn()
  const answer = async (at: number) => {
    const before = told.mock.calls.length
    answers[at]!(null)
    await expect.poll(() => told.mock.calls.length).toBe(before + 1)
  }
  blockScene(scene, 'createComponentIcons', [deskType.id], null, null, '#ff0000', told)
  await answer(0)
  blockScene(scene, 'setComponentColor', [15, 16], '#00ff00', told)
  blockScene(scene, 'setComponentColor', 15, '#0000ff', told)
  await answer(2)
  await answer(1)
  const { map } = viewOf(scene)!.componentIcons.get(15)!.material as MeshBasicMaterial
  const picture = (map!.image as HTMLCanvasElement).getContext('2d')!
  expect([...picture.getImageData(2, 32, 1, 1).data]).toEqual([0, 0, 255, 255])
})

test('the end of a scene releases its graphics context, and answers that come later change nothing', () => {
  let answerLate = () => {}
  show({ fnGetFloorInfo: (id, answer) => (answerLate = () => answer(smallFloorInfo(id))) })
  const context = renderer().getContext()
  blockScene(scene, 'destroy')
  expect(context.isContextLost()).toBe(true)
  expect(scene.childElementCount).toBe(0)
  answerLate()
  show({ fnGetFloors: answer => (answerLate = () => answer(floors)) }, null)
  blockScene(scene, 'destroy')
  answerLate()
  expect(scene.childElementCount).toBe(0)
})

test('a scene that has ended tells what it knew, and draws no more whatever it is told', async () => {
  show()
  const former = renderer()
  const view = viewOf(scene)!
  blockScene(scene, 'destroy')
  const frames = former.info.render.frame
  blockScene(scene, 'setWorkspaceColor', 0, 17, '#ff0000')
  blockScene(scene, 'setComponentVisibility', 15, false)
  blockScene(scene, 'addComponentSelectionMarker', 15)
  blockScene(scene, 'setVisibleFloor', 2)
  blockScene(scene, 'setCameraType', cameraType.CT3D)
  blockScene(scene, 'pauseRendering', false)
  blockScene(scene, 'updateRenderSize')
  await nextFrame()
  await nextFrame()
  expect([former.info.render.frame, view.cameraType]).toEqual([frames, cameraType.CT2D])
  expect(blockScene(scene, 'getWorkspaceColors', 0)).toEqual({ 17: ['#ff0000'] })
  expect(blockScene(scene, 'getVisibleWorkspaceIds')).toEqual([17, 18])
})
