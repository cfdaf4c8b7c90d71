/** Arranges the floors of a building side by side. */

import type { Vector2Like } from 'three'
import type { Size } from './cameraPose.ts'

export type FloorLayout = 'grid' | 'rowAlongX' | 'rowAlongY'

/**
 * Returns the position of the floor at `index`. `cell` is the space for each floor. A grid has as many rows as columns,
 * or one row fewer. `rowDirection` says whether rows are added towards +y or -y.
 */
export function positionInLayout(
  layout: FloorLayout,
  index: number,
  floorCount: number,
  cell: Size,
  rowDirection: 1 | -1 = 1,
): Vector2Like {
  if (layout === 'rowAlongX') return { x: index * cell.width, y: 0 }
  if (layout === 'rowAlongY') return { x: 0, y: index * cell.height }
  const columnCount = Math.ceil(Math.sqrt(floorCount))
  const column = index % columnCount
  const row = Math.floor(index / columnCount)
  return { x: column * cell.width, y: rowDirection * row * cell.height }
}
