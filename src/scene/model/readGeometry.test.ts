/*
 * Checks how vertices, faces and segments become flat arrays, and how texture coordinates are
 * projected. Small triangles go through `readFaces`, so each expected number can be worked out by
 * hand. `projectUv` is also called directly, with one triangle for each direction and for the
 * ties.
 */
import { expect, test } from 'vitest'
import type { GFaceGeometry, GVertex } from './graphModel.ts'
import { projectUv, readFaces, readLines } from './readGeometry.ts'

const at = (x: number, y: number, z: number, more: Partial<GVertex> = {}): GVertex => ({ p: { x, y, z }, ...more })

function triangle(more: Partial<GVertex> = {}): GFaceGeometry {
  const n = { x: 0, y: 0, z: 1 }
  const vertices = [at(0, 0, 0, { n, ...more }), at(1, 0, 0, { n, ...more }), at(0, 1, 0, { n, ...more })]
  return { type: 'FACE_GEOMETRY', materialName: 'floor', vertices, faces: [{ a: 0, b: 1, c: 2 }] }
}

test('several geometries become one, and ids are kept whole', () => {
  const red = { r: 1, g: 0, b: 0 }
  const { position, normal, color, objType, objId, index } = readFaces([
    triangle(),
    triangle({ c: red, t: 3, i: 70_000 }),
  ])
  // Six vertices with three coordinates each. The second triangle's corners move up by 3, the
  // vertex count of the first.
  expect(position.length).toBe(18)
  expect([...normal.slice(-3)]).toEqual([0, 0, 1])
  expect([...index]).toEqual([0, 1, 2, 3, 4, 5])
  expect([...color!]).toEqual([...Array(9).fill(0), 1, 0, 0, 1, 0, 0, 1, 0, 0])
  expect([...objType!]).toEqual([0, 0, 0, 3, 3, 3])
  // 70,000 doesn't fit into 16 bits, where it would turn into 4464.
  expect([...objId!]).toEqual([0, 0, 0, 70_000, 70_000, 70_000])
})

test('what no vertex has is left out', () => {
  const plain = readFaces([triangle()])
  expect([plain.color, plain.objType, plain.objId]).toEqual([undefined, undefined, undefined])
  const lines = readLines([
    { type: 'LINE_GEOMETRY', materialName: 'edge', vertices: [at(0, 0, 0), at(1, 0, 0)], segments: [{ a: 1, b: 0 }] },
  ])
  expect(lines).toEqual({ position: new Float32Array([0, 0, 0, 1, 0, 0]), index: new Uint16Array([1, 0]) })
})

test('numbers that a server leaves out are 0', () => {
  const geometries = [triangle(), triangle({ c: { r: 1, g: 0, b: 0 }, u: { x: 0, y: 1 } })]
  // Returning undefined makes `stringify` drop the property, so a face loses `a: 0`, and the first
  // vertex keeps an empty `p`.
  const sparse = JSON.parse(JSON.stringify(geometries, (_name, value) => (value === 0 ? undefined : value)))
  expect(readFaces(sparse)).toEqual(readFaces(geometries))
})

test('places in the texture are kept, and projected where there are none', () => {
  expect([...readFaces([triangle({ u: { x: 0.25, y: 0.75 } })]).uv]).toEqual([0.25, 0.75, 0.25, 0.75, 0.25, 0.75])
  // The texture is 4 wide and centred on the origin: x = 1 gives (1 + 2) / 4 = 0.75.
  expect([...readFaces([triangle()]).uv]).toEqual([0.5, 0.5, 0.75, 0.5, 0.5, 0.75])
})

test.each([
  ['the ground', [2, -2, 0, 3, -2, 0, 2, -1, 0], [1, 0]],
  ['a wall that faces along x', [0, 1, 3, 0, 2, 3, 0, 1, 4], [1.25, 0.75]],
  ['a wall that faces along y', [1, 0, 1, 2, 0, 1, 1, 0, 2], [0.75, 0.25]],
  ['one that faces two sides alike', [1, 0, 0, 0, 1, 0, 1, 0, 1], [0, 0]],
  ['one without a surface', [1, 1, 1, 1, 1, 1, 1, 1, 1], [0, 0]],
])('the texture lies on %s', (_surface, corners, place) => {
  // Compares the first corner only. For the ground, (2, -2) gives (2 + 2) / 4 = 1 and (-2 + 2) / 4
  // = 0.
  expect([...projectUv(new Float32Array(corners), new Uint16Array([0, 1, 2])).slice(0, 2)]).toEqual(place)
})
