/** The flat shapes of a floor's rooms, and the rings around what is selected. */
import type { Vector2Like } from 'three'
import { outlinesOf, type RoomOutline } from '../geometry/outlines.ts'
import { addPolygon, newTriangles, type Triangles } from '../geometry/triangles.ts'

export function roomFloor(room: RoomOutline): Triangles {
  return flat(room, false)
}

/** Seen only from below: a ceiling for who walks through the floor. */
export function roomCeiling(room: RoomOutline): Triangles {
  return flat(room, true)
}

function flat(room: RoomOutline, facesDown: boolean): Triangles {
  const triangles = newTriangles()
  const [outer, ...holes] = outlinesOf(room)
  addPolygon(triangles, outer, holes, 0, facesDown)
  return triangles
}

/** How wide a ring is for a size. */
export type RingWidth = (size: number) => number

const smallestRing = 1
const ringSides = 48

export interface Ring {
  outer: Vector2Like[]
  inner: Vector2Like[]
}

export function selectionRing(
  { x, y }: Vector2Like,
  sizeX: number | undefined,
  sizeY: number | undefined,
  widthOf: RingWidth,
): Ring {
  const sizes = [sizeX, sizeY].map(size => Math.max(size ?? 0, smallestRing))
  const edge = (widths: number[]) => {
    const [radiusX, radiusY] = sizes.map((size, axis) => size / 2 - widths[axis]!)
    return Array.from({ length: ringSides }, (_, side) => {
      const angle = (side / ringSides) * 2 * Math.PI
      return { x: x + radiusX! * Math.cos(angle), y: y + radiusY! * Math.sin(angle) }
    })
  }
  return { outer: edge([0, 0]), inner: edge(sizes.map(widthOf)) }
}
