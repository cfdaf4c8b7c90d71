/*
 * Checks where symbols, 3D models, hit triangles and component centres end up on a floor. The
 * cases override a few fields of a neutral placement, and take their behaviour from a framework
 * version that is set just before the behaviour is read.
 */
import { expect, test } from 'vitest'
import { setFrameworkVersion } from '../../../test/frameworkVersion.ts'
import { blockBehaviour } from './blockBehaviour.ts'
import {
  createHitTriangles,
  createSymbolTransform,
  locateComponents,
  mergeSymbols,
  type PlacedSymbol,
  type Placement,
  placementMatrixOf,
} from './symbolPlacement.ts'
import { createSymbol } from './symbols.ts'

const placement: Placement = {
  x: 0,
  y: 0,
  rotation: 0,
  scaleX: 1,
  scaleY: 1,
  flipX: false,
  flipY: false,
  transX: 0,
  transY: 0,
}

function behaviourIn(version: string) {
  setFrameworkVersion(version)
  return blockBehaviour()
}

/**
 * Rounding hides errors such as the cosine of 90 degrees, which comes out as about 6e-17. The `||
 * 0` turns -0 into 0, because toEqual tells them apart.
 */
const round = (numbers: readonly number[]) => numbers.map(value => Number(value.toFixed(4)) || 0)

test.each<[string, Partial<Placement>, [number, number], [number, number], [number, number]]>([
  ['rotated', { rotation: 90, x: 10, y: 5 }, [1, 0], [10, 6], [10, 6]],
  ['rotated and has an offset', { rotation: 90, x: 10, y: 5, transX: 1 }, [1, 0], [10, 5], [9, 6]],
  ['flipped vertically', { flipY: true }, [1, 2], [-1, 2], [1, -2]],
  ['flipped horizontally and stretched', { flipX: true, scaleX: 2, scaleY: 3 }, [1, 2], [-2, 6], [-2, 6]],
])('places a point of a symbol that is %s', (_, changes, [x, y], expectedPoint, expectedPointIn121) => {
  const placePoint = (version: string) => {
    const point = createSymbolTransform({ ...placement, ...changes }, behaviourIn(version))({ x, y })
    return round([point.x, point.y])
  }
  expect([placePoint('1.30'), placePoint('1.21')]).toEqual([expectedPoint, expectedPointIn121])
})

test("doesn't rotate the offset of a 3D model", () => {
  const matrix = placementMatrixOf(
    { ...placement, rotation: 90, x: 10, y: 5, transX: 1, scaleX: 2 },
    behaviourIn('1.30'),
  )
  // The last column starts with 10 - 1 = 9 and 5. A rotated offset would give 10 and 4.
  expect(round(matrix)).toEqual([0, 2, 0, 0, -1, 0, 0, 0, 0, 0, 1, 0, 9, 5, 0.1, 1])
})

test('merges the lines, fills and hit triangles of all components, and keeps mirrored fills visible from above', () => {
  const behaviour = behaviourIn('1.30')
  const createBlackSymbol = (style: string, ...coords: { x: number; y: number }[]) =>
    createSymbol([{ style, coords }], () => [0, 0, 0])
  const desk = createBlackSymbol(
    'fillPattern:SOLID;strokeWidth:1',
    { x: 0, y: 0 },
    { x: 2, y: 0 },
    { x: 2, y: 1 },
    { x: 0, y: 1 },
    { x: 0, y: 0 },
  )
  const line = createBlackSymbol('strokeWidth:1', { x: 0, y: 0 }, { x: 0, y: 1 })
  const components: PlacedSymbol[] = [
    { info: { ...placement, id: 7, x: 10 }, symbol: desk },
    { info: { ...placement, id: 8, flipX: true }, symbol: desk },
    { info: { ...placement, id: 9 }, symbol: line },
  ]
  const { lines, fills } = mergeSymbols(components, behaviour)
  expect(lines.positions.length / 6).toBe(4 + 4 + 1)
  // A positive cross product means that the corners run counterclockwise, so the triangle faces
  // up. The flipped desk fails this unless its vertices are reordered.
  const facesUp = Array.from({ length: fills.positions.length / 9 }, (_, triangle) => {
    const [ax, ay, , bx, by, , cx, cy] = fills.positions.slice(triangle * 9)
    return (bx! - ax!) * (cy! - ay!) > (by! - ay!) * (cx! - ax!)
  })
  expect(facesUp).toEqual([true, true, true, true])

  const { ids, positions } = createHitTriangles(components, behaviour)
  // The line has no width, so its symbol has no bounds, and id 9 gets neither hit triangles nor a
  // location.
  expect(ids).toEqual([7, 7, 8, 8])
  expect(positions.length / 9).toBe(ids.length)

  const locations = locateComponents(components, behaviour)
  expect([7, 8, 9].map(id => locations.get(id))).toEqual([
    { centre: { x: 11, y: 0.5 }, width: 2, height: 1 },
    { centre: { x: -1, y: 0.5 }, width: 2, height: 1 },
    undefined,
  ])
})
