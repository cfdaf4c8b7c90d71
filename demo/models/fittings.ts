/** What a building itself puts into its rooms: stairs and lifts. The cameras above see their symbols. */
import { edges, type Point } from '../organisation/geometry.ts'
import type { Room } from '../organisation/plan/floorPlan.ts'
import { faceGeometry, type Line, lineGeometry } from './geometries.ts'
import { type Geometry, seenIn } from './graphModel.ts'
import { colors } from './materials.ts'
import { flat, type Surface, vector } from './surfaces.ts'
import { type Block, type Side, sidesOf, type WallLine } from './wallLine.ts'

/** A room seen from its door: along the wall with the door from the left, and into the room. */
interface RoomFrame extends WallLine {
  /**
   * Taken from the edge next to the door's wall, so it is the room's true depth if the outline is
   * a rectangle.
   */
  depth: number
}

interface Storey {
  /** How far it is up to the next floor; null on the uppermost one. */
  rise: number | null
  /** Stairs end where the walls do. */
  ceiling: number
}

/**
 * The parts of one stairs or lift, split by destination: solids and panes go to the 3D view, lines
 * to the plan.
 */
interface Fitting {
  solids: Surface[]
  panes: Surface[]
  lines: Line[]
}

const lineColor = '#7b868e'
const stone = '#dcd9d2'
/**
 * Free floor between the door and the first step. `flightsOf` subtracts it twice, so at least as
 * much remains behind the flights.
 */
const landing = 1.2
const gap = 0.1
const halfWall = 0.06

/**
 * Builds a fitting for each stairs or lift and merges them by kind, so a floor needs at most three
 * geometries however many such rooms it has. Rooms without a door, or with a door that lies on no
 * edge, are skipped, because the door decides how a fitting is turned.
 */
export function fittingGeometries(rooms: readonly Room[], storey: Storey): Geometry[] {
  const fittings = rooms.flatMap(room => {
    const frame = room.door && frameOf(room, room.door)
    if (!frame) return []
    if (room.type === 'Lift') return [lift(frame)]
    if (room.type !== 'Stairs') return []
    return [storey.rise === null ? stairsDown(frame) : stairsUp(frame, storey.rise, storey.ceiling)]
  })
  const all = <K extends keyof Fitting>(kind: K) => fittings.flatMap(fitting => fitting[kind] as Fitting[K][number][])
  const geometries = [
    faceGeometry({ materialName: 'painted', painted: true, viewMode: seenIn.space }, [{ of: all('solids') }]),
    faceGeometry({ materialName: 'glass', viewMode: seenIn.space }, [{ of: all('panes') }]),
    lineGeometry({ materialName: 'lines', viewMode: seenIn.plan }, [{ of: all('lines') }]),
  ]
  // A floor with lifts alone, for example, has no panes to draw.
  return geometries.filter(({ vertices }) => vertices.length > 0)
}

/**
 * Finds the edge on which the door lies and measures the room from there. For an edge from (0, 0)
 * to (4, 0), `at(1, 2, 0)` is the point (1, 2): one along the wall, two into the room. Returns
 * undefined if no edge matches.
 */
function frameOf({ outline }: Room, door: Point): RoomFrame | undefined {
  const all = edges(outline)
  // an outline has the room on its left
  const index = all.findIndex(([from, to]) => {
    // The comparison is strict, so a door exactly on a corner matches no edge. Min and max allow
    // for edges that run backwards.
    const isBetween = (a: number, b: number, value: number) => Math.min(a, b) < value && value < Math.max(a, b)
    // An edge that is not horizontal is taken as vertical, and the door's coordinate must equal
    // the wall's exactly.
    return from.y === to.y
      ? door.y === from.y && isBetween(from.x, to.x, door.x)
      : door.x === from.x && isBetween(from.y, to.y, door.y)
  })
  const edge = all[index]
  // The remainder leads from the last edge back to the first.
  const next = all[(index + 1) % all.length]
  if (!edge || !next) return undefined
  const [from, to] = edge
  const length = Math.hypot(to.x - from.x, to.y - from.y)
  const [x, y] = [(to.x - from.x) / length, (to.y - from.y) / length]
  return {
    length,
    depth: Math.hypot(next[1].x - next[0].x, next[1].y - next[0].y),
    along: point => (point.x - from.x) * x + (point.y - from.y) * y,
    // The wall's direction (x, y) turned left by 90 degrees is (-y, x), which points into the
    // room.
    at: (along, inward, height) => vector(from.x + along * x - inward * y, from.y + along * y + inward * x, height),
  }
}

/** Where the steps of both flights lie: up on the left, and from the landing at the back towards the door again. */
function flightsOf({ length, depth }: RoomFrame, steps: number) {
  // With 8 steps, a depth of 5 would allow 2.6 / 8 = 0.325, so 0.29 applies; a depth of 4 gives
  // 0.2. The depth must exceed 2.4, or no space is left for steps.
  const tread = Math.min(0.29, (depth - 2 * landing) / steps)
  const flights = [
    [halfWall, length / 2 - gap],
    [length / 2 + gap, length - halfWall],
  ] as const
  const end = landing + steps * tread
  return { tread, flights, end }
}

/**
 * Draws two opposite flights that meet at a landing halfway up. A rise of 3 gives round(1.5 /
 * 0.17) = 9 risers per flight, each about 0.167 high.
 */
function stairsUp(frame: RoomFrame, rise: number, ceiling: number): Fitting {
  const steps = Math.round(rise / 2 / 0.17)
  const riser = rise / 2 / steps
  // The last riser of a flight leads onto the landing or the next floor, so there is one tread
  // fewer than there are risers.
  const { tread, flights, end } = flightsOf(frame, steps - 1)
  const [first, second] = flights
  const half = rise / 2
  const solids: Surface[] = []
  const lines: Line[] = []
  const add = (block: Block, sides: Side[]) => solids.push(...sidesOf(frame, block, sides, stone))
  for (let step = 1; step < steps; step++) {
    const inward = landing + (step - 1) * tread
    add({ along: first, aside: [inward, inward + tread], height: [0, step * riser] }, ['right', 'top', 'start', 'end'])
    const back = end - step * tread
    const top = half + step * riser
    // Steps of the second flight that would reach the ceiling are left out, as they would stick
    // out above the walls.
    if (top < ceiling) {
      const block = { along: second, aside: [back, back + tread], height: [top - 0.3, top] } as const
      add(block, ['left', 'right', 'top', 'start', 'end'])
    }
  }
  const back = frame.depth - halfWall
  add({ along: [first[0], second[1]], aside: [end, back], height: [half - 0.2, half] }, ['right', 'top', 'bottom'])
  // This is one line more than there are treads: the last one, at `end`, closes the flight.
  for (let step = 0; step < steps; step++) {
    for (const [from, to] of flights) {
      const inward = landing + step * tread
      lines.push({ color: lineColor, points: [frame.at(from, inward, 0.03), frame.at(to, inward, 0.03)] })
    }
  }
  const middle = frame.length / 2
  const rail = [
    frame.at(middle, landing, 0),
    frame.at(middle, end, half),
    frame.at(middle, end, half + 0.9),
    frame.at(middle, landing, 0.9),
  ]
  return { solids, panes: [flat('', rail)], lines: [...lines, ...arrow(frame, (first[0] + first[1]) / 2, end)] }
}

/** The way up. */
function arrow(frame: RoomFrame, along: number, end: number): Line[] {
  const at = (aside: number, inward: number) => frame.at(along + aside, inward, 0.03)
  return [
    { color: lineColor, points: [at(0, landing - 0.3), at(0, end)] },
    { color: lineColor, points: [at(-0.15, end - 0.25), at(0, end), at(0.15, end - 0.25)] },
  ]
}

/** Nobody can look below a floor: steps that grow darker seem to lead down. */
function stairsDown(frame: RoomFrame): Fitting {
  const shades = ['#cfcdc7', '#c2c1bc', '#b5b5b1', '#a8a9a6', '#9b9d9b', '#8e9190', '#818585', '#74797a', '#676d6f']
  // One tread per shade. The second flight is not drawn, so the right half of the room stays
  // empty.
  const { tread, flights, end } = flightsOf(frame, shades.length)
  const [along] = flights
  const solids = shades.flatMap((shade, step) => {
    const inward = landing + step * tread
    return sidesOf(frame, { along, aside: [inward, inward + tread], height: [0, 0.02] }, ['top'], shade)
  })
  const lines = shades.map((_, step) => {
    const inward = landing + step * tread
    return { color: lineColor, points: [frame.at(along[0], inward, 0.03), frame.at(along[1], inward, 0.03)] }
  })
  const side = along[1] + gap / 2
  const rail = [
    frame.at(side, landing, 0),
    frame.at(side, end, 0),
    frame.at(side, end, 0.95),
    frame.at(side, landing, 0.95),
  ]
  // The arrow runs into the room, as the darkening steps do, so here it points the way down.
  return { solids, panes: [flat('', rail)], lines: [...lines, ...arrow(frame, (along[0] + along[1]) / 2, end)] }
}

/** The cabin, open to the door. */
function lift(frame: RoomFrame): Fitting {
  const inset = 0.16
  // These are the inner limits of the cabin. The panels lie 0.04 outside them, and none stands at
  // `front`, which leaves the entrance open.
  const [left, right, front, back] = [inset, frame.length - inset, inset, frame.depth - inset]
  const panel = { height: [0, 2.2] } as const
  const solids = [
    ...sidesOf(
      frame,
      { ...panel, along: [left - 0.04, left], aside: [front, back] },
      ['end', 'top', 'start'],
      colors.steel,
    ),
    ...sidesOf(
      frame,
      { ...panel, along: [right, right + 0.04], aside: [front, back] },
      ['start', 'top', 'end'],
      colors.steel,
    ),
    ...sidesOf(frame, { ...panel, along: [left, right], aside: [back, back + 0.04] }, ['right', 'top'], '#cfdbe0'),
    ...sidesOf(
      frame,
      { along: [left + 0.1, right - 0.1], aside: [back - 0.08, back - 0.05], height: [0.9, 0.94] },
      ['right', 'top'],
      colors.graphite,
    ),
  ]
  const corner = (along: number, inward: number) => frame.at(along, inward, 0.03)
  const corners = [corner(left, front), corner(right, front), corner(right, back), corner(left, back)] as const
  // The first corner is repeated to close the outline. The other two lines are its diagonals.
  const lines = [
    { color: lineColor, points: [...corners, corners[0]] },
    { color: lineColor, points: [corners[0], corners[2]] },
    { color: lineColor, points: [corners[1], corners[3]] },
  ]
  return { solids, panes: [], lines }
}
