/** Where the lines of a text block lie on a floor. */
import { mergeBounds, type PlacedText, type TextBounds } from '../model/textGeometry.ts'

export interface TextLine {
  /** Null leaves the line out, an empty text leaves it blank. */
  text: string | null
  fontSize?: number | null
  color?: readonly [number, number, number] | null
  /** How many times larger it may be drawn, to be read from afar. */
  growth?: number
}

export interface FloorTextBlock {
  x: number
  y: number
  z: number
  /** From top to bottom. */
  textLines: TextLine[]
}

export interface PlacedLine extends PlacedText {
  /** The size that it and each line above it can grow to. They show together: an area alone would be taken for a name. */
  reach: number
}

/** Each line is centred on the block's place, and so are all of them together. */
export function placeBlock(
  { x, y, z, textLines }: FloorTextBlock,
  measure: (text: string, size: number) => TextBounds | null,
): PlacedLine[] {
  const lines: (PlacedText & Required<Pick<PlacedText, 'growth'>>)[] = []
  let whole: TextBounds | null = null
  let rise = 0
  for (const { text, fontSize, color, growth = 1 } of [...textLines].reverse()) {
    if (text == null) continue
    const size = fontSize ?? 0.5
    const extent = measure(text, size)
    if (extent) {
      const left = x - (extent.right - extent.left) / 2
      const line = { text, size, x: left, y: y + rise, z, color: color ?? black, growth: { x, y, most: growth } }
      lines.push(line)
      whole = mergeBounds(whole, { ...extent, bottom: line.y + extent.bottom, top: line.y + extent.top })
    }
    rise += 1.5 * size
  }
  const half = whole ? (whole.top - whole.bottom) / 2 : 0
  return lines.map((line, index) => {
    const beside = Math.max(0, ...lines.filter(other => other !== line).map(largest))
    const reach = Math.min(...lines.slice(index).map(largest))
    return { ...line, y: line.y - half, growth: { ...line.growth, beside }, reach }
  })
}

/** The size that a line may grow to. */
const largest = ({ size, growth }: PlacedText): number => size * (growth?.most ?? 1)

const black = [0, 0, 0] as const
