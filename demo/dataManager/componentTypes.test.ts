import { Box3, Matrix4, Vector3 } from 'three'
import { FBXLoader } from 'three/examples/jsm/loaders/FBXLoader.js'
import { expect, test, vi } from 'vitest'
import type { Content } from '../http/answers.ts'
import type { Call } from '../http/call.ts'
import { describeOrganisation } from '../organisation/describe.ts'
import { type FurnitureType, furnitureTypes } from '../organisation/plan/furniture.ts'
import { componentTypeRoutes } from './componentTypes.ts'
import { floorInfos } from './floorInfos.ts'
import { newStore } from './store.ts'

const store = newStore(describeOrganisation('small'))
const routes = componentTypeRoutes(store)
const { id: townHall } = store.buildings.findBy('name', 'Fjordvik Town Hall')
const floor = store.floors.all().find(({ buildingId, name }) => buildingId === townHall && name === 'Floor 1')!

function ask(address: string, id: number) {
  return routes[`GET /rest/v1/${address}`]!({ params: { id: `${id}` } } as never as Call)
}

function infosOf(id: number) {
  const query = new URLSearchParams({ includeFloorComponentInfos: 'true', includeWorkspaceComponentInfos: 'true' })
  const [info] = floorInfos(store, [store.floors.find(id)], query)
  return [...(info!.floorComponentInfos || []), ...(info!.workspaceComponentInfos || [])]
}

test('a type of furniture comes with its symbol also where its pieces stand outside the rooms', () => {
  const used = ask('floor/:id/componenttypewithgraphics/used/all', floor.id) as { id: number }[]
  expect(new Set(used.map(({ id }) => id))).toEqual(new Set(infosOf(floor.id).map(({ typeId }) => typeId)))
})

test('the model files have the size of their furniture, but for a broken and a missing one', () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const floors = store.floors.all().filter(({ buildingId }) => buildingId <= 2)
  const types = floors.flatMap(({ id }) => {
    return ask('floor/:id/componenttypewithgraphics/used/all', id) as {
      name: FurnitureType
      model3D?: { id: number }
    }[]
  })
  const models = new Map(types.flatMap(({ name, model3D }) => (model3D ? [[name, model3D.id] as const] : [])))
  const matrices = new Map(floors.flatMap(({ id }) => infosOf(id).map(info => [info.typeName, info.typeModel3DMatrix])))

  function differenceOf([name, id]: readonly [FurnitureType, number]) {
    try {
      const { body } = ask('componenttypemodel3d/:id/modelfiledata', id) as Content
      const model = new FBXLoader().parse(new TextEncoder().encode(String(body)).buffer, '')
      const matrix = new Matrix4().fromArray(JSON.parse(matrices.get(name) ?? JSON.stringify(new Matrix4().elements)))
      const size = new Box3().setFromObject(model).applyMatrix4(matrix).getSize(new Vector3())
      const { width, depth } = furnitureTypes[name]
      // the loader lays what stands upright on its back
      return Math.max(Math.abs(size.x - width), Math.abs(size.z - depth)) < 0.11 ? [] : [`${name} has another size`]
    } catch {
      return [`${name} can't be read`]
    }
  }
  expect(models.size).toBeGreaterThan(4)
  expect([...models].flatMap(differenceOf)).toEqual(["Hand dryer can't be read", "Switchboard can't be read"])
})

test('a component keeps its place however its symbol is mirrored and moved', () => {
  const { furniture } = store.plans.get(floor.id)!
  const rows = store.components.all().filter(({ placing, floorId }) => placing && floorId === floor.id)
  const infos = infosOf(floor.id)
  const places = rows.map(({ id }) => {
    const { x, y, transX, transY, flipY, rotation } = infos.find(info => info.id === id)!
    const turn = ((rotation + (flipY ? 180 : 0)) * Math.PI) / 180
    const [cosine, sine] = [Math.cos(turn), Math.sin(turn)]
    const middle = { x: x - transX * cosine + transY * sine, y: y - transX * sine - transY * cosine }
    return { x: Number(middle.x.toFixed(2)), y: Number(middle.y.toFixed(2)) }
  })
  expect(rows.length).toBeGreaterThan(4)
  expect(places).toEqual(rows.map(row => furniture[row.furniture]!.at))
})
