/** How large markers are drawn: all of a kind in one size, or the larger ones would pass for more important places. */

interface Place {
  x: number
  y: number
}

/** Parts of an icon's full size, the largest first. The smallest one is drawn however close the markers are. */
export const sizeSteps = [1, 2 / 3, 5 / 12] as const

/**
 * The largest size at which at least half of the places don't touch their nearest neighbour. Those in one spot count as
 * one place, which no size would part.
 */
export function usualRoom(places: readonly Place[]): number {
  const spots = [...places]
    .sort((a, b) => a.x - b.x || a.y - b.y)
    .filter(({ x, y }, index, sorted) => x !== sorted[index - 1]?.x || y !== sorted[index - 1]?.y)
  const rooms = spots.map((_, index) => roomAround(spots, index)).sort((a, b) => b - a)
  return rooms[Math.ceil(rooms.length / 2) - 1] ?? Number.POSITIVE_INFINITY
}

/** From left to right, only the few spots are looked at that may be nearer than the nearest one so far. */
function roomAround(spots: readonly Place[], index: number): number {
  const { x, y } = spots[index]!
  let room = Number.POSITIVE_INFINITY
  for (const step of [-1, 1]) {
    for (let next = index + step; Math.abs((spots[next]?.x ?? Number.POSITIVE_INFINITY) - x) < room; next += step) {
      const other = spots[next]!
      room = Math.min(room, Math.max(Math.abs(other.x - x), Math.abs(other.y - y)))
    }
  }
  return room
}

/** The part of its full size that an icon has where there is so much room around it. */
export const partWithin = (room: number, fullSize: number) =>
  sizeSteps.find(part => part * fullSize <= room) ?? sizeSteps.at(-1)!
