/** Draws walls, doors, windows, stairs and shafts in the style of architects. All functions return SVG path data. */

import { boundsOf, type Point, rectangleCorners } from '../organisation/geometry.ts'
import type { Door, FloorPlan, Opening, Room, Wall } from '../organisation/plan/floorPlan.ts'
import {
  isHingeAtEnd,
  spanOfOpening,
  type WallCoordinates,
  wallCoordinates,
} from '../organisation/plan/wallCoordinates.ts'
import { doorSwingPath, linePath, polygonPath } from './svgPath.ts'

/** Draws walls and columns. The walls have gaps where their doors and windows are. */
export function wallsPath({ walls, columns }: FloorPlan): string {
  return [...walls.map(wallPath), ...columns.map(polygonPath)].join('')
}

function wallPath(wall: Wall): string {
  const coordinates = wallCoordinates(wall)
  const openings = [...wall.doors, ...wall.windows]
  const gaps = openings.map(opening => spanOfOpening(coordinates, opening)).sort(([a], [b]) => a - b)
  let partStart = 0
  let path = ''
  for (const [gapStart, gapEnd] of gaps) {
    if (gapStart > partStart) path += wallPartPath(wall, coordinates, partStart, gapStart)
    partStart = Math.max(partStart, gapEnd)
  }
  const { wallLength } = coordinates
  return wallLength > partStart ? path + wallPartPath(wall, coordinates, partStart, wallLength) : path
}

/** Draws the rectangle that a wall covers between two positions along it. */
function wallPartPath({ thickness }: Wall, { pointAt }: WallCoordinates, start: number, end: number): string {
  const half = thickness / 2
  return polygonPath([pointAt(start, -half), pointAt(end, -half), pointAt(end, half), pointAt(start, half)])
}

export function doorsPath({ walls }: FloorPlan): string {
  const paths = walls.flatMap(wall =>
    wall.doors.map(door => (door.isSliding ? slidingDoorPath(wall, door) : hingedDoorPath(wall, door))),
  )
  return paths.join('')
}

/** Draws the open door, and the arc on which it swings. */
function hingedDoorPath(wall: Wall, door: Door): string {
  const coordinates = wallCoordinates(wall)
  const [start, end] = spanOfOpening(coordinates, door)
  const [hingePosition, closedPosition] = isHingeAtEnd(door) ? [end, start] : [start, end]
  const distanceFromWall = door.opensTo === 'LEFT' ? door.width : -door.width
  const hinge = coordinates.pointAt(hingePosition, 0)
  const openDoorEnd = coordinates.pointAt(hingePosition, distanceFromWall)
  const closedDoorEnd = coordinates.pointAt(closedPosition, 0)
  return linePath([hinge, openDoorEnd]) + doorSwingPath(hinge, openDoorEnd, closedDoorEnd)
}

/** Draws the two halves of a sliding door, one on each side of the wall's middle. */
function slidingDoorPath(wall: Wall, door: Door): string {
  const { distanceAlong, pointAt } = wallCoordinates(wall)
  const middle = distanceAlong(door.center)
  const overlap = 0.05
  const halfThickness = 0.02
  const leafPath = (start: number, across: number) => {
    const end = start + door.width / 2 + overlap
    return polygonPath([
      pointAt(start, across - halfThickness),
      pointAt(end, across - halfThickness),
      pointAt(end, across + halfThickness),
      pointAt(start, across + halfThickness),
    ])
  }
  return leafPath(middle - door.width / 2, 0.03) + leafPath(middle - overlap, -0.03)
}

export function windowsPath({ walls }: FloorPlan): string {
  return walls.flatMap(wall => wall.windows.map(window => windowPath(wall, window))).join('')
}

/** Draws the window's frame, which is as thick as the wall, and the pane as a line in the middle. */
function windowPath(wall: Wall, window: Opening): string {
  const coordinates = wallCoordinates(wall)
  const [start, end] = spanOfOpening(coordinates, window)
  const pane = linePath([coordinates.pointAt(start, 0), coordinates.pointAt(end, 0)])
  return wallPartPath(wall, coordinates, start, end) + pane
}

/** Draws stairs with their steps, and lifts and shafts as crosses. */
export function stairsAndShaftsPath({ rooms }: FloorPlan): string {
  const paths = rooms.map(room => {
    if (room.type === 'Lift' || room.type === 'Shaft') return crossPath(room)
    if (room.type === 'Stairs' && room.doorPosition) return stairsPath(room, room.doorPosition)
    return ''
  })
  return paths.join('')
}

function crossPath({ outline }: Room): string {
  const [a, b, c, d] = outline as [Point, Point, Point, Point]
  return linePath([a, c]) + linePath([b, d])
}

const treadDepth = 0.3
const landingDepth = 1.4
/** Half the distance between the two flights. */
const halfGap = 0.06

/** Draws two flights of stairs side by side, with an arrow on the one that goes up. */
function stairsPath(room: Room, door: Point): string {
  const { width, depth, pointAt } = roomCoordinates(room, door)
  const halfWidth = width / 2 - 0.06
  const flightLength = depth - landingDepth - landingDepth
  const treadCount = Math.floor(flightLength / treadDepth) + 1
  const treadDistances = Array.from({ length: treadCount }, (_, index) => landingDepth + index * treadDepth)
  const lastTread = treadDistances.at(-1) ?? landingDepth
  const treadPaths = treadDistances.map(distance => {
    const leftTread = linePath([pointAt(-halfWidth, distance), pointAt(-halfGap, distance)])
    const rightTread = linePath([pointAt(halfGap, distance), pointAt(halfWidth, distance)])
    return leftTread + rightTread
  })
  const gapCorners = rectangleCorners({ left: -halfGap, right: halfGap, bottom: landingDepth, top: lastTread })
  const gapPath = polygonPath(gapCorners.map(({ x, y }) => pointAt(x, y)))
  return treadPaths.join('') + gapPath + arrowPath(pointAt, -halfWidth / 2, lastTread)
}

/** Draws an arrow from the door to the last tread. */
function arrowPath(pointAt: RoomCoordinates['pointAt'], x: number, lastTread: number): string {
  const tip = pointAt(x, lastTread + 0.3)
  const shaft = linePath([pointAt(x, landingDepth - 0.3), tip])
  const head = linePath([pointAt(x - 0.12, lastTread + 0.08), tip, pointAt(x + 0.12, lastTread + 0.08)])
  return shaft + head
}

/** The size and coordinates of a room as seen from its door. */
interface RoomCoordinates {
  width: number
  depth: number
  /** Returns the point at this offset to the side of the door, and this distance into the room. */
  pointAt(offset: number, distance: number): Point
}

function roomCoordinates({ outline }: Room, door: Point): RoomCoordinates {
  const { left, right, bottom, top } = boundsOf(outline)
  const isDoorAtSide = door.x === left || door.x === right
  const inwards = door.x === left || door.y === bottom ? 1 : -1
  if (isDoorAtSide) {
    return {
      width: top - bottom,
      depth: right - left,
      pointAt: (offset, distance) => ({ x: door.x + inwards * distance, y: door.y + offset }),
    }
  }
  return {
    width: right - left,
    depth: top - bottom,
    pointAt: (offset, distance) => ({ x: door.x + offset, y: door.y + inwards * distance }),
  }
}
