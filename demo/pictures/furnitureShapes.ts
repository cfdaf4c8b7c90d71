/** Furniture seen from above, as architects draw it: around its middle, with its front upwards. */
import { boxOutline, type Point } from '../organisation/geometry.ts'
import { type FurnitureType, furnitureTypes } from '../organisation/plan/furniture.ts'

interface FurnitureShape {
  outline: Point[]
  /** Lines within the outline. */
  details: Point[][]
}

interface Size {
  width: number
  depth: number
}

type Lines = (size: Size) => Point[][]

const box = (left: number, bottom: number, right: number, top: number) => boxOutline({ left, bottom, right, top })
const closedBox = (left: number, bottom: number, right: number, top: number) => closed(box(left, bottom, right, top))
/**
 * Repeats the first corner at the end, so that a line through the points returns to its start. An
 * empty list would give one undefined element.
 */
const closed = (corners: Point[]) => [...corners, corners[0]!]
const level = (y: number, halfWidth: number): Point[] => [
  { x: -halfWidth, y },
  { x: halfWidth, y },
]

/** Part of an ellipse, counter-clockwise from one angle to another, in degrees. */
function arc({ width, depth }: Size, middle: Point, from: number, to: number, steps: number): Point[] {
  return Array.from({ length: steps + 1 }, (_, index) => {
    // Both ends are included, so there are steps + 1 points. With 0 steps the division would give
    // NaN.
    const angle = ((from + ((to - from) * index) / steps) * Math.PI) / 180
    return { x: middle.x + (width / 2) * Math.cos(angle), y: middle.y + (depth / 2) * Math.sin(angle) }
  })
}

/**
 * Stops at 330 degrees: 12 points, 30 degrees apart, without the first one again at 360. Details
 * that need a complete ring pass the result to closed.
 */
const oval = (width: number, depth: number, middle: Point = { x: 0, y: 0 }) => arc({ width, depth }, middle, 0, 330, 11)

/** A rectangle with round corners. */
function rounded({ width, depth }: Size, radius: number): Point[] {
  // The middle of the top right corner's arc; changed signs give the other three. A radius above
  // half the width or depth would make x or y negative, and the corners would cross.
  const [x, y] = [width / 2 - radius, depth / 2 - radius]
  const corner = (middle: Point, from: number) =>
    arc({ width: 2 * radius, depth: 2 * radius }, middle, from, from + 90, 4)
  return [
    ...corner({ x, y }, 0),
    ...corner({ x: -x, y }, 90),
    ...corner({ x: -x, y: -y }, 180),
    ...corner({ x, y: -y }, 270),
  ]
}

const cross: Lines = ({ width, depth }) => {
  // Joining a with c and b with d gives diagonals only if box lists its corners in order around
  // the rectangle.
  const [a, b, c, d] = box(-width / 2, -depth / 2, width / 2, depth / 2) as [Point, Point, Point, Point]
  return [
    [a, c],
    [b, d],
  ]
}
const diagonal: Lines = size => cross(size).slice(0, 1)

/** A pillow at the back, and the edge of the cover. */
const bedding: Lines = ({ width, depth }) => [
  closedBox(-width * 0.38, -depth / 2 + 0.08, width * 0.38, -depth / 2 + 0.42),
  level(-depth / 2 + 0.55, width / 2),
]

const backrest: Lines = ({ width, depth }) => [level(-depth / 2 + 0.1, width / 2 - 0.04)]

const upholstery: Lines = ({ width, depth }) => [
  [
    { x: -width / 2 + 0.18, y: depth / 2 },
    { x: -width / 2 + 0.18, y: -depth / 2 + 0.22 },
    { x: width / 2 - 0.18, y: -depth / 2 + 0.22 },
    { x: width / 2 - 0.18, y: depth / 2 },
  ],
  [
    { x: 0, y: -depth / 2 + 0.22 },
    { x: 0, y: depth / 2 },
  ],
]

const basin: Lines = ({ width, depth }) => [closed(oval(width * 0.72, depth * 0.6, { x: 0, y: 0.02 }))]

/** The cistern at the wall, and the bowl before it. */
function toilet({ width, depth }: Size): Point[] {
  const back = -depth / 2
  // Runs from right to left, which continues the order of the corners around it. Its middle is at
  // -0.05 of the depth and it reaches 0.55 further, so its tip is at 0.5, on the front edge.
  const bowl = arc({ width: width * 0.85, depth: depth * 1.1 }, { x: 0, y: -depth * 0.05 }, 0, 180, 8)
  const front = -depth * 0.2
  const [cistern, neck] = [width / 2, width * 0.3]
  return [
    { x: -cistern, y: back },
    { x: cistern, y: back },
    { x: cistern, y: front },
    { x: neck, y: front },
    ...bowl,
    { x: -neck, y: front },
    { x: -cistern, y: front },
  ]
}

/**
 * The sink keeps its distance from the left edge: with a width of 2 it reaches from -0.88 to
 * -0.38. The four rings have fixed places up to x = 0.71, so they only fit if the width is at
 * least 1.42.
 */
const sinkAndHob: Lines = ({ width }) => [
  closedBox(-width / 2 + 0.12, -0.2, -width / 2 + 0.62, 0.18),
  ...[0.3, 0.62].flatMap(x => [-0.12, 0.12].map(y => closed(oval(0.18, 0.18, { x, y })))),
]

const drain: Lines = size => [...cross(size), closed(oval(0.12, 0.12))]

/**
 * The constants used here must be declared above, because the table reads them while the module
 * loads.
 */
const details: Partial<Record<FurnitureType, Lines>> = {
  'Office chair': backrest,
  Chair: backrest,
  Bookcase: diagonal,
  Shelving: cross,
  Switchboard: diagonal,
  Refrigerator: diagonal,
  Bed: bedding,
  'Examination couch': bedding,
  Sofa: upholstery,
  Washbasin: basin,
  Shower: drain,
  'Kitchen unit': sinkAndHob,
}

const outlines: Partial<Record<FurnitureType, (size: Size) => Point[]>> = {
  'Office chair': size => rounded(size, 0.2),
  Chair: size => rounded(size, 0.12),
  'Meeting table': size => rounded(size, 0.25),
  Sofa: size => rounded(size, 0.12),
  Toilet: toilet,
  'Fire extinguisher': ({ width, depth }) => oval(width, depth),
}

/**
 * A type without an entry in outlines becomes a plain box, and one without an entry in details
 * gets no inner lines.
 */
export function furnitureShape(type: FurnitureType): FurnitureShape {
  const size = furnitureTypes[type]
  const { width, depth } = size
  return {
    outline: outlines[type]?.(size) ?? box(-width / 2, -depth / 2, width / 2, depth / 2),
    details: details[type]?.(size) ?? [],
  }
}
