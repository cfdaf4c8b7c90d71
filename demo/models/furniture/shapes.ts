/**
 * The shape of each type of furniture, around the middle of its foot: its front looks to +y, its back stands at the wall.
 * Scenes show the same piece hundreds of times, so each is drawn with few corners.
 */
import type { FurnitureType } from '../../organisation/plan/furniture.ts'
import { colors } from '../materials.ts'
import {
  board,
  box,
  cylinder,
  ellipse,
  leaning,
  rounded,
  roundRectangle,
  type Surface,
  soft,
  textured,
} from '../surfaces.ts'

/**
 * Serves as a size (width, depth, height) and as a position (x, y, z). A position is the middle of
 * a part's bottom, so a part of height 0.7 at z 0.03 ends at 0.73.
 */
type Triple = readonly [number, number, number]

/** The same thing at each of the places. */
function each(places: readonly Triple[], make: (at: Triple) => Surface | Surface[]): Surface[] {
  return places.flatMap(make)
}

/**
 * Returns the centres of legs, not their outer edges, so callers pass less than the full size.
 * `table` subtracts 0.12, which leaves legs of 0.05 standing 0.035 inside the edge.
 */
function corners(width: number, depth: number, level = 0): Triple[] {
  const [x, y] = [width / 2, depth / 2]
  return [
    [-x, -y, level],
    [x, -y, level],
    [x, y, level],
    [-x, y, level],
  ]
}

/**
 * `height` is that of the upper side: the top takes up the last 0.03, and the legs end right
 * beneath it.
 */
function table(width: number, depth: number, height: number, top = colors.oak, legs = colors.graphite): Surface[] {
  return [
    ...board(top, [width, depth, 0.03], [0, 0, height - 0.03]),
    ...each(corners(width - 0.12, depth - 0.12), at => box(legs, [0.05, 0.05, height - 0.03], at)),
  ]
}

/**
 * Creates two side walls and `count` boards at equal distances, from 0.08 up to a top board that
 * is flush with the sides. `count` must be at least 2, because the distance is divided by `count -
 * 1`.
 */
function shelves(width: number, depth: number, height: number, count: number, color: string): Surface[] {
  // Half a wall's thickness further in, so that the outer faces are exactly `width` apart.
  const side = width / 2 - 0.015
  return [
    ...each(
      [
        [-side, 0, 0],
        [side, 0, 0],
      ],
      at => box(color, [0.03, depth, height], at),
    ),
    ...Array.from({ length: count }, (_, index) => 0.08 + (index * (height - 0.11)) / (count - 1)).flatMap(level =>
      board(color, [width - 0.06, depth, 0.03], [0, 0, level]),
    ),
  ]
}

/**
 * With a depth of 2.1, the headboard fills y from -1.05 to -1 and the frame continues to 1.05, so
 * both together keep to `depth`. The blanket is the one part that is wider than the bed, by 0.01
 * on each side.
 */
function bed(width: number, depth: number, blanket: string): Surface[] {
  const head = -depth / 2
  return [
    ...box(colors.oak, [width, 0.05, 0.85], [0, head + 0.025, 0]),
    ...box(colors.oak, [width, depth - 0.05, 0.25], [0, 0.025, 0.05]),
    soft(colors.white, [width - 0.04, depth - 0.1, 0.2], [0, 0.03, 0.3], 0.07),
    soft(blanket, [width + 0.02, depth * 0.66, 0.1], [0, depth * 0.16, 0.44], 0.06),
    soft(colors.linen, [width * 0.65, 0.36, 0.1], [0, head + 0.3, 0.48], 0.09),
  ]
}

/**
 * The legs end at 0.43, inside the seat that begins at 0.42, so no gap can show between them. The
 * backrest is made upright first and then leaned about a point at the height of the seat.
 */
function chair(seat: string, back: string): Surface[] {
  return [
    soft(seat, [0.44, 0.44, 0.06], [0, 0.02, 0.42], 0.07),
    leaning(soft(back, [0.42, 0.04, 0.38], [0, -0.2, 0.48], 0.02), 8, { y: -0.2, z: 0.45 }),
    ...each(corners(0.36, 0.36), at => box(colors.walnut, [0.035, 0.035, 0.43], at)),
  ]
}

/**
 * `Bookcase` picks from this list with a remainder of 6, so its length and that divisor have to
 * change together.
 */
const books = [colors.sea, colors.clay, colors.linen, colors.sage, colors.sand, colors.slate]

/**
 * Holds functions instead of finished surfaces, so a shape is built when it is asked for, and anew
 * on each call. The `Record` type makes the compiler demand an entry for every type of furniture.
 */
export const shapes: Record<FurnitureType, () => Surface[]> = {
  Desk: () => [
    ...board(colors.oak, [1.6, 0.8, 0.03], [0, 0, 0.7]),
    ...each(
      [
        [-0.7, 0, 0],
        [0.7, 0, 0],
      ],
      at => [...box(colors.steel, [0.08, 0.08, 0.7], at), ...box(colors.steel, [0.08, 0.66, 0.03], at)],
    ),
    // the screen stands at the back, its user sits in front
    ...box(colors.graphite, [0.62, 0.03, 0.36], [0, -0.2, 0.83]),
    ...box(colors.steel, [0.05, 0.05, 0.14], [0, -0.22, 0.73]),
    ...box(colors.white, [0.42, 0.13, 0.015], [0, 0.12, 0.73]),
    soft(colors.white, [0.07, 0.11, 0.03], [0.32, 0.12, 0.73], 0.03),
  ],
  'Office chair': () => [
    cylinder(colors.graphite, 0.5, 0.06, [0, 0, 0.03], 5),
    cylinder(colors.steel, 0.06, 0.4, [0, 0, 0.06], 6),
    soft(colors.sea, [0.5, 0.48, 0.09], [0, 0.02, 0.44], 0.09),
    leaning(soft(colors.sea, [0.46, 0.07, 0.55], [0, -0.23, 0.55], 0.03), 8, { y: -0.22, z: 0.5 }),
  ],
  // Six boards in a height of 1.9 are 1.79 / 5 = 0.358 apart and 0.03 thick. The books rely on
  // this: those on shelf 1 stand at 0.11 + 0.358 = 0.468. Other arguments for `shelves` need other
  // numbers there.
  Bookcase: () => [
    ...shelves(0.8, 0.35, 1.9, 6, colors.oak),
    ...Array.from({ length: 5 }, (_, shelf) => shelf).flatMap(shelf =>
      [0, 1, 2].flatMap(place => {
        // Each shelf gets all three widths, in a shifted order. Even the two widest blocks need
        // just 0.22 between their middles, so at 0.235 they do not overlap.
        const wide = [0.2, 0.24, 0.17][(shelf + place) % 3]!
        // Gives 0.2, 0.23 or 0.26, which fits into the 0.328 between two boards.
        const high = 0.2 + 0.03 * ((shelf * 2 + place) % 3)
        return box(
          books[(shelf * 2 + place) % 6]!,
          [wide, 0.22, high],
          [-0.24 + place * 0.235, -0.04, 0.11 + shelf * 0.358],
        )
      }),
    ),
  ],
  'Meeting table': () => [
    textured(rounded(colors.walnut, roundRectangle(2.4, 1.2, [0, 0], 0.35), 0.69, 0.73, 0.01)),
    ...each(
      [
        [-0.7, 0, 0],
        [0.7, 0, 0],
      ],
      at => [cylinder(colors.graphite, 0.1, 0.69, at, 8), cylinder(colors.graphite, 0.6, 0.02, at, 12)],
    ),
  ],
  Chair: () => chair(colors.sage, colors.sage),
  // The picture's front is 0.0045 before that of the housing. In the same plane, the two faces
  // would flicker.
  Screen: () => [
    ...box(colors.graphite, [1.4, 0.06, 0.8], [0, -0.02, 0]),
    ...box('#5f8796', [1.34, 0.005, 0.74], [0, 0.012, 0.03]),
  ],
  'Pupil desk': () => table(1.2, 0.6, 0.7, '#dfc9a2', colors.slate),
  Bed: () => bed(1, 2.1, colors.sea),
  'Examination couch': () => [
    soft(colors.sage, [0.68, 1.3, 0.12], [0, 0.28, 0.62], 0.06),
    leaning(soft(colors.sage, [0.68, 0.62, 0.12], [0, -0.66, 0.62], 0.06), -22, { y: -0.36, z: 0.68 }),
    ...box(colors.white, [0.56, 1.6, 0.08], [0, 0, 0.54]),
    ...each(corners(0.44, 1.4), at => box(colors.steel, [0.05, 0.05, 0.54], at)),
  ],
  // The back and the armrests stay within the 2 by 0.9 of the base. The seat cushions sink 0.02
  // into it and end 0.01 before the armrests, so that they look like separate pieces.
  Sofa: () => [
    soft(colors.slate, [2, 0.9, 0.3], [0, 0, 0.08], 0.1),
    soft(colors.slate, [2, 0.24, 0.72], [0, -0.33, 0.08], 0.1),
    ...each(
      [
        [-0.9, 0.02, 0.08],
        [0.9, 0.02, 0.08],
      ],
      at => soft(colors.slate, [0.2, 0.86, 0.5], at, 0.08),
    ),
    ...each(
      [
        [-0.4, 0.1, 0.36],
        [0.4, 0.1, 0.36],
      ],
      at => soft('#8e99a2', [0.78, 0.62, 0.14], at, 0.07),
    ),
    leaning(soft(colors.clay, [0.42, 0.12, 0.36], [-0.5, -0.12, 0.5], 0.06), 14, { y: -0.12, z: 0.5 }),
  ],
  // The lid begins at 0.38, inside the bowl that ends at 0.4, and shows 0.02 above it.
  Toilet: () => [
    soft(colors.white, [0.4, 0.17, 0.8], [0, -0.21, 0], 0.04),
    rounded(colors.white, ellipse(0.36, 0.46, [0, 0.06]), 0, 0.4, 0.03),
    rounded(colors.linen, ellipse(0.3, 0.36, [0, 0.08]), 0.38, 0.42, 0.02),
  ],
  // Nothing is hollowed out: a darker ellipse that ends 0.004 above the body stands for the bowl.
  Washbasin: () => [
    soft(colors.white, [0.5, 0.4, 0.18], [0, 0, 0], 0.08),
    rounded('#cfdde0', ellipse(0.36, 0.24, [0, 0.04]), 0.17, 0.184),
    ...box(colors.steel, [0.03, 0.12, 0.12], [0, -0.12, 0.18]),
  ],
  Mirror: () => [
    ...box(colors.steel, [0.5, 0.012, 0.8], [0, -0.004, 0]),
    ...box('#cfe0e6', [0.46, 0.006, 0.76], [0, 0.006, 0.02]),
  ],
  'Hand dryer': () => [soft(colors.steel, [0.3, 0.2, 0.3], [0, 0, 0], 0.06)],
  // The parts build on each other: the pole stands on the tray at 0.06 and ends at 2, the arm
  // crosses it at 1.94, and the shower head hangs from the arm's underside.
  Shower: () => [
    soft(colors.white, [0.9, 0.9, 0.06], [0, 0, 0], 0.05),
    cylinder(colors.steel, 0.03, 1.94, [0, -0.41, 0.06], 6),
    ...box(colors.steel, [0.03, 0.34, 0.03], [0, -0.26, 1.94]),
    cylinder(colors.steel, 0.22, 0.03, [0, -0.1, 1.91], 10),
  ],
  // The three boxes stand on the lower boards, at level + 0.03: 0.15, 0.75 and 1.35. Moving a
  // board means moving its box as well.
  Shelving: () => [
    ...each(corners(0.94, 0.34), at => box(colors.slate, [0.04, 0.04, 2.1], at)),
    ...[0.12, 0.72, 1.32, 1.92].flatMap(level => box(colors.steel, [0.96, 0.38, 0.03], [0, 0, level])),
    ...box(colors.sand, [0.42, 0.3, 0.32], [-0.2, 0, 0.15]),
    ...box(colors.sand, [0.34, 0.28, 0.26], [0.22, 0, 0.75]),
    ...box('#cbb899', [0.5, 0.3, 0.3], [-0.15, 0, 1.35]),
  ],
  'Kitchen unit': () => [
    ...box(colors.white, [1.8, 0.56, 0.86], [0, -0.02, 0]),
    ...box(colors.walnut, [1.8, 0.6, 0.04], [0, 0, 0.86]),
    ...each(
      [
        [-0.6, 0.265, 0.72],
        [0, 0.265, 0.72],
        [0.6, 0.265, 0.72],
      ],
      at => box(colors.steel, [0.3, 0.02, 0.02], at),
    ),
    rounded(colors.steel, roundRectangle(0.5, 0.36, [-0.45, 0.02], 0.06), 0.89, 0.904),
    ...box(colors.steel, [0.03, 0.14, 0.2], [-0.45, -0.18, 0.9]),
    rounded(colors.graphite, roundRectangle(0.56, 0.46, [0.5, 0], 0.03), 0.89, 0.906),
  ],
  // The lower door ends at 0.69 and the upper one begins at 0.72, which leaves a visible gap. The
  // handle belongs to the upper door.
  Refrigerator: () => [
    ...box(colors.white, [0.6, 0.56, 1.85], [0, -0.02, 0]),
    ...box('#fdfcfa', [0.58, 0.03, 1.1], [0, 0.275, 0.72]),
    ...box('#fdfcfa', [0.58, 0.03, 0.64], [0, 0.275, 0.05]),
    ...box(colors.steel, [0.025, 0.03, 0.4], [-0.24, 0.3, 0.8]),
  ],
  Table: () => [
    rounded(colors.oak, roundRectangle(1.4, 0.8, [0, 0], 0.1), 0.69, 0.73, 0.01),
    ...each(corners(1.2, 0.6), at => box(colors.oak, [0.06, 0.06, 0.69], at)),
  ],
  // The handle starts 0.01 inside the door's front and protrudes 0.02 from it.
  Switchboard: () => [
    ...box(colors.steel, [0.8, 0.26, 1.2], [0, -0.02, 0]),
    ...box('#c9cfd3', [0.74, 0.02, 1.12], [0, 0.12, 0.04]),
    ...box(colors.graphite, [0.04, 0.03, 0.14], [0.3, 0.135, 0.55]),
  ],
  'Fire extinguisher': () => [
    rounded(colors.red, ellipse(0.17, 0.17, [0, 0], 10), 0, 0.48, 0.05),
    cylinder(colors.graphite, 0.05, 0.06, [0, 0, 0.48], 6),
    ...box(colors.graphite, [0.03, 0.14, 0.03], [0, 0.03, 0.54]),
  ],
}
