/** Changes polygons whose edges all run along the x or y axis, as those of all floors and rooms do. */

import { edgesOf, type Point, type Rectangle, signedAreaOf } from '../organisation/geometry.ts'

/** Moves each edge outwards by the distance that `distanceOf` returns for it. Negative distances move it inwards. */
export function offsetPolygon(polygon: readonly Point[], distanceOf: (start: Point, end: Point) => number): Point[] {
  const outwardSign = signedAreaOf(polygon) > 0 ? 1 : -1
  // All points of an edge share one coordinate: y if the edge runs along the x axis, otherwise x.
  const movedCoordinates = edgesOf(polygon).map(([start, end]): Partial<Point> => {
    const distance = distanceOf(start, end) * outwardSign
    const runsAlongX = start.y === end.y
    return runsAlongX
      ? { y: start.y - Math.sign(end.x - start.x) * distance }
      : { x: start.x + Math.sign(end.y - start.y) * distance }
  })
  // Two edges meet at each corner: one gives the corner its new x coordinate, and the other one its new y coordinate.
  return polygon.map((corner, index) => {
    const coordinateOfPreviousEdge = movedCoordinates.at(index - 1)
    const coordinateOfNextEdge = movedCoordinates[index]
    return { ...corner, ...coordinateOfPreviousEdge, ...coordinateOfNextEdge }
  })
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
  for (let index = 1; index < edgeHeights.length; index++) {
    rectangles.push(...rectanglesBetween(edgeHeights[index - 1]!, edgeHeights[index]!, verticalEdges))
  }
  return rectangles
}

/** Returns the parts of a polygon between two heights. `verticalEdges` are its vertical edges from left to right. */
function rectanglesBetween(bottom: number, top: number, verticalEdges: readonly (readonly [Point, Point])[]) {
  const middle = (bottom + top) / 2
  const crossedEdges = verticalEdges.filter(([start, end]) => start.y > middle !== end.y > middle)
  const edgePositions = crossedEdges.map(([start]) => start.x)
  const rectangles: Rectangle[] = []
  // The edges are by turns the left and the right side of a rectangle.
  for (let index = 0; index < edgePositions.length; index += 2) {
    rectangles.push({ left: edgePositions[index]!, bottom, right: edgePositions[index + 1]!, top })
  }
  return rectangles
}
