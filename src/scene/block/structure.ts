/**
 * What a floor is built of, from the records of its walls and columns: solid walls between their openings, frames, panes and
 * open door leaves, and for the plan the lines in which the doors swing.
 */

import type { Vector2Like, Vector3Tuple } from 'three'
import type { DoorInfo, FloorInfo, OpeningInfo, WallInfo } from '../../catalogue/records.ts'
import { validRecords } from '../../catalogue/responseContent.ts'
import { cornersOf } from '../geometry/outlines.ts'
import {
  addBox,
  addConvexFace,
  addPrism,
  applyTransform,
  combineTransforms,
  type Extent,
  newTriangles,
  type Triangles,
  type UprightTransform,
} from '../geometry/triangles.ts'
import { drawable } from './drawable.ts'

export type BuildingPart = 'wall' | 'column' | 'glass' | 'doorBlade' | 'doorFrame' | 'windowFrame' | 'doorHandle'

export interface Structure {
  solids: Record<BuildingPart, Triangles>
  /** The walls above openings: they would hide the openings from above. */
  tops: Triangles
  /** Both ends of each line in which a door swings. */
  swings: number[]
}

const frameWidth = 0.05
const thickestLeaf = 0.04
const handle = { height: 1, length: 0.12, thickness: 0.02, margin: 0.03 }

export function buildStructure({ wallInfos, columnInfos }: Partial<FloorInfo>, height: number): Structure {
  const structure: Structure = {
    solids: {
      wall: newTriangles(),
      column: newTriangles(),
      glass: newTriangles(),
      doorBlade: newTriangles(),
      doorFrame: newTriangles(),
      windowFrame: newTriangles(),
      doorHandle: newTriangles(),
    },
    tops: newTriangles(),
    swings: [],
  }
  const walls = drawable(wallInfos, 'startX', 'startY', 'endX', 'endY', 'typeThickness')
  for (const wall of walls) addWall(structure, wall, height)
  for (const { outline } of validRecords(columnInfos)) addColumn(structure.solids.column, cornersOf(outline), height)
  return structure
}

/** An opening in its wall, measured from the wall's end. */
interface Opening {
  span: Extent
  middle: number
  info: OpeningInfo
  door: DoorInfo | null
}

interface WallFrame {
  frame: UprightTransform
  height: number
  across: Extent
}

const placeAndSize = ['x', 'y', 'typeWidth', 'typeHeight'] as const

function addWall(structure: Structure, wall: WallInfo, height: number) {
  const { startX, startY, endX, endY, typeThickness, doorInfos, windowInfos } = wall
  const length = Math.hypot(startX - endX, startY - endY)
  if (length === 0) return
  const frame: UprightTransform = {
    x: endX,
    y: endY,
    z: 0,
    cosine: (startX - endX) / length,
    sine: (startY - endY) / length,
  }
  const across: Extent = [-typeThickness / 2, typeThickness / 2]
  const placed = (info: OpeningInfo, door: DoorInfo | null): Opening => {
    const middle = Math.hypot(info.x - endX, info.y - endY)
    return { span: [middle - info.typeWidth / 2, middle + info.typeWidth / 2], middle, info, door }
  }
  const openings = [
    ...drawable(doorInfos, ...placeAndSize).map(door => placed(door, door)),
    ...drawable(windowInfos, ...placeAndSize).map(info => placed(info, null)),
  ]

  let end = 0
  for (const opening of openings.sort((a, b) => a.middle - b.middle)) {
    const [from, to] = opening.span
    if (from > end) addBox(structure.solids.wall, frame, [end, from], across, [0, height])
    addOpening(structure, { frame, height, across }, opening)
    end = to
  }
  if (end < length) addBox(structure.solids.wall, frame, [end, length], across, [0, height])
}

function addOpening({ solids, tops, swings }: Structure, wall: WallFrame, { span, info, door }: Opening) {
  const { frame, height, across } = wall
  const threshold = info.typeThreshold ?? 0
  const upright: Extent = [threshold, threshold + info.typeHeight]
  if (threshold > 0) addBox(solids.wall, frame, span, across, [0, threshold])
  if (upright[1] < height) addBox(tops, frame, span, across, [upright[1], height])
  if (door) {
    if (door.typeLayoutType === 'NORMAL') addLeaf(solids, swings, wall, span, threshold, door)
    addFrame(solids.doorFrame, wall, span, upright)
    return
  }
  const pane = inner(span)
  if (pane[0] === pane[1]) return
  const [back, front] = across
  addBox(solids.glass, frame, pane, [back / 2, front / 2], inner(upright))
  addFrame(solids.windowFrame, wall, span, upright)
}

const inner = ([from, to]: Extent): Extent => [from + frameWidth, to - frameWidth]

/** Bars on all four sides, through the whole wall. They meet along their diagonals, so that no line shows where they do. */
function addFrame(triangles: Triangles, { frame, across: [back, front] }: WallFrame, along: Extent, upright: Extent) {
  const ring = ([left, right]: Extent, [bottom, top]: Extent) =>
    [
      [left, bottom],
      [right, bottom],
      [right, top],
      [left, top],
    ] as const
  const outside = ring(along, upright)
  const inside = ring(inner(along), inner(upright))
  const outwards: Vector3Tuple[] = [
    [0, 0, -1],
    [1, 0, 0],
    [0, 0, 1],
    [-1, 0, 0],
  ]
  outwards.forEach((outward, side) => {
    const next = (side + 1) % 4
    const at = ([x, z]: readonly [number, number], y: number): Vector3Tuple => [x, y, z]
    const [a, b, c, d] = [outside[side]!, outside[next]!, inside[next]!, inside[side]!]
    const [x, , z] = outward
    addConvexFace(triangles, frame, [0, -1, 0], [at(a, back), at(b, back), at(c, back), at(d, back)])
    addConvexFace(triangles, frame, [0, 1, 0], [at(d, front), at(c, front), at(b, front), at(a, front)])
    addConvexFace(triangles, frame, outward, [at(a, front), at(b, front), at(b, back), at(a, back)])
    addConvexFace(triangles, frame, [-x || 0, 0, -z || 0], [at(d, back), at(c, back), at(c, front), at(d, front)])
  })
}

/** The leaf stands open at a right angle to its wall. Its line runs as the leaf does when it closes. */
function addLeaf(
  solids: Structure['solids'],
  swings: number[],
  { frame, across }: WallFrame,
  [from, to]: Extent,
  threshold: number,
  { typeWidth, typeHeight, typeHangType, viewPoint }: DoorInfo,
) {
  const width = typeWidth - 2 * frameWidth
  const half = Math.min(across[1], thickestLeaf / 2)
  const isLeft = viewPoint === 'LEFT'
  const hangsAtEnd =
    (viewPoint === 'RIGHT' && typeHangType === 'LEFT') || (viewPoint === 'LEFT' && typeHangType === 'RIGHT')
  const leaf = combineTransforms(frame, {
    x: hangsAtEnd ? to - 2 * half - frameWidth : from + frameWidth,
    y: 0,
    z: threshold + frameWidth,
    cosine: 0,
    sine: isLeft ? -1 : 1,
  })
  addBox(solids.doorBlade, leaf, [0, width], [-half, half], [0, typeHeight - 2 * frameWidth])

  const { height, length, thickness, margin } = handle
  const reach = half + thickness
  const end = width - margin
  const upright: Extent = [height - thickness / 2, height + thickness / 2]
  addBox(solids.doorHandle, leaf, [end - length, end], [-reach, reach], upright)

  const side = typeHangType === 'LEFT' ? 1 : -1
  const line = [{ x: 0, y: 0 }, ...arc(width, side)].map(({ x, y }) => applyTransform(leaf, [x, y, 0]))
  for (let index = 1; index < line.length; index++) swings.push(...line[index - 1]!, ...line[index]!)
}

/** From the closed leaf's tip to the open one's. */
function arc(width: number, side: number): Vector2Like[] {
  return Array.from({ length: 11 }, (_, step) => {
    const share = step / 10
    const rest = 1 - share
    // a cubic curve with its handles at the corner that both ends face
    const x = 3 * rest * share ** 2 + share ** 3 + 3 * rest ** 2 * share
    const y = rest ** 3 + 3 * rest ** 2 * share
    return { x: width * x, y: side * width * y }
  })
}

/** Takes three points after the first, without repeated ones. So a triangle is a column only where it is closed. */
function addColumn(triangles: Triangles, coords: readonly Vector2Like[], height: number) {
  const corners = coords.filter(({ x, y }, index) => {
    const before = coords[index - 1]
    return !before || before.x !== x || before.y !== y
  })
  if (corners.length > 3) addPrism(triangles, corners, height)
}
