/** Where things of one size lie beside each other: the floors of a building that are seen side by side. */
export type Layout = 'grid' | 'rowAlongX' | 'rowAlongY'

interface Cell {
  width: number
  height: number
}

/** The grid is as wide as it is deep, or a row deeper. Its rows fill along x, and go on towards +y or -y. */
export function placeInLayout(
  layout: Layout,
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
