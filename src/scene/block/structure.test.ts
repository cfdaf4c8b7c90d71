/*
 * Builds walls, doors, windows, columns and room floors from small records, and checks the
 * triangles that come out. Helpers turn the flat lists of coordinates back into something
 * readable: extents of boxes, vertices of triangles, or the names of the parts that aren't empty.
 * Many cases change a few fields of one shared wall, 5 metres long on the x axis. The box helpers
 * rely on boxes of 12 triangles that are written one after the other.
 */
import { Vector3 } from 'three'
import { expect, test } from 'vitest'
import type { DoorInfo, OpeningInfo, WallInfo } from '../../catalogue/records.ts'
import { newTriangles, type Triangles } from '../geometry/triangles.ts'
import { addRoomPolygon, buildStructure, type Structure, type StructurePart } from './structure.ts'

const floorHeight = 3

/** Ends at the origin, so that positions along the wall are also positions on the floor. */
const wall: WallInfo = { startX: 5, startY: 0, endX: 0, endY: 0, typeThickness: 0.1 }

/**
 * `x` is the middle of the opening: with these defaults, a window at 2 reaches from 1.5 to 2.5,
 * and from 0.9 to 2.1 in height.
 */
const window = (x: number, info: Partial<OpeningInfo> = {}): OpeningInfo => {
  return { x, y: 0, typeWidth: 1, typeHeight: 1.2, typeThreshold: 0.9, ...info }
}

/**
 * The opening reaches from 1.55 to 2.45 along the shared wall, and starts at the floor.
 */
const door = (info: Partial<DoorInfo> = {}): DoorInfo => ({
  ...window(2, { typeWidth: 0.9, typeHeight: 2.1, typeThreshold: 0 }),
  typeLayoutType: 'NORMAL',
  typeHangType: 'LEFT',
  viewPoint: 'LEFT',
  ...info,
})

const buildWall = (info: Partial<WallInfo>) => buildStructure({ wallInfos: [{ ...wall, ...info }] }, floorHeight)

/** Returns the smallest and the largest x, y and z. */
function extentsOf(positions: readonly number[]) {
  return [0, 1, 2].map(axis => {
    const values = positions.filter((_, index) => index % 3 === axis)
    // Rounding removes floating-point noise. `|| 0` turns -0 into 0, because `toEqual` tells them
    // apart.
    return [Math.min(...values), Math.max(...values)].map(value => Number(value.toFixed(4)) || 0)
  })
}

/** Returns the extents of all boxes. A box has 12 triangles. */
function boxesIn({ positions }: Triangles) {
  const valuesPerBox = 12 * 9
  return Array.from({ length: positions.length / valuesPerBox }, (_, box) =>
    extentsOf(positions.slice(box * valuesPerBox, (box + 1) * valuesPerBox)),
  )
}

/** Returns the three vertices of each triangle. */
function verticesOf({ positions }: Pick<Triangles, 'positions'>) {
  return Array.from({ length: positions.length / 9 }, (_, triangle) => {
    // Makes new vectors, because the tests change them: `b.sub(a)` writes its result into `b`.
    const vertexAt = (index: number) => new Vector3().fromArray(positions, triangle * 9 + index * 3)
    return [vertexAt(0), vertexAt(1), vertexAt(2)] as const
  })
}

const xExtentsOf = (triangles: Triangles) => boxesIn(triangles).map(([xExtent]) => xExtent)

/**
 * The names come in the order of the keys of `parts`, and the expected lists must have the same
 * order.
 */
const partNamesOf = ({ parts }: Structure) =>
  Object.entries(parts).flatMap(([part, { positions }]) => (positions.length > 0 ? [part as StructurePart] : []))

test('builds a wall between its openings, and above and below them', () => {
  expect(boxesIn(buildWall({}).parts.wall)).toEqual([
    [
      [0, 5],
      [-0.05, 0.05],
      [0, 3],
    ],
  ])
  expect(xExtentsOf(buildWall({ doorInfos: [door()] }).parts.wall)).toEqual([
    [0, 1.55],
    [2.45, 5],
  ])
  const wallWithWindow = buildWall({ windowInfos: [window(2)] })
  expect(boxesIn(wallWithWindow.parts.wall).map(([xExtent, , zExtent]) => [xExtent, zExtent])).toEqual([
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
  // The piece above an opening is kept out of `parts.wall`. It starts at the top of the window,
  // 0.9 + 1.2 = 2.1, and ends at the floor height of 3.
  expect(boxesIn(wallWithWindow.wallsAboveOpenings)).toEqual([
    [
      [1.5, 2.5],
      [-0.05, 0.05],
      [2.1, 3],
    ],
  ])
  // This window ends at 0.9 + 2.1 = 3, the full height, so nothing is left to build above it.
  expect(buildWall({ windowInfos: [window(2, { typeHeight: 2.1 })] }).wallsAboveOpenings.positions).toEqual([])

  // The second window ends before the first one, and the wall continues from there.
  const wallWithOverlap = buildWall({
    windowInfos: [window(2, { typeWidth: 2, typeThreshold: 0 }), window(2.2, { typeThreshold: 0 })],
  })
  // The windows reach from 1 to 3 and from 1.7 to 2.7.
  expect(xExtentsOf(wallWithOverlap.parts.wall)).toEqual([
    [0, 1],
    [2.7, 5],
  ])
})

test.each<[string, Partial<WallInfo>, StructurePart[]]>([
  ['a leaf for a normal door', { doorInfos: [door()] }, ['wall', 'doorLeaf', 'doorFrame', 'doorHandle']],
  ['only a frame for a sliding door', { doorInfos: [door({ typeLayoutType: 'SLIDING' })] }, ['wall', 'doorFrame']],
  ['glass for a window', { windowInfos: [window(2)] }, ['wall', 'glass', 'windowFrame']],
  ['only a gap for a window as wide as its frame', { windowInfos: [window(0.5, { typeWidth: 0.1 })] }, ['wall']],
])('builds %s', (_, info, partNames) => {
  expect(partNamesOf(buildWall(info))).toEqual(partNames)
})

test('builds glass and door leaves that are thinner than their walls', () => {
  const thicknessOf = (part: StructurePart, typeThickness: number) => {
    const [box] = boxesIn(buildWall({ typeThickness, doorInfos: [door()], windowInfos: [window(4)] }).parts[part])
    // The open leaf is at a right angle to the wall.
    const axis = part === 'doorLeaf' ? 0 : 1
    // Only the first box is measured. The extents are already rounded, but their difference needs
    // rounding again.
    const [from, to] = box![axis]!
    return Number((to! - from!).toFixed(4))
  }
  // A leaf is 0.04 thick, but no thicker than its wall, so a wall of 0.03 limits it to 0.03.
  expect([thicknessOf('doorLeaf', 0.1), thicknessOf('doorLeaf', 0.03), thicknessOf('glass', 0.03)]).toEqual([
    0.04, 0.03, 0.015,
  ])
})

// The numbers are the x extent of the open leaf, its y extent, and the direction along x in which
// it closes. With equal view point and hang type, the hinge is at the smaller x.
test.each([
  ['LEFT', 'LEFT', [1.58, 1.62], [-0.8, 0], 1],
  ['LEFT', 'RIGHT', [2.34, 2.38], [-0.8, 0], -1],
  ['RIGHT', 'LEFT', [2.34, 2.38], [0, 0.8], -1],
  ['RIGHT', 'RIGHT', [1.58, 1.62], [0, 0.8], 1],
])(
  'opens a door to the right side, and lets it swing over its opening, if the view point is %s and the hang type %s',
  (viewPoint, typeHangType, xExtent, yExtent, closingDirection) => {
    const { parts, doorSwings } = buildWall({ doorInfos: [door({ viewPoint, typeHangType })] })
    expect(boxesIn(parts.doorLeaf)).toEqual([[xExtent, yExtent, [0.05, 2.05]]])
    const hinge = (xExtent[0]! + xExtent[1]!) / 2
    // The closed leaf would reach 0.8 from the hinge: from 1.6 to 2.4 in the first row. Sorting is
    // needed where the direction is -1, as the hinge is then the larger value.
    const closedExtent = [hinge, hinge + closingDirection * 0.8].sort((a, b) => a - b)
    const roundedExtent = closedExtent.map(value => Number(value.toFixed(4)))
    // The swing is flat, at the height of the leaf's lower edge, and covers both the open and the
    // closed position.
    expect(extentsOf(doorSwings)).toEqual([roundedExtent, yExtent, [0.05, 0.05]])
  },
)

test('places walls between their end points', () => {
  const northwardWall = { startX: 2, startY: 1, endX: 2, endY: 4 }
  const { parts } = buildWall({ ...northwardWall, doorInfos: [door({ x: 2, y: 3 })] })
  // Boxes are listed from the end point of the wall back to its start, so the piece up to y = 4
  // comes first. The door takes 3 ± 0.45, which leaves the gap from 2.55 to 3.45.
  expect(boxesIn(parts.wall).map(([xExtent, yExtent]) => [xExtent, yExtent])).toEqual([
    [
      [1.95, 2.05],
      [3.45, 4],
    ],
    [
      [1.95, 2.05],
      [1, 2.55],
    ],
  ])
  // Start and end are the same point, so the wall has no direction and must give no triangles.
  const wallWithoutLength = { ...northwardWall, endY: 1 }
  expect(partNamesOf(buildWall(wallWithoutLength))).toEqual([])
})

test('skips columns without a closed outline', () => {
  const [a, b, c] = [
    { x: 0, y: 0 },
    { x: 1, y: 0 },
    { x: 0, y: 1 },
  ] as const
  const countTriangles = (...coords: { x: number; y: number }[]) => {
    const { parts } = buildStructure({ columnInfos: [{ outline: { coords } }] }, floorHeight)
    return parts.column.positions.length / 9
  }
  // Each side has two triangles, and the top and the bottom have one.
  const triangleCounts = [
    countTriangles(a, b, c, a),
    countTriangles(c, b, a, c),
    countTriangles(a, b, c),
    countTriangles(a, a, b, b, c),
  ]
  // A closed triangle gives 3 × 2 + 2 = 8 triangles, in either direction of its outline. The last
  // two outlines don't return to their first point, even though one of them has five points.
  expect(triangleCounts).toEqual([8, 8, 0, 0])
})

test('orders the vertices of all triangles so that the outside is visible', () => {
  // This wall runs at an angle from (3, 4) to the origin, so its normals aren't along the x or y
  // axis. It is 5 long, and the openings lie on it, 1 and 3 from the origin.
  const { parts, wallsAboveOpenings } = buildWall({
    startX: 3,
    startY: 4,
    doorInfos: [door({ x: 0.6, y: 0.8 })],
    windowInfos: [window(1.8, { y: 2.4 })],
  })
  // Clockwise on purpose: the sides must still face outwards when the outline runs this way round.
  const clockwiseOutline = [
    { x: 0, y: 0 },
    { x: 0, y: 1 },
    { x: 1, y: 0 },
    { x: 0, y: 0 },
  ]
  const { column } = buildStructure({ columnInfos: [{ outline: { coords: clockwiseOutline } }] }, 1).parts
  for (const { positions, normals } of [...Object.values(parts), wallsAboveOpenings, column]) {
    verticesOf({ positions }).forEach(([a, b, c], triangle) => {
      // Three.js shows the side from which the vertices run counterclockwise, and the cross
      // product of the two edges points to that side.
      const visibleSide = b.sub(a).cross(c.sub(a)).normalize()
      // Reads the normal of the first vertex only. A dot product of 1 means that it points to the
      // visible side.
      const normal = new Vector3().fromArray(normals, triangle * 9)
      expect(visibleSide.dot(normal)).toBeCloseTo(1, 6)
    })
  }
})

test('leaves the holes of a room open', () => {
  const squareOutline = (from: number, to: number) => ({
    coords: [
      { x: from, y: from },
      { x: to, y: from },
      { x: to, y: to },
      { x: from, y: to },
      { x: from, y: from },
    ],
  })
  const triangles = newTriangles()
  addRoomPolygon(triangles, { outline: squareOutline(0, 10), outlineHoles: [squareOutline(4, 6)] }, 'up')
  let area = 0
  // The area is signed, so a triangle that faces down would reduce the sum. The expected value is
  // 10 × 10 without the hole of 2 × 2, which is 96.
  for (const [a, b, c] of verticesOf(triangles)) area += b.sub(a).cross(c.sub(a)).z / 2
  expect(area).toBeCloseTo(96, 9)
})
