/** Surfaces and solids, from which everything in a model is put together. Metres, z upwards. */
import type { Point } from '../organisation/geometry.ts'
import type { Vector3 } from './graphModel.ts'

export interface Corner {
  at: Vector3
  normal: Vector3
  /** The place in the texture, for textured surfaces. */
  texture?: Point
}

/** Triangles name their corners by their places in the list, counter-clockwise seen from outside. */
export interface Surface {
  corners: Corner[]
  triangles: [number, number, number][]
  color: string
}

export const up: Vector3 = { x: 0, y: 0, z: 1 }

export const vector = (x: number, y: number, z: number): Vector3 => ({ x, y, z })

/** A flat, convex surface. */
export function flat(color: string, points: readonly Vector3[], normal = normalOf(points)): Surface {
  return {
    color,
    corners: points.map(at => ({ at, normal })),
    triangles: fan(points.map((_, index) => index)),
  }
}

function fan([first, ...others]: number[]): [number, number, number][] {
  return others.slice(1).map((corner, index) => [first!, others[index]!, corner])
}

function normalOf([a, b, c]: readonly Vector3[]): Vector3 {
  const one = vector(b!.x - a!.x, b!.y - a!.y, b!.z - a!.z)
  const two = vector(c!.x - b!.x, c!.y - b!.y, c!.z - b!.z)
  return unit(vector(one.y * two.z - one.z * two.y, one.z * two.x - one.x * two.z, one.x * two.y - one.y * two.x))
}

export function unit({ x, y, z }: Vector3): Vector3 {
  const length = Math.hypot(x, y, z) || 1
  return vector(x / length, y / length, z / length)
}

type Triple = readonly [number, number, number]

/** A box without an underside, which nobody sees. `size` is width, depth and height, `at` the middle of its foot. */
export function box(color: string, [width, depth, height]: Triple, [x, y, z]: Triple): Surface[] {
  const [left, right, front, back] = [x - width / 2, x + width / 2, y + depth / 2, y - depth / 2]
  const top = z + height
  const corners = (level: number) => [
    vector(left, back, level),
    vector(right, back, level),
    vector(right, front, level),
    vector(left, front, level),
  ]
  const low = corners(z)
  const high = corners(top)
  const sides = low.map((corner, index) => {
    const next = (index + 1) % 4
    return flat(color, [corner, low[next]!, high[next]!, high[index]!])
  })
  return [...sides, flat(color, high, up)]
}

/** A box that also shows its underside: a shelf, a table top seen from a low place. */
export function board(color: string, size: Triple, at: Triple): Surface[] {
  const [width, depth] = [size[0] / 2, size[1] / 2]
  const [x, y, z] = at
  const under = [
    vector(x - width, y + depth, z),
    vector(x + width, y + depth, z),
    vector(x + width, y - depth, z),
    vector(x - width, y - depth, z),
  ]
  return [...box(color, size, at), flat(color, under)]
}

/** Rises from an outline with smooth sides, and is rounded off towards its top by `softness`. */
export function rounded(color: string, outline: readonly Point[], bottom: number, top: number, softness = 0): Surface {
  const count = outline.length
  const outward = outline.map((_, index) => {
    const before = outline[(index + count - 1) % count]!
    const after = outline[(index + 1) % count]!
    return unit(vector(after.y - before.y, before.x - after.x, 0))
  })
  const ring = (level: number, inset: number, normalAt: (index: number) => Vector3): Corner[] =>
    outline.map(({ x, y }, index) => {
      const { x: outX, y: outY } = outward[index]!
      return { at: vector(x - outX * inset, y - outY * inset, level), normal: normalAt(index) }
    })
  const rings = [
    ring(bottom, 0, index => outward[index]!),
    ring(top - softness, 0, index => outward[index]!),
    ring(top, softness, () => up),
  ]
  const triangles: [number, number, number][] = []
  for (const level of softness > 0 ? [0, 1] : [0]) {
    for (let index = 0; index < count; index++) {
      const [a, b] = [level * count + index, level * count + ((index + 1) % count)]
      triangles.push([a, b, b + count], [a, b + count, a + count])
    }
  }
  triangles.push(...fan(outline.map((_, index) => 2 * count + index)))
  return { color, corners: rings.flat(), triangles }
}

export function ellipse(width: number, depth: number, [x, y]: readonly [number, number], sides = 12): Point[] {
  return Array.from({ length: sides }, (_, index) => {
    const angle = (index / sides) * 2 * Math.PI
    return { x: x + (width / 2) * Math.cos(angle), y: y + (depth / 2) * Math.sin(angle) }
  })
}

/** A rectangle with round corners. */
export function roundRectangle(width: number, depth: number, [x, y]: readonly [number, number], radius: number) {
  const middles = [
    [1, -1, -90],
    [1, 1, 0],
    [-1, 1, 90],
    [-1, -1, 180],
  ] as const
  return middles.flatMap(([right, front, from]) =>
    [0, 45, 90].map(turn => {
      const angle = ((from + turn) * Math.PI) / 180
      return {
        x: x + right * (width / 2 - radius) + radius * Math.cos(angle),
        y: y + front * (depth / 2 - radius) + radius * Math.sin(angle),
      }
    }),
  )
}

/** A box with round corners and a soft top: a cushion, a mattress, a seat. */
export function soft(color: string, [width, depth, height]: Triple, [x, y, z]: Triple, radius = 0.05): Surface {
  const thickness = Math.min(width, depth)
  const bend = Math.min(radius, 0.4 * thickness)
  const softness = Math.min(0.8 * bend, thickness - 2 * bend, height / 2)
  return rounded(color, roundRectangle(width, depth, [x, y], bend), z, z + height, softness)
}

export function cylinder(color: string, width: number, height: number, [x, y, z]: Triple, sides = 8): Surface {
  return rounded(color, ellipse(width, width, [x, y], sides), z, z + height)
}

/** Turned about the line through `at` that runs to the right; positive angles lean it to the back. */
export function leaning(surface: Surface, degrees: number, at: { y: number; z: number }): Surface {
  const sine = Math.sin((degrees * Math.PI) / 180)
  const cosine = Math.cos((degrees * Math.PI) / 180)
  const turn = ({ x, y, z }: Vector3) => vector(x, y * cosine - z * sine, y * sine + z * cosine)
  return {
    ...surface,
    corners: surface.corners.map(({ at: place, normal, ...rest }) => {
      const turned = turn(vector(place.x, place.y - at.y, place.z - at.z))
      return { ...rest, at: vector(turned.x, turned.y + at.y, turned.z + at.z), normal: turn(normal) }
    }),
  }
}

export function moved(surface: Surface, { x, y, z }: Vector3): Surface {
  const corners = surface.corners.map(corner => ({
    ...corner,
    at: vector(corner.at.x + x, corner.at.y + y, corner.at.z + z),
  }))
  return { ...surface, corners }
}

/** Lays a texture over the surface, as seen from above. */
export function textured(surface: Surface): Surface {
  const xs = surface.corners.map(({ at }) => at.x)
  const ys = surface.corners.map(({ at }) => at.y)
  const share = (value: number, all: number[]) => (value - Math.min(...all)) / (Math.max(...all) - Math.min(...all))
  const corners = surface.corners.map(corner => ({
    ...corner,
    texture: { x: share(corner.at.x, xs), y: share(corner.at.y, ys) },
  }))
  return { ...surface, corners }
}

/** Left and right exchanged. */
export function mirrored({ corners, triangles, ...rest }: Surface): Surface {
  const other = ({ x, y, z }: Vector3) => vector(-x, y, z)
  return {
    ...rest,
    corners: corners.map(({ at, normal, ...corner }) => ({ ...corner, at: other(at), normal: other(normal) })),
    triangles: triangles.map(([a, b, c]) => [a, c, b]),
  }
}
