/** Creates the labels of rooms. A label consists of the room's name and, below it, the room's area. */

import type { Vector2Like } from 'three'
import type { FloorWorkspaceInfo } from '../../catalogue/records.ts'
import type { FloorTextBlock, TextLine } from '../building/textBlocks.ts'
import { hasCoordinates, outlinesOf } from '../geometry/outlines.ts'
import { capitalHeight } from '../model/glyphs.ts'

/**
 * The height of the labels above the floor, in metres. It is about half the height of the walls, so that a label seems
 * to be inside its room even if the camera looks from the side.
 */
const labelHeight = 1.3

/**
 * Creates the labels of all rooms that have a position. `measureWidth` returns the width of a text with font size 1.
 */
export function createRoomLabels(
  rooms: readonly FloorWorkspaceInfo[],
  measureWidth: (text: string) => number,
): FloorTextBlock[] {
  const labels: FloorTextBlock[] = []
  for (const room of rooms) {
    const position = room.utilityCoord
    if (hasCoordinates(position)) labels.push(createRoomLabel(room, position, measureWidth))
  }
  return labels
}

/** The font sizes of the upper and the lower text in a label, relative to the result of `fontSizeFor`. */
const titleScale = 1.3
const subtitleScale = 0.8

function createRoomLabel(
  room: FloorWorkspaceInfo,
  { x, y }: Vector2Like,
  measureWidth: (text: string) => number,
): FloorTextBlock {
  const [title, subtitle] = textsOf(room)
  const fontSize = fontSizeFor(room.netarea)
  const maxSizeOf = (text: string | null) => maxFontSizeIn(room, { x, y }, measureWidth(text ?? ''))
  const titleLine = createScalableLine(title, titleScale * fontSize, maxSizeOf(title))
  const subtitleLine = { text: subtitle, fontSize: Math.min(subtitleScale * fontSize, maxSizeOf(subtitle)) }
  return { x, y, z: labelHeight, textLines: [titleLine, subtitleLine] }
}

/** Creates a line of text that is enlarged up to `maxFontSize` to stay readable from far away. */
function createScalableLine(text: string | null, preferredFontSize: number, maxFontSize: number): TextLine {
  const fontSize = Math.min(preferredFontSize, maxFontSize)
  const maxScale = maxFontSize / fontSize
  return { text, fontSize, maxScale: Number.isFinite(maxScale) ? maxScale : 1 }
}

/** Returns the name and the area of a room, or the area and null if the room has no name. */
function textsOf(room: FloorWorkspaceInfo): [title: string | null, subtitle: string | null] {
  // Some servers send areas as strings, and names such as 101 as numbers.
  const name = String(room.name ?? '')
  const area = Number.parseFloat(String(room.grossarea))
  const areaText = Number.isNaN(area) ? null : `${area.toFixed(2)} kvm`
  const hasName = name.trim() !== ''
  return hasName ? [name, areaText] : [areaText, null]
}

const smallRoom = { area: 3, fontSize: 0.2 }
const largeRoom = { area: 50, fontSize: 0.8 }

/** Returns the font size for a room's label, in metres. Larger rooms have larger labels. */
export function fontSizeFor(area: number | null | undefined): number {
  const position = ((area ?? 0) - smallRoom.area) / (largeRoom.area - smallRoom.area)
  const clampedPosition = Math.min(Math.max(position, 0), 1)
  return smallRoom.fontSize + (largeRoom.fontSize - smallRoom.fontSize) * clampedPosition
}

/** The fractions of a room's width and depth that a text can take up. */
const usableFraction = { width: 0.9, depth: 0.5 }

/**
 * Returns the largest font size at which a text fits into a room, or Infinity if the room has no outline. Only the
 * walls around the text count, because a corridor may be wider elsewhere.
 */
function maxFontSizeIn(room: FloorWorkspaceInfo, textCentre: Vector2Like, textWidth: number): number {
  const spaceAtFontSize1: Rectangle = {
    centre: textCentre,
    width: textWidth / usableFraction.width,
    depth: capitalHeight / usableFraction.depth,
  }
  let maxFontSize = Infinity
  for (const corners of outlinesOf(room)) {
    for (const [index, wallEnd] of corners.entries()) {
      const wallStart = corners.at(index - 1)!
      maxFontSize = Math.min(maxFontSize, maxScaleBesideWall(spaceAtFontSize1, wallStart, wallEnd))
    }
  }
  return maxFontSize
}

interface Rectangle {
  centre: Vector2Like
  width: number
  depth: number
}

/** Returns the factor by which a rectangle can be enlarged about its centre before it touches a wall. */
function maxScaleBesideWall(rectangle: Rectangle, wallStart: Vector2Like, wallEnd: Vector2Like): number {
  const start = toRectangleCoordinates(rectangle, wallStart)
  const end = toRectangleCoordinates(rectangle, wallEnd)
  // While the rectangle grows, its corners move along the diagonals. The first contact with the wall is at one of these
  // corners, or at an end of the wall.
  const scaleAtCorners = Math.min(
    scaleToReachOnDiagonal('rising', start, end),
    scaleToReachOnDiagonal('falling', start, end),
  )
  return Math.min(scaleToReach(start), scaleToReach(end), scaleAtCorners)
}

/** Converts a point to coordinates in which the rectangle is a square from (-1, -1) to (1, 1). */
function toRectangleCoordinates({ centre, width, depth }: Rectangle, { x, y }: Vector2Like): Vector2Like {
  return { x: (x - centre.x) / (width / 2), y: (y - centre.y) / (depth / 2) }
}

/**
 * Returns the factor by which the square from (-1, -1) to (1, 1) must be enlarged until its outline reaches the point.
 */
const scaleToReach = ({ x, y }: Vector2Like) => Math.max(Math.abs(x), Math.abs(y))

/**
 * Returns the factor by which the square from (-1, -1) to (1, 1) must be enlarged until one of its corners on this
 * diagonal touches the wall. Returns Infinity if the wall doesn't cross the diagonal.
 */
function scaleToReachOnDiagonal(diagonal: 'rising' | 'falling', start: Vector2Like, end: Vector2Like): number {
  const slope = diagonal === 'rising' ? 1 : -1
  const startAboveDiagonal = start.y - slope * start.x
  const endAboveDiagonal = end.y - slope * end.x
  const crossesDiagonal = startAboveDiagonal * endAboveDiagonal < 0
  if (!crossesDiagonal) return Infinity
  const positionOnWall = startAboveDiagonal / (startAboveDiagonal - endAboveDiagonal)
  const crossingX = start.x + positionOnWall * (end.x - start.x)
  return scaleToReach({ x: crossingX, y: slope * crossingX })
}
