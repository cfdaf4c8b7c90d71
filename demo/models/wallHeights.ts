/** Calculates the heights of walls. All walls have the full height, except beside terraces. */

import { isInsidePolygon, type Point } from '../organisation/geometry.ts'
import type { FloorPlan, Opening, Room, Wall } from '../organisation/plan/floorPlan.ts'
import { type WallCoordinates, wallCoordinates } from '../organisation/plan/wallCoordinates.ts'
import { runsAlongX } from '../organisation/plan/walls.ts'

export interface WallHeights {
  inner: number
  outer: number
}

export interface WallWithHeight extends Wall {
  height: number
}

/** The height of the low walls around terraces. */
const parapetHeight = 1.1

/**
 * Adds the heights to the walls. Walls that are only partly beside a terrace are divided, because their height changes.
 */
export function addWallHeights({ rooms, walls }: FloorPlan, heights: WallHeights): WallWithHeight[] {
  const fullHeightOf = ({ isOuter }: Wall) => (isOuter ? heights.outer : heights.inner)
  const terraces = rooms.filter(({ type }) => type === 'Terrace')
  if (terraces.length === 0) return walls.map(wall => ({ ...wall, height: fullHeightOf(wall) }))

  const indoorRooms = rooms.filter(({ type }) => type !== 'Terrace')
  const wallParts = walls.flatMap(wall => divideAtTerraces(wall, terraces))
  return wallParts.map(part => {
    const height = isBesideRoom(part, indoorRooms) ? fullHeightOf(part) : parapetHeight
    return { ...part, height }
  })
}

/** Divides a wall at the corners of terraces that are on it. */
function divideAtTerraces(wall: Wall, terraces: readonly Room[]): Wall[] {
  const coordinates = wallCoordinates(wall)
  const cornersOnWall = terraces
    .flatMap(({ outline }) => outline)
    .filter(corner => (runsAlongX(wall) ? corner.y === wall.start.y : corner.x === wall.start.x))
  const cornerPositions = cornersOnWall
    .map(coordinates.distanceAlong)
    .filter(position => position > 0 && position < coordinates.wallLength)
    .sort((a, b) => a - b)
  const partEnds = [...new Set([...cornerPositions, coordinates.wallLength])]
  return partEnds.map((end, index) => partOfWall(wall, coordinates, partEnds[index - 1] ?? 0, end))
}

/** Returns the part of the wall between two positions along it, with its doors and windows. */
function partOfWall(wall: Wall, { distanceAlong, pointAt }: WallCoordinates, start: number, end: number): Wall {
  const isInPart = ({ center }: Opening) => distanceAlong(center) > start && distanceAlong(center) < end
  return {
    ...wall,
    start: pointAt(start, 0),
    end: pointAt(end, 0),
    doors: wall.doors.filter(isInPart),
    windows: wall.windows.filter(isInPart),
  }
}

/** Whether one of the rooms is beside the middle of the wall, on either side. */
function isBesideRoom(wall: Wall, rooms: readonly Room[]): boolean {
  const distance = 0.3
  const { wallLength, pointAt } = wallCoordinates(wall)
  const isInRoom = (point: Point) =>
    rooms.some(({ outline, holes }) => {
      return isInsidePolygon(outline, point) && !holes.some(hole => isInsidePolygon(hole, point))
    })
  return isInRoom(pointAt(wallLength / 2, -distance)) || isInRoom(pointAt(wallLength / 2, distance))
}
