/** What is written in the rooms of a floor: each one's name, and how large it is. */
import type { FloorWorkspaceInfo } from '../../catalogue/records.ts'
import type { FloorTextBlock } from '../building/textBlocks.ts'

/** Large rooms have large names, within limits. A long name is no wider than its room. */
const smallest = { area: 3, size: 0.2 }
const largest = { area: 50, size: 0.8 }

/** Desks and what stands on them would hide most names. */
const aboveDesks = 1.2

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
    const sides = outline?.coords.map(({ x }) => x) ?? []
    const width = sides.length > 0 ? Math.max(...sides) - Math.min(...sides) : Infinity
    const area = grossarea == null ? null : `${grossarea.toFixed(2)} kvm`
    const textLines = [
      { text: name, fontSize: Math.min(1.3 * size, (0.9 * width) / measure(name)) },
      { text: area, fontSize: 0.8 * size },
    ]
    return { x: utilityCoord.x, y: utilityCoord.y, z: aboveDesks, textLines }
  })
}
