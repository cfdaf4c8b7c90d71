import { Box3, type Mesh, type Vector3 } from 'three'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { at, instance, smallBuilding, smallFloor, squares } from '../../../test/smallModel.ts'
import { type Events, listen } from '../../core/events.ts'
import { gScene } from '../generic/gScene.ts'
import { gBuildingSceneModelObjType as types } from '../model/graphModel.ts'
import { type GBuildingSceneOptions, gBuildingScene, newGBuildingScene } from './gBuildingScene.ts'
import type { ModelSource } from './gSceneSetup.ts'
import { gBuildingSceneViewMode as modes } from './viewModes.ts'

/** What the scene has asked for, oldest first. Models named in `faults` fail, or come empty. */
let asked: string[]
let faults: Record<string, 'fails' | 'isEmpty'>

async function answer<Answer>(name: string, value: Answer): Promise<Answer | null> {
  asked.push(name)
  await Promise.resolve()
  asked.push(`${name}.`)
  if (faults[name] === 'fails') throw new Error('The server has fallen over.')
  return faults[name] ? null : value
}

const source: ModelSource = {
  getBuildingGModel: id => answer(`building ${id}`, smallBuilding()),
  getFloorGModel: id => answer(`floor ${id}`, smallFloor(id)),
  getFloorsInBuildingOrderedByReferenceHeight: () =>
    answer(
      'floors',
      [1, 2, 3].map(id => ({ id, name: '', height: 3, referenceHeight: id * 3 })),
    ),
}

let scene: HTMLElement

/** Answers when the scene is ready. */
async function show(options: GBuildingSceneOptions = {}): Promise<void> {
  const frame = document.createElement('div')
  frame.style.cssText = 'position:absolute; top:0; left:0; width:400px; height:200px'
  document.body.append(frame)
  await new Promise<void>(onReady => {
    const triggers = { workspaceTriggers: true, componentTriggers: true, doorTriggers: true }
    scene = newGBuildingScene(frame, {
      source,
      buildingId: 1,
      viewMode: modes.C2D_GRID,
      ...triggers,
      ...options,
      onReady,
    })
  })
}

const model = () => gScene(gBuildingScene(scene, 'getGScene'), 'getGModel')!
const objectOf = (type: number, id: number) => (model().objTable[`${type}_${id}`] as { m: Mesh }).m
const placeOf = (floorId: number) => objectOf(types.FLOOR, floorId).position.toArray()

let messages: string[]

beforeEach(() => {
  asked = []
  faults = {}
  messages = []
  for (const level of ['error', 'info', 'warn'] as const) {
    vi.spyOn(console, level).mockImplementation((message: string) => void messages.push(message))
  }
})

afterEach(() => {
  gBuildingScene(scene, 'destroy')
  document.body.replaceChildren()
  vi.restoreAllMocks()
})

test('all floors join one after another, the lowest first, and those shown close up', async () => {
  await show({ floorId: 'all', viewMode: modes.C3D_SIDEBYSIDEHORIZONTAL })
  expect(asked.join(' ')).toBe(
    'building 1 building 1. floors floors. floor 1 floor 1. floor 2 floor 2. floor 3 floor 3.',
  )
  expect([1, 2, 3].map(placeOf)).toEqual([
    [0, 0, 0],
    [22, 0, 0],
    [44, 0, 0],
  ])
  gBuildingScene(scene, 'hideFloor', 2)
  expect([placeOf(3), gBuildingScene(scene, 'getVisibleWorkspaceIds')]).toEqual([
    [22, 0, 0],
    [17, 18, 37, 38],
  ])
  gBuildingScene(scene, 'showFloor', 2)
  gBuildingScene(scene, 'viewMode', modes.C3D_STACKED)
  gBuildingScene(scene, 'extraFloorSeparation', 2)
  expect([1, 2, 3].map(placeOf)).toEqual([
    [0, 0, 3],
    [0, 0, 8],
    [0, 0, 13],
  ])
  expect(gBuildingScene(scene, 'getPreviousViewMode')!.viewMode).toBe(modes.C3D_SIDEBYSIDEHORIZONTAL)
})

test('an unknown view mode is reported when it comes and when it goes, and leaves the floors in their places', async () => {
  await show({ floorId: 'all', viewMode: modes.C3D_GRID })
  messages = []
  gBuildingScene(scene, 'viewMode', 999)
  gBuildingScene(scene, 'extraFloorSeparation', 2)
  expect([gBuildingScene(scene, 'viewMode'), placeOf(3), messages]).toEqual([999, [0, 0, 9], ['Unknown viewMode: ']])
  gBuildingScene(scene, 'viewMode', modes.C3D_GRID)
  expect(messages).toEqual(['Unknown viewMode: ', 'Unknown viewMode: '])
})

test('a model that fails or is empty is passed over, and the rest is shown', async () => {
  faults = { 'floor 1': 'fails', 'floor 2': 'isEmpty' }
  await show({ floorId: [1, 2, 3] })
  expect([1, 2, 3].map(id => gBuildingScene(scene, 'hasFloor', id))).toEqual([false, false, true])
  expect(messages).toEqual(["The model of the floor 1 can't be shown."])
  expect(objectOf(types.WORKSPACES_OUTLINE, 3).visible).toBe(true)
})

test('without a building there is nothing to put floors in', async () => {
  faults = { 'building 1': 'fails' }
  await show({ floorId: 1 })
  const onComplete = vi.fn()
  gBuildingScene(scene, 'appendFloor', 1, onComplete)
  gBuildingScene(scene, 'setBuilding', null, null, onComplete)
  expect(onComplete).toHaveBeenCalledTimes(2)
  expect(messages).toEqual([
    "The model of the building 1 can't be shown.",
    'Could not append floor because no building model had been set!',
    'Invalid building id: ',
  ])
})

test('a scene without a building is ready at once', () => {
  const onReady = vi.fn()
  scene = newGBuildingScene(document.body, { source, onReady })
  expect(onReady).toHaveBeenCalledOnce()
  expect([asked, gBuildingScene(scene, 'viewMode')]).toEqual([[], undefined])
})

test('what is asked for twice is loaded once', async () => {
  await show()
  const refused = vi.fn()
  gBuildingScene(scene, 'setBuilding', 2, null, refused)
  asked = []
  await Promise.all(
    [7, '7', [7, 7, 8, 9], 9].map(id => new Promise<void>(done => gBuildingScene(scene, 'appendFloor', id, done))),
  )
  expect(asked).toEqual(['floor 7', 'floor 9', 'floor 7.', 'floor 9.', 'floor 8', 'floor 8.'])
  expect(refused).not.toHaveBeenCalled()
  expect(messages).toEqual([
    'Building model was already set, to set a new building model a new gBuildingScene has to be created!',
  ])
})

test('nothing joins a scene that has ended', async () => {
  await show()
  const onComplete = vi.fn()
  gBuildingScene(scene, 'appendFloor', 1, onComplete)
  gBuildingScene(scene, 'destroy')
  await expect.poll(() => asked).toContain('floor 1.')
  await new Promise(resolve => setTimeout(resolve))
  expect(onComplete).not.toHaveBeenCalled()
  expect(messages).toEqual([])
})

test('a scene that has ended still answers, and takes a late colour', async () => {
  await show({ floorId: 1 })
  gBuildingScene(scene, 'destroy')
  gBuildingScene(scene, 'setWorkspaceFillColor', 17, '#7aa6d1')
  expect(gBuildingScene(scene, 'getWorkspaceFillColor', '17')).toEqual(['#7aa6d1'])
  expect(gBuildingScene(scene, 'getVisibleWorkspaceIds')).toEqual([17, 18])
  expect(gBuildingScene(scene, 'viewMode')).toBe(modes.C2D_GRID)
})

/** A tap as the browser tells of it, at a place of the floor, which is fitted into the view. */
function tap(x: number, y: number): string[] {
  const heard: string[] = []
  const life = new AbortController()
  const names = ['workspaceClick', 'componentClick', 'doorClick', 'windowClick'] satisfies (keyof Events)[]
  for (const name of names) {
    const tell = ({ detail }: { detail: { point: Vector3 } }) => {
      const { point: _point, ...ids } = detail
      heard.push(`${name} ${JSON.stringify(ids)}`)
    }
    listen(scene, name, tell, { signal: life.signal })
  }
  const canvas = scene.querySelector('canvas')!
  const metre = 200 / (10 * 1.1)
  const place = { clientX: 200 + (x - 10) * metre, clientY: 100 - (y - 5) * metre, bubbles: true }
  for (const type of ['mousemove', 'mousedown', 'mouseup']) canvas.dispatchEvent(new MouseEvent(type, place))
  life.abort()
  return heard
}

test('a tap tells of the workspace, component or door that it hits, for kinds that are tapped', async () => {
  await show({ floorId: 1, windowTriggers: 'true' as never })
  expect(tap(1, 1)).toEqual(['workspaceClick {"workspaceId":17}'])
  expect(tap(5, 5)).toEqual(['componentClick {"componentId":15}'])
  expect(tap(15, 5)).toEqual(['doorClick {"doorId":13}'])
  gBuildingScene(scene, 'disableTriggersForComponents')
  gBuildingScene(scene, 'disableTriggersForDoors')
  expect([...tap(5, 5), ...tap(15, 5)]).toEqual([
    'workspaceClick {"workspaceId":17}',
    'workspaceClick {"workspaceId":18}',
  ])
  gBuildingScene(scene, 'enableTriggersForComponents')
  expect(tap(5, 5)).toEqual(['componentClick {"componentId":15}'])
})

test('a ring lies around its component, wherever the building and its floor stand', async () => {
  await show({ floorId: [1, 2], viewMode: modes.C3D_GRID })
  gBuildingScene(scene, 'addComponentMarker', ['15', 25, 99], '#00ff00')
  gBuildingScene(scene, 'addComponentMarker', 15)
  const rings = [1, 2].map(id => objectOf(types.FLOOR, id).userData['extras']['__componentmarkers'] as Mesh)
  for (const ring of rings) {
    const { min, max } = new Box3().setFromBufferAttribute(ring.geometry.getAttribute('position') as never)
    // Half the chair, and 0.25 metres around it.
    expect([min.x, max.x, min.y, max.y, min.z]).toEqual(
      [4.25, 5.75, 4.25, 5.75, 0.21].map(each => expect.closeTo(each, 4)),
    )
  }
  const colourOf = (ring: Mesh) => [...ring.geometry.getAttribute('color').array.slice(0, 3)]
  expect(rings.map(colourOf)).toEqual([
    [1, 0, 0],
    [0, 1, 0],
  ])
  gBuildingScene(scene, 'removeComponentMarker', 15)
  expect([15, 25].map(id => gBuildingScene(scene, 'hasComponentMarker', id))).toEqual([false, true])
  expect(objectOf(types.FLOOR, 1).userData['extras']).toEqual({})
})

test('a component gets no ring where it is drawn with its floor, and none elsewhere where it has no shape', async () => {
  const built = smallFloor(1)
  const [faces, shape, shapeless] = [101, 102, 103].map(objId => ({ objType: types.COMPONENT, objId }))
  built.geometries.push(squares([{ x: 1, side: 1, ...faces }]), squares([{ x: 3, side: 1 }], shape))
  built.templateInstances.push(instance({ ...shapeless, templateObjId: 0, position: at(5, 5) }))
  await show({ floorId: 1, source: { ...source, getFloorGModel: async () => built } })
  const ids = [101, 102, 15, 103]
  expect(gBuildingScene(scene, 'getVisibleComponentIds')).toEqual(ids)
  gBuildingScene(scene, 'addComponentMarker', ids)
  expect(ids.map(id => gBuildingScene(scene, 'hasComponentMarker', id))).toEqual([false, true, true, true])
  const { min, max } = gScene(gBuildingScene(scene, 'getGScene'), 'getObjBoundingBox', types.FLOOR, 1)!
  expect([min.x, max.x]).toEqual([100, 120])
})

test('texts lie over the furniture on a plan, and are drawn once they can be read', async () => {
  await show({ floorId: 1, readableTexts: true })
  const block = { x: 5, y: 5, z: 0.3 }
  const textsOf = () => objectOf(types.FLOOR, 1).userData['extras']['__floorTexts_names'] as Mesh
  gBuildingScene(scene, 'addFloorTexts', 1, 'names', [
    {
      ...block,
      textLines: [
        { text: 'Fjord', fontSize: 1 },
        { text: '12 kvm', fontSize: 0.3 },
      ],
    },
  ])
  gBuildingScene(scene, 'addFloorTexts', 1, 'names', [])
  expect(textsOf().position.z).toBeGreaterThan(3)
  const { groups, drawRange } = textsOf().geometry
  await expect.poll(() => drawRange.count).toBe(groups[1]!.start)
  gBuildingScene(scene, 'viewMode', modes.C3D_STACKED)
  expect(textsOf().position.z).toBe(0)
})

test('colours are remembered as they were given, and doors are coloured whole', async () => {
  await show({ floorId: 1 })
  gBuildingScene(scene, 'setWorkspaceFillColor', [17, 18], '#7aa6d1')
  gBuildingScene(scene, 'setWorkspaceTopColor', 17, '#ff0000')
  gBuildingScene(scene, 'resetWorkspaceFillColor', 18)
  expect([17, 18].map(id => gBuildingScene(scene, 'getWorkspaceFillColor', id))).toEqual([['#7aa6d1'], []])
  const colourOf = (id: number) => [...objectOf(types.WORKSPACE, id).geometry.getAttribute('color').array.slice(0, 3)]
  expect([17, 18].map(colourOf)).toEqual([
    [1, 0, 0],
    [0, 0, 1],
  ])
  gBuildingScene(scene, 'resetVisibleWorkspacesTopColor')
  expect(colourOf(17)[0]).toBeCloseTo(0x7a / 255)
  gBuildingScene(scene, 'setDoorTopColor', gBuildingScene(scene, 'getVisibleDoorIds')!, '#ff0000', '#990000')
  expect(model().objTable[`${types.DOOR}_13`]!.m).toMatchObject([{ tCA: [1, 0, 0] }, { tCA: [1, 0, 0] }])
})

test('a component hides with its pressure plate, and the outlines of all floors at once', async () => {
  await show({ floorId: [1, 2], showWorkspacesOutlines: false })
  const outlines = () => [1, 2].map(id => objectOf(types.WORKSPACES_OUTLINE, id).visible)
  expect(outlines()).toEqual([false, false])
  gBuildingScene(scene, 'showWorkspacesOutlines')
  expect([outlines(), gBuildingScene(scene, 'isShowingWorkspaceOutlines')]).toEqual([[true, true], true])
  gBuildingScene(scene, 'hideComponent', 15)
  expect(objectOf(types.COMPONENT_PRESSURE_PLATE, 15).visible).toBe(false)
  expect([gBuildingScene(scene, 'isComponentHidden', 15), gBuildingScene(scene, 'getVisibleComponentIds')]).toEqual([
    true,
    [25],
  ])
})
