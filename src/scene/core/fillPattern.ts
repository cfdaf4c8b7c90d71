/**
 * The hatches that can be drawn over a colour. Each consists of a repeated square tile. `diagonalStripes` in
 * `stripes.ts` rotates the texture by 45 degrees, so horizontal and vertical lines in a tile become diagonals on the
 * surface.
 */

/** The ends of a line, in fractions of the tile's size. */
type Line = readonly [fromX: number, fromY: number, toX: number, toY: number]

const vertical: Line = [0.5, 0, 0.5, 1]
const horizontal: Line = [0, 0.5, 1, 0.5]
const falling: Line = [0, 0, 1, 1]
const rising: Line = [0, 1, 1, 0]

/**
 * The lines in the tile of each hatch. Servers use these names, which describe the hatch on a surface. There,
 * `diagonalStripes` rotates the tile by 45 degrees: the diagonal line of `HORIZONTAL_HATCH` becomes horizontal.
 */
const linesOfPatterns = {
  BACKWARD_DIAGONAL_HATCH: [vertical],
  CROSS_DIAGONAL_HATCH: [horizontal, vertical],
  FORWARD_DIAGONAL_HATCH: [horizontal],
  CROSS_HATCH: [falling, rising],
  HORIZONTAL_HATCH: [falling],
  VERTICAL_HATCH: [rising],
} satisfies Record<string, Line[]>

export type FillPatternName = keyof typeof linesOfPatterns

/** The tiles that have been drawn, shared by all scenes of the page. */
const cachedTiles = new Map<string, HTMLCanvasElement>()

interface FillPattern {
  /** Returns one tile. `size` is in pixels and can be fractional. */
  getCanvas(size: number, color: string): HTMLCanvasElement
  /** Returns a fill style that repeats the tile. */
  getCanvasPattern(size: number, color: string): CanvasPattern
}

function newFillPattern(name: string, lines: readonly Line[]): FillPattern {
  function getCanvas(size: number, color: string): HTMLCanvasElement {
    const key = `${name}_${size}_${color}`
    const cachedTile = cachedTiles.get(key)
    if (cachedTile) return cachedTile
    const tile = drawTile(lines, size, color)
    cachedTiles.set(key, tile)
    return tile
  }
  return {
    getCanvas,
    getCanvasPattern(size, color) {
      const context = document.createElement('canvas').getContext('2d')!
      return context.createPattern(getCanvas(size, color), 'repeat')!
    },
  }
}

function drawTile(lines: readonly Line[], size: number, color: string): HTMLCanvasElement {
  const canvas = document.createElement('canvas')
  canvas.width = size
  canvas.height = size
  const context = canvas.getContext('2d')!
  context.strokeStyle = color
  context.lineWidth = size / 10
  context.beginPath()
  for (const [fromX, fromY, toX, toY] of lines) {
    context.moveTo(fromX * size, fromY * size)
    context.lineTo(toX * size, toY * size)
  }
  context.stroke()
  return canvas
}

export const fillPattern = Object.fromEntries(
  Object.entries(linesOfPatterns).map(([name, lines]) => [name, newFillPattern(name, lines)]),
) as Record<FillPatternName, FillPattern>

export function findFillPattern(name: string | null): FillPattern | undefined {
  return name !== null && Object.hasOwn(fillPattern, name) ? fillPattern[name as FillPatternName] : undefined
}
