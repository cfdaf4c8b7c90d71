/*
 * Exercises a building scene under an early framework version, where floors load side by side,
 * markers are red and some methods don't exist yet. The tests go through `showBuilding`, which
 * puts a scene into the shared `scene` variable and resolves once `onReady` runs. Model requests
 * are answered by fakes, which a test can replace one by one. After each test the scene is
 * destroyed and the page emptied, so a test has to create its own scene before it calls methods on
 * it.
 */
import { afterEach, expect, test, vi } from 'vitest'

// This must come before the imports, which read the page's framework version.
vi.hoisted(() => {
  document.documentElement.dataset['framework'] = '1.36'
})

import type { Mesh } from 'three'
import { createBuildingModel, createFloorModel } from '../../../test/graphModels.ts'
import { hooks } from '../../core/hooks.ts'
import { gScene } from '../generic/gScene.ts'
import { gBuildingSceneModelObjType as types } from '../model/graphModel.ts'
import { type GBuildingSceneOptions, gBuildingScene, newGBuildingScene } from './gBuildingScene.ts'
import type { ModelSource } from './gSceneSetup.ts'

let scene: HTMLElement

afterEach(() => {
  gBuildingScene(scene, 'destroy')
  document.body.replaceChildren()
  vi.restoreAllMocks()
})

/** Creates a scene with three floors. Resolves to the value of `this` in `onReady`. */
async function showBuilding(source: Partial<ModelSource> = {}, options: GBuildingSceneOptions = {}): Promise<unknown> {
  const floors = [1, 2, 3].map(id => ({ id, name: '', height: 3, referenceHeight: id * 3 }))
  const container = document.createElement('div')
  document.body.append(container)
  return new Promise(resolve => {
    // `scene` is assigned synchronously, before the promise resolves, so a test can query the
    // scene while floors are still loading.
    scene = newGBuildingScene(container, {
      buildingId: 1,
      floorId: 'all',
      workspaceTriggers: true,
      source: {
        getBuildingGModel: async () => createBuildingModel(),
        getFloorGModel: async id => createFloorModel(id),
        getFloorsInBuildingOrderedByReferenceHeight: async () => floors,
        ...source,
      },
      ...options,
      // `onReady` comes after the spread options, so they can't replace it. It is a method rather
      // than an arrow function because its own `this` is what the promise delivers.
      onReady(this: unknown) {
        resolve(this)
      },
    })
  })
}

const getVisibleFloorIds = () => gBuildingScene(scene, 'getVisibleFloorIds')

test('requests all floors at once, and shows the others if one fails', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const pendingFloors = new Map<number, { succeed: () => void; fail: () => void }>()
  const ready = showBuilding({
    getFloorGModel: id =>
      new Promise((resolve, reject) => {
        pendingFloors.set(id, { succeed: () => resolve(createFloorModel(id)), fail: () => reject(new Error()) })
      }),
  })
  // No request has been answered yet, so loading the floors one after another would stop at a size
  // of 1.
  await expect.poll(() => pendingFloors.size).toBe(3)
  pendingFloors.get(3)!.succeed()
  await expect.poll(() => getVisibleFloorIds()!.length).toBe(1)
  // `loadFloor` catches the rejection and logs it, so the scene still becomes ready.
  pendingFloors.get(1)!.fail()
  pendingFloors.get(2)!.succeed()
  expect(await ready).toBe(scene)
  // The order is that of arrival, not of height: floor 3 was answered before floor 2.
  expect(getVisibleFloorIds()).toEqual([3, 2])
})

test('returns colours as lists or hex strings, and throws for methods that were added later', async () => {
  await showBuilding()
  const [workspace] = gBuildingScene(scene, 'getVisibleWorkspaceIds')!
  gBuildingScene(scene, 'setWorkspaceFillColor', workspace!, '#ff0000')
  expect(gBuildingScene(scene, 'getWorkspaceFillColor', workspace!)).toEqual([[1, 0, 0]])
  expect(gBuildingScene(scene, 'getWorkspaceFillColor', workspace!, true)).toEqual(['#ff0000'])
  gBuildingScene(scene, 'setWorkspaceFillColor', workspace!, [[0, 0, 1]])
  expect(gBuildingScene(scene, 'getWorkspaceFillColor', workspace!, true)).toEqual(['#0000ff'])
  // One method from each group in `lacks`: those missing before 2.1 and those missing before 2.5.
  for (const method of ['isComponentHidden', 'getVisibleDoorIds'] as const) {
    expect(() => gBuildingScene(scene, method as 'getVisibleDoorIds')).toThrow(`no method ${method}`)
  }
})

test('generates an id for the element if the given one is empty', async () => {
  await showBuilding({}, { id: '' })
  expect(scene.id).toMatch(/^gbuildingscene__\d+$/)
})

test('marks components in red, keeps existing markers, and always removes markers at once', async () => {
  await showBuilding()
  const [component] = gBuildingScene(scene, 'getVisibleComponentIds')!
  gBuildingScene(scene, 'addComponentMarker', component!, '#0000ff')
  const getMarker = () =>
    gScene(gBuildingScene(scene, 'getGScene'), 'getObjExtra', types.FLOOR, 1, '__componentmarkers') as Mesh
  const marker = getMarker()
  // The first three numbers are the colour of the first vertex: red, although blue was passed.
  expect([...marker.geometry.getAttribute('color').array.slice(0, 3)]).toEqual([1, 0, 0])
  gBuildingScene(scene, 'addComponentMarker', component!)
  // Drawing again would create a new mesh. The same object shows that the second call returned
  // early, as the component was already marked.
  expect(getMarker()).toBe(marker)
  // `true` asks to skip the update, which this version ignores.
  gBuildingScene(scene, 'removeAllComponentMarkers', true)
  expect(getMarker()).toBeUndefined()
})

test('loads the models through the offline data manager if the option `offlineSupport` is set', async () => {
  const requests: string[] = []
  const createOperation = (name: string, respond: (id: number) => unknown) => ({
    get: (id: number, _query: object, onSuccess: (response: unknown) => void) => {
      requests.push(`${name} ${id}`)
      onSuccess(respond(id))
    },
  })
  hooks.offlineDataManager = {
    dataSources: {
      building: {
        gModel: createOperation('building', createBuildingModel),
        floors: createOperation('floors of', () => [{ id: 2 }]),
      },
      floor: { gModel: createOperation('floor', createFloorModel) },
    },
  }
  await showBuilding({}, { offlineSupport: true, publishedOnly: true })
  delete hooks.offlineDataManager
  // The order is fixed, since floors are appended only to a loaded building, and `all` needs the
  // list of ids first.
  expect(requests).toEqual(['building 1', 'floors of 1', 'floor 2'])
  expect(getVisibleFloorIds()).toEqual([2])
})
