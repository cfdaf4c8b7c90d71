/** Creates the labels of rooms. A label consists of the room's name and, below it, the room's area. */

import type { Vector2Like } from 'three'
import type { FloorWorkspaceInfo } from '../../catalogue/records.ts'
import type { FloorTextBlock } from '../building/textBlocks.ts'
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
  const maxTitleSize = maxFontSizeIn(room, { x, y }, measureWidth(title ?? ''))
  const maxSubtitleSize = maxFontSizeIn(room, { x, y }, measureWidth(subtitle ?? ''))
  const titleSize = Math.min(titleScale * fontSize, maxTitleSize)
  const subtitleSize = Math.min(subtitleScale * fontSize, maxSubtitleSize)
  const maxScale = maxTitleSize / titleSize
  const titleLine = { text: title, fontSize: titleSize, maxScale: Number.isFinite(maxScale) ? maxScale : 1 }
  return { x, y, z: labelHeight, textLines: [titleLine, { text: subtitle, fontSize: subtitleSize }] }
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
const maxTextSize = { width: 0.9, depth: 0.5 }

/**
 * Returns the largest font size at which a text fits into a room, or Infinity if the room has no outline. Only the
 * walls around the text count, because a corridor may be wider elsewhere.
 */
function maxFontSizeIn(room: FloorWorkspaceInfo, textCentre: Vector2Like, textWidth: number): number {
  // How far the walls must be from the centre of the text if the font size is 1.
  const neededDistance = { x: textWidth / maxTextSize.width / 2, y: capitalHeight / maxTextSize.depth / 2 }
  // Converts a point on a wall to font sizes. The text doesn't touch the point up to the larger of the two sizes.
  const toFontSizes = ({ x, y }: Vector2Like) => ({
    x: (x - textCentre.x) / neededDistance.x,
    y: (y - textCentre.y) / neededDistance.y,
  })
  const maxSizesForWalls = outlinesOf(room).flatMap(outline => {
    const corners = outline.map(toFontSizes)
    return corners.map((corner, index) => chebyshevDistanceToLine(corners.at(index - 1)!, corner))
  })
  return Math.min(...maxSizesForWalls)
}

/** Returns the smallest value of max(|x|, |y|) on a line segment: its Chebyshev distance from (0, 0). */
function chebyshevDistanceToLine(start: Vector2Like, end: Vector2Like): number {
  const deltaX = end.x - start.x
  const deltaY = end.y - start.y
  // The nearest point is one of the ends, or where the line crosses a diagonal (x = y or x = -y).
  const diagonalCrossings = [(start.y - start.x) / (deltaX - deltaY), -(start.x + start.y) / (deltaX + deltaY)]
  const crossingsOnLine = diagonalCrossings.filter(position => position > 0 && position < 1)
  const distances = [0, 1, ...crossingsOnLine].map(position => {
    const x = start.x + position * deltaX
    const y = start.y + position * deltaY
    return Math.max(Math.abs(x), Math.abs(y))
  })
  return Math.min(...distances)
}
