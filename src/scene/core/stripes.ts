/** Creates materials that show several colours as stripes, or one colour with a hatch. */
import { CanvasTexture, FrontSide, MeshLambertMaterial, RepeatWrapping, type Side } from 'three'
import { isBrightSceneColor, type PatternColor } from './fillColor.ts'
import { findFillPattern } from './fillPattern.ts'

export interface StripesSettings {
  /** The width and height of the texture in pixels. */
  textureSize: number
  /** Returns the texture's `repeat` for this number of colours. */
  repeat(colours: number): number
  /** The texture's rotation in radians. */
  rotation: number
  side: Side
}

export const diagonalStripes: StripesSettings = {
  textureSize: 1024,
  repeat: colours => 2 / colours,
  rotation: Math.PI / 4,
  side: FrontSide,
}

export function createStripesMaterial(colors: readonly PatternColor[], form: StripesSettings): MeshLambertMaterial {
  // A texture of 1024 × 1024 pixels takes 5 MB of GPU memory, and a floor can show dozens. Without hatches, a smaller
  // one is just as sharp.
  const hatched = colors.some(({ fillPatternName }) => findFillPattern(fillPatternName))
  const texture = new CanvasTexture(
    stripesPicture(colors, hatched ? form.textureSize : Math.min(form.textureSize, 256)),
  )
  texture.wrapS = RepeatWrapping
  texture.wrapT = RepeatWrapping
  const repeat = form.repeat(colors.length)
  texture.repeat.set(repeat, repeat)
  texture.rotation = form.rotation
  return new MeshLambertMaterial({ map: texture, side: form.side })
}

/** Draws a grid of squares. Each diagonal has one colour and its hatch: a stripe, when the texture is repeated. */
function stripesPicture(colors: readonly PatternColor[], size: number): HTMLCanvasElement {
  const canvas = document.createElement('canvas')
  canvas.width = size
  canvas.height = size
  const context = canvas.getContext('2d')!
  const cell = size / colors.length
  const fills = colors.map(({ color, fillPatternName }) => {
    const [red, green, blue] = [color.r, color.g, color.b].map(part => Math.trunc(part * 255 + 1e-6))
    const hatch = findFillPattern(fillPatternName)
    const lines = isBrightSceneColor(color) ? 'rgba(0,0,0,0.25)' : 'rgba(255,255,255,0.25)'
    return [`rgb(${red},${green},${blue})`, ...(hatch ? [hatch.getCanvasPattern(cell / 3, lines)] : [])]
  })
  for (let column = 0; column < colors.length; column++) {
    for (let row = 0; row < colors.length; row++) {
      for (const fill of fills[(column + row) % colors.length]!) {
        context.fillStyle = fill
        context.fillRect(column * cell, row * cell, cell, cell)
      }
    }
  }
  return canvas
}
