/** Draws the icons of furniture types: the furniture as seen from above, in a circle. */

import { isInsidePolygon } from '../organisation/geometry.ts'
import type { FurnitureType } from '../organisation/plan/furniture.ts'
import type { Color } from './colors.ts'
import { furnitureSymbol } from './furnitureSymbols.ts'
import { createPng } from './png.ts'

const iconSize = 64
const backgroundColor: Color = [238, 242, 246]
const circleColor: Color = [70, 110, 130]
const furnitureColor: Color = [255, 255, 255]

export function createFurnitureIcon(type: FurnitureType): Buffer {
  const { outline } = furnitureSymbol(type)
  const maxCoordinate = Math.max(...outline.flatMap(({ x, y }) => [Math.abs(x), Math.abs(y)]))
  const iconSizeInMetres = 3.4 * maxCoordinate
  const metresPerPixel = iconSizeInMetres / iconSize
  return createPng({
    width: iconSize,
    height: iconSize,
    colorAt(column, row) {
      // The distances of the pixel from the centre of the icon, to the right and upwards.
      const x = column + 0.5 - iconSize / 2
      const y = iconSize / 2 - row - 0.5
      if (isInsidePolygon(outline, { x: x * metresPerPixel, y: y * metresPerPixel })) return furnitureColor
      const isInCircle = Math.hypot(x, y) < iconSize / 2 - 1
      return isInCircle ? circleColor : backgroundColor
    },
  })
}
