/** How large the markers of a crowd are drawn, so that each can be told from its neighbours. */

interface Place {
  x: number
  y: number
}

/** Parts of an icon's full size, the largest first. The smallest one is drawn however close the next marker is. */
export const sizeSteps = [1, 2 / 3, 5 / 12] as const

/** For each place the largest part of `fullSize` with which it doesn't touch its nearest neighbour. */
export function markerSizes(places: readonly Place[], fullSize: number): number[] {
  const smallest = sizeSteps.at(-1)!
  const cells = new Map<number, Place[]>()
  const cellOf = ({ x, y }: Place) => Math.floor(x / fullSize) * 0x10000 + Math.floor(y / fullSize)
  for (const place of places) {
    const cell = cellOf(place)
    const neighbours = cells.get(cell)
    if (neighbours) neighbours.push(place)
    else cells.set(cell, [place])
  }

  /** Stops looking as soon as a neighbour is so close that nothing depends on the others. */
  function roomAround(place: Place): number {
    let room = fullSize
    const own = cellOf(place)
    for (const column of [0, -0x10000, 0x10000]) {
      for (const row of [0, -1, 1]) {
        for (const other of cells.get(own + column + row) ?? []) {
          if (other === place) continue
          room = Math.min(room, Math.max(Math.abs(other.x - place.x), Math.abs(other.y - place.y)))
          if (room < smallest * fullSize) return room
        }
      }
    }
    return room
  }

  return places.map(place => {
    const room = roomAround(place)
    return sizeSteps.find(step => step * fullSize <= room) ?? smallest
  })
}
