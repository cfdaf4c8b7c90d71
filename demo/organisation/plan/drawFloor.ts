/** Draws a floor: cuts the strips of a layout into rooms, furnishes them, and puts up walls, doors and windows. */
import type { Chance } from '../chance.ts'
import { boxOutline, edges, type Point, toCentimetre } from '../geometry.ts'
import type { FloorPlan, Furniture, Room, Wall } from './floorPlan.ts'
import { furnishings } from './furniture.ts'
import type { Layout, Strip } from './layout.ts'
import { type Programme, programmes, type RoomType, roomTypes } from './roomTypes.ts'
import { sideOf, wallAt, wallsOf } from './walls.ts'

const step = 0.6
/**
 * A rest of a strip that is narrower than this isn't made into a room of its own but added to the
 * last one.
 */
const narrowestRoom = 1.8
const columnSpacing = 6
/**
 * Rooms of these types get no windows, even at an outer wall.
 */
const windowless: RoomType[] = [
  'Toilets',
  'Lift',
  'Shaft',
  'Cleaning room',
  'Technical room',
  'Storage box',
  'Archive box',
  'Terrace',
]

export interface FloorBrief {
  layout: Layout
  programme: Programme
  /** The rooms that come first, and so stand in the same place on every floor: stairs, lifts, toilets. */
  services: readonly RoomType[]
  hasEntrance: boolean
  chance: Chance
}

/**
 * Works in two passes. The first goes through the strips and collects rooms, furniture and
 * columns. The second needs all the rooms, because walls are derived from them together, and only
 * then can doors and windows be put into walls.
 */
export function drawFloor({ layout, programme, services, hasEntrance, chance }: FloorBrief): FloorPlan {
  const corridor = layout.corridor
  const rooms: Room[] = [
    {
      type: 'Corridor',
      outline: corridor.outline.map(rounded),
      holes: corridor.holes.map(hole => hole.map(rounded)),
      label: rounded(corridor.label),
      door: hasEntrance ? rounded(corridor.door) : null,
    },
  ]
  const furniture: Furniture[] = []
  const columns: Point[][] = []
  // A copy, because the rooms are taken out of it one by one while the strips are cut.
  const wanted = [...services]
  let turn = chance.whole(0, 9)
  for (const strip of layout.strips) {
    const list = programmes[strip.isInner && programme === 'office' ? 'core' : programme]
    // Services are used up first, across strips if necessary. After that, the programme's list is
    // repeated in a cycle, and `turn` only advances then. With `turn` at 9 and a list of 4 types,
    // the next room is the one at index 1.
    const cuts = cutStrip(strip.length, () => wanted.shift() ?? list[turn++ % list.length]!, chance)
    for (const cut of cuts) {
      // Must come before the rooms are added: `rooms.length` is then the index that the room of
      // this cut is about to get.
      furniture.push(...furnish(strip, cut, rooms.length))
      rooms.push(...buildRooms(strip, cut))
    }
    columns.push(...columnsOf(strip, cuts))
  }
  const walls = wallsOf(rooms)
  for (const room of rooms) {
    // The door comes before the windows because `addWindows` leaves out positions that a door has
    // taken.
    addDoor(walls, room, chance)
    addWindows(walls, room)
  }
  return { outline: layout.outline.map(rounded), rooms, walls, columns, furniture }
}

interface Cut {
  type: RoomType
  start: number
  width: number
}

/**
 * Cuts a strip from start to end without gaps: each cut begins where the previous one ends, and
 * the last takes all that is left. The length should be in whole centimetres, since a smaller rest
 * can round to 0 and the loop would make no progress.
 */
function cutStrip(length: number, nextWish: () => RoomType, chance: Chance): Cut[] {
  const cuts: Cut[] = []
  let start = 0
  while (start < length) {
    const left = toCentimetre(length - start)
    const wish = nextWish()
    // A wish that doesn't fit into the rest is replaced by a storage room and isn't tried again in
    // the next strip.
    const type = roomTypes[wish].width[0] <= left ? wish : 'Storage room'
    const [narrow, wide] = roomTypes[type].width
    const wanted = narrow + step * chance.whole(0, Math.round((wide - narrow) / step))
    // With 5 m left and 3.6 m wanted, the rest of 1.4 m is too narrow, so the room gets all 5 m.
    // With 6 m left, it gets 3.6 m. The difference is negative if more is wanted than is left, so
    // a room never extends beyond the strip. The last room can be wider than its type allows.
    const width = left - wanted < narrowestRoom ? left : toCentimetre(wanted)
    cuts.push({ type, start, width })
    start = toCentimetre(start + width)
  }
  return cuts
}

/** The place in the plan of a point of a strip: `along` its back wall, `out` from there towards the doors. */
function placeIn({ origin, turn }: Strip, along: number, out: number): Point {
  // Exact values for the four right angles, without the rounding errors of `Math.cos`. At 90
  // degrees with the origin at (10, 0), the point 3 along and 2 out is at (8, 3). Any other angle
  // would put all points at the origin.
  const cosine = turn === 0 ? 1 : turn === 180 ? -1 : 0
  const sine = turn === 90 ? 1 : turn === 270 ? -1 : 0
  return rounded({ x: origin.x + along * cosine - out * sine, y: origin.y + along * sine + out * cosine })
}

/** The room of a cut, and the shaft behind it where it does not reach the back wall. */
function buildRooms(strip: Strip, { type, start, width }: Cut): Room[] {
  const middle = start + width / 2
  // In a strip 6 m deep, a room type with a depth of 2 starts 4 m from the back wall, so that it
  // still touches the front with its door. The shaft fills the 4 m behind it. Types without a
  // depth take the whole strip.
  const back = Math.max(0, strip.depth - (roomTypes[type].depth ?? strip.depth))
  const between = (bottom: number, top: number) => {
    const corners = boxOutline({ left: start, bottom, right: start + width, top })
    return {
      outline: corners.map(corner => placeIn(strip, corner.x, corner.y)),
      holes: [],
      label: placeIn(strip, middle, (bottom + top) / 2),
    }
  }
  const room = { type, ...between(back, strip.depth), door: placeIn(strip, middle, strip.depth) }
  // The room comes before its shaft, since `drawFloor` gives the furniture the index of the first
  // room returned.
  return back > 0 ? [room, { type: 'Shaft', ...between(0, back), door: null }] : [room]
}

function furnish(strip: Strip, { type, start, width }: Cut, room: number): Furniture[] {
  const pieces = furnishings[roomTypes[type].furnishing]({ width, depth: strip.depth })
  return pieces.map(piece => ({
    type: piece.type,
    at: placeIn(strip, start + piece.along, piece.out),
    turn: (piece.turn + strip.turn) % 360,
    room,
  }))
}

function addDoor(walls: Wall[], room: Room, chance: Chance) {
  // Null for a room without a door, such as a shaft. The room is then skipped, as it is if no wall
  // is found at the door.
  const wall = room.door && wallAt(walls, room.door)
  if (!wall) return
  wall.doors.push({
    at: room.door!,
    width: room.type === 'Corridor' ? 1.8 : 0.9,
    height: 2.1,
    threshold: 0,
    isSliding: room.type === 'Corridor' || room.type === 'Lift',
    opensTo: sideOf(wall, room.label),
    hinge: chance.pick(['LEFT', 'RIGHT'] as const),
  })
}

function addWindows(walls: Wall[], room: Room) {
  if (windowless.includes(room.type)) return
  for (const [from, to] of edges(room.outline)) {
    // One window for each full 2.4 m: an edge of 6 m gets two, at 1.5 m and 4.5 m, and an edge
    // under 2.4 m gets none.
    const count = Math.floor(Math.hypot(to.x - from.x, to.y - from.y) / 2.4)
    for (let index = 0; index < count; index++) {
      const share = (index + 0.5) / count
      const at = rounded({ x: from.x + (to.x - from.x) * share, y: from.y + (to.y - from.y) * share })
      const wall = wallAt(walls, at)
      // Exact comparison works because both positions are rounded to centimetres.
      const taken = wall?.doors.some(door => door.at.x === at.x && door.at.y === at.y)
      if (wall?.outer && !taken) wall.windows.push({ at, width: 1.2, height: 1.3, threshold: 0.9 })
    }
  }
}

/** Columns stand where a wall between two rooms meets the corridor. */
function columnsOf(strip: Strip, cuts: readonly Cut[]): Point[][] {
  const columns: Point[][] = []
  let last = 0
  for (const { start } of cuts) {
    // Measures from the last column, not the last cut. Cuts at 0, 4, 7, 12 and 14 give columns at
    // 7 and 14. The start of the strip never gets one.
    if (start - last < columnSpacing) continue
    last = start
    const { x, y } = placeIn(strip, start, strip.depth)
    columns.push(boxOutline({ left: x - 0.2, bottom: y - 0.2, right: x + 0.2, top: y + 0.2 }).map(rounded))
  }
  return columns
}

function rounded({ x, y }: Point): Point {
  return { x: toCentimetre(x), y: toCentimetre(y) }
}
