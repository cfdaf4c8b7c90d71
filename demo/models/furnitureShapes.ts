/**
 * The 3D shapes of furniture. The origin is the centre of the bottom, the front points to +y, and the back is at the
 * wall. The shapes have few corners, because scenes show hundreds of them.
 */

import type { FurnitureType } from '../organisation/plan/furniture.ts'
import { colors } from './materials.ts'
import {
  addTexture,
  box,
  closedBox,
  cushion,
  cylinder,
  ellipseOutline,
  extrude,
  roundedRectangleOutline,
  type Surface,
  type Triple,
  tilt,
} from './surfaces.ts'

/**
 * Builds new surfaces on each call; nothing is cached here, so a caller that needs the same shape
 * often does well to keep the result.
 */
export function createFurnitureShape(type: FurnitureType): Surface[] {
  return shapeCreators[type]()
}

/** Creates the same part at each of the positions. */
function repeat(positions: readonly Triple[], createPart: (position: Triple) => Surface | Surface[]): Surface[] {
  // `flatMap` flattens one level, so `createPart` may return a single surface or a list of them.
  return positions.flatMap(createPart)
}

/** Returns two positions on the x axis, at the same distance from the centre. */
function leftAndRight(distance: number, y = 0, z = 0): Triple[] {
  // `distance` is measured from the centre, so the two parts are twice as far apart: 0.7 gives x =
  // -0.7 and x = 0.7.
  return [
    [-distance, y, z],
    [distance, y, z],
  ]
}

/** Returns the positions of four legs. */
function fourCorners(width: number, depth: number): Triple[] {
  // The positions are the legs' centres. For 1.08 by 0.48 they lie at x ±0.54 and y ±0.24, and a
  // leg of 0.05 extends 0.025 beyond that.
  const [x, y] = [width / 2, depth / 2]
  return [
    [-x, -y, 0],
    [x, -y, 0],
    [x, y, 0],
    [-x, y, 0],
  ]
}

/**
 * The seat fills z from 0.42 to 0.48. Legs of 0.43 reach into it, and the backrest is tilted about
 * a point at 0.45, so the parts stay joined.
 */
const createChair = (): Surface[] => [
  cushion(colors.sage, [0.44, 0.44, 0.06], [0, 0.02, 0.42], 0.07),
  tilt(cushion(colors.sage, [0.42, 0.04, 0.38], [0, -0.2, 0.48], 0.02), 8, { y: -0.2, z: 0.45 }),
  ...repeat(fourCorners(0.36, 0.36), position => box(colors.walnut, [0.035, 0.035, 0.43], position)),
]

/** Creates a desk with a monitor, a keyboard and a mouse. */
const createDesk = (): Surface[] => [
  ...closedBox(colors.oak, [1.6, 0.8, 0.03], [0, 0, 0.7]),
  ...repeat(leftAndRight(0.7), position => [
    ...box(colors.steel, [0.08, 0.08, 0.7], position),
    ...box(colors.steel, [0.08, 0.66, 0.03], position),
  ]),
  ...box(colors.graphite, [0.62, 0.03, 0.36], [0, -0.2, 0.83]),
  ...box(colors.steel, [0.05, 0.05, 0.14], [0, -0.22, 0.73]),
  ...box(colors.white, [0.42, 0.13, 0.015], [0, 0.12, 0.73]),
  cushion(colors.white, [0.07, 0.11, 0.03], [0.32, 0.12, 0.73], 0.03),
]

/**
 * The column runs from 0.06, inside the base, to 0.46, inside the seat. The backrest starts 0.02
 * above the seat, and the point for its tilt lies within the seat's height.
 */
const createOfficeChair = (): Surface[] => [
  cylinder(colors.graphite, 0.5, 0.06, [0, 0, 0.03], 5),
  cylinder(colors.steel, 0.06, 0.4, [0, 0, 0.06], 6),
  cushion(colors.sea, [0.5, 0.48, 0.09], [0, 0.02, 0.44], 0.09),
  tilt(cushion(colors.sea, [0.46, 0.07, 0.55], [0, -0.23, 0.55], 0.03), 8, { y: -0.22, z: 0.5 }),
]

/**
 * Creates two sides, six boards and the books between them. `createBooks` does not receive these
 * measures but has its own numbers that fit them, so a change here has to be made there too.
 */
const createBookcase = (): Surface[] => {
  const [width, depth, height] = [0.8, 0.35, 1.9]
  const boardCount = 6
  const lowestBoard = 0.08
  // The 0.11 is the lowest board's height plus a board's thickness of 0.03. The boards are
  // therefore 1.79 / 5 = 0.358 apart, and the highest one, at 1.87, ends exactly at 1.9.
  const boardHeights = Array.from(
    { length: boardCount },
    (_, index) => lowestBoard + (index * (height - 0.11)) / (boardCount - 1),
  )
  // One shelf fewer than boards, because nothing stands on the top board. `flatMap` also passes an
  // index to `createBooks`, which would end up in a second parameter if one were added.
  const shelves = [0, 1, 2, 3, 4]
  return [
    ...repeat(leftAndRight(width / 2 - 0.015), position => box(colors.oak, [0.03, depth, height], position)),
    ...boardHeights.flatMap(z => closedBox(colors.oak, [width - 0.06, depth, 0.03], [0, 0, z])),
    ...shelves.flatMap(createBooks),
  ]
}

/** Creates three blocks of books on a shelf. Their sizes and colours differ from shelf to shelf. */
function createBooks(shelf: number): Surface[] {
  const bookColors = [colors.sea, colors.clay, colors.linen, colors.sage, colors.sand, colors.slate]
  // All three widths occur on each shelf. Together with the distance of 0.235 they keep the blocks
  // apart and between the sides, whose inner faces are at x ±0.37.
  const widths = [0.2, 0.24, 0.17]
  return [0, 1, 2].flatMap(block => {
    // Moves on by two from shelf to shelf. Shelf 1 has the variants 2, 3 and 4, so its blocks are
    // 0.26, 0.2 and 0.23 high and linen, sage and sand in colour. The pattern repeats after three
    // shelves: shelf 3 looks like shelf 0.
    const variant = shelf * 2 + block
    // The remainder keeps the index inside the list, which is what justifies the `!`.
    const width = widths[(shelf + block) % widths.length]!
    const height = 0.2 + 0.03 * (variant % 3)
    const color = bookColors[variant % bookColors.length]!
    // 0.11 is the upper side of the lowest board, and 0.358 is the distance between boards from
    // `createBookcase`.
    return box(color, [width, 0.22, height], [-0.24 + block * 0.235, -0.04, 0.11 + shelf * 0.358])
  })
}

/**
 * The columns end at 0.69, where the top begins. Each stands in the middle of a flat foot that is
 * 0.02 high.
 */
const createMeetingTable = (): Surface[] => [
  addTexture(extrude(colors.walnut, roundedRectangleOutline(2.4, 1.2, [0, 0], 0.35), 0.69, 0.73, 0.01)),
  ...repeat(leftAndRight(0.7), position => [
    cylinder(colors.graphite, 0.1, 0.69, position, 8),
    cylinder(colors.graphite, 0.6, 0.02, position, 12),
  ]),
]

/**
 * The picture is smaller than the housing by 0.03 on each side, which leaves a frame around it.
 */
const createScreen = (): Surface[] => [
  ...box(colors.graphite, [1.4, 0.06, 0.8], [0, -0.02, 0]),
  ...box('#5f8796', [1.34, 0.005, 0.74], [0, 0.012, 0.03]),
]

/**
 * The legs are 0.67 high and carry a top of 0.03, which makes the desk 0.7 high.
 */
const createPupilDesk = (): Surface[] => [
  ...closedBox('#dfc9a2', [1.2, 0.6, 0.03], [0, 0, 0.67]),
  ...repeat(fourCorners(1.08, 0.48), position => box(colors.slate, [0.05, 0.05, 0.67], position)),
]

/**
 * The soft layers overlap so that they seem to sink in: the mattress ends at 0.5, while the
 * blanket begins at 0.44 and the pillow at 0.48. The blanket ends at y -0.357, short of the pillow
 * at -0.57.
 */
const createBed = (): Surface[] => [
  ...box(colors.oak, [1, 0.05, 0.85], [0, -1.025, 0]),
  ...box(colors.oak, [1, 2.05, 0.25], [0, 0.025, 0.05]),
  cushion(colors.white, [0.96, 2, 0.2], [0, 0.03, 0.3], 0.07),
  cushion(colors.sea, [1.02, 1.386, 0.1], [0, 0.336, 0.44], 0.06),
  cushion(colors.linen, [0.65, 0.36, 0.1], [0, -0.75, 0.48], 0.09),
]

/**
 * The headrest is tilted about y -0.36, z 0.68. This is where it meets the long cushion, at half
 * its thickness, so the joint stays closed. The angle has the opposite sign to that of the chairs'
 * backrests.
 */
const createExaminationCouch = (): Surface[] => [
  cushion(colors.sage, [0.68, 1.3, 0.12], [0, 0.28, 0.62], 0.06),
  tilt(cushion(colors.sage, [0.68, 0.62, 0.12], [0, -0.66, 0.62], 0.06), -22, { y: -0.36, z: 0.68 }),
  ...box(colors.white, [0.56, 1.6, 0.08], [0, 0, 0.54]),
  ...repeat(fourCorners(0.44, 1.4), position => box(colors.steel, [0.05, 0.05, 0.54], position)),
]

/**
 * The base, the back and the armrests all start at 0.08, which leaves a gap above the floor. The
 * small cushion is placed left of the middle, so the shape is not symmetrical.
 */
const createSofa = (): Surface[] => [
  cushion(colors.slate, [2, 0.9, 0.3], [0, 0, 0.08], 0.1),
  cushion(colors.slate, [2, 0.24, 0.72], [0, -0.33, 0.08], 0.1),
  ...repeat(leftAndRight(0.9, 0.02, 0.08), position => cushion(colors.slate, [0.2, 0.86, 0.5], position, 0.08)),
  ...repeat(leftAndRight(0.4, 0.1, 0.36), position => cushion('#8e99a2', [0.78, 0.62, 0.14], position, 0.07)),
  tilt(cushion(colors.clay, [0.42, 0.12, 0.36], [-0.5, -0.12, 0.5], 0.06), 14, { y: -0.12, z: 0.5 }),
]

const createToilet = (): Surface[] => [
  cushion(colors.white, [0.4, 0.17, 0.8], [0, -0.21, 0], 0.04),
  extrude(colors.white, ellipseOutline(0.36, 0.46, [0, 0.06]), 0, 0.4, 0.03),
  extrude(colors.linen, ellipseOutline(0.3, 0.36, [0, 0.08]), 0.38, 0.42, 0.02),
]

const createWashbasin = (): Surface[] => [
  cushion(colors.white, [0.5, 0.4, 0.18], [0, 0, 0], 0.08),
  extrude('#cfdde0', ellipseOutline(0.36, 0.24, [0, 0.04]), 0.17, 0.184),
  ...box(colors.steel, [0.03, 0.12, 0.12], [0, -0.12, 0.18]),
]

/**
 * The glass begins 0.001 in front of the steel plate, so the two do not share a plane.
 */
const createMirror = (): Surface[] => [
  ...box(colors.steel, [0.5, 0.012, 0.8], [0, -0.004, 0]),
  ...box('#cfe0e6', [0.46, 0.006, 0.76], [0, 0.006, 0.02]),
]

const createHandDryer = (): Surface[] => [cushion(colors.steel, [0.3, 0.2, 0.3], [0, 0, 0], 0.06)]

/**
 * The arm spans y from -0.43 to -0.09: it covers the pole at the back and ends just past the
 * middle of the shower head.
 */
const createShower = (): Surface[] => [
  cushion(colors.white, [0.9, 0.9, 0.06], [0, 0, 0], 0.05),
  cylinder(colors.steel, 0.03, 1.94, [0, -0.41, 0.06], 6),
  ...box(colors.steel, [0.03, 0.34, 0.03], [0, -0.26, 1.94]),
  cylinder(colors.steel, 0.22, 0.03, [0, -0.1, 1.91], 10),
]

/** Creates shelving with four boards and three boxes on them. */
const createShelving = (): Surface[] => [
  ...repeat(fourCorners(0.94, 0.34), position => box(colors.slate, [0.04, 0.04, 2.1], position)),
  ...[0.12, 0.72, 1.32, 1.92].flatMap(z => box(colors.steel, [0.96, 0.38, 0.03], [0, 0, z])),
  ...box(colors.sand, [0.42, 0.3, 0.32], [-0.2, 0, 0.15]),
  ...box(colors.sand, [0.34, 0.28, 0.26], [0.22, 0, 0.75]),
  ...box('#cbb899', [0.5, 0.3, 0.3], [-0.15, 0, 1.35]),
]

/** Creates a kitchen unit with three drawers, a sink with a tap, and a cooker. */
const createKitchenUnit = (): Surface[] => {
  // A handle's middle is 0.005 in front of the cupboard, whose front is at y 0.26. The worktop
  // reaches to 0.3, so the handles stay beneath its edge.
  const handlePositions: Triple[] = [
    [-0.6, 0.265, 0.72],
    [0, 0.265, 0.72],
    [0.6, 0.265, 0.72],
  ]
  // The sink and the cooker start at 0.89, inside the worktop, and end slightly above its surface
  // at 0.9. Ending at 0.9 exactly, they would share its plane and flicker.
  return [
    ...box(colors.white, [1.8, 0.56, 0.86], [0, -0.02, 0]),
    ...box(colors.walnut, [1.8, 0.6, 0.04], [0, 0, 0.86]),
    ...repeat(handlePositions, position => box(colors.steel, [0.3, 0.02, 0.02], position)),
    extrude(colors.steel, roundedRectangleOutline(0.5, 0.36, [-0.45, 0.02], 0.06), 0.89, 0.904),
    ...box(colors.steel, [0.03, 0.14, 0.2], [-0.45, -0.18, 0.9]),
    extrude(colors.graphite, roundedRectangleOutline(0.56, 0.46, [0.5, 0], 0.03), 0.89, 0.906),
  ]
}

/**
 * The doors lie directly on the body's front at y 0.26, and the handle reaches 0.005 into the
 * upper door, so that it does not float.
 */
const createRefrigerator = (): Surface[] => [
  ...box(colors.white, [0.6, 0.56, 1.85], [0, -0.02, 0]),
  ...box('#fdfcfa', [0.58, 0.03, 1.1], [0, 0.275, 0.72]),
  ...box('#fdfcfa', [0.58, 0.03, 0.64], [0, 0.275, 0.05]),
  ...box(colors.steel, [0.025, 0.03, 0.4], [-0.24, 0.3, 0.8]),
]

/**
 * The legs are set in by 0.07 from the edges, which also keeps them under the rounded corners of
 * the top.
 */
const createTable = (): Surface[] => [
  extrude(colors.oak, roundedRectangleOutline(1.4, 0.8, [0, 0], 0.1), 0.69, 0.73, 0.01),
  ...repeat(fourCorners(1.2, 0.6), position => box(colors.oak, [0.06, 0.06, 0.69], position)),
]

/**
 * The door covers the front except for a margin of 0.03 at the sides and 0.04 above and below.
 */
const createSwitchboard = (): Surface[] => [
  ...box(colors.steel, [0.8, 0.26, 1.2], [0, -0.02, 0]),
  ...box('#c9cfd3', [0.74, 0.02, 1.12], [0, 0.12, 0.04]),
  ...box(colors.graphite, [0.04, 0.03, 0.14], [0.3, 0.135, 0.55]),
]

/**
 * The parts are stacked without gaps: the body ends at 0.48, the neck at 0.54 and the handle at
 * 0.57. The handle is moved 0.03 to the front.
 */
const createFireExtinguisher = (): Surface[] => [
  extrude(colors.red, ellipseOutline(0.17, 0.17, [0, 0], 10), 0, 0.48, 0.05),
  cylinder(colors.graphite, 0.05, 0.06, [0, 0, 0.48], 6),
  ...box(colors.graphite, [0.03, 0.14, 0.03], [0, 0.03, 0.54]),
]

/**
 * Has to stay below the creators: they are constants, and reading one before its definition throws
 * while the module loads. `createFurnitureShape` can stand above, because it reads this record
 * when it is called.
 */
const shapeCreators: Record<FurnitureType, () => Surface[]> = {
  Desk: createDesk,
  'Office chair': createOfficeChair,
  Bookcase: createBookcase,
  'Meeting table': createMeetingTable,
  Chair: createChair,
  Screen: createScreen,
  'Pupil desk': createPupilDesk,
  Bed: createBed,
  'Examination couch': createExaminationCouch,
  Sofa: createSofa,
  Toilet: createToilet,
  Washbasin: createWashbasin,
  Mirror: createMirror,
  'Hand dryer': createHandDryer,
  Shower: createShower,
  Shelving: createShelving,
  'Kitchen unit': createKitchenUnit,
  Refrigerator: createRefrigerator,
  Table: createTable,
  Switchboard: createSwitchboard,
  'Fire extinguisher': createFireExtinguisher,
}
