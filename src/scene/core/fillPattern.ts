/**
 * The hatches that can be drawn over a colour. Each consists of a repeated square tile. `diagonalStripes` in
 * `stripes.ts` rotates the texture by 45 degrees, so horizontal and vertical lines in a tile become diagonals on the
 * surface.
 */

type Line = readonly [fromX: number, fromY: number, toX: number, toY: number]

const upright: Line = [0.5, 0, 0.5, 1]
const level: Line = [0, 0.5, 1, 0.5]
const falling: Line = [0, 0, 1, 1]
const rising: Line = [0, 1, 1, 0]

/** The lines of each hatch, in fractions of the tile's size. The names are the ones that servers use. */
const lines = {
  BACKWARD_DIAGONAL_HATCH: [upright],
  CROSS_DIAGONAL_HATCH: [level, upright],
  FORWARD_DIAGONAL_HATCH: [level],
  CROSS_HATCH: [falling, rising],
  HORIZONTAL_HATCH: [falling],
  VERTICAL_HATCH: [rising],
} satisfies Record<string, Line[]>

export type FillPatternName = keyof typeof lines

const items: Record<string, HTMLCanvasElement> = {}

/** The tiles that have been drawn, shared by all scenes of the page. */
export const fillPatternCache = {
  generateKey: (name: string, size: number, color: string) => `${name}_${size}_${color}`,
  canvasCache: {
    items,
    has: (key: string) => Object.hasOwn(items, key),
    set(key: string, canvas: HTMLCanvasElement) {
      items[key] = canvas
    },
    get: (key: string) => items[key],
  },
}

interface FillPattern {
  /** Returns one tile. `size` is in pixels and can be fractional. */
  getCanvas(size: number, color: string): HTMLCanvasElement
  /** Returns a fill style that repeats the tile. */
  getCanvasPattern(size: number, color: string): CanvasPattern
}

function patternOf(name: string, ofTile: readonly Line[]): FillPattern {
  const { generateKey, canvasCache } = fillPatternCache
  function getCanvas(size: number, color: string): HTMLCanvasElement {
    const key = generateKey(name, size, color)
    const known = canvasCache.get(key)
    if (known) return known
    const canvas = document.createElement('canvas')
    canvas.width = size
    canvas.height = size
    const context = canvas.getContext('2d')!
    context.strokeStyle = color
    context.lineWidth = size / 10
    context.beginPath()
    for (const [fromX, fromY, toX, toY] of ofTile) {
      context.moveTo(fromX * size, fromY * size)
      context.lineTo(toX * size, toY * size)
    }
    context.stroke()
    canvasCache.set(key, canvas)
    return canvas
  }
  return {
    getCanvas,
    getCanvasPattern: (size, color) =>
      document.createElement('canvas').getContext('2d')!.createPattern(getCanvas(size, color), 'repeat')!,
  }
}

export const fillPattern = Object.fromEntries(
  Object.entries(lines).map(([name, ofTile]) => [name, patternOf(name, ofTile)]),
) as Record<FillPatternName, FillPattern>

export function findFillPattern(name: string | null): FillPattern | undefined {
  return name !== null && Object.hasOwn(fillPattern, name) ? fillPattern[name as FillPatternName] : undefined
}
