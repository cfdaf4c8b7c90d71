import { expect, test } from 'vitest'
import { cameraType } from '../core/cameras.ts'
import { cameraOf, gBuildingSceneViewMode, layoutOf, type PlacedFloor, placeFloors } from './viewModes.ts'

const { CT2D, CT3D } = cameraType

/** A floor of 40 by 25 metres, named by its height. */
const floor = (height: number, x = 0): PlacedFloor => ({
  id: height,
  position: { x, y: 0, z: height },
  area: { min: { x, y: 0 }, max: { x: x + 40, y: 25 } },
})

const placesOf = (heights: number[], layout: Parameters<typeof placeFloors>[1], separation = 0) =>
  placeFloors(
    heights.map(height => floor(height)),
    layout,
    separation,
  ).map(({ id, position: { x, y, z } }) => [id, x, y, z])

test.each([
  [
    'as built',
    'stacked',
    0,
    [
      [0, 0, 0, 0],
      [3, 0, 0, 3],
      [6, 0, 0, 6],
    ],
  ],
  [
    'pulled apart',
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
    'in a row along y, wider apart',
    'rowAlongY',
    1,
    [
      [0, 0, 0, 0],
      [3, 0, 30, 0],
      [6, 0, 60, 0],
    ],
  ],
] as const)('three floors stand %s, the lowest first', (_how, layout, separation, places) => {
  expect(placesOf([6, 0, 3], layout, separation)).toEqual(places)
})

test('a grid is as wide as it is deep, or a row deeper', () => {
  const columnsOf = (count: number) => new Set(placesOf([...Array(count).keys()], 'grid').map(([, x]) => x)).size
  expect([1, 2, 4, 5, 10].map(columnsOf)).toEqual([1, 2, 2, 3, 4])
})

test('floors that are built beside each other get room for all of them', () => {
  const [, second] = placeFloors([floor(0), floor(3, 60)], 'rowAlongX', 0)
  expect(second!.position.x).toBe(110)
})

test('an empty floor takes no room', () => {
  const empty = { min: { x: Infinity, y: Infinity }, max: { x: -Infinity, y: -Infinity } }
  expect(placeFloors([{ ...floor(3), area: empty }], 'grid', 0)).toEqual([{ id: 3, position: { x: 0, y: 0, z: 0 } }])
})

test('a view mode names its camera and layout', () => {
  const { C3D_STACKED, C2D_GRID } = gBuildingSceneViewMode
  expect([cameraOf(C3D_STACKED), layoutOf(C3D_STACKED)]).toEqual([CT3D, 'stacked'])
  expect([cameraOf(C2D_GRID), layoutOf(C2D_GRID)]).toEqual([CT2D, 'grid'])
})
