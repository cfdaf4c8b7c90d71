/** Outlines with right angles, as all rooms and floors have them. */
import { edges, type Point } from '../organisation/geometry.ts'

/** The outline with each edge moved to the outside by its own distance. */
export function grown(outline: readonly Point[], distanceOf: (from: Point, to: Point) => number): Point[] {
  const isLeft = signedArea(outline) > 0
  const moved = edges(outline).map(([from, to]) => {
    const distance = distanceOf(from, to) * (isLeft ? 1 : -1)
    return from.y === to.y
      ? { isLevel: true, at: from.y - Math.sign(to.x - from.x) * distance }
      : { isLevel: false, at: from.x + Math.sign(to.y - from.y) * distance }
  })
  return outline.map(({ x, y }, index) => {
    const meeting = [moved[index]!, moved[(index + outline.length - 1) % outline.length]!]
    return {
      x: meeting.find(({ isLevel }) => !isLevel)?.at ?? x,
      y: meeting.find(({ isLevel }) => isLevel)?.at ?? y,
    }
  })
}

function signedArea(outline: readonly Point[]) {
  return edges(outline).reduce((sum, [from, to]) => sum + from.x * to.y - to.x * from.y, 0)
}

/** Cuts an outline with holes into rectangles, from the bottom up. */
export function rectangles(outline: readonly Point[], holes: readonly (readonly Point[])[] = []) {
  const all = [outline, ...holes].flatMap(edges)
  const levels = [...new Set(all.map(([from]) => from.y))].sort((a, b) => a - b)
  const upright = all.filter(([from, to]) => from.x === to.x).sort(([a], [b]) => a.x - b.x)
  return levels.slice(1).flatMap((top, index) => {
    const bottom = levels[index]!
    const middle = (bottom + top) / 2
    const crossed = upright.filter(([from, to]) => from.y > middle !== to.y > middle).map(([from]) => from.x)
    return crossed.flatMap((left, place) =>
      place % 2 === 0 ? [{ left, bottom, right: crossed[place + 1]!, top }] : [],
    )
  })
}
