/** Calculates the rings around selected objects. */

import type { Vector2Like } from 'three'

/** A ring on the floor: the points along its outer edge and its inner edge. */
export interface Ring {
  outer: Vector2Like[]
  inner: Vector2Like[]
}

/**
 * The smallest diameter of a ring in metres. Rings around small objects are larger than needed, to be easier to see.
 */
const minRingSize = 1

const pointsPerEdge = 48

/**
 * Creates a ring that is as large as the object, but at least 1 metre. `ringWidth` returns the width for a ring's size.
 */
export function createSelectionRing(
  centre: Vector2Like,
  sizeX: number | undefined,
  sizeY: number | undefined,
  ringWidth: (size: number) => number,
): Ring {
  const outerX = Math.max(sizeX ?? 0, minRingSize)
  const outerY = Math.max(sizeY ?? 0, minRingSize)
  return {
    outer: createEllipse(centre, outerX / 2, outerY / 2),
    inner: createEllipse(centre, outerX / 2 - ringWidth(outerX), outerY / 2 - ringWidth(outerY)),
  }
}

function createEllipse(centre: Vector2Like, radiusX: number, radiusY: number): Vector2Like[] {
  return Array.from({ length: pointsPerEdge }, (_, index) => {
    const angle = (index / pointsPerEdge) * 2 * Math.PI
    return { x: centre.x + radiusX * Math.cos(angle), y: centre.y + radiusY * Math.sin(angle) }
  })
}
