/** The flat shapes of a floor's rooms, and the rings around what is selected. */
import type { FloorWorkspaceInfo, Outline } from '../../catalogue/records.ts'
import { addFlat, newTriangles, type Triangles } from '../geometry/triangles.ts'

type RoomOutline = Pick<FloorWorkspaceInfo, 'outline' | 'outlineHoles'>

export function roomFloor(room: RoomOutline): Triangles {
  return flat(room, false)
}

/** Seen only from below: a ceiling for who walks through the floor. */
export function roomCeiling(room: RoomOutline): Triangles {
  return flat(room, true)
}

function flat({ outline, outlineHoles = [] }: RoomOutline, facesDown: boolean): Triangles {
  const triangles = newTriangles()
  const holes = outlineHoles.map(({ coords }) => coords)
  addFlat(triangles, outline?.coords ?? [], holes, 0, facesDown)
  return triangles
}

/** From point to point; closed where the outline is. */
export function lineAlong(outline: Outline | undefined, height: number): number[] {
  return (outline?.coords ?? []).flatMap(({ x, y }) => [x, y, height])
}

/** How wide a ring is for a size. */
export type RingWidth = (size: number) => number

const smallestRing = 1
const ringSides = 48

/** A flat ring around the origin. */
export function selectionRing(sizeX: number | undefined, sizeY: number | undefined, widthOf: RingWidth): Triangles {
  const radii = [sizeX, sizeY].map(size => {
    const whole = Math.max(size ?? 0, smallestRing)
    return { outer: whole / 2, inner: whole / 2 - widthOf(whole) }
  })
  const ring = (edge: 'outer' | 'inner') =>
    Array.from({ length: ringSides }, (_, side) => {
      const angle = (side / ringSides) * 2 * Math.PI
      return { x: radii[0]![edge] * Math.cos(angle), y: radii[1]![edge] * Math.sin(angle) }
    })
  const triangles = newTriangles()
  addFlat(triangles, ring('outer'), [ring('inner')], 0)
  return triangles
}
