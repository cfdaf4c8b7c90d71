/*
 * Fetches floor and building models through the route handlers and checks them against the rows of
 * the store they were built from. Each test gets its models from `open` or `answer`, then follows
 * the references inside them: materials, vertex indices, object names and templates. Most checks
 * collect the offenders and compare that list with an empty one, so that a failure prints what is
 * wrong. All tests share one store, so a test that changed its rows would affect the ones after
 * it.
 */
import { Box3, Vector3 as ToolkitVector } from 'three'
import { FBXLoader } from 'three/examples/jsm/loaders/FBXLoader.js'
import { expect, test, vi } from 'vitest'
import { graphModelRoutes } from '../dataManager/graphModels.ts'
import { newStore } from '../dataManager/store.ts'
import { Content } from '../http/answers.ts'
import type { Call } from '../http/call.ts'
import { describeOrganisation } from '../organisation/describe.ts'
import type { Geometry, GraphModel, Vector3 } from './graphModel.ts'
import { objectType } from './graphModel.ts'

const store = newStore(describeOrganisation('small'))
const routes = graphModelRoutes(store)

function answer(kind: 'building' | 'floor', id: number): GraphModel {
  // The call holds nothing but the `id` parameter, as a string, and the double cast hides this
  // from the compiler. A handler that reads anything else of the call finds it undefined.
  const answered = routes[`GET /rest/v1/${kind}/:id/gmodel`]!({ params: { id: `${id}` } } as never as Call)
  // A handler can answer with a finished body instead of an object. Parsing it gives the tests the
  // same kind of model either way.
  return answered instanceof Content ? JSON.parse(String(answered.body)) : (answered as GraphModel)
}

function open(buildingName: string, floorName: string) {
  const building = store.buildings.findBy('name', buildingName)
  // Several buildings have a floor called 'Floor 1', so the name counts only together with the
  // building's id.
  const floor = store.floors.all().find(({ buildingId, name }) => buildingId === building.id && name === floorName)!
  return { id: floor.id, building: answer('building', building.id), floor: answer('floor', floor.id) }
}

/** Whether a triangle is seen from the side that its normals face. */
function facesOutwards({ vertices }: Geometry, { a, b, c }: Geometry['faces'][number]) {
  // `sub` and `cross` change the vector they are called on, so they work on copies and the model's
  // vertices stay as they are.
  const [one, two, three] = [a, b, c].map(index => new ToolkitVector().copy(vertices[index]!.p as ToolkitVector))
  // The cross product points to the side from which the corners run anticlockwise: (0, 0), (1, 0),
  // (1, 1) give (0, 0, 1), which agrees with a normal that points up.
  const across = two!.sub(one!).cross(three!.sub(one!))
  return [a, b, c].every(index => across.dot(vertices[index]!.n as ToolkitVector) >= 0)
}

const floors = [
  ['Fjordvik Town Hall', 'Floor 1'],
  ['Fjordvik Town Hall', 'Roof terrace'],
  ['Fjordvik Hospital', 'Floor 2'],
  ['Solberg School', 'Floor 1'],
  ['Harbour Tower', 'Floor 1'],
  ['Central Storage', 'Floor 1'],
] as const

test.each(floors)(
  '%s, %s: everything on the floor is in its model, by its name and whole',
  (buildingName, floorName) => {
    const { id, building, floor } = open(buildingName, floorName)
    const geometries = [...floor.geometries, ...floor.templates.flatMap(template => template.geometries)]

    const materials = new Set(building.materials.map(({ name }) => name))
    expect(geometries.filter(({ materialName }) => !materials.has(materialName))).toEqual([])
    expect(geometries.flatMap(geometry => geometry.faces.filter(face => !facesOutwards(geometry, face)))).toEqual([])
    // The highest index among the ends `a` and `b`, or -1 without pieces, so that a geometry may
    // have only faces or only segments. A corner `c` without a vertex would already have thrown in
    // `facesOutwards`.
    const last = (pieces: Geometry['faces' | 'segments']) => Math.max(-1, ...pieces.flatMap(({ a, b }) => [a, b]))
    expect(
      geometries.filter(({ vertices, faces, segments }) => {
        // A geometry without vertices is reported too. With 4 vertices, the highest index allowed
        // is 3.
        return vertices.length === 0 || Math.max(last(faces), last(segments)) >= vertices.length
      }),
    ).toEqual([])

    // one name, one thing: a geometry, the triangles or lines of one geometry, or an instance
    const names = [
      ...floor.geometries.flatMap(({ objType, objId, faces, segments }) => {
        const pieces = [...faces, ...segments]
          .filter(piece => piece.objType)
          .map(piece => `${piece.objType} ${piece.objId}`)
        // The set merges the many triangles of one object within a geometry. The same name in two
        // geometries still appears twice, and fails the comparison of sizes below.
        return [...(objType ? [`${objType} ${objId}`] : []), ...new Set(pieces)]
      }),
      ...floor.templateInstances.map(({ objType, objId }) => `${objType} ${objId}`),
    ]
    // The space after the type keeps type 1 from also matching names of type 12.
    const idsOf = (type: number) =>
      names.filter(name => name.startsWith(`${type} `)).map(name => Number(name.split(' ')[1]))
    const here = (rows: { id: number; floorId: number }[]) => rows.filter(row => row.floorId === id).map(row => row.id)
    expect(new Set(names).size).toBe(names.length)
    // `toEqual` compares the order as well, so the model has to list its objects in the order of
    // the store's rows.
    expect(idsOf(objectType.workspace)).toEqual(here(store.workspaces.all()))
    for (const type of [objectType.door, objectType.doorLine, objectType.doorSurface, objectType.doorTrigger]) {
      expect(idsOf(type)).toEqual(here(store.doors.all()))
    }
    for (const type of [objectType.window, objectType.windowLine, objectType.windowSurface, objectType.windowTrigger]) {
      expect(idsOf(type)).toEqual(here(store.windows.all()))
    }
    for (const type of [objectType.component, objectType.componentPlate]) {
      expect(idsOf(type)).toEqual(here(store.components.all()))
    }

    const templates = new Set(floor.templates.map(({ objType, objId }) => `${objType} ${objId}`))
    const lost = floor.templateInstances.filter(
      ({ templateObjType, templateObjId }) => !templates.has(`${templateObjType} ${templateObjId}`),
    )
    expect(lost).toEqual([])
  },
)

test('a tap names the room that is coloured, also where rooms share a geometry and where an id is large', () => {
  // An id above 65,535 does not fit into 16 bits, so this room shows whether large ids survive in
  // the vertices.
  const far = store.workspaces.all().find(({ id }) => id > 65_535)!
  for (const floorId of [far.floorId, open('Central Storage', 'Floor 1').id]) {
    const rooms = answer('floor', floorId).geometries.flatMap(geometry =>
      geometry.faces.map(face => {
        // The first corner stands for its triangle. A face without an identity of its own takes
        // that of its geometry.
        const { t, i } = geometry.vertices[face.a]!
        return { tapped: `${t} ${i}`, coloured: `${face.objType ?? geometry.objType} ${face.objId ?? geometry.objId}` }
      }),
    )
    expect(rooms.filter(({ tapped, coloured }) => tapped !== coloured)).toEqual([])
    // Makes sure that the large id was really among the compared rooms.
    if (floorId === far.floorId) expect(rooms.some(({ tapped }) => tapped === `3 ${far.id}`)).toBe(true)
  }
})

test('light falls on a floor so that it shows exactly its colour', () => {
  const { building } = open('Fjordvik Town Hall', 'Floor 1')
  const length = ({ x, y, z }: Vector3) => Math.hypot(x, y, z)
  const upwards = building.lights.map(({ type, intensity, position }) => {
    // A directional light counts by the cosine of its angle to the vertical. At (-50, -80, 120)
    // with intensity 0.27 it adds 0.27 * 120 / 152.6, about 0.212.
    return type === 'AMBIENT' ? intensity : (intensity * position.z) / length(position)
  })
  expect(upwards.reduce((sum, part) => sum + part, 0)).toBeCloseTo(1, 6)
})

test('the template that comes as a file is one that the toolkit reads, and has its size in metres', () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const { floor } = open('Fjordvik Hospital', 'Floor 2')
  const { modelData, modelMatrix } = floor.templates.find(({ templateType }) => templateType === 'FBX_MODEL')!
  const model = new FBXLoader().parse(new TextEncoder().encode(modelData).buffer, '')
  // The first number of the matrix scales x. Using it for all three axes relies on a uniform
  // scale.
  const scale = JSON.parse(modelMatrix!)[0]
  const size = new Box3().setFromObject(model).getSize(new ToolkitVector()).multiplyScalar(scale)
  // the loader lays what stands upright on its back
  expect([size.x, size.z].map(metres => Number(metres.toFixed(1)))).toEqual([0.7, 1.9])
})
