/** Creates materials that show several colours as stripes, or one colour with a hatch. */

import { CanvasTexture, type Color, FrontSide, MeshLambertMaterial, RepeatWrapping, type Side } from 'three'
import { isBrightSceneColor, type PatternColor } from './fillColor.ts'
import { findFillPattern } from './fillPattern.ts'

export interface StripesSettings {
  /** The width and height of the texture in pixels. */
  textureSize: number
  /** Returns the texture's `repeat` for this number of colours. */
  repeat(colorCount: number): number
  /** The texture's rotation in radians. */
  rotation: number
  side: Side
}

export const diagonalStripes: StripesSettings = {
  textureSize: 1024,
  repeat: colorCount => 2 / colorCount,
  rotation: Math.PI / 4,
  side: FrontSide,
}

/**
 * The maximum texture size for colours without hatches. Such textures look as sharp as larger ones, and take less GPU
 * memory: a texture of 1024 × 1024 pixels takes 5 MB, and a floor can show dozens of textures.
 */
const maxPlainTextureSize = 256

export function createStripesMaterial(colors: readonly PatternColor[], settings: StripesSettings): MeshLambertMaterial {
  const hasHatch = colors.some(({ fillPatternName }) => findFillPattern(fillPatternName))
  const textureSize = hasHatch ? settings.textureSize : Math.min(settings.textureSize, maxPlainTextureSize)
  const texture = new CanvasTexture(drawDiagonalStripes(colors, textureSize))
  texture.wrapS = RepeatWrapping
  texture.wrapT = RepeatWrapping
  const repeat = settings.repeat(colors.length)
  texture.repeat.set(repeat, repeat)
  texture.rotation = settings.rotation
  return new MeshLambertMaterial({ map: texture, side: settings.side })
}

/**
 * Draws a grid of squares in which each diagonal has one colour with its hatch. The texture repeats this grid, so that
 * the diagonals become stripes.
 */
function drawDiagonalStripes(colors: readonly PatternColor[], size: number): HTMLCanvasElement {
  const canvas = document.createElement('canvas')
  canvas.width = size
  canvas.height = size
  const context = canvas.getContext('2d')!
  const stripeCount = colors.length
  const squareSize = size / stripeCount
  const stripes = colors.map(color => fillStylesOf(color, squareSize))
  for (let column = 0; column < stripeCount; column++) {
    for (let row = 0; row < stripeCount; row++) {
      const stripe = stripes[(column + row) % stripeCount]!
      fillSquare(context, column * squareSize, row * squareSize, squareSize, stripe)
    }
  }
  return canvas
}

/** Fills a square with each of the styles: later ones cover earlier ones, where they aren't transparent. */
function fillSquare(
  context: CanvasRenderingContext2D,
  x: number,
  y: number,
  size: number,
  fillStyles: readonly (string | CanvasPattern)[],
): void {
  for (const fillStyle of fillStyles) {
    context.fillStyle = fillStyle
    context.fillRect(x, y, size, size)
  }
}

/** Returns the colour, and the hatch to draw over it if there is one. */
function fillStylesOf({ color, fillPatternName }: PatternColor, squareSize: number): (string | CanvasPattern)[] {
  const hatch = findFillPattern(fillPatternName)
  if (!hatch) return [toCssColor(color)]
  const lineColor = isBrightSceneColor(color) ? 'rgba(0,0,0,0.25)' : 'rgba(255,255,255,0.25)'
  return [toCssColor(color), hatch.getCanvasPattern(squareSize / 3, lineColor)]
}

function toCssColor({ r, g, b }: Color): string {
  // Without the small addition, a rounding error could lower a component by 1.
  const [red, green, blue] = [r, g, b].map(component => Math.trunc(component * 255 + 1e-6))
  return `rgb(${red},${green},${blue})`
}
