/** How the floors of a building are arranged when they are shown side by side. */
export type FloorLayout = 'grid' | 'rowAlongX' | 'rowAlongY'

interface Cell {
  width: number
  height: number
}

/**
 * Returns the position of the floor at `index`. A grid has as many rows as columns, or one row fewer. `rowsGrow` says
 * whether rows are added towards +y or -y.
 */
export function positionInLayout(
  layout: FloorLayout,
  index: number,
  count: number,
  { width, height }: Cell,
  rowsGrow: 1 | -1 = 1,
): { x: number; y: number } {
  if (layout === 'rowAlongX') return { x: index * width, y: 0 }
  if (layout === 'rowAlongY') return { x: 0, y: index * height }
  const columns = Math.ceil(Math.sqrt(count))
  return { x: (index % columns) * width, y: rowsGrow * Math.floor(index / columns) * height }
}
