/** Doors and windows: their frames, leaves and panes, their symbols in the plan, and what a tap hits. */
import type { Door, Opening, Wall } from '../organisation/plan/floorPlan.ts'
import { faceGeometry, type Line, lineGeometry, type Part } from './geometries.ts'
import { type Geometry, type Identity, objectType, seenIn } from './graphModel.ts'
import { colors } from './materials.ts'
import type { Surface } from './surfaces.ts'
import { hullOf, type Side, sidesOf, wallLine } from './wallLine.ts'

export interface PlacedOpening<T extends Opening> {
  id: number
  wall: Wall
  opening: T
}

const lineColor = '#5d6a75'
const frameWidth = 0.06
const inFloor = 0.015

interface Kind {
  body: number
  line: number
  surface: number
  trigger: number
}

const kinds = {
  door: {
    body: objectType.door,
    line: objectType.doorLine,
    surface: objectType.doorSurface,
    trigger: objectType.doorTrigger,
  },
  window: {
    body: objectType.window,
    line: objectType.windowLine,
    surface: objectType.windowSurface,
    trigger: objectType.windowTrigger,
  },
}

/** `isPlain` leaves out what nobody sees on a floor of thousands of doors. */
export function doorGeometries(doors: readonly PlacedOpening<Door>[], isPlain: boolean): Geometry[] {
  const panes = doors.filter(({ opening }) => isGlazed(opening)).map(({ wall, opening }) => pane(wall, opening))
  return [
    ...geometriesOf(kinds.door, doors, {
      body: (wall, door) => [
        ...(isGlazed(door) ? [] : door.isSliding || isPlain ? closedLeaf(wall, door) : openLeaf(wall, door)),
        ...(isPlain && !isGlazed(door) ? [] : frame(wall, door, false)),
      ],
      surface: doorSurface,
      lines: doorLines,
    }),
    ...glass(panes),
  ]
}

export function windowGeometries(windows: readonly PlacedOpening<Opening>[]): Geometry[] {
  return [
    ...geometriesOf(kinds.window, windows, {
      body: (wall, window) => frame(wall, window, true),
      surface: (wall, window) => [strip(wall, window, '#dcebf0')],
      lines: windowLines,
    }),
    ...glass(windows.map(({ wall, opening }) => pane(wall, opening))),
  ]
}

interface Drawing<T> {
  body(wall: Wall, opening: T): Surface[]
  surface(wall: Wall, opening: T): Surface[]
  lines(wall: Wall, opening: T): Line[]
}

function geometriesOf<T extends Opening>(
  kind: Kind,
  openings: readonly PlacedOpening<T>[],
  { body, surface, lines }: Drawing<T>,
): Geometry[] {
  if (openings.length === 0) return []
  function parts<P>(objType: number, of: (wall: Wall, opening: T) => P[]): Part<P>[] {
    return openings.map(({ id, wall, opening }) => {
      const identity: Identity = { objType, objId: id }
      return { identity, of: of(wall, opening) }
    })
  }
  const painted = { materialName: 'painted', painted: true }
  return [
    faceGeometry({ ...painted, viewMode: seenIn.space }, parts(kind.body, body)),
    faceGeometry({ ...painted, viewMode: seenIn.plan }, parts(kind.surface, surface)),
    lineGeometry({ materialName: 'lines', viewMode: seenIn.plan }, parts(kind.line, lines)),
    faceGeometry({ materialName: 'unseen' }, parts(kind.trigger, trigger)),
  ]
}

function glass(panes: Surface[][]): Geometry[] {
  return panes.length === 0
    ? []
    : [faceGeometry({ materialName: 'glass', viewMode: seenIn.space }, [{ of: panes.flat() }])]
}

const isGlazed = (door: Door) => door.isSliding && door.width > 1

function spanOf(wall: Wall, { at, width, threshold, height }: Opening) {
  const line = wallLine(wall)
  const middle = line.along(at)
  return {
    line,
    middle,
    left: middle - width / 2,
    right: middle + width / 2,
    low: threshold,
    high: threshold + height,
    half: wall.thickness / 2,
  }
}

function pane(wall: Wall, opening: Opening): Surface[] {
  const { line, left, right, low, high } = spanOf(wall, opening)
  return sidesOf(line, { along: [left, right], aside: [0, 0], height: [low, high] }, ['left'])
}

/** The bars around an opening; only what shows of them. */
function frame(wall: Wall, opening: Opening, hasSill: boolean): Surface[] {
  const { line, middle, left, right, low, high, half } = spanOf(wall, opening)
  const depth = hasSill ? 0.04 : half + 0.01
  const bar = (along: [number, number], height: [number, number], inner: Side) =>
    sidesOf(line, { along, aside: [-depth, depth], height }, ['left', 'right', inner], colors.white)
  return [
    ...bar([left, left + frameWidth], [low, high], 'end'),
    ...bar([right - frameWidth, right], [low, high], 'start'),
    ...bar([left, right], [high - frameWidth, high], 'bottom'),
    ...(hasSill ? bar([left, right], [low, low + frameWidth], 'top') : []),
    ...(hasSill ? bar([middle - 0.02, middle + 0.02], [low, high], 'start') : []),
  ]
}

function closedLeaf(wall: Wall, door: Door): Surface[] {
  const { line, left, right, low, high } = spanOf(wall, door)
  const block = { along: [left, right], aside: [-0.02, 0.02], height: [low, high] } as const
  return sidesOf(line, block, ['left', 'right'], door.isSliding ? colors.steel : colors.oak)
}

/** Ajar, so that one sees where the door leads; with a handle. */
function openLeaf(wall: Wall, door: Door): Surface[] {
  const { width, height, threshold } = door
  const line = leafLine(wall, door, 25)
  const block = {
    along: [0, width - 0.01],
    aside: [-0.02, 0.02],
    height: [threshold, threshold + height - 0.01],
  } as const
  const handle = { along: [width - 0.2, width - 0.08], aside: [-0.07, 0.07], height: [1, 1.03] } as const
  return [
    ...sidesOf(line, block, ['left', 'right', 'end', 'top'], colors.oak),
    ...sidesOf(line, handle, ['left', 'right', 'top'], colors.graphite),
  ]
}

/** Runs along an open door from its hinge; `degrees` tell how far it is open. */
function leafLine(wall: Wall, door: Door, degrees: number) {
  const { line, left, right } = spanOf(wall, door)
  const [hinge, way] = hingeOf(door) === 'start' ? [left, 1] : [right, -1]
  const side = door.opensTo === 'LEFT' ? 1 : -1
  const cosine = way * Math.cos((degrees * Math.PI) / 180)
  const sine = side * Math.sin((degrees * Math.PI) / 180)
  return {
    ...line,
    at: (along: number, aside: number, height: number) =>
      line.at(hinge + along * cosine - aside * sine, along * sine + aside * cosine, height),
  }
}

/** The end of the opening, along the wall, that the door hangs at. */
function hingeOf({ hinge, opensTo }: Door) {
  return (hinge === 'LEFT') === (opensTo === 'RIGHT') ? 'start' : 'end'
}

/** The opening itself, seen from above. */
function strip(wall: Wall, opening: Opening, color: string): Surface {
  const { line, left, right, half } = spanOf(wall, opening)
  return sidesOf(line, { along: [left, right], aside: [-half, half], height: [0, inFloor] }, ['top'], color)[0]!
}

function doorSurface(wall: Wall, door: Door): Surface[] {
  const { line, left, right, half } = spanOf(wall, door)
  const top = { height: [0, inFloor + 0.005] } as const
  if (door.isSliding) {
    const block = { along: [left, right], aside: [-0.03, 0.03], ...top } as const
    return [strip(wall, door, colors.linen), ...sidesOf(line, block, ['top'], colors.steel)]
  }
  const hinge = hingeOf(door) === 'start' ? [left, left + 0.05] : [right - 0.05, right]
  const reach = half + door.width
  const aside = door.opensTo === 'LEFT' ? [half, reach] : [-reach, -half]
  const block = { along: hinge, aside, ...top } as unknown as Parameters<typeof sidesOf>[1]
  return [strip(wall, door, colors.linen), ...sidesOf(line, block, ['top'], colors.oak)]
}

/** The way that the leaf's edge goes when the door opens. */
function doorLines(wall: Wall, door: Door): Line[] {
  const { line, left, right, half } = spanOf(wall, door)
  const height = inFloor + 0.01
  if (door.isSliding) {
    return [-0.03, 0.03].map(aside => ({
      color: lineColor,
      points: [line.at(left, aside, height), line.at(right, aside, height)],
    }))
  }
  const side = door.opensTo === 'LEFT' ? 1 : -1
  const [hinge, way] = hingeOf(door) === 'start' ? [left, 1] : [right, -1]
  const steps = 8
  const arc = Array.from({ length: steps + 1 }, (_, step) => {
    const angle = (step / steps) * (Math.PI / 2)
    return line.at(hinge + way * door.width * Math.cos(angle), side * (half + door.width * Math.sin(angle)), height)
  })
  return [{ color: lineColor, points: [...arc, line.at(hinge, side * half, height)] }]
}

function windowLines(wall: Wall, window: Opening): Line[] {
  const { line, left, right, half } = spanOf(wall, window)
  const height = inFloor + 0.01
  return [-half, 0, half].map(aside => ({
    color: lineColor,
    points: [line.at(left, aside, height), line.at(right, aside, height)],
  }))
}

/** Fills the opening and reaches a little out of the wall, so that it is hit from all sides. */
function trigger(wall: Wall, opening: Opening): Surface[] {
  const { line, left, right, low, high, half } = spanOf(wall, opening)
  const block = { along: [left, right], aside: [-half - 0.12, half + 0.12], height: [low, high] } as const
  return [hullOf(line, block)]
}
