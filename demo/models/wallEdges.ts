/** Creates the lines along the top edges of walls in the 2D view. */

import type { Wall } from '../organisation/plan/floorPlan.ts'
import { spanOfOpening, type WallCoordinates, wallCoordinates } from '../organisation/plan/wallCoordinates.ts'
import { findWallAt, runsAlongX } from '../organisation/plan/walls.ts'
import type { Line } from './geometries.ts'
import { toVector } from './wallBlocks.ts'
import type { WallWithHeight } from './wallHeights.ts'

/** The part of a wall between two positions along it. */
type Span = readonly [start: number, end: number]

export const wallEdgeColor = '#56616b'

export function createWallEdges(walls: readonly WallWithHeight[]): Line[] {
  return walls.flatMap(wall => {
    const coordinates = wallCoordinates(wall)
    const openings = [...wall.doors, ...wall.windows].map((opening): Span => spanOfOpening(coordinates, opening))
    return [
      ...createSideEdges(walls, wall, coordinates, openings),
      ...createCrossEdges(walls, wall, coordinates, openings),
    ]
  })
}

/** Creates the lines on both sides of the wall, with gaps at its openings and where other walls begin. */
function createSideEdges(
  walls: readonly WallWithHeight[],
  wall: WallWithHeight,
  coordinates: WallCoordinates,
  openings: readonly Span[],
): Line[] {
  const crossingWalls = walls.filter(other => runsAlongX(other) !== runsAlongX(wall) && touches(wall, other))
  return [-wall.thickness / 2, wall.thickness / 2].flatMap(across => {
    const coveredSpans = crossingWalls.flatMap(other => spansCoveredBy(other, coordinates, across))
    const visibleSpans = subtractSpans([0, coordinates.wallLength], [...openings, ...coveredSpans])
    return visibleSpans.map(([start, end]) => createEdge(wall, coordinates, [start, across], [end, across]))
  })
}

/** Creates the lines across the wall: at the edges of its openings, and at its ends if no other wall is there. */
function createCrossEdges(
  walls: readonly WallWithHeight[],
  wall: WallWithHeight,
  coordinates: WallCoordinates,
  openings: readonly Span[],
): Line[] {
  const half = wall.thickness / 2
  const linePositions = openings.flat()
  if (!findWallAt(walls, wall.start)) linePositions.push(0)
  if (!findWallAt(walls, wall.end)) linePositions.push(coordinates.wallLength)
  return linePositions.map(along => createEdge(wall, coordinates, [along, -half], [along, half]))
}

function createEdge(
  wall: WallWithHeight,
  coordinates: WallCoordinates,
  start: [along: number, across: number],
  end: [along: number, across: number],
): Line {
  const height = wall.height + 0.01
  return {
    color: wallEdgeColor,
    points: [toVector(coordinates, ...start, height), toVector(coordinates, ...end, height)],
  }
}

/** Whether the other wall is close enough to touch this one. */
function touches({ start, end, thickness }: Wall, other: Wall): boolean {
  return (
    other.start.x <= end.x + thickness &&
    other.end.x >= start.x - thickness &&
    other.start.y <= end.y + thickness &&
    other.end.y >= start.y - thickness
  )
}

/**
 * Returns the part of a wall's side that a crossing wall covers. The list is empty if the crossing wall is only on the
 * opposite side.
 */
function spansCoveredBy(crossingWall: Wall, coordinates: WallCoordinates, across: number): Span[] {
  const { start, end, thickness } = crossingWall
  const pointBeside = coordinates.pointAt(0, across + Math.sign(across) * 0.01)
  const isOnThisSide = runsAlongX(crossingWall)
    ? start.x < pointBeside.x && pointBeside.x < end.x
    : start.y < pointBeside.y && pointBeside.y < end.y
  if (!isOnThisSide) return []
  const middle = coordinates.distanceAlong(start)
  return [[middle - thickness / 2, middle + thickness / 2]]
}

/** Returns the parts of a span that don't belong to any of the removed spans. */
function subtractSpans([start, end]: Span, removedSpans: readonly Span[]): Span[] {
  const remainingSpans: Span[] = []
  let remainingStart = start
  for (const [removedStart, removedEnd] of [...removedSpans].sort(([a], [b]) => a - b)) {
    if (removedStart >= end) break
    if (removedStart > remainingStart) remainingSpans.push([remainingStart, removedStart])
    remainingStart = Math.max(remainingStart, removedEnd)
  }
  if (remainingStart < end) remainingSpans.push([remainingStart, end])
  return remainingSpans
}
