import { expect, test } from 'vitest'
import { cameraType } from '../core/cameras.ts'
import { arrangeFloors, cameraOf, type FloorWithBounds, gBuildingSceneViewMode, layoutOf } from './viewModes.ts'

const { CT2D, CT3D } = cameraType

/** A floor of 40 by 25 metres. Its elevation is also its id. */
const createFloor = (elevation: number, x = 0): FloorWithBounds => ({
  id: elevation,
  position: { x, y: 0, z: elevation },
  bounds: { min: { x, y: 0 }, max: { x: x + 40, y: 25 } },
})

function positionsOf(elevations: number[], layout: Parameters<typeof arrangeFloors>[1], separation = 0) {
  const floors = elevations.map(elevation => createFloor(elevation))
  return arrangeFloors(floors, layout, separation).map(({ id, position: { x, y, z } }) => [id, x, y, z])
}

test.each([
  [
    'at their original positions',
    'stacked',
    0,
    [
      [0, 0, 0, 0],
      [3, 0, 0, 3],
      [6, 0, 0, 6],
    ],
  ],
  [
    'on top of each other with extra space',
    'stacked',
    2,
    [
      [0, 0, 0, 0],
      [3, 0, 0, 5],
      [6, 0, 0, 10],
    ],
  ],
  [
    'in two columns',
    'grid',
    0,
    [
      [0, 0, 0, 0],
      [3, 44, 0, 0],
      [6, 0, 29, 0],
    ],
  ],
  [
    'in a row along x',
    'rowAlongX',
    0,
    [
      [0, 0, 0, 0],
      [3, 44, 0, 0],
      [6, 88, 0, 0],
    ],
  ],
  [
    'in a row along y with extra space',
    'rowAlongY',
    1,
    [
      [0, 0, 0, 0],
      [3, 0, 30, 0],
      [6, 0, 60, 0],
    ],
  ],
] as const)('arranges three floors %s, from bottom to top', (_arrangement, layout, separation, positions) => {
  expect(positionsOf([6, 0, 3], layout, separation)).toEqual(positions)
})

test('uses the square root of the number of floors, rounded up, as the number of columns in a grid', () => {
  function countColumns(floorCount: number) {
    const elevations = [...Array(floorCount).keys()]
    return new Set(positionsOf(elevations, 'grid').map(([, x]) => x)).size
  }
  expect([1, 2, 4, 5, 10].map(countColumns)).toEqual([1, 2, 2, 3, 4])
})

test('leaves as much space for each floor as all floors cover together', () => {
  const [, second] = arrangeFloors([createFloor(0), createFloor(3, 60)], 'rowAlongX', 0)
  expect(second!.position.x).toBe(110)
})

test('arranges a floor without any shapes', () => {
  const emptyBounds = { min: { x: Infinity, y: Infinity }, max: { x: -Infinity, y: -Infinity } }
  const emptyFloor = { ...createFloor(3), bounds: emptyBounds }
  expect(arrangeFloors([emptyFloor], 'grid', 0)).toEqual([{ id: 3, position: { x: 0, y: 0, z: 0 } }])
})

test('returns the camera and the layout of a view mode', () => {
  const { C3D_STACKED, C2D_GRID } = gBuildingSceneViewMode
  expect([cameraOf(C3D_STACKED), layoutOf(C3D_STACKED)]).toEqual([CT3D, 'stacked'])
  expect([cameraOf(C2D_GRID), layoutOf(C2D_GRID)]).toEqual([CT2D, 'grid'])
})
