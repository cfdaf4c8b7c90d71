import { expect, test } from 'vitest'
import type { DoorInfo, OpeningInfo, WallInfo } from '../../catalogue/records.ts'
import type { Triangles } from '../geometry/triangles.ts'
import { type BuildingPart, buildStructure, type Structure } from './structure.ts'

const height = 3

/** Runs from 5, 0 to its end at the origin, so that places along it are the floor's own. */
const wall: WallInfo = { startX: 5, startY: 0, endX: 0, endY: 0, typeThickness: 0.1 }
const window = (x: number, info: Partial<OpeningInfo> = {}): OpeningInfo => {
  return { x, y: 0, typeWidth: 1, typeHeight: 1.2, typeThreshold: 0.9, ...info }
}
const door = (info: Partial<DoorInfo> = {}): DoorInfo => ({
  ...window(2, { typeWidth: 0.9, typeHeight: 2.1, typeThreshold: 0 }),
  typeLayoutType: 'NORMAL',
  typeHangType: 'LEFT',
  viewPoint: 'LEFT',
  ...info,
})
const build = (info: Partial<WallInfo>) => buildStructure({ wallInfos: [{ ...wall, ...info }] }, height)

/** From where to where a shape reaches along x, y and z. */
function extentOf(positions: readonly number[]) {
  return [0, 1, 2].map(axis => {
    const values = positions.filter((_, at) => at % 3 === axis)
    return [Math.min(...values), Math.max(...values)].map(value => Number(value.toFixed(4)) || 0)
  })
}

/** The extents of boxes: each has 12 triangles. */
function boxesIn({ positions }: Triangles) {
  const size = 12 * 9
  return Array.from({ length: positions.length / size }, (_, box) =>
    extentOf(positions.slice(box * size, (box + 1) * size)),
  )
}

const alongOf = (triangles: Triangles) => boxesIn(triangles).map(([along]) => along)
const partsOf = ({ solids }: Structure) =>
  Object.entries(solids).flatMap(([part, { positions }]) => (positions.length > 0 ? [part as BuildingPart] : []))

test('a wall is solid between its openings, and above and below them', () => {
  expect(boxesIn(build({}).solids.wall)).toEqual([
    [
      [0, 5],
      [-0.05, 0.05],
      [0, 3],
    ],
  ])
  expect(alongOf(build({ doorInfos: [door()] }).solids.wall)).toEqual([
    [0, 1.55],
    [2.45, 5],
  ])
  const withWindow = build({ windowInfos: [window(2)] })
  expect(boxesIn(withWindow.solids.wall).map(([along, , upright]) => [along, upright])).toEqual([
    [
      [0, 1.5],
      [0, 3],
    ],
    [
      [1.5, 2.5],
      [0, 0.9],
    ],
    [
      [2.5, 5],
      [0, 3],
    ],
  ])
  expect(boxesIn(withWindow.tops)).toEqual([
    [
      [1.5, 2.5],
      [-0.05, 0.05],
      [2.1, 3],
    ],
  ])
  expect(build({ windowInfos: [window(2, { typeHeight: 2.1 })] }).tops.positions).toEqual([])

  // the second ends before the first, and the wall goes on from there
  const within = build({
    windowInfos: [window(2, { typeWidth: 2, typeThreshold: 0 }), window(2.2, { typeThreshold: 0 })],
  })
  expect(alongOf(within.solids.wall)).toEqual([
    [0, 1],
    [2.7, 5],
  ])
})

test.each<[string, Partial<WallInfo>, BuildingPart[]]>([
  ['a door has a leaf', { doorInfos: [door()] }, ['wall', 'doorBlade', 'doorFrame', 'doorHandle']],
  ['a sliding one only its frame', { doorInfos: [door({ typeLayoutType: 'SLIDING' })] }, ['wall', 'doorFrame']],
  ['a window has a pane', { windowInfos: [window(2)] }, ['wall', 'glass', 'windowFrame']],
  ['one as narrow as its frame is only a gap', { windowInfos: [window(0.5, { typeWidth: 0.1 })] }, ['wall']],
])('%s', (_, info, parts) => {
  expect(partsOf(build(info))).toEqual(parts)
})

test('panes and leaves are thinner than their walls', () => {
  const thicknessOf = (part: BuildingPart, typeThickness: number) => {
    const [box] = boxesIn(build({ typeThickness, doorInfos: [door()], windowInfos: [window(4)] }).solids[part])
    // the leaf stands across its wall
    const [from, to] = box![part === 'doorBlade' ? 0 : 1]!
    return Number((to! - from!).toFixed(4))
  }
  expect([thicknessOf('doorBlade', 0.1), thicknessOf('doorBlade', 0.03), thicknessOf('glass', 0.03)]).toEqual([
    0.04, 0.03, 0.015,
  ])
})

test.each([
  ['LEFT', 'LEFT', [1.58, 1.62], [-0.8, 0], 1],
  ['LEFT', 'RIGHT', [2.34, 2.38], [-0.8, 0], -1],
  ['RIGHT', 'LEFT', [2.34, 2.38], [0, 0.8], -1],
  ['RIGHT', 'RIGHT', [1.58, 1.62], [0, 0.8], 1],
])(
  'seen from the %s and hung %s, a door opens to its side and swings over its opening',
  (viewPoint, typeHangType, along, across, way) => {
    const { solids, swings } = build({ doorInfos: [door({ viewPoint, typeHangType })] })
    expect(boxesIn(solids.doorBlade)).toEqual([[along, across, [0.05, 2.05]]])
    const hinge = (along[0]! + along[1]!) / 2
    const closed = [hinge, hinge + way * 0.8].sort((a, b) => a - b)
    expect(extentOf(swings)).toEqual([closed.map(value => Number(value.toFixed(4))), across, [0.05, 0.05]])
  },
)

test('walls stand where their ends are', () => {
  const upright = { startX: 2, startY: 1, endX: 2, endY: 4 }
  const { solids } = build({ ...upright, doorInfos: [door({ x: 2, y: 3 })] })
  expect(boxesIn(solids.wall).map(([x, y]) => [x, y])).toEqual([
    [
      [1.95, 2.05],
      [3.45, 4],
    ],
    [
      [1.95, 2.05],
      [1, 2.55],
    ],
  ])
  expect(partsOf(build({ ...upright, endY: 1 }))).toEqual([])
})

test('a column needs a closed outline', () => {
  const [a, b, c] = [
    { x: 0, y: 0 },
    { x: 1, y: 0 },
    { x: 0, y: 1 },
  ] as const
  const columnOf = (...coords: { x: number; y: number }[]) => {
    return buildStructure({ columnInfos: [{ outline: { coords } }] }, height).solids.column.positions.length / 9
  }
  // two triangles for each side, one for the top and one for the bottom
  expect([columnOf(a, b, c, a), columnOf(c, b, a, c), columnOf(a, b, c), columnOf(a, a, b, b, c)]).toEqual([8, 8, 0, 0])
})

test('all that is built shows its faces to the outside', () => {
  const { solids, tops } = build({
    startX: 3,
    startY: 4,
    doorInfos: [door({ x: 0.6, y: 0.8 })],
    windowInfos: [window(1.8, { y: 2.4 })],
  })
  const column = buildStructure(
    {
      columnInfos: [
        {
          outline: {
            coords: [
              { x: 0, y: 0 },
              { x: 0, y: 1 },
              { x: 1, y: 0 },
              { x: 0, y: 0 },
            ],
          },
        },
      ],
    },
    1,
  )
  for (const { positions, normals } of [...Object.values(solids), tops, column.solids.column]) {
    for (let at = 0; at < positions.length; at += 9) {
      const [ax, ay, az, bx, by, bz, cx, cy, cz] = positions.slice(at, at + 9) as [
        number,
        number,
        number,
        number,
        number,
        number,
        number,
        number,
        number,
      ]
      const [ux, uy, uz, vx, vy, vz] = [bx - ax, by - ay, bz - az, cx - ax, cy - ay, cz - az]
      const across = [uy * vz - uz * vy, uz * vx - ux * vz, ux * vy - uy * vx]
      const length = Math.hypot(...across)
      const facing = across.reduce((sum, part, axis) => sum + (part * normals[at + axis]!) / length, 0)
      expect(facing).toBeCloseTo(1, 6)
    }
  }
})
