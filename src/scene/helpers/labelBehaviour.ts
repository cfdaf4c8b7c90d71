/** Describes how the labels in scenes look in the different framework versions. */

import { framework } from '../../core/framework.ts'
import { behaviourAt } from '../../core/versions.ts'

/** Where the lines of a text label are on its canvas, in pixels. */
export interface TextLayout {
  padding: number
  baseline: CanvasTextBaseline
  heightOf(lineCount: number): number
  /** Returns the distance of a line's baseline from the top. */
  baselineOf(lineIndex: number): number
}

export const narrowLayout: TextLayout = {
  padding: 12,
  baseline: 'alphabetic',
  heightOf: lineCount => 6 + 42 * lineCount,
  baselineOf: lineIndex => (lineIndex === 0 ? 36 : 42 + 36 * lineIndex),
}

const wideLayout: TextLayout = {
  padding: 16,
  baseline: 'middle',
  heightOf: lineCount => 32 + 40 * lineCount,
  baselineOf: lineIndex => 40 + 40 * lineIndex,
}

interface LabelBehaviour {
  textLayout: TextLayout
  /** Whether all circles with numbers have the same size. Otherwise, the size depends on the width of the number. */
  hasEqualCircles: boolean
  /** Whether the textures of labels are smoothed when they are enlarged, and have no mipmaps. */
  hasSmoothTextures: boolean
  /** Like `hasSmoothTextures`, but for the text labels of components. */
  hasSmoothComponentTexts: boolean
  /** Whether the function `roundCircle` is exposed to scripts. */
  publishesRoundCircle: boolean
  /** Whether scripts pass the id of an icon to `makeComponentIcon`, which fetches the image. */
  fetchesIcons: boolean
}

export const labelBehaviour = behaviourAt<LabelBehaviour>(
  {
    '1.7': {
      textLayout: narrowLayout,
      hasEqualCircles: false,
      hasSmoothTextures: false,
      hasSmoothComponentTexts: false,
      publishesRoundCircle: false,
      fetchesIcons: true,
    },
    '1.32': { hasSmoothTextures: true },
    '1.33': { hasSmoothComponentTexts: true },
    '1.34': { publishesRoundCircle: true, fetchesIcons: false },
    '2.0': { hasEqualCircles: true },
    '2.5': {
      textLayout: wideLayout,
      hasEqualCircles: false,
      hasSmoothTextures: false,
      hasSmoothComponentTexts: false,
    },
  },
  framework,
)
