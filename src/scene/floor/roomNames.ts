/** What is written in the rooms of a floor: each one's name, and how large it is. */
import type { Vector2Like } from 'three'
import type { FloorWorkspaceInfo } from '../../catalogue/records.ts'
import type { FloorTextBlock } from '../building/textBlocks.ts'
import { hasCoordinates, outlinesOf } from '../geometry/outlines.ts'
import { capitalHeight } from '../model/textGeometry.ts'

/** Large rooms have large names, within limits. From afar a name grows until it fills its room. */
const smallest = { area: 3, size: 0.2 }
const largest = { area: 50, size: 0.8 }

/** Halfway up the room: from the side, too, its name is seen within its walls. */
const height = 1.3

export function labelSize(netarea: number | null | undefined): number {
  const share = ((netarea ?? 0) - smallest.area) / (largest.area - smallest.area)
  return smallest.size + (largest.size - smallest.size) * Math.min(Math.max(share, 0), 1)
}

/** `measure` answers how wide a text is at the size 1. */
export function roomNames(
  workspaces: readonly FloorWorkspaceInfo[],
  measure: (text: string) => number,
): FloorTextBlock[] {
  return workspaces.flatMap(room => {
    const { netarea, utilityCoord } = room
    if (!hasCoordinates(utilityCoord)) return []
    const size = labelSize(netarea)
    // A server may send a number as a text, and a name such as 101 as a number.
    const name = String(room.name ?? '')
    const grossarea = Number.parseFloat(String(room.grossarea))
    const area = Number.isNaN(grossarea) ? null : `${grossarea.toFixed(2)} kvm`
    // A room without a name is known by its area.
    const [title, rest] = name.trim() ? [name, area] : [area, null]
    const fitting = fittingSize(room, utilityCoord, measure(title ?? ''))
    const nameSize = Math.min(1.3 * size, fitting)
    const maxScale = fitting / nameSize
    const textLines = [
      { text: title, fontSize: nameSize, maxScale: Number.isFinite(maxScale) ? maxScale : 1 },
      { text: rest, fontSize: Math.min(0.8 * size, fittingSize(room, utilityCoord, measure(rest ?? ''))) },
    ]
    return { x: utilityCoord.x, y: utilityCoord.y, z: height, textLines }
  })
}

/**
 * At which size a text takes 0.9 of the room's width or half of its depth. What counts is how near the walls are to where it
 * stands: those of a corridor may lie far apart elsewhere. Without an outline, nothing is known to be too wide.
 */
function fittingSize(room: FloorWorkspaceInfo, middle: Vector2Like, width: number): number {
  const reaches = outlinesOf(room).flatMap(corners => {
    const seen = corners.map(({ x, y }) => ({ x: (1.8 * (x - middle.x)) / width, y: (y - middle.y) / capitalHeight }))
    return seen.map((corner, index) => reachOf(seen.at(index - 1)!, corner))
  })
  return Math.min(...reaches)
}

/** Half the side of the square around 0, 0 that touches a line. */
function reachOf(start: Vector2Like, end: Vector2Like): number {
  const [x, y] = [end.x - start.x, end.y - start.y]
  // One of the square's corners lies on the line, or one of the line's ends on the square.
  const diagonals = [(start.y - start.x) / (x - y), -(start.x + start.y) / (x + y)]
  const places = [0, 1, ...diagonals.filter(share => share > 0 && share < 1)]
  return Math.min(...places.map(share => Math.max(Math.abs(start.x + share * x), Math.abs(start.y + share * y))))
}
