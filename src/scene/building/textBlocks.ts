/** Arranges the lines of a text block on a floor, such as a room's name with its area below. */

import type { TextBounds } from '../model/glyphs.ts'
import type { RgbTriple } from '../model/gModelInst.ts'
import type { PlacedText, TextScaling } from '../model/textGeometry.ts'

export interface TextLine {
  /** An empty string is a blank line. With null, there is no line. */
  text: string | null
  /** The font size in metres. The default is 0.5. */
  fontSize?: number | null
  color?: RgbTriple | null
  /** How many times the text can be enlarged to stay readable from far away. */
  maxScale?: number
}

export interface FloorTextBlock {
  x: number
  y: number
  z: number
  /** The lines from top to bottom. */
  textLines: TextLine[]
}

export interface BlockLine extends PlacedText {
  /**
   * The largest size that both this line and all lines above it can have. They are shown together, because an area
   * without the name above it could be mistaken for the name.
   */
  maxCommonSize: number
}

type MeasureText = (text: string, size: number) => TextBounds | null

/** Centres the lines horizontally on the block's position, and the whole block vertically. */
export function arrangeTextBlock(block: FloorTextBlock, measureText: MeasureText): BlockLine[] {
  const stackedLines = stackLines(block, measureText)
  if (stackedLines.length === 0) return []
  const bottom = Math.min(...stackedLines.map(line => line.bottom))
  const top = Math.max(...stackedLines.map(line => line.top))
  return stackedLines.map(({ line }, index) => {
    const otherLines = stackedLines.filter(other => other.line !== line)
    const lineAndThoseAbove = stackedLines.slice(index)
    return {
      ...line,
      y: line.y - (top - bottom) / 2,
      scaling: { ...line.scaling, neighbourSize: Math.max(0, ...otherLines.map(maxSizeOf)) },
      maxCommonSize: Math.min(...lineAndThoseAbove.map(maxSizeOf)),
    }
  })
}

interface StackedLine {
  line: PlacedText & { scaling: TextScaling }
  bottom: number
  top: number
}

const maxSizeOf = ({ line }: StackedLine) => line.size * line.scaling.maxScale

const defaultFontSize = 0.5
const lineHeight = 1.5
const black: RgbTriple = [0, 0, 0]

/** Puts the lines on top of each other. The baseline of the lowest one is at the block's position. */
function stackLines({ x, y, z, textLines }: FloorTextBlock, measureText: MeasureText): StackedLine[] {
  const stackedLines: StackedLine[] = []
  let height = 0
  for (const { text, fontSize, color, maxScale = 1 } of [...textLines].reverse()) {
    if (text == null) continue
    const size = fontSize ?? defaultFontSize
    const bounds = measureText(text, size)
    if (bounds) {
      const start = x - (bounds.right - bounds.left) / 2
      const baseline = y + height
      const scaling = { pivotX: x, pivotY: y, maxScale }
      const line = { text, size, x: start, y: baseline, z, color: color ?? black, scaling }
      stackedLines.push({ line, bottom: baseline + bounds.bottom, top: baseline + bounds.top })
    }
    height += lineHeight * size
  }
  return stackedLines
}
