/** A round sign with a piece of furniture seen from above. */
import { isWithin } from '../organisation/geometry.ts'
import type { FurnitureType } from '../organisation/plan/furniture.ts'
import { furnitureShape } from './furnitureShapes.ts'
import { type Color, png } from './png.ts'

const side = 64
const ground: Color = [238, 242, 246]
const sign: Color = [70, 110, 130]
const piece: Color = [255, 255, 255]

export function furnitureIcon(type: FurnitureType) {
  const { outline } = furnitureShape(type)
  const reach = Math.max(...outline.flatMap(({ x, y }) => [Math.abs(x), Math.abs(y)]))
  const scale = (3.4 * reach) / side
  return png({
    width: side,
    height: side,
    colorAt(column, row) {
      const [x, y] = [column + 0.5 - side / 2, side / 2 - row - 0.5]
      if (isWithin(outline, { x: x * scale, y: y * scale })) return piece
      return Math.hypot(x, y) < side / 2 - 1 ? sign : ground
    },
  })
}
