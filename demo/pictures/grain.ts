/** The grain of a wooden board, lengthwise. */
import { type Color, png } from './png.ts'

const light: Color = [214, 190, 158]
const dark: Color = [198, 172, 139]
const shades = 6

export function grain(width = 128, height = 64) {
  return png({
    width,
    height,
    colorAt(x, y) {
      // Both waves complete whole periods across the width, so the grain continues smoothly from
      // the right edge to the left.
      const bend = 2.5 * Math.sin((x / width) * 2 * Math.PI) + 1.5 * Math.sin((x / width) * 4 * Math.PI + 1)
      const rings = Math.sin((y + bend) * 0.9) + 0.6 * Math.sin((y + bend) * 0.37 + 2)
      // The rings range from -1.6 to 1.6, so the share goes from 0 to 1 in sixths. Rings of 0 give
      // 0.5, and the colour 206, 181, 149.
      const share = Math.round(((rings + 1.6) / 3.2) * shades) / shades
      const part = (index: 0 | 1 | 2) => Math.round(light[index] + (dark[index] - light[index]) * share)
      return [part(0), part(1), part(2)]
    },
  })
}
