/**
 * The surfaces and solids of which the 3D models consist. Lengths are in metres, and z points upwards. The front of a
 * piece of furniture points to +y.
 */

import { boundsOf, type Point, rectangleCorners } from '../organisation/geometry.ts'
import type { Vector3 } from './graphModel.ts'

export interface Corner {
  position: Vector3
  normal: Vector3
  /** The texture coordinates. Only surfaces with a texture have them. */
  texture?: Point
}

/** The indices of three corners, counter-clockwise as seen from the front. */
export type Triangle = [number, number, number]

export interface Surface {
  corners: Corner[]
  triangles: Triangle[]
  /** A colour such as "#ff8000", or `materialColor`. */
  color: string
}

/** The `color` of surfaces that show the colour of their material. */
export const materialColor = ''

/** A position (x, y and z) or a size (width, depth and height). */
export type Triple = readonly [x: number, y: number, z: number]

export const up: Vector3 = { x: 0, y: 0, z: 1 }

export const vector = (x: number, y: number, z: number): Vector3 => ({ x, y, z })

/** Converts points of a floor plan to positions at this height. */
export const atHeight = (points: readonly Point[], height: number): Vector3[] =>
  points.map(({ x, y }) => vector(x, y, height))

/** Creates a flat surface. It must be convex, and its corners must be counter-clockwise as seen from the front. */
export function flatSurface(
  color: string,
  positions: readonly Vector3[],
  normal: Vector3 = normalOf(positions),
): Surface {
  return {
    color,
    corners: positions.map(position => ({ position, normal })),
    triangles: triangulateConvex(positions.map((_, index) => index)),
  }
}

/** Divides a convex polygon into triangles that all share its first corner. */
function triangulateConvex([first, ...others]: number[]): Triangle[] {
  return others.slice(1).map((corner, index) => [first!, others[index]!, corner])
}

/** Returns the direction that is perpendicular to the first two edges of a surface, with the length 1. */
function normalOf([a, b, c]: readonly Vector3[]): Vector3 {
  const first = vector(b!.x - a!.x, b!.y - a!.y, b!.z - a!.z)
  const second = vector(c!.x - b!.x, c!.y - b!.y, c!.z - b!.z)
  const crossProduct = vector(
    first.y * second.z - first.z * second.y,
    first.z * second.x - first.x * second.z,
    first.x * second.y - first.y * second.x,
  )
  return normalize(crossProduct)
}

/** Returns the vector with the same direction and the length 1. */
export function normalize({ x, y, z }: Vector3): Vector3 {
  const length = Math.hypot(x, y, z) || 1
  return vector(x / length, y / length, z / length)
}

/** Creates a box without its bottom. `position` is the centre of the bottom. */
export function box(color: string, size: Triple, position: Triple): Surface[] {
  return [...boxSides(color, size, position), boxTop(color, size, position)]
}

export function boxSides(color: string, [width, depth, height]: Triple, [x, y, z]: Triple): Surface[] {
  const outline = rectangleOutline(width, depth, [x, y])
  const bottom = atHeight(outline, z)
  const top = atHeight(outline, z + height)
  return outline.map((_, index) => {
    const next = (index + 1) % outline.length
    return flatSurface(color, [bottom[index]!, bottom[next]!, top[next]!, top[index]!])
  })
}

export function boxTop(color: string, [width, depth, height]: Triple, [x, y, z]: Triple): Surface {
  return flatSurface(color, atHeight(rectangleOutline(width, depth, [x, y]), z + height), up)
}

/** Creates a box with its bottom, for shelves and other things that can be seen from below. */
export function closedBox(color: string, size: Triple, position: Triple): Surface[] {
  const [width, depth] = size
  const [x, y, z] = position
  const bottomCorners = atHeight(rectangleOutline(width, depth, [x, y]), z).reverse()
  return [...box(color, size, position), flatSurface(color, bottomCorners)]
}

/**
 * Creates a solid with smooth sides and a flat top from its outline. `bevel` is the width and height of the bevelled
 * edge around the top.
 */
export function extrude(color: string, outline: readonly Point[], bottom: number, top: number, bevel = 0): Surface {
  const sideNormals = cornerNormalsOf(outline)
  const createRing = (height: number, inset: number, normals: readonly Vector3[]): Corner[] =>
    outline.map(({ x, y }, index) => {
      const outward = sideNormals[index]!
      return { position: vector(x - outward.x * inset, y - outward.y * inset, height), normal: normals[index]! }
    })
  const corners = [
    ...createRing(bottom, 0, sideNormals),
    ...createRing(top - bevel, 0, sideNormals),
    ...createRing(top, bevel, Array<Vector3>(outline.length).fill(up)),
  ]
  const ringSize = outline.length
  const topCorners = outline.map((_, index) => 2 * ringSize + index)
  const triangles = [
    ...trianglesBetweenRings(0, ringSize),
    ...(bevel > 0 ? trianglesBetweenRings(1, ringSize) : []),
    ...triangulateConvex(topCorners),
  ]
  return { color, corners, triangles }
}

/** Returns for each corner the horizontal direction that points away from the polygon. */
function cornerNormalsOf(outline: readonly Point[]): Vector3[] {
  return outline.map((_, index) => {
    const previous = outline.at(index - 1)!
    const next = outline[(index + 1) % outline.length]!
    return normalize(vector(next.y - previous.y, previous.x - next.x, 0))
  })
}

/** Creates the triangles between a ring of corners and the next ring above it. */
function trianglesBetweenRings(ring: number, ringSize: number): Triangle[] {
  return Array.from({ length: ringSize }, (_, index) => index).flatMap((index): Triangle[] => {
    const a = ring * ringSize + index
    const b = ring * ringSize + ((index + 1) % ringSize)
    const aboveA = a + ringSize
    const aboveB = b + ringSize
    return [
      [a, b, aboveB],
      [a, aboveB, aboveA],
    ]
  })
}

type Center = readonly [x: number, y: number]

function rectangleOutline(width: number, depth: number, [x, y]: Center): Point[] {
  return rectangleCorners({
    left: x - width / 2,
    bottom: y - depth / 2,
    right: x + width / 2,
    top: y + depth / 2,
  })
}

export function ellipseOutline(width: number, depth: number, [x, y]: Center, cornerCount = 12): Point[] {
  return Array.from({ length: cornerCount }, (_, index) => {
    const angle = (index / cornerCount) * 2 * Math.PI
    return { x: x + (width / 2) * Math.cos(angle), y: y + (depth / 2) * Math.sin(angle) }
  })
}

/** Returns a rectangle with rounded corners, each of which consists of three points. */
export function roundedRectangleOutline(width: number, depth: number, [x, y]: Center, radius: number): Point[] {
  const roundCorner = (signX: 1 | -1, signY: 1 | -1, startAngle: number) =>
    [0, 45, 90].map(angle => {
      const radians = ((startAngle + angle) * Math.PI) / 180
      return {
        x: x + signX * (width / 2 - radius) + radius * Math.cos(radians),
        y: y + signY * (depth / 2 - radius) + radius * Math.sin(radians),
      }
    })
  return [...roundCorner(1, -1, -90), ...roundCorner(1, 1, 0), ...roundCorner(-1, 1, 90), ...roundCorner(-1, -1, 180)]
}

/** Creates a box with rounded corners and a soft top edge, such as a cushion, a mattress or a seat. */
export function cushion(color: string, [width, depth, height]: Triple, [x, y, z]: Triple, radius = 0.05): Surface {
  const shorterSide = Math.min(width, depth)
  const cornerRadius = Math.min(radius, 0.4 * shorterSide)
  const bevel = Math.min(0.8 * cornerRadius, shorterSide - 2 * cornerRadius, height / 2)
  return extrude(color, roundedRectangleOutline(width, depth, [x, y], cornerRadius), z, z + height, bevel)
}

export function cylinder(color: string, diameter: number, height: number, [x, y, z]: Triple, cornerCount = 8): Surface {
  return extrude(color, ellipseOutline(diameter, diameter, [x, y], cornerCount), z, z + height)
}

/**
 * Tilts a surface around the axis through `pivot` that runs from left to right. Positive angles tilt it to the back.
 */
export function tilt(surface: Surface, degrees: number, pivot: { y: number; z: number }): Surface {
  const sine = Math.sin((degrees * Math.PI) / 180)
  const cosine = Math.cos((degrees * Math.PI) / 180)
  const rotate = ({ x, y, z }: Vector3) => vector(x, y * cosine - z * sine, y * sine + z * cosine)
  const corners = surface.corners.map(corner => {
    const { x, y, z } = corner.position
    const rotated = rotate(vector(x, y - pivot.y, z - pivot.z))
    const position = vector(rotated.x, rotated.y + pivot.y, rotated.z + pivot.z)
    return { ...corner, position, normal: rotate(corner.normal) }
  })
  return { ...surface, corners }
}

/** Adds texture coordinates, so that the texture covers the surface once as seen from above. */
export function addTexture(surface: Surface): Surface {
  const { left, bottom, right, top } = boundsOf(surface.corners.map(({ position }) => position))
  const corners = surface.corners.map(corner => {
    const { x, y } = corner.position
    return { ...corner, texture: { x: (x - left) / (right - left), y: (y - bottom) / (top - bottom) } }
  })
  return { ...surface, corners }
}

/** Mirrors a surface, so that its left side is on the right. */
export function mirror(surface: Surface): Surface {
  const negateX = ({ x, y, z }: Vector3) => vector(-x, y, z)
  return {
    ...surface,
    corners: surface.corners.map(corner => ({
      ...corner,
      position: negateX(corner.position),
      normal: negateX(corner.normal),
    })),
    // Mirroring makes the corners of triangles clockwise. Exchanging two of them makes them counter-clockwise again.
    triangles: surface.triangles.map(([a, b, c]) => [a, c, b]),
  }
}
