/** Changes polygons whose edges all run along the x or y axis, as those of all floors and rooms do. */

import { edgesOf, type Point, type Rectangle, signedAreaOf } from '../organisation/geometry.ts'

/** Moves each edge outwards. `distanceOf` returns how far; negative distances move the edge inwards. */
export function offsetPolygon(polygon: readonly Point[], distanceOf: (start: Point, end: Point) => number): Point[] {
  const outwardSign = signedAreaOf(polygon) > 0 ? 1 : -1
  const movedEdges = edgesOf(polygon).map(([start, end]) => {
    const distance = distanceOf(start, end) * outwardSign
    const runsAlongX = start.y === end.y
    return runsAlongX
      ? { y: start.y - Math.sign(end.x - start.x) * distance }
      : { x: start.x + Math.sign(end.y - start.y) * distance }
  })
  // Each corner is where two edges meet. One of them has the new x coordinate, and the other one the new y coordinate.
  return polygon.map((corner, index) => ({ ...corner, ...movedEdges.at(index - 1), ...movedEdges[index] }))
}

/** Divides a polygon with holes into rectangles, from the bottom to the top. */
export function divideIntoRectangles(
  polygon: readonly Point[],
  holes: readonly (readonly Point[])[] = [],
): Rectangle[] {
  const edges = [polygon, ...holes].flatMap(edgesOf)
  const edgeHeights = [...new Set(edges.map(([start]) => start.y))].sort((a, b) => a - b)
  const verticalEdges = edges.filter(([start, end]) => start.x === end.x).sort(([a], [b]) => a.x - b.x)
  const rectangles: Rectangle[] = []
  for (const [index, top] of edgeHeights.entries()) {
    if (index === 0) continue
    const bottom = edgeHeights[index - 1]!
    const middle = (bottom + top) / 2
    // From left to right, every other edge at this height is the left edge of a rectangle.
    const crossedEdges = verticalEdges.filter(([start, end]) => start.y > middle !== end.y > middle)
    for (let left = 0; left < crossedEdges.length; left += 2) {
      const [leftCorner] = crossedEdges[left]!
      const [rightCorner] = crossedEdges[left + 1]!
      rectangles.push({ left: leftCorner.x, bottom, right: rightCorner.x, top })
    }
  }
  return rectangles
}
