/**
 * The symbols of furniture in floor plans: the furniture as seen from above. The centre of each symbol is at 0, 0, and
 * its front points upwards.
 */

import { type Point, rectangleCorners } from '../organisation/geometry.ts'
import { type FurnitureType, furnitureTypes } from '../organisation/plan/furniture.ts'

interface FurnitureSymbol {
  outline: Point[]
  /** The lines inside the outline. */
  details: Point[][]
}

interface Size {
  width: number
  depth: number
}

type DrawOutline = (size: Size) => Point[]
type DrawDetails = (size: Size) => Point[][]

export function furnitureSymbol(type: FurnitureType): FurnitureSymbol {
  const size = furnitureTypes[type]
  const drawOutline = outlineDrawers[type] ?? centeredRectangle
  const drawDetails = detailDrawers[type]
  return { outline: drawOutline(size), details: drawDetails?.(size) ?? [] }
}

const closeLine = (corners: Point[]) => [...corners, corners[0]!]

function centeredRectangle({ width, depth }: Size): Point[] {
  return rectangleCorners({ left: -width / 2, bottom: -depth / 2, right: width / 2, top: depth / 2 })
}

const horizontalLine = (y: number, halfWidth: number): Point[] => [
  { x: -halfWidth, y },
  { x: halfWidth, y },
]

/** Returns a part of an ellipse, counter-clockwise. The angles are in degrees. */
function ellipseArc(size: Size, center: Point, startAngle: number, endAngle: number, stepCount: number): Point[] {
  return Array.from({ length: stepCount + 1 }, (_, step) => {
    const degrees = startAngle + ((endAngle - startAngle) * step) / stepCount
    const radians = (degrees * Math.PI) / 180
    return {
      x: center.x + (size.width / 2) * Math.cos(radians),
      y: center.y + (size.depth / 2) * Math.sin(radians),
    }
  })
}

/** Returns an ellipse with twelve corners. */
function ellipse(size: Size, center: Point = { x: 0, y: 0 }): Point[] {
  return ellipseArc(size, center, 0, 330, 11)
}

function roundedRectangle({ width, depth }: Size, radius: number): Point[] {
  const [x, y] = [width / 2 - radius, depth / 2 - radius]
  const roundCorner = (center: Point, startAngle: number) =>
    ellipseArc({ width: 2 * radius, depth: 2 * radius }, center, startAngle, startAngle + 90, 4)
  return [
    ...roundCorner({ x, y }, 0),
    ...roundCorner({ x: -x, y }, 90),
    ...roundCorner({ x: -x, y: -y }, 180),
    ...roundCorner({ x, y: -y }, 270),
  ]
}

/** Draws the cistern at the wall, and the bowl in front of it. */
function toiletOutline({ width, depth }: Size): Point[] {
  const bowlSize = { width: width * 0.85, depth: depth * 1.1 }
  const bowl = ellipseArc(bowlSize, { x: 0, y: -depth * 0.05 }, 0, 180, 8)
  const back = -depth / 2
  const cisternFront = -depth * 0.2
  const cisternSide = width / 2
  const bowlSide = width * 0.3
  return [
    { x: -cisternSide, y: back },
    { x: cisternSide, y: back },
    { x: cisternSide, y: cisternFront },
    { x: bowlSide, y: cisternFront },
    ...bowl,
    { x: -bowlSide, y: cisternFront },
    { x: -cisternSide, y: cisternFront },
  ]
}

const drawDiagonals: DrawDetails = size => {
  const [a, b, c, d] = centeredRectangle(size) as [Point, Point, Point, Point]
  return [
    [a, c],
    [b, d],
  ]
}

const drawDiagonal: DrawDetails = size => drawDiagonals(size).slice(0, 1)

const drawPillowAndBlanket: DrawDetails = ({ width, depth }) => {
  const back = -depth / 2
  const pillow = rectangleCorners({ left: -width * 0.38, bottom: back + 0.08, right: width * 0.38, top: back + 0.42 })
  const blanketEdge = horizontalLine(back + 0.55, width / 2)
  return [closeLine(pillow), blanketEdge]
}

const drawBackrest: DrawDetails = ({ width, depth }) => [horizontalLine(-depth / 2 + 0.1, width / 2 - 0.04)]

/** Draws the inner edges of the backrest and armrests, and the gap between the two cushions. */
const drawSofa: DrawDetails = ({ width, depth }) => {
  const front = depth / 2
  const backrest = -depth / 2 + 0.22
  const armrest = width / 2 - 0.18
  return [
    [
      { x: -armrest, y: front },
      { x: -armrest, y: backrest },
      { x: armrest, y: backrest },
      { x: armrest, y: front },
    ],
    [
      { x: 0, y: backrest },
      { x: 0, y: front },
    ],
  ]
}

const drawBasin: DrawDetails = ({ width, depth }) => {
  const basin = ellipse({ width: width * 0.72, depth: depth * 0.6 }, { x: 0, y: 0.02 })
  return [closeLine(basin)]
}

/** Draws the sink on the left, and the four plates of the cooker on the right. */
const drawSinkAndCooker: DrawDetails = ({ width }) => {
  const left = -width / 2
  const sink = rectangleCorners({ left: left + 0.12, bottom: -0.2, right: left + 0.62, top: 0.18 })
  const plateCenters = [
    { x: 0.3, y: -0.12 },
    { x: 0.3, y: 0.12 },
    { x: 0.62, y: -0.12 },
    { x: 0.62, y: 0.12 },
  ]
  const plates = plateCenters.map(center => ellipse({ width: 0.18, depth: 0.18 }, center))
  return [sink, ...plates].map(closeLine)
}

const drawShowerDrain: DrawDetails = size => [...drawDiagonals(size), closeLine(ellipse({ width: 0.12, depth: 0.12 }))]

/** The functions that draw the outlines of furniture types. The outlines of all other types are rectangles. */
const outlineDrawers: Partial<Record<FurnitureType, DrawOutline>> = {
  'Office chair': size => roundedRectangle(size, 0.2),
  Chair: size => roundedRectangle(size, 0.12),
  'Meeting table': size => roundedRectangle(size, 0.25),
  Sofa: size => roundedRectangle(size, 0.12),
  Toilet: toiletOutline,
  'Fire extinguisher': size => ellipse(size),
}

const detailDrawers: Partial<Record<FurnitureType, DrawDetails>> = {
  'Office chair': drawBackrest,
  Chair: drawBackrest,
  Bookcase: drawDiagonal,
  Shelving: drawDiagonals,
  Switchboard: drawDiagonal,
  Refrigerator: drawDiagonal,
  Bed: drawPillowAndBlanket,
  'Examination couch': drawPillowAndBlanket,
  Sofa: drawSofa,
  Washbasin: drawBasin,
  Shower: drawShowerDrain,
  'Kitchen unit': drawSinkAndCooker,
}
