/**
 * Builds the triangles of a floor's walls, columns, doors, windows and rooms from the server's records. Each wall has
 * its own coordinates: x runs along the wall, y across it, and z is the height above the floor.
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
import { filterCompleteRecords } from './filterCompleteRecords.ts'

export type StructurePart = 'wall' | 'column' | 'glass' | 'doorLeaf' | 'doorFrame' | 'windowFrame' | 'doorHandle'

export interface Structure {
  parts: Record<StructurePart, Triangles>
  /**
   * The walls above doors and windows. They are separate, because they are hidden in 2D to show the doors and windows.
   */
  wallsAboveOpenings: Triangles
  /** The lines that show in 2D how doors swing. The list contains the positions of both ends of each line. */
  doorSwings: number[]
}

// The dimensions of the parts of doors and windows, in metres.
const frameWidth = 0.05
const maxLeafThickness = 0.04
const doorHandle = { height: 1, length: 0.12, thickness: 0.02, distanceToEdge: 0.03 }

export function buildStructure({ wallInfos, columnInfos }: Partial<FloorInfo>, floorHeight: number): Structure {
  const structure = newStructure()
  const walls = filterCompleteRecords(wallInfos, 'startX', 'startY', 'endX', 'endY', 'typeThickness')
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
      doorLeaf: newTriangles(),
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
  /** The start and end of the wall on its y axis, which runs across the wall. */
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
  let endOfLastOpening = 0
  for (const opening of findOpenings(info)) {
    const [openingStart, openingEnd] = opening.xExtent
    addSolidWall(structure, wall, endOfLastOpening, openingStart)
    addOpening(structure, wall, opening)
    endOfLastOpening = openingEnd
  }
  addSolidWall(structure, wall, endOfLastOpening, length)
}

/** Adds the wall between two openings. Overlapping openings have no wall between them. */
function addSolidWall({ parts }: Structure, wall: Wall, start: number, end: number): void {
  if (start < end) addBox(parts.wall, wall.transform, [start, end], wall.yExtent, [0, wall.height])
}

/** A door or window in a wall. */
type Opening = ({ kind: 'door'; info: DoorInfo } | { kind: 'window'; info: OpeningInfo }) & {
  /** The start and end of the opening on the wall's x axis, which runs along the wall. */
  xExtent: Extent
  centre: number
}

/** Returns the doors and windows of a wall, sorted by their position along the wall. */
function findOpenings(wall: WallInfo): Opening[] {
  const requiredFields = ['x', 'y', 'typeWidth', 'typeHeight'] as const
  const openings: Opening[] = []
  for (const info of filterCompleteRecords(wall.doorInfos, ...requiredFields)) {
    openings.push({ kind: 'door', info, ...positionInWall(wall, info) })
  }
  for (const info of filterCompleteRecords(wall.windowInfos, ...requiredFields)) {
    openings.push({ kind: 'window', info, ...positionInWall(wall, info) })
  }
  return openings.sort((a, b) => a.centre - b.centre)
}

function positionInWall(
  { endX, endY }: WallInfo,
  { x, y, typeWidth }: OpeningInfo,
): { centre: number; xExtent: Extent } {
  const centre = Math.hypot(x - endX, y - endY)
  return { centre, xExtent: [centre - typeWidth / 2, centre + typeWidth / 2] }
}

/** Adds a door or window, and the parts of the wall above and below it. */
function addOpening(structure: Structure, wall: Wall, opening: Opening): void {
  const { info, xExtent } = opening
  const bottom = info.typeThreshold ?? 0
  const top = bottom + info.typeHeight
  const hasWallBelow = bottom > 0
  const hasWallAbove = top < wall.height
  if (hasWallBelow) addBox(structure.parts.wall, wall.transform, xExtent, wall.yExtent, [0, bottom])
  if (hasWallAbove) addBox(structure.wallsAboveOpenings, wall.transform, xExtent, wall.yExtent, [top, wall.height])
  if (opening.kind === 'door') addDoor(structure, wall, xExtent, [bottom, top], opening.info)
  else addWindow(structure, wall, xExtent, [bottom, top])
}

function addWindow({ parts }: Structure, wall: Wall, xExtent: Extent, zExtent: Extent): void {
  const glassExtent = withoutFrame(xExtent)
  // A window without any glass between the two sides of its frame isn't drawn. A gap in the wall remains.
  if (glassExtent[0] === glassExtent[1]) return
  const [backY, frontY] = wall.yExtent
  addBox(parts.glass, wall.transform, glassExtent, [backY / 2, frontY / 2], withoutFrame(zExtent))
  addFrame(parts.windowFrame, wall, xExtent, zExtent)
}

/** Adds a door with its frame. Sliding doors and other special types have no leaf. */
function addDoor(structure: Structure, wall: Wall, xExtent: Extent, zExtent: Extent, info: DoorInfo): void {
  if (info.typeLayoutType === 'NORMAL') addDoorLeaf(structure, wall, xExtent, zExtent, info)
  addFrame(structure.parts.doorFrame, wall, xExtent, zExtent)
}

const withoutFrame = ([from, to]: Extent): Extent => [from + frameWidth, to - frameWidth]

// Directions in the coordinates of a wall, seen from its front.
const left: Vector3Tuple = [-1, 0, 0]
const right: Vector3Tuple = [1, 0, 0]
const backward: Vector3Tuple = [0, -1, 0]
const forward: Vector3Tuple = [0, 1, 0]
const down: Vector3Tuple = [0, 0, -1]
const up: Vector3Tuple = [0, 0, 1]

const oppositeOf = ([x, y, z]: Vector3Tuple): Vector3Tuple => [-x, -y, -z]

/** Adds the four bars of a frame. They meet at 45 degrees, so that no edges are drawn between them. */
function addFrame(triangles: Triangles, wall: Wall, xExtent: Extent, zExtent: Extent): void {
  const outer = rectangleCorners(xExtent, zExtent)
  const inner = rectangleCorners(withoutFrame(xExtent), withoutFrame(zExtent))
  addFrameBar(triangles, wall, [outer.bottomLeft, outer.bottomRight], [inner.bottomRight, inner.bottomLeft], down)
  addFrameBar(triangles, wall, [outer.bottomRight, outer.topRight], [inner.topRight, inner.bottomRight], right)
  addFrameBar(triangles, wall, [outer.topRight, outer.topLeft], [inner.topLeft, inner.topRight], up)
  addFrameBar(triangles, wall, [outer.topLeft, outer.bottomLeft], [inner.bottomLeft, inner.topLeft], left)
}

type PointInWall = readonly [x: number, z: number]

type Corner = 'bottomLeft' | 'bottomRight' | 'topRight' | 'topLeft'

function rectangleCorners([startX, endX]: Extent, [bottom, top]: Extent): Record<Corner, PointInWall> {
  return {
    bottomLeft: [startX, bottom],
    bottomRight: [endX, bottom],
    topRight: [endX, top],
    topLeft: [startX, top],
  }
}

type Edge = readonly [start: PointInWall, end: PointInWall]

/**
 * Adds one bar of a frame, as thick as the wall. The points of `outerEdge` and `innerEdge` together are the corners of
 * the bar, counterclockwise.
 */
function addFrameBar(triangles: Triangles, wall: Wall, outerEdge: Edge, innerEdge: Edge, outward: Vector3Tuple): void {
  const [backY, frontY] = wall.yExtent
  const cornersAt = (y: number) => [...outerEdge, ...innerEdge].map(([x, z]): Vector3Tuple => [x, y, z])
  addConvexFace(triangles, wall.transform, backward, cornersAt(backY))
  addConvexFace(triangles, wall.transform, forward, cornersAt(frontY).reverse())
  addFaceAcrossWall(triangles, wall, outerEdge, outward)
  addFaceAcrossWall(triangles, wall, innerEdge, oppositeOf(outward))
}

/** Adds the face between an edge on the front of a wall and the same edge on its back. */
function addFaceAcrossWall(triangles: Triangles, wall: Wall, edge: Edge, normal: Vector3Tuple): void {
  const [backY, frontY] = wall.yExtent
  const [[startX, startZ], [endX, endZ]] = edge
  addConvexFace(triangles, wall.transform, normal, [
    [startX, frontY, startZ],
    [endX, frontY, endZ],
    [endX, backY, endZ],
    [startX, backY, startZ],
  ])
}

/** Adds an open door leaf at a right angle to the wall, its handle, and the lines that show how the door swings. */
function addDoorLeaf(
  { parts, doorSwings }: Structure,
  wall: Wall,
  xExtent: Extent,
  zExtent: Extent,
  info: DoorInfo,
): void {
  const width = info.typeWidth - 2 * frameWidth
  const height = info.typeHeight - 2 * frameWidth
  const thickness = Math.min(thicknessOf(wall), maxLeafThickness)
  const leafPosition = findLeafPosition(xExtent, zExtent, thickness, info)
  const leafTransform = combineTransforms(wall.transform, leafPosition)
  addBox(parts.doorLeaf, leafTransform, [0, width], [-thickness / 2, thickness / 2], [0, height])
  addDoorHandle(parts.doorHandle, leafTransform, width, thickness)
  const isLeftHung = info.typeHangType === 'LEFT'
  addSwingLines(doorSwings, leafTransform, width, isLeftHung)
}

const thicknessOf = ({ yExtent: [back, front] }: Wall) => front - back

// The rotations of an open door leaf. It is at a right angle to the wall, towards the front or the back of the wall.
const openToFront = { cosine: 0, sine: 1 }
const openToBack = { cosine: 0, sine: -1 }

/**
 * Returns where an open leaf is in its wall, as the transform from the leaf's coordinates to those of the wall. In the
 * leaf's coordinates, the hinge is at the origin, and the x axis runs along the leaf.
 */
function findLeafPosition(
  xExtent: Extent,
  zExtent: Extent,
  thickness: number,
  { viewPoint: openingSide, typeHangType: hingeSide }: DoorInfo,
): UprightTransform {
  const [startInsideFrame, endInsideFrame] = withoutFrame(xExtent)
  const [bottomInsideFrame] = withoutFrame(zExtent)
  const isHingeAtEnd =
    (openingSide === 'RIGHT' && hingeSide === 'LEFT') || (openingSide === 'LEFT' && hingeSide === 'RIGHT')
  const hingeX = isHingeAtEnd ? endInsideFrame - thickness : startInsideFrame
  const rotation = openingSide === 'LEFT' ? openToBack : openToFront
  return { x: hingeX, y: 0, z: bottomInsideFrame, ...rotation }
}

function addDoorHandle(
  triangles: Triangles,
  leafTransform: UprightTransform,
  leafWidth: number,
  leafThickness: number,
): void {
  const { height, length, thickness, distanceToEdge } = doorHandle
  const end = leafWidth - distanceToEdge
  // The handle goes through the leaf, and sticks out on both sides.
  const reach = leafThickness / 2 + thickness
  const zExtent: Extent = [height - thickness / 2, height + thickness / 2]
  addBox(triangles, leafTransform, [end - length, end], [-reach, reach], zExtent)
}

/** Adds a line from the hinge along the closed leaf, and from there an arc to the edge of the open leaf. */
function addSwingLines(
  endPoints: number[],
  leafTransform: UprightTransform,
  leafWidth: number,
  isLeftHung: boolean,
): void {
  const hinge = { x: 0, y: 0 }
  // In the leaf's coordinates, the open leaf is on the x axis, and the closed one would be on the y axis.
  const closingDirection = isLeftHung ? 1 : -1
  const arc = createQuarterArc().map(({ x, y }) => ({ x: leafWidth * x, y: closingDirection * leafWidth * y }))
  const points = [hinge, ...arc].map(({ x, y }) => applyTransform(leafTransform, [x, y, 0]))
  for (let index = 1; index < points.length; index++) endPoints.push(...points[index - 1]!, ...points[index]!)
}

const arcSegments = 10

/** Returns points on a curve from (0, 1) to (1, 0), which is close to a quarter of a circle. */
function createQuarterArc(): Vector2Like[] {
  return Array.from({ length: arcSegments + 1 }, (_, index) => {
    const t = index / arcSegments
    return { x: cubicBezier(t, 0, 1, 1, 1), y: cubicBezier(t, 1, 1, 0, 0) }
  })
}

/** Returns the coordinate of the point at `t` (0 to 1) on a cubic Bézier curve with two control points. */
function cubicBezier(t: number, start: number, control1: number, control2: number, end: number): number {
  const rest = 1 - t
  return rest ** 3 * start + 3 * rest ** 2 * t * control1 + 3 * rest * t ** 2 * control2 + t ** 3 * end
}

/**
 * Adds a column, unless its outline has fewer than four points, including the closing one. Points that repeat the
 * previous one don't count.
 */
function addColumn(triangles: Triangles, outline: readonly Vector2Like[], height: number): void {
  const corners = outline.filter(({ x, y }, index) => {
    const previous = outline[index - 1]
    return previous?.x !== x || previous.y !== y
  })
  if (corners.length > 3) addPrism(triangles, corners, height)
}

/**
 * Adds the floor of a room (facing up) or its ceiling (facing down). Both are at height 0: the caller moves the mesh.
 */
export function addRoomPolygon(triangles: Triangles, room: RoomOutline, facing: 'up' | 'down'): void {
  const [outline, ...holes] = outlinesOf(room)
  addPolygon(triangles, outline, holes, 0, facing === 'down')
}
