import { afterEach, expect, test, vi } from 'vitest'

// Before the imports, which read the page's version.
vi.hoisted(() => {
  document.documentElement.dataset['framework'] = '1.36'
})

import type { Mesh } from 'three'
import { smallBuilding, smallFloor } from '../../../test/smallModel.ts'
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

async function show(source: Partial<ModelSource> = {}, options: GBuildingSceneOptions = {}): Promise<unknown> {
  const floors = [1, 2, 3].map(id => ({ id, name: '', height: 3, referenceHeight: id * 3 }))
  const frame = document.createElement('div')
  document.body.append(frame)
  return new Promise(resolve => {
    scene = newGBuildingScene(frame, {
      buildingId: 1,
      floorId: 'all',
      workspaceTriggers: true,
      source: {
        getBuildingGModel: async () => smallBuilding(),
        getFloorGModel: async id => smallFloor(id),
        getFloorsInBuildingOrderedByReferenceHeight: async () => floors,
        ...source,
      },
      ...options,
      onReady(this: unknown) {
        resolve(this)
      },
    })
  })
}

const visibleFloors = () => gBuildingScene(scene, 'getVisibleFloorIds')

test('all floors are asked for at once and join as they come, and one that fails holds up nobody', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const answers = new Map<number, (fails?: boolean) => void>()
  const ready = show({
    getFloorGModel: id =>
      new Promise((resolve, reject) =>
        answers.set(id, fails => (fails ? reject(new Error()) : resolve(smallFloor(id)))),
      ),
  })
  await expect.poll(() => answers.size).toBe(3)
  answers.get(3)!()
  await expect.poll(() => visibleFloors()!.length).toBe(1)
  answers.get(1)!(true)
  answers.get(2)!()
  expect(await ready).toBe(scene)
  expect(visibleFloors()).toEqual([3, 2])
})

test('colours are given back as lists or texts, and later methods fail by name', async () => {
  await show()
  const [workspace] = gBuildingScene(scene, 'getVisibleWorkspaceIds')!
  gBuildingScene(scene, 'setWorkspaceFillColor', workspace!, '#ff0000')
  expect(gBuildingScene(scene, 'getWorkspaceFillColor', workspace!)).toEqual([[1, 0, 0]])
  expect(gBuildingScene(scene, 'getWorkspaceFillColor', workspace!, true)).toEqual(['#ff0000'])
  gBuildingScene(scene, 'setWorkspaceFillColor', workspace!, [[0, 0, 1]])
  expect(gBuildingScene(scene, 'getWorkspaceFillColor', workspace!, true)).toEqual(['#0000ff'])
  for (const method of ['isComponentHidden', 'getVisibleDoorIds'] as const) {
    expect(() => gBuildingScene(scene, method as 'getVisibleDoorIds')).toThrow(`no method ${method}`)
  }
})

test('an empty id counts as none', async () => {
  await show({}, { id: '' })
  expect(scene.id).toMatch(/^gbuildingscene__\d+$/)
})

test('rings are red and wide, the first one stays, and none is removed later than asked', async () => {
  await show()
  const [component] = gBuildingScene(scene, 'getVisibleComponentIds')!
  gBuildingScene(scene, 'addComponentMarker', component!, '#0000ff')
  const ringOf = () =>
    gScene(gBuildingScene(scene, 'getGScene'), 'getObjExtra', types.FLOOR, 1, '__componentmarkers') as Mesh
  const ring = ringOf()
  expect([...ring.geometry.getAttribute('color').array.slice(0, 3)]).toEqual([1, 0, 0])
  gBuildingScene(scene, 'addComponentMarker', component!)
  expect(ringOf()).toBe(ring)
  gBuildingScene(scene, 'removeAllComponentMarkers', true)
  expect(ringOf()).toBeUndefined()
})

test('a scene with offline support reads its models through the offline data manager', async () => {
  const asked: string[] = []
  const reads = (name: string, answer: (id: number) => unknown) => ({
    get: (id: number, _query: object, onSuccess: (answer: unknown) => void) => {
      asked.push(`${name} ${id}`)
      onSuccess(answer(id))
    },
  })
  hooks.offlineDataManager = {
    dataSources: {
      building: { gModel: reads('building', smallBuilding), floors: reads('floors of', () => [{ id: 2 }]) },
      floor: { gModel: reads('floor', smallFloor) },
    },
  }
  await show({}, { offlineSupport: true, publishedOnly: true })
  delete hooks.offlineDataManager
  expect(asked).toEqual(['building 1', 'floors of 1', 'floor 2'])
  expect(visibleFloors()).toEqual([2])
})
