/** Arranges the lines of a text block on a floor, such as a room's name with its area below. */

import type { TextBounds } from '../model/glyphs.ts'
import type { RgbTriple } from '../model/gModelInst.ts'
import type { PlacedText, TextScaling } from '../model/textGeometry.ts'

export interface TextLine {
  /** The text. An empty string is shown as a blank line, and null as nothing. */
  text: string | null
  /** The font size in metres. The default is 0.5. */
  fontSize?: number | null
  color?: RgbTriple | null
  /** The largest factor by which the text can be enlarged to stay readable from far away. The default is 1. */
  maxScale?: number
}

export interface FloorTextBlock {
  x: number
  y: number
  z: number
  /** The lines from top to bottom. */
  textLines: TextLine[]
}

/** The smallest readable font size, in pixels. */
export const minReadableFontPixels = 11

export interface BlockLine extends PlacedText {
  /**
   * The smallest scale of the view at which this line and all lines above it are readable. At smaller scales, the line
   * is hidden. For example, a room's area isn't shown without the room's name above it, because it could be mistaken
   * for the name.
   */
  minPixelsPerMetre: number
}

type MeasureText = (text: string, size: number) => TextBounds | null

/** Returns the lines of a block with their positions. The block is centred on its position in both directions. */
export function arrangeTextBlock(block: FloorTextBlock, measureText: MeasureText): BlockLine[] {
  const linesFromBottom = stackLines(block, measureText)
  if (linesFromBottom.length === 0) return []
  const bottom = Math.min(...linesFromBottom.map(line => line.bottom))
  const top = Math.max(...linesFromBottom.map(line => line.top))
  const blockHeight = top - bottom
  return linesFromBottom.map(({ line }, index) => {
    const otherLines = linesFromBottom.filter(other => other.line !== line)
    const maxSizeOfOtherLines = Math.max(0, ...otherLines.map(maxFontSizeOf))
    const lineAndLinesAbove = linesFromBottom.slice(index)
    return {
      ...line,
      y: line.y - blockHeight / 2,
      scaling: { ...line.scaling, maxSizeOfOtherLines },
      minPixelsPerMetre: findScaleToReadAll(lineAndLinesAbove),
    }
  })
}

/** Returns the smallest scale of the view at which all these lines are readable, in pixels per metre. */
function findScaleToReadAll(lines: readonly StackedLine[]): number {
  const smallestFontSize = Math.min(...lines.map(maxFontSizeOf))
  return minReadableFontPixels / smallestFontSize
}

interface StackedLine {
  line: PlacedText & { scaling: TextScaling }
  bottom: number
  top: number
}

/** Returns the largest font size to which a line can be enlarged, in metres. */
const maxFontSizeOf = ({ line }: StackedLine) => line.size * line.scaling.maxScale

const defaultFontSize = 0.5
const lineHeight = 1.5
const black: RgbTriple = [0, 0, 0]

/** Returns the lines from bottom to top. The baseline of the lowest line is at the block's position. */
function stackLines({ x, y, z, textLines }: FloorTextBlock, measureText: MeasureText): StackedLine[] {
  const linesFromBottom: StackedLine[] = []
  let heightBelowLine = 0
  for (const { text, fontSize, color, maxScale = 1 } of [...textLines].reverse()) {
    if (text == null) continue
    const size = fontSize ?? defaultFontSize
    const bounds = measureText(text, size)
    if (bounds) {
      const start = x - (bounds.right - bounds.left) / 2
      const baseline = y + heightBelowLine
      const scaling = { pivotX: x, pivotY: y, maxScale }
      const line = { text, size, x: start, y: baseline, z, color: color ?? black, scaling }
      linesFromBottom.push({ line, bottom: baseline + bounds.bottom, top: baseline + bounds.top })
    }
    heightBelowLine += lineHeight * size
  }
  return linesFromBottom
}
