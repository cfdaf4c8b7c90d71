/** The wood texture of table tops. */

import { type Color, mixColors } from './colors.ts'
import { createPng } from './png.ts'

const lightWood: Color = [214, 190, 158]
const darkWood: Color = [198, 172, 139]
const shadeCount = 6

/** Draws the grain as horizontal lines that are slightly bent. */
export function createWoodGrain(width = 128, height = 64): Buffer {
  return createPng({
    width,
    height,
    colorAt(x, y) {
      const angle = (x / width) * 2 * Math.PI
      const bend = 2.5 * Math.sin(angle) + 1.5 * Math.sin((x / width) * 4 * Math.PI + 1)
      const rings = Math.sin((y + bend) * 0.9) + 0.6 * Math.sin((y + bend) * 0.37 + 2)
      const darkness = Math.round(((rings + 1.6) / 3.2) * shadeCount) / shadeCount
      return mixColors(lightWood, darkWood, darkness)
    },
  })
}
