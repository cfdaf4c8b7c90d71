/** What is written in the rooms of a floor: each one's name, and how large it is. */
import type { FloorWorkspaceInfo, Outline } from '../../catalogue/records.ts'
import type { FloorTextBlock } from '../building/textBlocks.ts'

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
  return workspaces.flatMap(({ name, netarea, grossarea, outline, utilityCoord }) => {
    if (!utilityCoord) return []
    const size = labelSize(netarea)
    const room = { width: sideOf(outline, 'x'), depth: sideOf(outline, 'y') }
    const fitting = Math.min((0.9 * room.width) / measure(name), 0.5 * room.depth)
    const nameSize = Math.min(1.3 * size, fitting)
    const area = grossarea == null ? null : `${grossarea.toFixed(2)} kvm`
    const textLines = [
      { text: name, fontSize: nameSize, growth: Number.isFinite(fitting) ? fitting / nameSize : 1 },
      { text: area, fontSize: 0.8 * size },
    ]
    return { x: utilityCoord.x, y: utilityCoord.y, z: height, textLines }
  })
}

/** Without an outline, nothing is known to be too wide. */
function sideOf(outline: Outline | undefined, axis: 'x' | 'y'): number {
  const places = outline?.coords.map(place => place[axis]) ?? []
  return places.length > 0 ? Math.max(...places) - Math.min(...places) : Infinity
}
