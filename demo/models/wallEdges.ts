/** The lines along the walls in a plan, open where another wall begins. */
import type { Wall } from '../organisation/plan/floorPlan.ts'
import { wallAt } from '../organisation/plan/walls.ts'
import type { Line } from './geometries.ts'
import type { HighWall } from './wallHeights.ts'
import { type WallLine, wallLine } from './wallLine.ts'

type Span = readonly [from: number, to: number]

export const edgeColor = '#56616b'

export function wallEdges(walls: readonly HighWall[]): Line[] {
  const level = walls.filter(isLevel)
  const upright = walls.filter(wall => !isLevel(wall))
  return walls.flatMap(wall => {
    const line = wallLine(wall)
    const height = wall.height + 0.01
    const half = wall.thickness / 2
    const crossing = (isLevel(wall) ? upright : level).filter(other => isMet(wall, other))
    const openings = [...wall.doors, ...wall.windows].map(({ at, width }): Span => {
      const middle = line.along(at)
      return [middle - width / 2, middle + width / 2]
    })
    const sides = [-half, half].flatMap(aside => {
      const hidden = crossing.flatMap(other => coveredBy(other, line, aside))
      return visible([0, line.length], [...openings, ...hidden]).map(([from, to]) => ({
        color: edgeColor,
        points: [line.at(from, aside, height), line.at(to, aside, height)],
      }))
    })
    const ends = [
      { at: wall.from, along: 0 },
      { at: wall.to, along: line.length },
    ].filter(({ at }) => !wallAt(walls, at))
    const across = [...openings.flat(), ...ends.map(({ along }) => along)].map(along => ({
      color: edgeColor,
      points: [line.at(along, -half, height), line.at(along, half, height)],
    }))
    return [...sides, ...across]
  })
}

const isLevel = ({ from, to }: Wall) => from.y === to.y

/** Whether the other wall, which runs across, touches this one. */
function isMet({ from, to, thickness }: Wall, other: Wall) {
  const reach = thickness
  return (
    other.from.x <= to.x + reach &&
    other.to.x >= from.x - reach &&
    other.from.y <= to.y + reach &&
    other.to.y >= from.y - reach
  )
}

/** The part of a wall's side that another wall stands on. */
function coveredBy({ from, to, thickness }: Wall, line: WallLine, aside: number): Span[] {
  const beyond = aside + Math.sign(aside) * 0.01
  const origin = line.at(0, beyond, 0)
  const along = line.along(from)
  const isReached = from.x === to.x ? from.y < origin.y && origin.y < to.y : from.x < origin.x && origin.x < to.x
  return isReached ? [[along - thickness / 2, along + thickness / 2]] : []
}

function visible([start, end]: Span, hidden: readonly Span[]): Span[] {
  const parts: Span[] = []
  let from = start
  for (const [left, right] of [...hidden].sort((a, b) => a[0] - b[0])) {
    if (left >= end) break
    if (left > from) parts.push([from, left])
    from = Math.max(from, right)
  }
  if (from < end) parts.push([from, end])
  return parts
}
