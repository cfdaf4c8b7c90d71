import { expect, test } from 'vitest'
import { createFaceArrays, createLineArrays, projectUvs } from './geometryArrays.ts'
import type { GFaceGeometry, GVertex } from './graphModel.ts'

const createVertex = (x: number, y: number, z: number, fields: Partial<GVertex> = {}): GVertex => ({
  p: { x, y, z },
  ...fields,
})

/** A triangle on the ground. `vertexFields` are added to all of its vertices. */
function createTriangle(vertexFields: Partial<GVertex> = {}): GFaceGeometry {
  const fields = { n: { x: 0, y: 0, z: 1 }, ...vertexFields }
  const vertices = [createVertex(0, 0, 0, fields), createVertex(1, 0, 0, fields), createVertex(0, 1, 0, fields)]
  return { type: 'FACE_GEOMETRY', materialName: 'floor', vertices, faces: [{ a: 0, b: 1, c: 2 }] }
}

test('merges several geometries, and stores ids above 16 bits', () => {
  const red = { r: 1, g: 0, b: 0 }
  const { position, normal, color, objType, objId, index } = createFaceArrays([
    createTriangle(),
    createTriangle({ c: red, t: 3, i: 70_000 }),
  ])
  expect(position.length).toBe(18)
  expect([...normal.slice(-3)]).toEqual([0, 0, 1])
  expect([...index]).toEqual([0, 1, 2, 3, 4, 5])
  expect([...color!]).toEqual([...Array(9).fill(0), 1, 0, 0, 1, 0, 0, 1, 0, 0])
  expect([...objType!]).toEqual([0, 0, 0, 3, 3, 3])
  expect([...objId!]).toEqual([0, 0, 0, 70_000, 70_000, 70_000])
})

test('leaves out the attributes that no vertex has', () => {
  const { color, objType, objId } = createFaceArrays([createTriangle()])
  expect([color, objType, objId]).toEqual([undefined, undefined, undefined])
  const vertices = [createVertex(0, 0, 0), createVertex(1, 0, 0)]
  const lineArrays = createLineArrays([
    { type: 'LINE_GEOMETRY', materialName: 'edge', vertices, segments: [{ a: 1, b: 0 }] },
  ])
  expect(lineArrays).toEqual({ position: new Float32Array([0, 0, 0, 1, 0, 0]), index: new Uint16Array([1, 0]) })
})

test('reads numbers that the server has left out as 0', () => {
  const geometries = [createTriangle(), createTriangle({ c: { r: 1, g: 0, b: 0 }, u: { x: 0, y: 1 } })]
  const json = JSON.stringify(geometries, (_name, value) => (value === 0 ? undefined : value))
  expect(createFaceArrays(JSON.parse(json))).toEqual(createFaceArrays(geometries))
})

test('keeps texture coordinates, and projects the texture if there are none', () => {
  const triangleWithUvs = createTriangle({ u: { x: 0.25, y: 0.75 } })
  expect([...createFaceArrays([triangleWithUvs]).uv]).toEqual([0.25, 0.75, 0.25, 0.75, 0.25, 0.75])
  expect([...createFaceArrays([createTriangle()]).uv]).toEqual([0.5, 0.5, 0.75, 0.5, 0.5, 0.75])
})

test.each([
  ['the ground', [2, -2, 0, 3, -2, 0, 2, -1, 0], [1, 0]],
  ['a wall that faces along x', [0, 1, 3, 0, 2, 3, 0, 1, 4], [1.25, 0.75]],
  ['a wall that faces along y', [1, 0, 1, 2, 0, 1, 1, 0, 2], [0.75, 0.25]],
  ['a triangle that faces two axes equally', [1, 0, 0, 0, 1, 0, 1, 0, 1], [0, 0]],
  ['a triangle without an area', [1, 1, 1, 1, 1, 1, 1, 1, 1], [0, 0]],
])('projects the texture onto %s', (_surface, position, firstUv) => {
  const uvs = projectUvs(new Float32Array(position), new Uint16Array([0, 1, 2]))
  expect([...uvs.slice(0, 2)]).toEqual(firstUv)
})
