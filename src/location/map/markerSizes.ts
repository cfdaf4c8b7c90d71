/**
 * Chooses how large markers are drawn, so that most of them don't overlap. All markers with the same icon have the same
 * size: larger ones would look more important.
 */

interface Point {
  x: number
  y: number
}

/** Parts of an icon's full size, the largest first. The smallest one is used however close the markers are. */
export const iconScales = [1, 2 / 3, 5 / 12] as const

/**
 * Returns the largest marker size at which at least half of the points have markers that don't touch their nearest
 * neighbour. Equal points count as one, because no size could separate their markers.
 */
export function typicalSpacing(points: readonly Point[]): number {
  const distinctPoints = [...points]
    .sort((a, b) => a.x - b.x || a.y - b.y)
    .filter(({ x, y }, index, sorted) => x !== sorted[index - 1]?.x || y !== sorted[index - 1]?.y)
  const spacings = distinctPoints.map((_, index) => distanceToNearest(distinctPoints, index)).sort((a, b) => b - a)
  return spacings[Math.ceil(spacings.length / 2) - 1] ?? Number.POSITIVE_INFINITY
}

/**
 * Returns the distance to the nearest other point, horizontally or vertically, whichever is larger: icons are square.
 * The points must be sorted by x: in each direction, the search ends when the horizontal distance alone is too large.
 */
function distanceToNearest(points: readonly Point[], index: number): number {
  const { x, y } = points[index]!
  let distance = Number.POSITIVE_INFINITY
  for (const step of [-1, 1]) {
    for (let next = index + step; points[next]; next += step) {
      const other = points[next]!
      const horizontalDistance = Math.abs(other.x - x)
      if (horizontalDistance >= distance) break
      distance = Math.min(distance, Math.max(horizontalDistance, Math.abs(other.y - y)))
    }
  }
  return distance
}

/** Returns the largest scale at which an icon isn't larger than the spacing. */
export const iconScaleFor = (spacing: number, fullSize: number) =>
  iconScales.find(scale => scale * fullSize <= spacing) ?? iconScales.at(-1)!
