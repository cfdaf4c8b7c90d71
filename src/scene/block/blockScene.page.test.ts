import type { MeshBasicMaterial, Vector2Like } from 'three'
import { afterEach, expect, onTestFinished, test, vi } from 'vitest'
import { createFloorInfo, createWorkspaceInfos, deskType, squareOutline } from '../../../test/floorRecords.ts'
import { listen } from '../../core/events.ts'
import { cameraType } from '../core/cameras.ts'
import { blockScene, newBlockScene } from './blockScene.ts'
import { floorLayoutType } from './floors.ts'
import type { BlockSceneOptions } from './hostData.ts'
import { viewOf } from './state.ts'

let scene: HTMLElement

const floors = [1, 2, 3].map(id => ({ id, height: 3, referenceHeight: 40 * id }))

const hostData: BlockSceneOptions = {
  fnGetBuildingInfo: onData => onData({ id: 1 }),
  fnGetFloors: onData => onData(floors),
  fnGetFloorInfo: (id, onData) => onData(createFloorInfo(id)),
  fnGetFloorWorkspaceInfos: (id, onData) => onData(createWorkspaceInfos(id)),
  fnGetAllComponentTypesWithGraphicsInFloor: (_id, _loadedFloorIds, onData) => onData([deskType]),
}

/** Starts a scene of 400 by 200 pixels with the 2D camera, and shows a floor. With null, no floor is shown. */
function startScene(options: BlockSceneOptions = {}, floorId: number | 'all' | null = 1): void {
  const container = document.createElement('div')
  container.style.cssText = 'position:absolute; top:0; left:0; width:400px; height:200px'
  document.body.append(container)
  scene = newBlockScene(container, { ...hostData, ...options })
  blockScene(scene, 'start', cameraType.CT2D)
  if (floorId === null) return
  blockScene(scene, 'setVisibleFloor', floorId)
  blockScene(scene, 'resetCameraToFloor', 1)
}

afterEach(() => {
  blockScene(scene, 'destroy')
  document.body.replaceChildren()
})

const nextFrame = () => new Promise(resolve => requestAnimationFrame(resolve))
const renderer = () => viewOf(scene)!.renderer

/** Counts the frames that the scene draws because of a change. */
async function countFramesAfter(change: () => void): Promise<number> {
  for (let frame = 0; frame < 3; frame++) await nextFrame()
  const drawnBefore = renderer().info.render.frame
  change()
  for (let frame = 0; frame < 5; frame++) await nextFrame()
  return renderer().info.render.frame - drawnBefore
}

/**
 * Converts metres on the floor to pixels in the view. Its width shows 24 metres: 20 of the floor, and 2 on each side.
 */
const toPixels = (x: number, y: number) => ({ x: 200 + ((x - 10) * 400) / 24, y: 100 - ((y - 5) * 400) / 24 })

/** Returns the bright parts of the colour at a point of the floor: "red", "red green", "white", "none" and so on. */
async function colorAt(x: number, y: number): Promise<string> {
  viewOf(scene)!.loop.requestRender()
  await nextFrame()
  const gl = renderer().getContext()
  const ratio = renderer().getPixelRatio()
  const point = toPixels(x, y)
  const pixel = new Uint8Array(4)
  gl.readPixels(point.x * ratio, gl.drawingBufferHeight - point.y * ratio, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, pixel)
  const brightColors = ['red', 'green', 'blue'].filter((_, component) => pixel[component]! > 128)
  return brightColors.length === 3 ? 'white' : brightColors.join(' ') || 'none'
}

/**
 * Taps a point of the floor, and returns the events of the scene. With `draggedPixels`, the pointer moves in between.
 */
function tap(x: number, y: number, draggedPixels = 0): string[] {
  const events: string[] = []
  const listening = new AbortController()
  for (const name of ['workspaceClicked', 'componentClicked', 'componentTypeIconClicked'] as const) {
    listen(scene, name, ({ detail }) => events.push(`${name} ${Object.values(detail)[0]}`), {
      signal: listening.signal,
    })
  }
  const { x: clientX, y: clientY } = toPixels(x, y)
  const dispatch = (type: string, clientX: number) =>
    renderer().domElement.dispatchEvent(new MouseEvent(type, { clientX, clientY, bubbles: true }))
  dispatch('mousedown', clientX)
  dispatch('click', clientX + draggedPixels)
  listening.abort()
  return events
}

test('draws a floor in survey coordinates without distortion', async () => {
  const toSurvey = ({ x, y }: Vector2Like) => ({ x: x + 597_000, y: y + 6_643_000 })
  const rooms = createWorkspaceInfos(1).map(room => ({
    ...room,
    outline: { coords: room.outline!.coords.map(toSurvey) },
  }))
  const info = createFloorInfo(1)
  const [desk] = info.workspaceComponentInfos!
  startScene({
    fnGetFloorInfo: (_id, onData) =>
      onData({ ...info, workspaceComponentInfos: [{ ...desk!, ...toSurvey({ x: 5, y: 5.3 }) }] }),
    fnGetFloorWorkspaceInfos: (_id, onData) => onData(rooms),
  })
  blockScene(scene, 'setAllWorkspaceColors', 0, '#ff0000')
  expect([await colorAt(5, 3.2), await colorAt(5, 3.4), await colorAt(5, 7.2), await colorAt(5, 7.4)]).toEqual([
    'red',
    'green',
    'green',
    'red',
  ])
  expect([tap(5, 3.2), tap(5, 3.4)]).toEqual([['workspaceClicked 17'], ['workspaceClicked 17', 'componentClicked 15']])
})

/** Replaces empty and optional fields by null or undefined, as some servers do. */
const withMissingFields = <Records>(records: Records, missing: null | undefined): Records =>
  JSON.parse(
    JSON.stringify(records, (name, value) => {
      const isOptional = /^(trans|flip|scale|rotation|typeThreshold|referenceHeight)/.test(name)
      return isOptional || value === '' || value?.length === 0 ? missing : value
    }),
  )

test.each([null, undefined])('draws the rest of a floor if fields of its records are %s', async missingValue => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  onTestFinished(() => warn.mockRestore())
  const missing = missingValue as never
  const info = createFloorInfo(1)
  const [desk] = info.workspaceComponentInfos!
  const opening = { x: 5, y: 0, typeWidth: 1, typeHeight: 2, typeThreshold: 0 }
  const wall = { startX: 20, startY: 0, endX: 0, endY: 0, typeThickness: 0.1 }
  const wallInfos = [
    { ...wall, doorInfos: [{ ...opening, typeLayoutType: 'NORMAL' }], windowInfos: [{ ...opening, x: missing }] },
    { ...wall, startY: 10, endY: 10, doorInfos: [], windowInfos: [{ ...opening, y: 10 }] },
    { ...wall, endY: missing },
    missing,
  ]
  const components = [desk!, { ...desk!, id: 16, x: missing, y: 500 }, missing]
  const incompleteCorner = { x: missing, y: -500 }
  const rooms = createWorkspaceInfos(1).map(({ outline, ...room }) => {
    return { ...room, outline: { coords: [incompleteCorner, ...outline!.coords] }, outlineHoles: [] }
  })
  const column = { outline: { coords: [incompleteCorner] } }
  const emptyPolygon = { style: '', coords: [] }
  startScene({
    fnGetFloors: onData => onData(withMissingFields([missing, { id: 1, height: 3, referenceHeight: 0 }], missing)),
    fnGetFloorInfo: (_id, onData) =>
      onData(
        withMissingFields(
          { ...info, wallInfos, columnInfos: [missing, column], workspaceComponentInfos: components },
          missing,
        ),
      ),
    fnGetFloorWorkspaceInfos: (_id, onData) => onData(withMissingFields([missing, ...rooms], missing)),
    fnGetAllComponentTypesWithGraphicsInFloor: (_id, _loadedFloorIds, onData) =>
      onData(
        withMissingFields(
          [missing, { id: 5, graphics: [] }, { ...deskType, graphics: [missing, emptyPolygon, ...deskType.graphics!] }],
          missing,
        ),
      ),
  })
  expect([tap(15, 5), tap(5, 3.2)]).toEqual([['workspaceClicked 18'], ['workspaceClicked 17', 'componentClicked 15']])
  expect(await colorAt(5, 3.2)).toBe('green')
  // A window, a wall and a chair have no position.
  expect(warn.mock.calls.filter(([message]) => message.startsWith('Left out'))).toHaveLength(3)
})

test.each([
  ['strings if the server sends numbers', Number, String],
  ['numbers if the server sends strings', String, Number],
])('accepts ids as %s', async (_, toServerId, toScriptId) => {
  const withServerIds = <Records>(records: Records): Records =>
    JSON.parse(JSON.stringify(records, (name, value) => (/^(id|typeId)$/.test(name) ? toServerId(value) : value)))
  startScene({
    fnGetFloorInfo: (_id, onData) => onData(withServerIds(createFloorInfo(1))),
    fnGetFloorWorkspaceInfos: (_id, onData) => onData(withServerIds(createWorkspaceInfos(1))),
    fnGetAllComponentTypesWithGraphicsInFloor: (_id, _loadedFloorIds, onData) => onData(withServerIds([deskType])),
  })
  blockScene(scene, 'setWorkspaceColor', 0, toScriptId(18), '#ff0000')
  expect(await colorAt(15, 5)).toBe('red')
  blockScene(scene, 'addComponentSelectionMarker', toScriptId(15))
  expect(await colorAt(3, 5)).toBe('red')
  blockScene(scene, 'addComponentAttributeIdLabel', [toScriptId(15)])
  expect(viewOf(scene)!.componentLabels.size).toBe(1)
  await new Promise<void>(resolve => {
    blockScene(scene, 'createComponentIcons', [toScriptId(4)], null, [toScriptId(15)], '#ff0000', resolve)
  })
  await new Promise<void>(resolve => blockScene(scene, 'setComponentColor', toScriptId(15), '#0000ff', resolve))
  expect(tap(5, 5.6)).toEqual(['workspaceClicked 17', 'componentClicked 15', 'componentTypeIconClicked 15'])
})

test('shows a floor that is higher than the 2D camera usually sees, and then resets the near plane', async () => {
  const highFloor = { id: 1, height: 3, referenceHeight: 2000 }
  startScene({ fnGetFloors: onData => onData([highFloor, floors[1]!]) })
  blockScene(scene, 'setAllWorkspaceColors', 0, '#ff0000')
  expect([await colorAt(15, 5), tap(15, 5)]).toEqual(['red', ['workspaceClicked 18']])
  blockScene(scene, 'setVisibleFloor', 2)
  blockScene(scene, 'resetCameraToFloor', 2)
  expect(viewOf(scene)!.camera).toMatchObject({ near: -500 })
})

test('draws one frame for each change, and none while it is paused', async () => {
  startScene()
  expect(await countFramesAfter(() => {})).toBe(0)
  expect(await countFramesAfter(() => blockScene(scene, 'setWorkspaceColor', 0, [17, 18], '#ffffff'))).toBe(1)
  expect(await countFramesAfter(() => blockScene(scene, 'setComponentVisibility', 15, true))).toBe(0)
  expect(await countFramesAfter(() => blockScene(scene, 'pauseRendering', true))).toBe(0)
  expect(await countFramesAfter(() => blockScene(scene, 'setComponentVisibility', 15, false))).toBe(0)
  expect(await countFramesAfter(() => blockScene(scene, 'pauseRendering', false))).toBe(1)
})

test('calls back and changes nothing if it is started a second time', () => {
  startScene()
  const onComplete = vi.fn()
  blockScene(scene, 'start', cameraType.CT2D, onComplete)
  expect(onComplete).toHaveBeenCalledOnce()
  expect(blockScene(scene, 'getVisibleWorkspaceIds')).toEqual([17, 18])
})

test('draws a resized view before the browser paints again', async () => {
  startScene()
  const { width } = renderer().domElement
  scene.parentElement!.style.width = '200px'
  blockScene(scene, 'updateRenderSize')
  expect(renderer().domElement.width).toBe(width)
  await null
  expect(renderer().domElement.width).toBe(width / 2)
})

test('raises events for a tapped room and the furniture in it, but not for a drag', () => {
  startScene()
  expect(tap(15, 5)).toEqual(['workspaceClicked 18'])
  expect(tap(5, 5)).toEqual(['workspaceClicked 17', 'componentClicked 15'])
  expect(tap(5, 5, 1)).toEqual([])
  expect(tap(-1, 5)).toEqual([])
  blockScene(scene, 'setComponentTypeVisibility', deskType.id, false)
  expect(tap(5, 5)).toEqual(['workspaceClicked 17'])
  expect(blockScene(scene, 'getVisibleComponentIds')).toEqual([])
  expect(blockScene(scene, 'getComponentInfos')).toHaveLength(1)
  blockScene(scene, 'setComponentTypeVisibility', deskType.id, true)
  expect(tap(5, 5)).toEqual(['workspaceClicked 17', 'componentClicked 15'])
})

test('describes the building and its floors to scripts, even before the scene has started', () => {
  scene = newBlockScene(document.body, hostData)
  const onData = vi.fn()
  blockScene(scene, 'getData', onData)
  const buildings = [{ id: 1, floors: floors.map(({ id, height }) => ({ id, height, initialized: false })) }]
  expect(onData.mock.calls[0]![0]).toMatchObject({ buildings })
  expect([viewOf(scene), blockScene(scene, 'getWorkspaceInfo', 17)]).toEqual([undefined, undefined])
})

test("ignores callbacks that aren't functions", () => {
  startScene()
  blockScene(scene, 'start', cameraType.CT2D, {} as never)
  blockScene(scene, 'setVisibleFloor', 2, 'none' as never)
  expect(blockScene(scene, 'getVisibleWorkspaceIds')).toEqual([27, 28])
})

test('raises hover events when another object is under the pointer, even if only the floor has changed', async () => {
  const events: string[] = []
  startScene({}, null)
  for (const name of ['workspaceHovered', 'workspaceUnhovered', 'componentHovered', 'componentUnhovered'] as const) {
    listen(scene, name, ({ detail }) => events.push(`${name} ${Object.values(detail)[0]}`))
  }
  const eventsAfter = async (change: () => void) => {
    change()
    await countFramesAfter(() => {})
    return events.splice(0)
  }
  const movePointer = (x: number, y: number) => () => {
    const { x: clientX, y: clientY } = toPixels(x, y)
    renderer().domElement.dispatchEvent(new MouseEvent('mousemove', { clientX, clientY, bubbles: true }))
  }
  const showFloor = () => {
    blockScene(scene, 'setVisibleFloor', 1)
    blockScene(scene, 'resetCameraToFloor', 1)
  }
  expect(await eventsAfter(movePointer(15, 5))).toEqual([])
  expect(await eventsAfter(showFloor)).toEqual(['workspaceHovered 18'])
  expect(await eventsAfter(movePointer(5, 5))).toEqual([
    'workspaceUnhovered 18',
    'workspaceHovered 17',
    'componentHovered 15',
  ])
  expect(await eventsAfter(movePointer(5, 6))).toEqual([])
  expect(await eventsAfter(() => blockScene(scene, 'setCameraType', cameraType.FPS, false, 17))).toEqual([
    'workspaceUnhovered 17',
    'componentUnhovered 15',
  ])
})

test('returns the workspace at a point to scripts', () => {
  startScene()
  const hit = blockScene(scene, 'checkWorkspaceIntersection', { x: -0.5, y: 0 })
  expect(hit!.object).toMatchObject({ workspaceId: 17 })
})

test('shows the colour of the highest level, and keeps the last colour when all are reset', async () => {
  startScene()
  const changeColor = (level: number, color: string | null) => {
    if (color) blockScene(scene, 'setWorkspaceColor', level, 18, color)
    else blockScene(scene, 'resetWorkspaceColor', level, 18)
  }
  const steps = [
    [0, '#ffffff', 'white'],
    [2, '#ff0000', 'red'],
    [1, '#0000ff', 'red'],
    [4, '#00ff00', 'red'],
    [2, null, 'blue'],
    [1, null, 'white'],
    [0, null, 'white'],
  ] as const
  for (const [level, color, visibleColor] of steps) {
    changeColor(level, color)
    expect([level, color, await colorAt(12, 2)]).toEqual([level, color, visibleColor])
  }
  expect(blockScene(scene, 'getWorkspaceColors', 4)).toEqual({ 18: ['#00ff00'] })
  expect(await colorAt(5, 5)).toBe('green')
})

test('loads each floor once, and shows the floor that was requested last, even if another one is ready later', () => {
  const respond = new Map<number, () => void>()
  const requestedIds: number[] = []
  const completed: string[] = []
  const fnGetFloorInfo: BlockSceneOptions['fnGetFloorInfo'] = (id, onData) => {
    requestedIds.push(id)
    respond.set(id, () => onData(createFloorInfo(id)))
  }
  const showFloor = (floorId: number | 'all') =>
    blockScene(scene, 'setVisibleFloor', floorId, () => completed.push(`${floorId}: ${visibleWorkspaceIds()}`))
  const visibleWorkspaceIds = () => blockScene(scene, 'getVisibleWorkspaceIds')
  startScene({ fnGetFloorInfo }, null)
  showFloor(1)
  showFloor(1)
  showFloor(2)
  respond.get(2)!()
  respond.get(1)!()
  expect(completed).toEqual(['2: 27,28', '1: 27,28', '1: 27,28'])
  showFloor('all')
  expect(completed).toHaveLength(3)
  respond.get(3)!()
  expect(completed.slice(3)).toEqual(['all: 17,18,27,28,37,38'])
  showFloor(1)
  expect([completed.at(-1), requestedIds]).toEqual(['1: 17,18', [1, 2, 3]])
})

test('shows a floor at its original height if it is loaded after the others were arranged in a grid', () => {
  startScene()
  blockScene(scene, 'setFloorLayoutType', floorLayoutType.FLATFIT)
  blockScene(scene, 'setVisibleFloor', 'all')
  const heights = () => floors.map(({ id }) => Math.round(blockScene(scene, 'getBox', 'floor', id)!.min.z))
  expect(heights()).toEqual([0, 80, 120])
  blockScene(scene, 'setFloorLayoutType', floorLayoutType.FLATFIT)
  expect(heights()).toEqual([0, 0, 0])
})

test('draws borders for the last request of selected workspaces, unless they were cleared since then', async () => {
  const responses: ((ids: number[]) => void)[] = []
  startScene({ fnGetWorkspaceBorderSelections: onData => responses.push(onData) })
  blockScene(scene, 'setAllWorkspaceColors', 0, '#ffffff')
  const colorsAfterResponse = async (request: number, ids: number[]) => {
    responses[request]!(ids)
    return [await colorAt(10, 2), await colorAt(20, 2)]
  }
  const requestBorders = () => blockScene(scene, 'updateWorkspaceBorderSelections')
  requestBorders()
  requestBorders()
  expect(await colorsAfterResponse(1, [18])).toEqual(['none', 'none'])
  expect(await colorsAfterResponse(0, [17])).toEqual(['none', 'none'])
  const onDispose = vi.fn()
  viewOf(scene)!.selectionBorders[0]!.material.addEventListener('dispose', onDispose)
  requestBorders()
  blockScene(scene, 'clearWorkspaceBorderSelections')
  expect((await colorsAfterResponse(2, [18]))[0]).toBe('white')
  expect(onDispose).toHaveBeenCalled()
})

test('draws a border around the hole of a selected corridor, too', async () => {
  const [room, corridor] = createWorkspaceInfos(1)
  startScene({
    fnGetFloorWorkspaceInfos: (_id, onData) =>
      onData([room!, { ...corridor!, outlineHoles: [{ coords: squareOutline(13, 3, 4) }] }]),
    fnGetWorkspaceBorderSelections: onData => onData([18]),
  })
  blockScene(scene, 'setAllWorkspaceColors', 0, '#ffffff')
  blockScene(scene, 'updateWorkspaceBorderSelections')
  expect([await colorAt(13, 5), await colorAt(11.5, 5)]).toEqual(['none', 'white'])
})

test('shows the thin ring of a marker even if the camera is far away, and above everything else in 2D', async () => {
  startScene()
  blockScene(scene, 'setAllWorkspaceColors', 0, '#ffffff')
  blockScene(scene, 'addFloorSelectionMarker', 1, 15, 5, -1, 1, 1, 'place', 1)
  blockScene(scene, 'addFloorSelectionMarker', 1, 12, 5, -1, 1, 1, 'place', 2)
  blockScene(scene, 'addComponentSelectionMarker', 15)
  expect([await colorAt(15.5, 5), await colorAt(3, 5)]).toEqual(['red', 'red'])
  blockScene(scene, 'removeAllComponentSelectionMarkers')
  expect([await colorAt(15.5, 5), await colorAt(3, 5)]).toEqual(['red', 'green'])
  blockScene(scene, 'removeFloorSelectionMarker', 1, 'place', 2)
  expect([await colorAt(15.5, 5), await colorAt(12.5, 5)]).toEqual(['red', 'white'])
  blockScene(scene, 'setCameraType', cameraType.CT3D)
  blockScene(scene, 'setCameraType', cameraType.CT2D)
  blockScene(scene, 'resetCameraToFloor', 1)
  expect(await colorAt(15.5, 5)).toBe('red')
  blockScene(scene, 'removeFloorSelectionMarker', 1, 'place')
  expect(await colorAt(15.5, 5)).toBe('white')
})

test('disposes labels that are replaced', async () => {
  const circle = { color: '#000000', number: 1 }
  startScene({ fnGetWorkspaceCircleNumbers: onData => onData({ 17: circle, 18: circle }) })
  const memoryAfterUpdate = async () => {
    await countFramesAfter(() => {
      blockScene(scene, 'updateWorkspaceCircleNumbers')
      blockScene(scene, 'showWorkspaceIdLabels', true)
      blockScene(scene, 'addComponentAttributeIdLabel', 15)
    })
    return { ...renderer().info.memory }
  }
  const before = await memoryAfterUpdate()
  expect(before.textures).toBeGreaterThan(4)
  expect(await memoryAfterUpdate()).toEqual(before)
})

test('adds an icon to each component of a type, and raises an event when it is tapped', async () => {
  startScene({ fnGetComponentTypeIconData: (_typeId, onData) => onData(null) })
  const createIcons = (typeIds: number[]) =>
    new Promise<void>(resolve => {
      blockScene(scene, 'createComponentIcons', typeIds, null, null, '#ff0000', resolve)
    })
  await createIcons([99])
  expect(tap(5, 5)).not.toContain('componentTypeIconClicked 15')
  await createIcons([deskType.id])
  expect(tap(5, 5.6)).toContain('componentTypeIconClicked 15')
  await createIcons([deskType.id])
  const { componentIcons, iconHitAreas } = viewOf(scene)!
  expect([componentIcons.size, iconHitAreas.length]).toEqual([1, 1])
})

test.each([
  [3, 4],
  [6, 6.1],
])('on a floor with walls of %s metres, shows icons at a height of %s, above the walls', async (height, iconHeight) => {
  startScene({ fnGetFloors: onData => onData([{ id: 1, height, referenceHeight: 0 }]) })
  await new Promise<void>(resolve => {
    blockScene(scene, 'createComponentIcons', [deskType.id], null, null, '#ff0000', resolve)
  })
  expect(viewOf(scene)!.componentIcons.get(15)!.position.z).toBe(iconHeight)
})

test('shows an icon in the colour that was requested last, even if an earlier one is ready later', async () => {
  const responses: ((data: null) => void)[] = []
  startScene({ fnGetComponentTypeIconData: (_typeId, onData) => responses.push(onData) })
  const onIconReady = vi.fn()
  const finishRequest = async (request: number) => {
    const readyBefore = onIconReady.mock.calls.length
    responses[request]!(null)
    await expect.poll(() => onIconReady.mock.calls.length).toBe(readyBefore + 1)
  }
  blockScene(scene, 'createComponentIcons', [deskType.id], null, null, '#ff0000', onIconReady)
  await finishRequest(0)
  blockScene(scene, 'setComponentColor', [15, 16], '#00ff00', onIconReady)
  blockScene(scene, 'setComponentColor', 15, '#0000ff', onIconReady)
  await finishRequest(2)
  await finishRequest(1)
  const { map } = viewOf(scene)!.componentIcons.get(15)!.material as MeshBasicMaterial
  const context = (map!.image as HTMLCanvasElement).getContext('2d')!
  expect([...context.getImageData(2, 32, 1, 1).data]).toEqual([0, 0, 255, 255])
})

test('releases its WebGL context at the end, and ignores late data', () => {
  let respondLate = () => {}
  startScene({ fnGetFloorInfo: (id, onData) => (respondLate = () => onData(createFloorInfo(id))) })
  const context = renderer().getContext()
  blockScene(scene, 'destroy')
  expect(context.isContextLost()).toBe(true)
  expect(scene.childElementCount).toBe(0)
  respondLate()
  startScene({ fnGetFloors: onData => (respondLate = () => onData(floors)) }, null)
  blockScene(scene, 'destroy')
  respondLate()
  expect(scene.childElementCount).toBe(0)
})

test('can still be read after its end, but draws nothing more', async () => {
  startScene()
  const previousRenderer = renderer()
  const view = viewOf(scene)!
  blockScene(scene, 'destroy')
  const drawnFrames = previousRenderer.info.render.frame
  blockScene(scene, 'setWorkspaceColor', 0, 17, '#ff0000')
  blockScene(scene, 'setComponentVisibility', 15, false)
  blockScene(scene, 'addComponentSelectionMarker', 15)
  blockScene(scene, 'setVisibleFloor', 2)
  blockScene(scene, 'setCameraType', cameraType.CT3D)
  blockScene(scene, 'pauseRendering', false)
  blockScene(scene, 'updateRenderSize')
  await nextFrame()
  await nextFrame()
  expect([previousRenderer.info.render.frame, view.cameraType]).toEqual([drawnFrames, cameraType.CT2D])
  expect(blockScene(scene, 'getWorkspaceColors', 0)).toEqual({ 17: ['#ff0000'] })
  expect(blockScene(scene, 'getVisibleWorkspaceIds')).toEqual([17, 18])
})
