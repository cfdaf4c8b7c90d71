/**
 * Chooses how large markers are drawn, so that most of them don't overlap. All markers with the same icon have the same
 * size: larger ones would look more important.
 */

interface Point {
  x: number
  y: number
}

/** The scales at which icons are drawn, from large to small. The smallest is used however close the markers are. */
export const iconScales = [1, 2 / 3, 5 / 12] as const

/** Returns the largest scale at which an icon isn't larger than the spacing. */
export const iconScaleFor = (spacing: number, fullSize: number) =>
  iconScales.find(scale => scale * fullSize <= spacing) ?? iconScales.at(-1)!

/**
 * Returns the largest marker size at which at least half of the points have markers that don't touch their nearest
 * neighbour. Equal points count as one, because no size could separate their markers.
 */
export function typicalSpacing(points: readonly Point[]): number {
  const distinctPoints = sortDistinctPoints(points)
  const spacings = distinctPoints.map((_, index) => distanceToNearest(distinctPoints, index))
  const largestFirst = spacings.sort((a, b) => b - a)
  const halfOfPoints = Math.ceil(spacings.length / 2)
  return largestFirst[halfOfPoints - 1] ?? Number.POSITIVE_INFINITY
}

/** Returns the points without duplicates, from left to right. */
function sortDistinctPoints(points: readonly Point[]): Point[] {
  const sortedPoints = [...points].sort((a, b) => a.x - b.x || a.y - b.y)
  return sortedPoints.filter(({ x, y }, index) => {
    const previous = sortedPoints[index - 1]
    return x !== previous?.x || y !== previous.y
  })
}

/** Returns the distance from the point at this index to the nearest other point. */
function distanceToNearest(pointsSortedByX: readonly Point[], index: number): number {
  const distanceToLeft = distanceToNearestInDirection(pointsSortedByX, index, -1)
  const distanceToRight = distanceToNearestInDirection(pointsSortedByX, index, 1)
  return Math.min(distanceToLeft, distanceToRight)
}

/**
 * Returns the distance from a point to the nearest point on its left (-1) or right (1). The points are sorted by x, so
 * the search stops when all further points are farther away than the nearest one so far.
 */
function distanceToNearestInDirection(pointsSortedByX: readonly Point[], index: number, direction: -1 | 1): number {
  const { x, y } = pointsSortedByX[index]!
  let shortestDistance = Number.POSITIVE_INFINITY
  for (let otherIndex = index + direction; pointsSortedByX[otherIndex]; otherIndex += direction) {
    const other = pointsSortedByX[otherIndex]!
    const horizontalDistance = Math.abs(other.x - x)
    if (horizontalDistance >= shortestDistance) break
    // Icons are square, so they don't touch if they are far enough apart in one of the two dimensions.
    const distance = Math.max(horizontalDistance, Math.abs(other.y - y))
    shortestDistance = Math.min(shortestDistance, distance)
  }
  return shortestDistance
}
