/*
 * Fetches graph models through the data manager's routes and checks them against the rows of one
 * generated organisation. The helpers reduce a model to comparable values: the winding of
 * triangles, vertex indices, and a text key of type and id for each object. Most checks collect
 * the offending items and expect an empty list, so that a failure prints what is wrong. The
 * building model supplies materials and lights, which floor models leave empty. The last test
 * passes a template's file through the three.js loader and measures the result.
 */
import { Box3, Vector3 as ThreeVector } from 'three'
import { FBXLoader } from 'three/examples/jsm/loaders/FBXLoader.js'
import { expect, test, vi } from 'vitest'
import { graphModelRoutes } from '../dataManager/graphModels.ts'
import { createStore } from '../dataManager/store.ts'
import { callRoute } from '../http/callRoute.ts'
import { ContentResponse } from '../http/responses.ts'
import { generateOrganisation } from '../organisation/organisation.ts'
import { type Geometry, type GraphModel, type Identity, objectType } from './graphModel.ts'

/**
 * The routes read from this same store, so ids found in a model can be compared directly with its
 * rows.
 */
const store = createStore(generateOrganisation('small'))
const routes = graphModelRoutes(store)

function getModel(resource: 'building' | 'floor', id: number): GraphModel {
  const response = callRoute<GraphModel | ContentResponse>(routes, `GET /rest/v1/${resource}/:id/gmodel`, {
    params: { id },
  })
  // A content response carries the model as JSON text, so it has to be parsed first; other
  // responses are already the model.
  return response instanceof ContentResponse ? JSON.parse(String(response.body)) : response
}

function findFloor(buildingName: string, floorName: string) {
  const building = store.buildings.findOrFail('name', buildingName)
  // Floor names repeat between buildings, as "Floor 1" does, so the building has to match as well.
  return store.floors.all().find(({ buildingId, name }) => buildingId === building.id && name === floorName)!
}

/** Whether the corners of a triangle are counter-clockwise as seen from the side to which its normals point. */
function facesItsNormals({ vertices }: Geometry, { a, b, c }: Geometry['faces'][number]) {
  const corners = [a, b, c].map(index => vertices[index]!)
  const [first, second, third] = corners.map(({ p }) => new ThreeVector(p.x, p.y, p.z))
  // `sub` and `cross` change the vector they are called on, but `first` stays intact for both
  // subtractions. For corners (0,0,0), (1,0,0) and (0,1,0), the result is (0,0,1), which agrees
  // with a normal pointing up.
  const direction = second!.sub(first!).cross(third!.sub(first!))
  // Zero is accepted, so a triangle without area passes.
  return corners.every(({ n }) => direction.dot(new ThreeVector(n!.x, n!.y, n!.z)) >= 0)
}

/** Whether all triangles and lines refer to existing vertices. */
function hasAllVertices({ vertices, faces, segments }: Geometry) {
  const indices = [...faces.flatMap(({ a, b, c }) => [a, b, c]), ...segments.flatMap(({ a, b }) => [a, b])]
  // The length check is needed because `every` is true for an empty list, so a geometry without
  // any content would pass.
  return vertices.length > 0 && indices.every(index => index < vertices.length)
}

const toKey = ({ objType, objId }: Partial<Identity>) => `${objType} ${objId}`

/** Returns the keys of all objects in the model. An object can be a geometry, a part of a geometry, or an instance. */
function objectKeysOf({ geometries, templateInstances }: GraphModel): string[] {
  const geometryKeys = geometries.flatMap(geometry => {
    const parts = [...geometry.faces, ...geometry.segments].filter(({ objType }) => objType)
    // A part has many faces or segments, so the set counts it once per geometry. An object that is
    // spread over two geometries still yields its key twice, which the uniqueness check detects.
    const partKeys = new Set(parts.map(part => toKey(part as Identity)))
    return geometry.objType ? [toKey(geometry), ...partKeys] : [...partKeys]
  })
  return [...geometryKeys, ...templateInstances.map(toKey)]
}

test.each([
  ['Fjordvik Town Hall', 'Floor 1'],
  ['Fjordvik Town Hall', 'Roof terrace'],
  ['Fjordvik Hospital', 'Floor 2'],
  ['Solberg School', 'Floor 1'],
  ['Harbour Tower', 'Floor 1'],
  ['Central Storage', 'Floor 1'],
])('%s, %s: creates valid geometries, and each object exactly once', (buildingName, floorName) => {
  const floor = findFloor(buildingName, floorName)
  const buildingModel = getModel('building', floor.buildingId)
  const floorModel = getModel('floor', floor.id)
  const geometries = [...floorModel.geometries, ...floorModel.templates.flatMap(template => template.geometries)]

  const materialNames = new Set(buildingModel.materials.map(({ name }) => name))
  expect(geometries.filter(({ materialName }) => !materialNames.has(materialName))).toEqual([])
  expect(geometries.flatMap(geometry => geometry.faces.filter(face => !facesItsNormals(geometry, face)))).toEqual([])
  expect(geometries.filter(geometry => !hasAllVertices(geometry))).toEqual([])

  const objectKeys = objectKeysOf(floorModel)
  expect(new Set(objectKeys).size).toBe(objectKeys.length)
  // The space after the type keeps type 1 from matching a key such as "13 5".
  const idsInModel = (objType: number) =>
    objectKeys.filter(key => key.startsWith(`${objType} `)).map(key => Number(key.split(' ')[1]))
  const idsOnFloor = (rows: { id: number; floorId: number }[]) =>
    rows.filter(({ floorId }) => floorId === floor.id).map(({ id }) => id)
  // Comparing lists also compares their order, so the model has to keep the order of the rows.
  expect(idsInModel(objectType.workspace)).toEqual(idsOnFloor(store.workspaces.all()))
  for (const objType of [objectType.door, objectType.doorLine, objectType.doorSurface, objectType.doorTrigger]) {
    expect(idsInModel(objType)).toEqual(idsOnFloor(store.doors.all()))
  }
  for (const objType of [
    objectType.window,
    objectType.windowLine,
    objectType.windowSurface,
    objectType.windowTrigger,
  ]) {
    expect(idsInModel(objType)).toEqual(idsOnFloor(store.windows.all()))
  }
  for (const objType of [objectType.component, objectType.componentPlate]) {
    expect(idsInModel(objType)).toEqual(idsOnFloor(store.components.all()))
  }

  const templateKeys = new Set(floorModel.templates.map(toKey))
  // Mirrored components refer to a template with an offset id, which is only created when the
  // floor needs it. This catches a mismatch between the two.
  const instancesWithoutTemplate = floorModel.templateInstances.filter(({ templateObjType, templateObjId }) => {
    return !templateKeys.has(toKey({ objType: templateObjType, objId: templateObjId }))
  })
  expect(instancesWithoutTemplate).toEqual([])
})

test('uses the same object for taps and colours, also for large ids and on floors with a shared geometry', () => {
  // This is the first id that doesn't fit into 16 bits. The generated organisation must contain
  // one, or reading its floor below throws.
  const workspaceWithLargeId = store.workspaces.all().find(({ id }) => id > 65_535)!
  const floorWithSharedGeometry = findFloor('Central Storage', 'Floor 1')

  function compareFaces(floorId: number) {
    return getModel('floor', floorId).geometries.flatMap(geometry =>
      geometry.faces.map(face => {
        // One corner is enough, because all corners of a surface get the same type and id.
        const { t, i } = geometry.vertices[face.a]!
        // Faces without their own type belong to the object of the whole geometry.
        const coloredObject = face.objType ? face : geometry
        return { tapped: `${t} ${i}`, colored: `${coloredObject.objType} ${coloredObject.objId}` }
      }),
    )
  }
  const facesWithLargeId = compareFaces(workspaceWithLargeId.floorId)
  const allFaces = [...facesWithLargeId, ...compareFaces(floorWithSharedGeometry.id)]
  expect(allFaces.filter(({ tapped, colored }) => tapped !== colored)).toEqual([])
  const workspaceKey = `${objectType.workspace} ${workspaceWithLargeId.id}`
  // Makes sure that the comparison above really covered the large id.
  expect(facesWithLargeId.some(({ tapped }) => tapped === workspaceKey)).toBe(true)
})

test('lights horizontal surfaces so that they appear exactly in their colours', () => {
  const { lights } = getModel('building', 1)
  const intensities = lights.map(({ type, intensity, position: { x, y, z } }) => {
    // A horizontal surface receives a directional light in proportion to the cosine of its angle
    // to the vertical. An intensity of 0.5 from (0, 3, 4) contributes 0.5 * 4 / 5 = 0.4. The
    // position alone gives the direction, as for a target at the origin.
    return type === 'AMBIENT' ? intensity : (intensity * z) / Math.hypot(x, y, z)
  })
  expect(intensities.reduce((sum, intensity) => sum + intensity, 0)).toBeCloseTo(1, 6)
})

test('includes a template as an FBX file that three.js can load in the right size', () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const { templates } = getModel('floor', findFloor('Fjordvik Hospital', 'Floor 2').id)
  const { modelData, modelMatrix } = templates.find(({ templateType }) => templateType === 'FBX_MODEL')!
  const model = new FBXLoader().parse(new TextEncoder().encode(modelData).buffer, '')
  // The first number of the matrix is the scale along x, which stands for all axes because the
  // scaling is uniform. A length of 190 in the file becomes 1.9 metres.
  const scale = JSON.parse(modelMatrix!)[0]
  const size = new Box3().setFromObject(model).getSize(new ThreeVector()).multiplyScalar(scale)
  // The loader rotates models, so that their depth is along the z axis.
  expect([size.x, size.z].map(metres => Number(metres.toFixed(1)))).toEqual([0.7, 1.9])
})
