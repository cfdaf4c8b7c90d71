/** What is written in the rooms of a floor: each one's name, and how large it is. */
import type { FloorWorkspaceInfo } from '../../catalogue/records.ts'
import type { FloorTextBlock } from '../building/textBlocks.ts'

/** Large rooms have large names, within limits. */
const smallest = { area: 3, size: 0.2 }
const largest = { area: 50, size: 0.8 }

/** Desks and what stands on them would hide most names. */
const aboveDesks = 1.2

export function labelSize(netarea: number | null | undefined): number {
  const share = ((netarea ?? 0) - smallest.area) / (largest.area - smallest.area)
  return smallest.size + (largest.size - smallest.size) * Math.min(Math.max(share, 0), 1)
}

export function roomNames(workspaces: readonly FloorWorkspaceInfo[]): FloorTextBlock[] {
  return workspaces.flatMap(({ name, netarea, grossarea, utilityCoord }) => {
    if (!utilityCoord) return []
    const size = labelSize(netarea)
    const area = grossarea == null ? null : `${grossarea.toFixed(2)} kvm`
    const textLines = [
      { text: name, fontSize: 1.3 * size },
      { text: area, fontSize: 0.8 * size },
    ]
    return { x: utilityCoord.x, y: utilityCoord.y, z: aboveDesks, textLines }
  })
}
