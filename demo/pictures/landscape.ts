/** Draws the pictures in the demo's gallery: hills at a fjord in the evening. */

import type { Color } from './colors.ts'
import { createPng } from './png.ts'

/** The colours of the hills, from the farthest to the nearest. */
const hillColors: Color[] = [
  [134, 150, 178],
  [94, 116, 146],
  [58, 82, 102],
]
/** The vertical position of the shore. In this file, positions are fractions of the image's height. */
const shoreY = 0.72

export function createLandscape(width: number, height: number): Buffer {
  return createPng({ width, height, colorAt: (x, y) => colorAt(x / height, y / height) })
}

function colorAt(x: number, y: number): Color {
  const isAboveShore = y < shoreY
  const nearestHill = hillColors.findLast((_, index) => isAboveShore && y > hilltopY(x, index))
  if (nearestHill) return nearestHill
  // The sky and the water change their colours with the distance from the shore.
  const colorChange = Math.round(70 * Math.abs(y - shoreY))
  if (isAboveShore) return [236 - colorChange, 178 + colorChange, 150 + colorChange]
  return [168 - colorChange, 150 - colorChange, 168 - colorChange]
}

/** Returns the height of the hill's silhouette at x. Two sine waves give it an irregular shape. */
function hilltopY(x: number, hillIndex: number): number {
  const largeWave = 0.06 * Math.sin(x * (3 + hillIndex) + 2 * hillIndex)
  const smallWave = 0.02 * Math.sin(x * 17 + hillIndex)
  return 0.42 + 0.09 * hillIndex + largeWave + smallWave
}
