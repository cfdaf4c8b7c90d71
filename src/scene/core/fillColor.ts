/** The colours that a scene's things take: a plain one, one with a hatch, or several as stripes. */
import type { Color } from 'three'

export interface PatternColor {
  color: Color
  /** The name of a hatch, drawn over the colour. */
  fillPatternName: string | null
}

/** What is kept for each level of a thing. Null shows what lies below. */
export type LevelColor = PatternColor | PatternColor[] | null
