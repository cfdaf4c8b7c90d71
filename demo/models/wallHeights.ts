/** How high each wall is. Under the open sky there are only parapets, so a wall can be high in one part and low in another. */
import { isWithin, type Point } from '../organisation/geometry.ts'
import type { FloorPlan, Opening, Wall } from '../organisation/plan/floorPlan.ts'
import type { Vector3 } from './graphModel.ts'
import { type WallLine, wallLine } from './wallLine.ts'

export interface WallHeights {
  inner: number
  outer: number
}

export interface HighWall extends Wall {
  height: number
}

const parapet = 1.1

export function withHeights({ rooms, walls }: FloorPlan, heights: WallHeights): HighWall[] {
  const heightOf = (wall: Wall) => (wall.outer ? heights.outer : heights.inner)
  const terraces = rooms.filter(({ type }) => type === 'Terrace')
  if (terraces.length === 0) return walls.map(wall => ({ ...wall, height: heightOf(wall) }))

  const indoors = rooms.filter(({ type }) => type !== 'Terrace')
  const isIndoors = (point: Point) =>
    indoors.some(({ outline, holes }) => isWithin(outline, point) && !holes.some(hole => isWithin(hole, point)))
  return walls.flatMap(wall => {
    const line = wallLine(wall)
    const cuts = terraces
      .flatMap(({ outline }) => outline)
      .filter(corner => (wall.from.x === wall.to.x ? corner.x === wall.from.x : corner.y === wall.from.y))
      .map(line.along)
      .filter(along => along > 0 && along < line.length)
      .sort((a, b) => a - b)
    const ends = [...new Set([...cuts, line.length])]
    return ends.map((end, index) => {
      const start = index > 0 ? ends[index - 1]! : 0
      const middle = (start + end) / 2
      const isHigh = [-0.3, 0.3].some(aside => isIndoors(line.at(middle, aside, 0)))
      return { ...cut(wall, line, start, end), height: isHigh ? heightOf(wall) : parapet }
    })
  })
}

function cut(wall: Wall, line: WallLine, start: number, end: number): Wall {
  const here = <T extends Opening>(openings: T[]) =>
    openings.filter(({ at }) => line.along(at) > start && line.along(at) < end)
  const point = ({ x, y }: Vector3) => ({ x, y })
  return {
    ...wall,
    from: point(line.at(start, 0, 0)),
    to: point(line.at(end, 0, 0)),
    doors: here(wall.doors),
    windows: here(wall.windows),
  }
}
