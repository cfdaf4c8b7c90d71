/*
 * Runs the building scene against a fake model source and checks what it requests, draws, logs and
 * raises as events. `showBuilding` creates the scene in a fixed container and resolves on
 * `onReady`; the tests then call methods by name and look at the meshes through `getObject`. The
 * fake source records its requests in `traffic` and obeys `faults`, so a test has to set `faults`
 * before it calls `showBuilding`. `beforeEach` resets this shared state, and `afterEach` destroys
 * whatever `scene` holds, so each test has to assign `scene`.
 */
import { Box3, type Mesh, type Vector3 } from 'three'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import {
  createBuildingModel,
  createFloorModel,
  createSquareGeometry,
  createTemplateInstance,
  vector,
} from '../../../test/graphModels.ts'
import { type Events, listen } from '../../core/events.ts'
import { gScene } from '../generic/gScene.ts'
import { gBuildingSceneModelObjType as types } from '../model/graphModel.ts'
import { type GBuildingSceneOptions, gBuildingScene, newGBuildingScene } from './gBuildingScene.ts'
import type { ModelSource } from './gSceneSetup.ts'
import { gBuildingSceneViewMode as modes } from './viewModes.ts'

/** The requests of the scene, such as "floor 1", and their responses with a full stop: "floor 1.". */
let traffic: string[]
/** The requests that fail or get an empty response. */
let faults: Record<string, 'fails' | 'isEmpty'>

/**
 * Records the request at once but the response a microtask later, so requests that overlap show up
 * as "floor 7 floor 9 floor 7." and sequential ones as "floor 1 floor 1. floor 2". A failing
 * request is also recorded as finished before it throws.
 */
async function respond<Response>(request: string, response: Response): Promise<Response | null> {
  traffic.push(request)
  await Promise.resolve()
  traffic.push(`${request}.`)
  if (faults[request] === 'fails') throw new Error('The server has failed.')
  // Only "isEmpty" can still be set here, since "fails" has already thrown.
  return faults[request] ? null : response
}

const source: ModelSource = {
  getBuildingGModel: id => respond(`building ${id}`, createBuildingModel()),
  getFloorGModel: id => respond(`floor ${id}`, createFloorModel(id)),
  // The reference heights are 3, 6 and 9, which are the z positions that the stacked layouts below
  // start from.
  getFloorsInBuildingOrderedByReferenceHeight: () =>
    respond(
      'floors',
      [1, 2, 3].map(id => ({ id, name: '', height: 3, referenceHeight: id * 3 })),
    ),
}

let scene: HTMLElement

/** Creates a scene and waits until it is ready. */
async function showBuilding(options: GBuildingSceneOptions = {}): Promise<void> {
  const container = document.createElement('div')
  // `tap` depends on this size and on the top left position, because it uses positions in the
  // container as client coordinates.
  container.style.cssText = 'position:absolute; top:0; left:0; width:400px; height:200px'
  document.body.append(container)
  // The code after `await` runs later than this whole callback, so `scene` is assigned even if
  // `onReady` is called during the creation.
  await new Promise<void>(onReady => {
    // Windows are left out, so their triggers keep the default. A test can override these flags,
    // but not `onReady`, which is spread last.
    const triggers = { workspaceTriggers: true, componentTriggers: true, doorTriggers: true }
    scene = newGBuildingScene(container, {
      source,
      buildingId: 1,
      viewMode: modes.C2D_GRID,
      ...triggers,
      ...options,
      onReady,
    })
  })
}

const getModels = () => gScene(gBuildingScene(scene, 'getGScene'), 'getGModel')!
/**
 * The table is keyed by type and id, such as `${types.FLOOR}_1`. The cast fits objects with a
 * single mesh; the `m` of a door is a list, so the door test reads the table itself.
 */
const getObject = (objType: number, objId: number) => (getModels().objTable[`${objType}_${objId}`] as { m: Mesh }).m
const getFloorPosition = (floorId: number) => getObject(types.FLOOR, floorId).position.toArray()
/**
 * The first three numbers are the red, green and blue of the first vertex, from 0 to 1.
 */
const getFirstColor = (mesh: Mesh) => [...mesh.geometry.getAttribute('color').array.slice(0, 3)]

let consoleMessages: string[]

beforeEach(() => {
  traffic = []
  faults = {}
  consoleMessages = []
  for (const level of ['error', 'info', 'warn'] as const) {
    // Keeps only the first argument of each call, so a value that is logged as a further argument
    // doesn't appear in the expected messages.
    vi.spyOn(console, level).mockImplementation((message: string) => void consoleMessages.push(message))
  }
})

afterEach(() => {
  // Some tests have already destroyed their scene, so a second `destroy` has to be harmless.
  gBuildingScene(scene, 'destroy')
  document.body.replaceChildren()
  vi.restoreAllMocks()
})

test('loads the floors one after another from bottom to top, and closes the gap of a hidden floor', async () => {
  await showBuilding({ floorId: 'all', viewMode: modes.C3D_SIDEBYSIDEHORIZONTAL })
  // Each response comes before the next request, which shows that the floors aren't loaded in
  // parallel.
  expect(traffic.join(' ')).toBe(
    'building 1 building 1. floors floors. floor 1 floor 1. floor 2 floor 2. floor 3 floor 3.',
  )
  // The floors are 20 metres wide, so steps of 22 leave gaps of 2 metres.
  expect([1, 2, 3].map(getFloorPosition)).toEqual([
    [0, 0, 0],
    [22, 0, 0],
    [44, 0, 0],
  ])
  gBuildingScene(scene, 'hideFloor', 2)
  // Floor 3 moves from 44 to 22, into the place of floor 2. The workspace ids begin with the floor
  // id, so only those of floors 1 and 3 remain.
  expect([getFloorPosition(3), gBuildingScene(scene, 'getVisibleWorkspaceIds')]).toEqual([
    [22, 0, 0],
    [17, 18, 37, 38],
  ])
  gBuildingScene(scene, 'showFloor', 2)
  gBuildingScene(scene, 'viewMode', modes.C3D_STACKED)
  gBuildingScene(scene, 'extraFloorSeparation', 2)
  // Each floor is raised by the separation once for every floor below it: 3 + 0, 6 + 2 and 9 + 4.
  expect([1, 2, 3].map(getFloorPosition)).toEqual([
    [0, 0, 3],
    [0, 0, 8],
    [0, 0, 13],
  ])
  expect(gBuildingScene(scene, 'getPreviousViewMode')!.viewMode).toBe(modes.C3D_SIDEBYSIDEHORIZONTAL)
})

test('logs an unknown view mode when it is set and when it is left, and resets the floor positions', async () => {
  await showBuilding({ floorId: 'all', viewMode: modes.C3D_GRID })
  // Drops anything logged during the setup, so that the lists below hold only the messages of the
  // view mode changes.
  consoleMessages = []
  gBuildingScene(scene, 'viewMode', 999)
  gBuildingScene(scene, 'extraFloorSeparation', 2)
  expect(gBuildingScene(scene, 'viewMode')).toBe(999)
  // This is the plain reference height of floor 3. The separation of 2 is stored but not applied
  // in an unknown mode.
  expect(getFloorPosition(3)).toEqual([0, 0, 9])
  // There is still one message, so moving the floors after a change of the separation doesn't log
  // the mode again.
  expect(consoleMessages).toEqual(['Unknown viewMode: '])
  gBuildingScene(scene, 'viewMode', modes.C3D_GRID)
  expect(consoleMessages).toEqual(['Unknown viewMode: ', 'Unknown viewMode: '])
})

test('shows the other floors if a model fails to load or is empty', async () => {
  faults = { 'floor 1': 'fails', 'floor 2': 'isEmpty' }
  await showBuilding({ floorId: [1, 2, 3] })
  expect([1, 2, 3].map(id => gBuildingScene(scene, 'hasFloor', id))).toEqual([false, false, true])
  // Only the failed request is logged. The empty response of floor 2 is skipped silently.
  expect(consoleMessages).toEqual(["The model of the floor 1 can't be shown."])
  expect(getObject(types.WORKSPACES_OUTLINE, 3).visible).toBe(true)
})

test("doesn't load floors without a building, but calls the callbacks", async () => {
  faults = { 'building 1': 'fails' }
  // This resolves although the building fails, because `onReady` is called in any case.
  await showBuilding({ floorId: 1 })
  const onComplete = vi.fn()
  gBuildingScene(scene, 'appendFloor', 1, onComplete)
  gBuildingScene(scene, 'setBuilding', null, null, onComplete)
  // Nothing is awaited since the two calls, so both callbacks must have run synchronously.
  expect(onComplete).toHaveBeenCalledTimes(2)
  expect(consoleMessages).toEqual([
    "The model of the building 1 can't be shown.",
    'Could not append floor because no building model had been set!',
    'Invalid building id: ',
  ])
})

test('is ready at once if no building is given', () => {
  const onReady = vi.fn()
  scene = newGBuildingScene(document.body, { source, onReady })
  // There is no `await` before this check: `onReady` has to be called before the factory returns.
  expect(onReady).toHaveBeenCalledOnce()
  // The view mode is only set once a building has been handled, so it is still undefined here,
  // despite the default option.
  expect([traffic, gBuildingScene(scene, 'viewMode')]).toEqual([[], undefined])
})

test('loads each floor only once, and refuses a second building', async () => {
  await showBuilding()
  const onSecondBuilding = vi.fn()
  gBuildingScene(scene, 'setBuilding', 2, null, onSecondBuilding)
  traffic = []
  // All four calls start in the same tick. The first requests floor 7, and '7' shares that
  // request, so text and number ids count as equal. The list waits for floor 7 before it goes on
  // to 8, while the last call requests 9 at once. That gives 7, 9, 7., 9., 8, 8., and the list
  // needs no second request for 9. Every call still has to complete, or `Promise.all` would never
  // resolve.
  await Promise.all(
    [7, '7', [7, 7, 8, 9], 9].map(ids => {
      return new Promise<void>(onComplete => gBuildingScene(scene, 'appendFloor', ids, onComplete))
    }),
  )
  expect(traffic).toEqual(['floor 7', 'floor 9', 'floor 7.', 'floor 9.', 'floor 8', 'floor 8.'])
  expect(onSecondBuilding).not.toHaveBeenCalled()
  expect(consoleMessages).toEqual([
    'Building model was already set, to set a new building model a new gBuildingScene has to be created!',
  ])
})

test('ignores a floor that arrives after the scene was destroyed', async () => {
  await showBuilding()
  const onComplete = vi.fn()
  gBuildingScene(scene, 'appendFloor', 1, onComplete)
  // The request for floor 1 is under way at this point, and its response arrives after the state
  // is gone.
  gBuildingScene(scene, 'destroy')
  await expect.poll(() => traffic).toContain('floor 1.')
  // The response is recorded before `appendFloor` gets to handle it. Waiting for a timer lets that
  // handling finish; otherwise the checks below could pass too early.
  await new Promise(resolve => setTimeout(resolve))
  expect(onComplete).not.toHaveBeenCalled()
  expect(consoleMessages).toEqual([])
})

test('can still be queried and coloured after it was destroyed', async () => {
  await showBuilding({ floorId: 1 })
  gBuildingScene(scene, 'destroy')
  gBuildingScene(scene, 'setWorkspaceFillColor', 17, '#7aa6d1')
  // The colour was set with the number 17 and is read with the text '17', so both have to lead to
  // the same entry.
  expect(gBuildingScene(scene, 'getWorkspaceFillColor', '17')).toEqual(['#7aa6d1'])
  expect(gBuildingScene(scene, 'getVisibleWorkspaceIds')).toEqual([17, 18])
  expect(gBuildingScene(scene, 'viewMode')).toBe(modes.C2D_GRID)
})

/** Taps a point of the floor, in metres, and returns the click events that are raised. The floor must fill the view. */
function tap(x: number, y: number): string[] {
  const clicks: string[] = []
  // Removes all four listeners at once after the tap, so a later tap isn't recorded twice.
  const listening = new AbortController()
  const eventNames = ['workspaceClick', 'componentClick', 'doorClick', 'windowClick'] satisfies (keyof Events)[]
  for (const name of eventNames) {
    const recordClick = ({ detail }: { detail: { point: Vector3 } }) => {
      // Leaves out the point in space, so that the expected strings only contain ids.
      const { point: _point, ...ids } = detail
      clicks.push(`${name} ${JSON.stringify(ids)}`)
    }
    listen(scene, name, recordClick, { signal: listening.signal })
  }
  const canvas = scene.querySelector('canvas')!
  // The view is 200 pixels high. The floor is 10 metres deep, with a margin of 10 %.
  const pixelsPerMetre = 200 / (10 * 1.1)
  // The middle of the floor, (10, 5), is in the middle of the view, at (200, 100). With about 18.2
  // pixels per metre, `tap(1, 1)` lands at about (36, 173); y is subtracted because it grows
  // downwards on the screen.
  const clientX = 200 + (x - 10) * pixelsPerMetre
  const clientY = 100 - (y - 5) * pixelsPerMetre
  // Move, press and release happen at the same point, so the gesture can't count as a drag.
  for (const type of ['mousemove', 'mousedown', 'mouseup']) {
    canvas.dispatchEvent(new MouseEvent(type, { clientX, clientY, bubbles: true }))
  }
  listening.abort()
  return clicks
}

test('raises click events for workspaces, components and doors if their triggers are enabled', async () => {
  // `as never` lets a text through where the type wants a boolean. None of the taps below may
  // report a window because of it.
  await showBuilding({ floorId: 1, windowTriggers: 'true' as never })
  expect(tap(1, 1)).toEqual(['workspaceClick {"workspaceId":17}'])
  expect(tap(5, 5)).toEqual(['componentClick {"componentId":15}'])
  expect(tap(15, 5)).toEqual(['doorClick {"doorId":13}'])
  gBuildingScene(scene, 'disableTriggersForComponents')
  gBuildingScene(scene, 'disableTriggersForDoors')
  // Without their own triggers, the chair and the door let the tap through to the workspaces
  // beneath them.
  expect([...tap(5, 5), ...tap(15, 5)]).toEqual([
    'workspaceClick {"workspaceId":17}',
    'workspaceClick {"workspaceId":18}',
  ])
  gBuildingScene(scene, 'enableTriggersForComponents')
  expect(tap(5, 5)).toEqual(['componentClick {"componentId":15}'])
})

test('marks components with a ring around them, even if the building and the floor are not at the origin', async () => {
  await showBuilding({ floorId: [1, 2], viewMode: modes.C3D_GRID })
  // Mixes a text id, a number and an id that doesn't exist, which has to be ignored.
  gBuildingScene(scene, 'addComponentMarker', ['15', 25, 99], '#00ff00')
  // Marks component 15 again without a colour, which replaces its green with the default red.
  gBuildingScene(scene, 'addComponentMarker', 15)
  // Each floor has a single mesh for all its markers, stored under this key.
  const markers = [1, 2].map(id => getObject(types.FLOOR, id).userData['extras']['__componentmarkers'] as Mesh)
  for (const marker of markers) {
    const { min, max } = new Box3().setFromBufferAttribute(marker.geometry.getAttribute('position') as never)
    // The centre of the chair is at (5, 5). The ring extends from there by half the chair's size and another 0.25
    // metres.
    expect([min.x, max.x, min.y, max.y, min.z]).toEqual(
      [4.25, 5.75, 4.25, 5.75, 0.21].map(value => expect.closeTo(value, 4)),
    )
  }
  // Floor 1 shows the default colour of the second call, floor 2 the green of the first.
  expect(markers.map(getFirstColor)).toEqual([
    [1, 0, 0],
    [0, 1, 0],
  ])
  gBuildingScene(scene, 'removeComponentMarker', 15)
  expect([15, 25].map(id => gBuildingScene(scene, 'hasComponentMarker', id))).toEqual([false, true])
  // The marker was the last one on floor 1, so the whole entry has to go, not just its vertices.
  expect(getObject(types.FLOOR, 1).userData['extras']).toEqual({})
})

test("marks components without a shape at their position, but not those in the floor's geometry", async () => {
  const floor = createFloorModel(1)
  const [inFloorGeometry, ownGeometry, withoutShape] = [101, 102, 103].map(objId => {
    return { objType: types.COMPONENT, objId }
  })
  // The first square is only a part of the floor's geometry, while the second is an object of its
  // own.
  floor.geometries.push(
    createSquareGeometry([{ x: 1, side: 1, ...inFloorGeometry }]),
    createSquareGeometry([{ x: 3, side: 1 }], ownGeometry),
  )
  floor.templateInstances.push(createTemplateInstance({ ...withoutShape, templateObjId: 0, position: vector(5, 5) }))
  await showBuilding({ floorId: 1, source: { ...source, getFloorGModel: async () => floor } })
  const ids = [101, 102, 15, 103]
  expect(gBuildingScene(scene, 'getVisibleComponentIds')).toEqual(ids)
  gBuildingScene(scene, 'addComponentMarker', ids)
  // Component 101 is listed as visible above, but gets no marker because it has no object of its
  // own.
  expect(ids.map(id => gBuildingScene(scene, 'hasComponentMarker', id))).toEqual([false, true, true, true])
  // A marker in the wrong place would make the floor larger.
  const { min, max } = gScene(gBuildingScene(scene, 'getGScene'), 'getObjBoundingBox', types.FLOOR, 1)!
  expect([min.x, max.x]).toEqual([100, 120])
})

test('shows texts above the furniture in 2D, and only those that are large enough to read', async () => {
  await showBuilding({ floorId: 1, readableTexts: true })
  const textLines = [
    { text: 'Fjord', fontSize: 1 },
    { text: '12 kvm', fontSize: 0.3 },
  ]
  gBuildingScene(scene, 'addFloorTexts', 1, 'names', [{ x: 5, y: 5, z: 0.3, textLines }])
  // An empty list must not remove the texts that were added under the same name; the checks below
  // still find them.
  gBuildingScene(scene, 'addFloorTexts', 1, 'names', [])
  const getTexts = () => getObject(types.FLOOR, 1).userData['extras']['__floorTexts_names'] as Mesh
  expect(getTexts().position.z).toBeGreaterThan(3)
  const { groups, drawRange } = getTexts().geometry
  // The second group starts where "Fjord" ends, so only the larger line is drawn. The range is set
  // while drawing, hence the polling.
  await expect.poll(() => drawRange.count).toBe(groups[1]!.start)
  gBuildingScene(scene, 'viewMode', modes.C3D_STACKED)
  expect(getTexts().position.z).toBe(0)
})

test('returns fill colours as they were set, and colours all parts of a door', async () => {
  await showBuilding({ floorId: 1 })
  gBuildingScene(scene, 'setWorkspaceFillColor', [17, 18], '#7aa6d1')
  gBuildingScene(scene, 'setWorkspaceTopColor', 17, '#ff0000')
  gBuildingScene(scene, 'resetWorkspaceFillColor', 18)
  // Gives the fill colour of 17 although a top colour covers it, and an empty list for 18, whose
  // colour was reset.
  expect([17, 18].map(id => gBuildingScene(scene, 'getWorkspaceFillColor', id))).toEqual([['#7aa6d1'], []])
  const getWorkspaceColor = (id: number) => getFirstColor(getObject(types.WORKSPACE, id))
  // Workspace 17 shows its top colour, and 18 is back to the blue of its model.
  expect([17, 18].map(getWorkspaceColor)).toEqual([
    [1, 0, 0],
    [0, 0, 1],
  ])
  gBuildingScene(scene, 'resetVisibleWorkspacesTopColor')
  // Removing the top colour uncovers the fill colour again, whose red part is 0x7a, or 122 of 255.
  expect(getWorkspaceColor(17)[0]).toBeCloseTo(0x7a / 255)
  gBuildingScene(scene, 'setDoorTopColor', gBuildingScene(scene, 'getVisibleDoorIds')!, '#ff0000', '#990000')
  // The door consists of two parts, and both have to get the mesh colour.
  expect(getModels().objTable[`${types.DOOR}_13`]!.m).toMatchObject([{ tCA: [1, 0, 0] }, { tCA: [1, 0, 0] }])
})

test('hides a component together with its pressure plate, and the outlines on all floors', async () => {
  await showBuilding({ floorId: [1, 2], showWorkspacesOutlines: false })
  const areOutlinesVisible = () => [1, 2].map(id => getObject(types.WORKSPACES_OUTLINE, id).visible)
  expect(areOutlinesVisible()).toEqual([false, false])
  gBuildingScene(scene, 'showWorkspacesOutlines')
  expect([areOutlinesVisible(), gBuildingScene(scene, 'isShowingWorkspaceOutlines')]).toEqual([[true, true], true])
  gBuildingScene(scene, 'hideComponent', 15)
  // The plate has the same id as its component, but another type.
  expect(getObject(types.COMPONENT_PRESSURE_PLATE, 15).visible).toBe(false)
  expect([gBuildingScene(scene, 'isComponentHidden', 15), gBuildingScene(scene, 'getVisibleComponentIds')]).toEqual([
    true,
    [25],
  ])
})
