/**
 * The land that the organisation lies in: a fjord, its towns and the roads between them. Places are metres east and
 * north of the middle of the fjord; the map's pictures and the buildings' positions follow from the same description.
 */
import type { Chance } from './chance.ts'

export interface Place {
  east: number
  north: number
}

export interface Town extends Place {
  name: string
  radius: number
}

export const towns: Town[] = [
  { name: 'Fjordvik', east: 0, north: 2600, radius: 1500 },
  { name: 'Nordhavn', east: -5200, north: 3900, radius: 900 },
  { name: 'Solberg', east: 5600, north: 3300, radius: 1000 },
  { name: 'Sørvågen', east: -2600, north: -2700, radius: 900 },
  { name: 'Granli', east: 3400, north: -2500, radius: 1000 },
  { name: 'Åsgård', east: 9800, north: 800, radius: 800 },
  { name: 'Bjørkelia', east: 1500, north: 6800, radius: 700 },
]

const middle = { latitude: 62.47, longitude: 6.15 }
const metresPerDegree = 111_320

export function toLocation({ east, north }: Place) {
  const x = middle.latitude + north / metresPerDegree
  const y = middle.longitude + east / (metresPerDegree * Math.cos((middle.latitude * Math.PI) / 180))
  return { x: Number(x.toFixed(6)), y: Number(y.toFixed(6)) }
}

export function toPlace(latitude: number, longitude: number): Place {
  return {
    east: (longitude - middle.longitude) * metresPerDegree * Math.cos((middle.latitude * Math.PI) / 180),
    north: (latitude - middle.latitude) * metresPerDegree,
  }
}

/** How far the water reaches beyond a place; below 0 on land. */
export function waterDepth({ east, north }: Place) {
  const bend = 500 * Math.sin(east / 2900) + 160 * Math.sin(east / 610)
  const fjord = 1100 - Math.max(0, east) / 9 + 130 * Math.sin(east / 870) - Math.abs(north - bend)
  const sea = -9500 - east + 900 * Math.sin(north / 1900) + 200 * Math.sin(north / 430)
  const lake = 700 - Math.hypot(east - 6400, (north - 6300) * 1.8) + 90 * Math.sin(east / 210)
  return Math.max(fjord, sea, lake)
}

/** A building site in a town: denser towards its middle, and never in the water. */
export function site(town: Town, chance: Chance): Place {
  for (;;) {
    const distance = town.radius * chance.between(0.05, 1) ** 0.8
    const direction = chance.between(0, 2 * Math.PI)
    const place = {
      east: town.east + distance * Math.cos(direction),
      north: town.north + distance * Math.sin(direction),
    }
    if (waterDepth(place) < -60) return place
  }
}
