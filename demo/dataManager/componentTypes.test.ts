/*
 * Checks the component type routes against a small generated organisation. The tests call the
 * routes without a server, on one store that they only read, so their order doesn't matter. The
 * used types of a floor are compared with the infos of its components. Each model file is then
 * parsed and measured against its furniture type, and the position and offset in the component
 * infos are turned back into the centre from the floor plan.
 */
import { Box3, Matrix4, Vector3 } from 'three'
import { FBXLoader } from 'three/examples/jsm/loaders/FBXLoader.js'
import { expect, test, vi } from 'vitest'
import { callRoute } from '../http/callRoute.ts'
import type { ContentResponse } from '../http/responses.ts'
import { generateOrganisation } from '../organisation/organisation.ts'
import { type FurnitureType, furnitureTypes } from '../organisation/plan/furniture.ts'
import { componentTypeRoutes } from './componentTypes.ts'
import { floorInfos } from './floorInfos.ts'
import { createStore } from './store.ts'

interface TypeWithGraphics {
  id: number
  name: FurnitureType
  model3D?: { id: number }
}

const store = createStore(generateOrganisation('small'))
const routes = componentTypeRoutes(store)
const townHall = store.buildings.findOrFail('name', 'Fjordvik Town Hall')
const officeFloor = store.floors.all().find(({ buildingId, name }) => buildingId === townHall.id && name === 'Floor 1')!

const getUsedTypes = (floorId: number) =>
  callRoute<TypeWithGraphics[]>(routes, 'GET /rest/v1/floor/:id/componenttypewithgraphics/used/all', {
    params: { id: floorId },
  })

/** Returns the infos of all components on a floor, inside and outside of workspaces. */
function getComponentInfos(floorId: number) {
  // Both flags are needed, because furniture outside the workspaces is listed apart from the
  // furniture in them.
  const query = new URLSearchParams({ includeFloorComponentInfos: 'true', includeWorkspaceComponentInfos: 'true' })
  const [floorInfo] = floorInfos(store, [store.floors.getOrFail(floorId)], query)
  return [...(floorInfo!.floorComponentInfos || []), ...(floorInfo!.workspaceComponentInfos || [])]
}

test('returns the types of all components on a floor, also of those outside the workspaces', () => {
  const usedTypeIds = getUsedTypes(officeFloor.id).map(({ id }) => id)
  const componentTypeIds = getComponentInfos(officeFloor.id).map(({ typeId }) => typeId)
  // Sets ignore order and repetition: many components can share one type, which the route returns
  // once.
  expect(new Set(usedTypeIds)).toEqual(new Set(componentTypeIds))
})

test('returns model files in the size of their furniture, except for a broken and a missing one', () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const floors = store.floors.all().filter(({ buildingId }) => buildingId <= 2)
  // Keyed by type, so that furniture found on several floors is loaded and measured once.
  const modelIds = new Map<FurnitureType, number>()
  for (const { name, model3D } of floors.flatMap(({ id }) => getUsedTypes(id))) {
    if (model3D) modelIds.set(name, model3D.id)
  }
  const componentInfos = floors.flatMap(({ id }) => getComponentInfos(id))

  /** Loads the model as the app does, and returns its size on the floor. */
  function loadedSizeOf(type: FurnitureType, modelId: number) {
    const modelPath = 'GET /rest/v1/componenttypemodel3d/:id/modelfiledata'
    const { body } = callRoute<ContentResponse>(routes, modelPath, { params: { id: modelId } })
    const model = new FBXLoader().parse(new TextEncoder().encode(String(body)).buffer, '')
    const matrixJson = componentInfos.find(({ typeName }) => typeName === type)?.typeModel3DMatrix
    // A type without a matrix keeps the size that its file has, because a new `Matrix4` is the
    // identity.
    const matrix = matrixJson ? new Matrix4().fromArray(JSON.parse(matrixJson)) : new Matrix4()
    return new Box3().setFromObject(model).applyMatrix4(matrix).getSize(new Vector3())
  }

  function findError(type: FurnitureType, modelId: number): string | undefined {
    try {
      // The loader rotates models, so that their depth is along the z axis.
      const { x, z } = loadedSizeOf(type, modelId)
      const { width, depth } = furnitureTypes[type]
      const hasFurnitureSize = Math.abs(x - width) < 0.11 && Math.abs(z - depth) < 0.11
      return hasFurnitureSize ? undefined : `${type} has another size`
    } catch {
      // Covers both ways to fail: the route throws because the file is missing, or the loader
      // throws because it can't parse the content.
      return `${type} can't be read`
    }
  }

  const errors = [...modelIds].map(([type, modelId]) => findError(type, modelId)).filter(Boolean)
  // Guards against a test that passes because hardly any models were found.
  expect(modelIds.size).toBeGreaterThan(4)
  // The order is that in which the types first got into the map.
  expect(errors).toEqual(["Hand dryer can't be read", "Switchboard can't be read"])
})

test('keeps the centre of a component in place if its symbol is mirrored, scaled or offset', () => {
  const { furniture } = store.plans.get(officeFloor.id)!
  const transformedComponents = store.components
    .all()
    .filter(({ placing, floorId }) => placing && floorId === officeFloor.id)
  const infos = getComponentInfos(officeFloor.id)
  const symbolCenters = transformedComponents.map(({ id }) => {
    const { x, y, transX, transY, flipY, rotation } = infos.find(info => info.id === id)!
    // A flipped symbol counts as turned by a further 180 degrees, so a rotation of 90 becomes 270.
    const angle = ((rotation + (flipY ? 180 : 0)) * Math.PI) / 180
    const [cosine, sine] = [Math.cos(angle), Math.sin(angle)]
    // Turns the offset by the angle and subtracts it from the position. With an angle of 90
    // degrees, transX 1 and transY 0, the centre is at (x, y - 1).
    const centerX = x - transX * cosine + transY * sine
    const centerY = y - transX * sine - transY * cosine
    return { x: Number(centerX.toFixed(2)), y: Number(centerY.toFixed(2)) }
  })
  expect(transformedComponents.length).toBeGreaterThan(4)
  expect(symbolCenters).toEqual(transformedComponents.map(component => furniture[component.furniture]!.center))
})
