/** A picture for the gallery: hills by a fjord in the evening. */
import { type Color, png } from './png.ts'

const hills: Color[] = [
  [134, 150, 178],
  [94, 116, 146],
  [58, 82, 102],
]

export function scenery(width: number, height: number): Buffer {
  // Dividing both coordinates by the height keeps the hills' shape; a wider picture only shows
  // more of them.
  return png({ width, height, colorAt: (x, y) => colorOf(x / height, y / height) })
}

function colorOf(x: number, y: number): Color {
  // Later hills lie lower and in front, so the last match wins. Ridges reach at most 0.68, above
  // the shore at 0.72.
  const nearest = hills.findLastIndex((_, index) => y > ridge(x, index) && y < 0.72)
  if (nearest >= 0) return hills[nearest]!
  const light = Math.round(70 * Math.abs(y - 0.72))
  return y < 0.72 ? [236 - light, 178 + light, 150 + light] : [168 - light, 150 - light, 168 - light]
}

function ridge(x: number, index: number) {
  return 0.42 + 0.09 * index + 0.06 * Math.sin(x * (3 + index) + 2 * index) + 0.02 * Math.sin(x * 17 + index)
}
