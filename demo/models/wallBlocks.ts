/** Creates the faces of blocks that are part of a wall or beside it. */

import type { WallCoordinates } from '../organisation/plan/wallCoordinates.ts'
import type { Vector3 } from './graphModel.ts'
import { flatSurface, materialColor, type Surface, type Triangle, up } from './surfaces.ts'

type Range = readonly [min: number, max: number]

/** A block in the coordinates of a wall: its extent along the wall, across the wall, and in height. */
export interface Block {
  along: Range
  across: Range
  height: Range
}

/** "left" and "right" are the sides of the wall as seen from its start towards its end. */
export type Side = 'left' | 'right' | 'start' | 'end' | 'top' | 'bottom'

export function toVector(coordinates: WallCoordinates, along: number, across: number, height: number): Vector3 {
  return { ...coordinates.pointAt(along, across), z: height }
}

type CornerCoordinates = [along: number, across: number, height: number]

/** Returns the corners of a side, counter-clockwise as seen from outside the block. */
function cornersOf({ along, across, height }: Block, side: Side): CornerCoordinates[] {
  const [start, end] = along
  const [right, left] = across
  const [bottom, top] = height
  switch (side) {
    case 'left':
      return [
        [end, left, bottom],
        [start, left, bottom],
        [start, left, top],
        [end, left, top],
      ]
    case 'right':
      return [
        [start, right, bottom],
        [end, right, bottom],
        [end, right, top],
        [start, right, top],
      ]
    case 'start':
      return [
        [start, left, bottom],
        [start, right, bottom],
        [start, right, top],
        [start, left, top],
      ]
    case 'end':
      return [
        [end, right, bottom],
        [end, left, bottom],
        [end, left, top],
        [end, right, top],
      ]
    case 'top':
      return [
        [start, right, top],
        [end, right, top],
        [end, left, top],
        [start, left, top],
      ]
    case 'bottom':
      return [
        [start, left, bottom],
        [end, left, bottom],
        [end, right, bottom],
        [start, right, bottom],
      ]
  }
}

/** Creates the named sides of a block. Callers leave out the sides that can't be seen. */
export function createBlockSides(
  coordinates: WallCoordinates,
  block: Block,
  sides: readonly Side[],
  color = materialColor,
): Surface[] {
  return sides.map(side => createBlockSide(coordinates, block, side, color))
}

export function createBlockSide(
  coordinates: WallCoordinates,
  block: Block,
  side: Side,
  color = materialColor,
): Surface {
  const corners = cornersOf(block, side).map(([along, across, height]) => toVector(coordinates, along, across, height))
  return flatSurface(color, corners)
}

/** Creates an invisible block that only reacts to taps. Its sides share their corners, so it has just eight of them. */
export function createTapBlock(coordinates: WallCoordinates, block: Block): Surface {
  const [bottomHeight, topHeight] = block.height
  const corners = [bottomHeight, topHeight].flatMap(height => {
    const outline = cornersOf({ ...block, height: [height, height] }, 'top')
    return outline.map(([along, across]) => ({ position: toVector(coordinates, along, across, height), normal: up }))
  })
  // The corners 0 to 3 are at the bottom, and 4 to 7 above them.
  const sides = [0, 1, 2, 3].flatMap((corner): Triangle[] => {
    const nextCorner = (corner + 1) % 4
    return [
      [corner, nextCorner, nextCorner + 4],
      [corner, nextCorner + 4, corner + 4],
    ]
  })
  const top: Triangle[] = [
    [4, 5, 6],
    [4, 6, 7],
  ]
  return { color: materialColor, corners, triangles: [...sides, ...top] }
}
