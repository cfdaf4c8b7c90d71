/**
 * Builds the walls, columns, doors, windows and rooms of a floor from the server's records. Each wall has its own
 * coordinates: x runs along the wall, y across it, and z is the height above the floor.
 */

import type { Vector2Like, Vector3Tuple } from 'three'
import type { DoorInfo, FloorInfo, OpeningInfo, WallInfo } from '../../catalogue/records.ts'
import { validRecords } from '../../catalogue/responseContent.ts'
import { cornersOf, outlinesOf, type RoomOutline } from '../geometry/outlines.ts'
import {
  addBox,
  addConvexFace,
  addPolygon,
  addPrism,
  applyTransform,
  combineTransforms,
  type Extent,
  newTriangles,
  type Triangles,
  type UprightTransform,
} from '../geometry/triangles.ts'
import { completeRecords } from './completeRecords.ts'

export type StructurePart = 'wall' | 'column' | 'glass' | 'doorBlade' | 'doorFrame' | 'windowFrame' | 'doorHandle'

export interface Structure {
  parts: Record<StructurePart, Triangles>
  /** The walls above doors and windows. They are separate because they would cover the doors and windows in 2D. */
  wallsAboveOpenings: Triangles
  /** The lines that show in 2D how doors swing: the positions of both ends of each line. */
  doorSwings: number[]
}

/** The dimensions of doors and windows, in metres. */
const frameWidth = 0.05
const maxLeafThickness = 0.04
const doorHandle = { height: 1, length: 0.12, thickness: 0.02, distanceToEdge: 0.03 }

export function buildStructure({ wallInfos, columnInfos }: Partial<FloorInfo>, floorHeight: number): Structure {
  const structure = newStructure()
  const walls = completeRecords(wallInfos, 'startX', 'startY', 'endX', 'endY', 'typeThickness')
  for (const wall of walls) addWall(structure, wall, floorHeight)
  for (const { outline } of validRecords(columnInfos)) {
    addColumn(structure.parts.column, cornersOf(outline), floorHeight)
  }
  return structure
}

function newStructure(): Structure {
  return {
    parts: {
      wall: newTriangles(),
      column: newTriangles(),
      glass: newTriangles(),
      doorBlade: newTriangles(),
      doorFrame: newTriangles(),
      windowFrame: newTriangles(),
      doorHandle: newTriangles(),
    },
    wallsAboveOpenings: newTriangles(),
    doorSwings: [],
  }
}

interface Wall {
  /** Converts the wall's coordinates to those of the floor. */
  transform: UprightTransform
  /** Where the wall begins and ends on its y axis. */
  yExtent: Extent
  height: number
}

function addWall(structure: Structure, info: WallInfo, height: number): void {
  const { startX, startY, endX, endY, typeThickness } = info
  const length = Math.hypot(startX - endX, startY - endY)
  if (length === 0) return
  const wall: Wall = {
    transform: { x: endX, y: endY, z: 0, cosine: (startX - endX) / length, sine: (startY - endY) / length },
    yExtent: [-typeThickness / 2, typeThickness / 2],
    height,
  }
  const addSolidWall = (from: number, to: number) => {
    if (from < to) addBox(structure.parts.wall, wall.transform, [from, to], wall.yExtent, [0, height])
  }

  let endOfLastOpening = 0
  for (const opening of findOpenings(info)) {
    const [from, to] = opening.xExtent
    addSolidWall(endOfLastOpening, from)
    addOpening(structure, wall, opening)
    endOfLastOpening = to
  }
  addSolidWall(endOfLastOpening, length)
}

/** A door or window in a wall. */
type Opening = ({ kind: 'door'; info: DoorInfo } | { kind: 'window'; info: OpeningInfo }) & {
  /** Where the opening begins and ends on the wall's x axis. */
  xExtent: Extent
  centre: number
}

/** Returns the doors and windows of a wall in the order of their positions. */
function findOpenings(wall: WallInfo): Opening[] {
  const requiredFields = ['x', 'y', 'typeWidth', 'typeHeight'] as const
  const positionOf = (info: OpeningInfo) => {
    const centre = Math.hypot(info.x - wall.endX, info.y - wall.endY)
    const xExtent: Extent = [centre - info.typeWidth / 2, centre + info.typeWidth / 2]
    return { centre, xExtent }
  }
  const doors = completeRecords(wall.doorInfos, ...requiredFields)
  const windows = completeRecords(wall.windowInfos, ...requiredFields)
  const openings: Opening[] = [
    ...doors.map(info => ({ kind: 'door' as const, info, ...positionOf(info) })),
    ...windows.map(info => ({ kind: 'window' as const, info, ...positionOf(info) })),
  ]
  return openings.sort((a, b) => a.centre - b.centre)
}

/** Adds a door or window, and the parts of the wall above and below it. */
function addOpening(structure: Structure, wall: Wall, opening: Opening): void {
  const { info, xExtent } = opening
  const bottom = info.typeThreshold ?? 0
  const top = bottom + info.typeHeight
  if (bottom > 0) addBox(structure.parts.wall, wall.transform, xExtent, wall.yExtent, [0, bottom])
  if (top < wall.height) {
    addBox(structure.wallsAboveOpenings, wall.transform, xExtent, wall.yExtent, [top, wall.height])
  }
  if (opening.kind === 'door') addDoor(structure, wall, xExtent, [bottom, top], opening.info)
  else addWindow(structure, wall, xExtent, [bottom, top])
}

function addWindow({ parts }: Structure, wall: Wall, xExtent: Extent, zExtent: Extent): void {
  const glassExtent = withoutFrame(xExtent)
  // A window that is only as wide as its frame is shown as a gap.
  if (glassExtent[0] === glassExtent[1]) return
  const [back, front] = wall.yExtent
  addBox(parts.glass, wall.transform, glassExtent, [back / 2, front / 2], withoutFrame(zExtent))
  addFrame(parts.windowFrame, wall, xExtent, zExtent)
}

/** Adds a door with its frame. Sliding doors and other special types have no leaf. */
function addDoor(structure: Structure, wall: Wall, xExtent: Extent, zExtent: Extent, info: DoorInfo): void {
  if (info.typeLayoutType === 'NORMAL') addDoorLeaf(structure, wall, xExtent, zExtent, info)
  addFrame(structure.parts.doorFrame, wall, xExtent, zExtent)
}

const withoutFrame = ([from, to]: Extent): Extent => [from + frameWidth, to - frameWidth]

/** Adds the four bars of a frame. They meet at 45 degrees, so that no edges are drawn between them. */
function addFrame(triangles: Triangles, wall: Wall, xExtent: Extent, zExtent: Extent): void {
  const outerCorners = rectangleCorners(xExtent, zExtent)
  const innerCorners = rectangleCorners(withoutFrame(xExtent), withoutFrame(zExtent))
  const outwardDirections = [
    [0, -1],
    [1, 0],
    [0, 1],
    [-1, 0],
  ] as const
  outwardDirections.forEach((outwards, side) => {
    const nextSide = (side + 1) % 4
    const corners = [outerCorners[side]!, outerCorners[nextSide]!, innerCorners[nextSide]!, innerCorners[side]!]
    addFrameBar(triangles, wall, corners, outwards)
  })
}

type PointInWall = readonly [x: number, z: number]

function rectangleCorners([left, right]: Extent, [bottom, top]: Extent): PointInWall[] {
  return [
    [left, bottom],
    [right, bottom],
    [right, top],
    [left, top],
  ]
}

/** Adds a bar that is as thick as the wall. `corners` starts with the two corners on the outside of the frame. */
function addFrameBar(
  triangles: Triangles,
  wall: Wall,
  corners: PointInWall[],
  [outwardX, outwardZ]: PointInWall,
): void {
  const [back, front] = wall.yExtent
  const [backA, backB, backC, backD] = corners.map(([x, z]): Vector3Tuple => [x, back, z]) as FourCorners
  const [frontA, frontB, frontC, frontD] = corners.map(([x, z]): Vector3Tuple => [x, front, z]) as FourCorners
  addConvexFace(triangles, wall.transform, [0, -1, 0], [backA, backB, backC, backD])
  addConvexFace(triangles, wall.transform, [0, 1, 0], [frontD, frontC, frontB, frontA])
  addConvexFace(triangles, wall.transform, [outwardX, 0, outwardZ], [frontA, frontB, backB, backA])
  addConvexFace(triangles, wall.transform, [-outwardX, 0, -outwardZ], [backD, backC, frontC, frontD])
}

type FourCorners = [Vector3Tuple, Vector3Tuple, Vector3Tuple, Vector3Tuple]

/** Adds an open door leaf, at a right angle to the wall, with its handle and the line in which it swings. */
function addDoorLeaf(
  { parts, doorSwings }: Structure,
  wall: Wall,
  xExtent: Extent,
  zExtent: Extent,
  info: DoorInfo,
): void {
  const width = info.typeWidth - 2 * frameWidth
  const height = info.typeHeight - 2 * frameWidth
  const halfThickness = Math.min(wall.yExtent[1], maxLeafThickness / 2)
  const leaf = combineTransforms(wall.transform, openLeafTransform(xExtent, zExtent, halfThickness, info))
  addBox(parts.doorBlade, leaf, [0, width], [-halfThickness, halfThickness], [0, height])
  addDoorHandle(parts.doorHandle, leaf, width, halfThickness)
  addSwingLines(doorSwings, leaf, width, info.typeHangType === 'LEFT' ? 1 : -1)
}

/** The coordinates of an open leaf start at its hinge, and its x axis runs along the leaf. */
function openLeafTransform(
  [from, to]: Extent,
  [bottom]: Extent,
  halfThickness: number,
  { viewPoint, typeHangType }: DoorInfo,
): UprightTransform {
  const isHingeAtEnd =
    (viewPoint === 'RIGHT' && typeHangType === 'LEFT') || (viewPoint === 'LEFT' && typeHangType === 'RIGHT')
  const opensBackwards = viewPoint === 'LEFT'
  return {
    x: isHingeAtEnd ? to - 2 * halfThickness - frameWidth : from + frameWidth,
    y: 0,
    z: bottom + frameWidth,
    cosine: 0,
    sine: opensBackwards ? -1 : 1,
  }
}

function addDoorHandle(triangles: Triangles, leaf: UprightTransform, leafWidth: number, halfThickness: number): void {
  const { height, length, thickness, distanceToEdge } = doorHandle
  const end = leafWidth - distanceToEdge
  const reach = halfThickness + thickness
  const zExtent: Extent = [height - thickness / 2, height + thickness / 2]
  addBox(triangles, leaf, [end - length, end], [-reach, reach], zExtent)
}

/**
 * Adds a line from the hinge along the closed leaf, and from there an arc to the edge of the open leaf. `closedSide` is
 * the side of the open leaf on which the closed one would be: 1 for positive y, -1 for negative y.
 */
function addSwingLines(endPoints: number[], leaf: UprightTransform, leafWidth: number, closedSide: 1 | -1): void {
  const hinge = { x: 0, y: 0 }
  const points = [hinge, ...createQuarterArc()].map(({ x, y }) =>
    applyTransform(leaf, [leafWidth * x, closedSide * leafWidth * y, 0]),
  )
  for (let index = 1; index < points.length; index++) endPoints.push(...points[index - 1]!, ...points[index]!)
}

const arcSegments = 10

/** Returns points on a Bézier curve from (0, 1) to (1, 0), with (1, 1) and (1, 0) as its control points. */
function createQuarterArc(): Vector2Like[] {
  return Array.from({ length: arcSegments + 1 }, (_, index) => {
    const t = index / arcSegments
    const rest = 1 - t
    return {
      x: 3 * rest * t ** 2 + t ** 3 + 3 * rest ** 2 * t,
      y: rest ** 3 + 3 * rest ** 2 * t,
    }
  })
}

/** Skips columns with fewer than four points. Points that repeat the one before don't count. */
function addColumn(triangles: Triangles, outline: readonly Vector2Like[], height: number): void {
  const corners = outline.filter(({ x, y }, index) => {
    const previous = outline[index - 1]
    return previous?.x !== x || previous.y !== y
  })
  if (corners.length > 3) addPrism(triangles, corners, height)
}

/** Adds the floor of a room, or its ceiling, which faces down. Both are at height 0. */
export function addRoomPolygon(triangles: Triangles, room: RoomOutline, facing: 'up' | 'down'): void {
  const [outline, ...holes] = outlinesOf(room)
  addPolygon(triangles, outline, holes, 0, facing === 'down')
}
