/**
 * The land that the organisation lies in: a fjord with towns on its shores. Places are metres east and north of the
 * middle of the fjord; the buildings' positions and the map's pictures follow from the same description.
 */
import type { Chance } from './chance.ts'

export interface Place {
  east: number
  north: number
}

export interface Town extends Place {
  name: string
  /** The folder above the town's own, where the buildings are found by place. */
  region: string
  radius: number
  /** How far the town's streets are turned from north, in radians. */
  turn: number
}

export const towns: Town[] = [
  { name: 'Fjordvik', region: 'North shore', east: 0, north: 2000, radius: 1400, turn: 0.2 },
  { name: 'Nordhavn', region: 'North shore', east: -5600, north: 2700, radius: 1100, turn: -0.4 },
  { name: 'Solberg', region: 'North shore', east: 4300, north: 2500, radius: 1100, turn: 0.5 },
  { name: 'Bjørkelia', region: 'North shore', east: 1500, north: 6300, radius: 1000, turn: -0.1 },
  { name: 'Åsgård', region: 'North shore', east: 8600, north: 2000, radius: 1000, turn: 0.3 },
  { name: 'Sørvågen', region: 'South shore', east: -3400, north: -1900, radius: 1100, turn: 0.1 },
  { name: 'Granli', region: 'South shore', east: 3400, north: -2100, radius: 1200, turn: -0.3 },
  { name: 'Lyngøya', region: 'Islands', east: -12800, north: 500, radius: 700, turn: 0.7 },
]

/** The roads between the towns, by their names. */
export const roads: [string, string][] = [
  ['Nordhavn', 'Fjordvik'],
  ['Fjordvik', 'Solberg'],
  ['Fjordvik', 'Bjørkelia'],
  ['Solberg', 'Åsgård'],
  ['Åsgård', 'Granli'],
  ['Sørvågen', 'Granli'],
]

const middle = { latitude: 62.47, longitude: 6.15 }
const metresPerDegree = 111_320
const metresPerDegreeEast = metresPerDegree * Math.cos((middle.latitude * Math.PI) / 180)

export function toLocation({ east, north }: Place) {
  const x = middle.latitude + north / metresPerDegree
  const y = middle.longitude + east / metresPerDegreeEast
  return { x: Number(x.toFixed(6)), y: Number(y.toFixed(6)) }
}

export function toPlace(latitude: number, longitude: number): Place {
  return {
    east: (longitude - middle.longitude) * metresPerDegreeEast,
    north: (latitude - middle.latitude) * metresPerDegree,
  }
}

/** How far a place lies from the shore, roughly, in metres: positive in the water, negative on land. */
export function offshore({ east, north }: Place) {
  const bend = 500 * Math.sin(east / 2900) + 130 * Math.sin(east / 610)
  const width = 900 - Math.max(0, east) / 11 + 120 * Math.sin(east / 870)
  const fjord = Math.min(width - Math.abs(north - bend), east + 10_500)
  const sea = -9500 - east + 900 * Math.sin(north / 1900) + 200 * Math.sin(north / 430)
  const island = Math.hypot(east + 12_800, north - 500) - 1100 + 130 * Math.sin(north / 260)
  const lake = 800 - Math.hypot(east - 6400, (north - 6300) * 1.8) + 90 * Math.sin(east / 210)
  return Math.max(fjord, Math.min(sea, island), lake)
}

/** How far a place lies within a town, roughly, in metres; negative outside. */
export function withinTown(town: Town, { east, north }: Place) {
  const distance = Math.hypot(east - town.east, north - town.north)
  return town.radius - distance + 90 * Math.sin(east / 190) + 90 * Math.sin(north / 230)
}

/** Towns are built in square blocks, with a house in each quarter of a block. */
export const block = 100
export const lotOffsets = [28, 72] as const

/** A place as its town counts it: from the town's middle, along its streets. */
export function toTown({ turn, ...town }: Town, { east, north }: Place): Place {
  return turned({ east: east - town.east, north: north - town.north }, -turn)
}

/** Every lot of a town that lies dry. */
export function lots(town: Town): Place[] {
  const count = Math.ceil(town.radius / block) + 2
  const steps = Array.from({ length: 2 * count }, (_, index) => (index - count) * block)
  const lines = steps.flatMap(step => lotOffsets.map(offset => step + offset))
  return lines
    .flatMap(east => lines.map(north => turned({ east, north }, town.turn)))
    .map(({ east, north }) => ({ east: town.east + east, north: town.north + north }))
    .filter(place => withinTown(town, place) > 0 && offshore(place) < -40)
}

/** A place on dry land somewhere around a town. */
export function outskirts(town: Town, luck: Chance): Place {
  for (;;) {
    const reach = 2.2 * town.radius
    const place = { east: town.east + luck.between(-reach, reach), north: town.north + luck.between(-reach, reach) }
    if (offshore(place) < -60) return place
  }
}

function turned({ east, north }: Place, angle: number): Place {
  const cosine = Math.cos(angle)
  const sine = Math.sin(angle)
  return { east: east * cosine - north * sine, north: east * sine + north * cosine }
}
