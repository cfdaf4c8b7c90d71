/** Creates the labels of rooms: each has the room's name, and its area below. */

import type { Vector2Like } from 'three'
import type { FloorWorkspaceInfo } from '../../catalogue/records.ts'
import type { FloorTextBlock } from '../building/textBlocks.ts'
import { hasCoordinates, outlinesOf } from '../geometry/outlines.ts'
import { capitalHeight } from '../model/glyphs.ts'

/**
 * The height of the labels above the floor, in metres: about half of the walls' height, so that a label also appears
 * inside its room if the camera looks from the side.
 */
const labelHeight = 1.3

/** `measureWidth` returns the width of a text with font size 1. Rooms without a position get no label. */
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

/** The font sizes of the two texts in a label, relative to the result of `fontSizeFor`. */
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
  const maxTitleSize = maxSizeOf(title)
  const titleSize = Math.min(titleScale * fontSize, maxTitleSize)
  const maxScale = maxTitleSize / titleSize
  return {
    x,
    y,
    z: labelHeight,
    textLines: [
      { text: title, fontSize: titleSize, maxScale: Number.isFinite(maxScale) ? maxScale : 1 },
      { text: subtitle, fontSize: Math.min(subtitleScale * fontSize, maxSizeOf(subtitle)) },
    ],
  }
}

/** Returns the name and the area of a room. If it has no name, the area is the first text. */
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

/** Returns a font size in metres: larger rooms have larger labels. */
export function fontSizeFor(area: number | null | undefined): number {
  const position = ((area ?? 0) - smallRoom.area) / (largeRoom.area - smallRoom.area)
  const clampedPosition = Math.min(Math.max(position, 0), 1)
  return smallRoom.fontSize + (largeRoom.fontSize - smallRoom.fontSize) * clampedPosition
}

/** The parts of a room's width and depth that a text can take up. */
const maxTextSize = { width: 0.9, depth: 0.5 }

/**
 * Returns the largest font size at which a text fits into a room, or Infinity if the room has no outline. Only the
 * walls around the text count, because a corridor may be wider elsewhere.
 */
function maxFontSizeIn(room: FloorWorkspaceInfo, textCentre: Vector2Like, textWidth: number): number {
  // In these coordinates, the space for a text is a square around (0, 0), and half of its side is the font size.
  const toTextCoordinates = ({ x, y }: Vector2Like) => ({
    x: (2 * maxTextSize.width * (x - textCentre.x)) / textWidth,
    y: (2 * maxTextSize.depth * (y - textCentre.y)) / capitalHeight,
  })
  const distances = outlinesOf(room).flatMap(outline => {
    const corners = outline.map(toTextCoordinates)
    return corners.map((corner, index) => squareDistanceTo(corners.at(index - 1)!, corner))
  })
  return Math.min(...distances)
}

/** Returns half of the side of the largest square around (0, 0) that a line doesn't cross. */
function squareDistanceTo(start: Vector2Like, end: Vector2Like): number {
  const lineX = end.x - start.x
  const lineY = end.y - start.y
  // The line touches the square at one of its own ends, or at a corner of the square, which is on a diagonal.
  const diagonalCrossings = [(start.y - start.x) / (lineX - lineY), -(start.x + start.y) / (lineX + lineY)]
  const positionsOnLine = [0, 1, ...diagonalCrossings.filter(position => position > 0 && position < 1)]
  const distances = positionsOnLine.map(position =>
    Math.max(Math.abs(start.x + position * lineX), Math.abs(start.y + position * lineY)),
  )
  return Math.min(...distances)
}
