/**
 * The landscape around the organisation: a fjord with towns on its shores. The positions of the buildings and the map
 * tiles are both generated from this description.
 */

import type { Random } from './random.ts'

/** A position on the map, in metres to the east and north of the middle of the fjord. */
export interface MapPosition {
  east: number
  north: number
}

export interface Town extends MapPosition {
  name: string
  /** The name of the folder that contains the town's own folder. */
  region: string
  radius: number
  /** The angle between the town's streets and north, in radians. */
  rotation: number
}

export const towns: Town[] = [
  { name: 'Fjordvik', region: 'North shore', east: 0, north: 2000, radius: 1400, rotation: 0.2 },
  { name: 'Nordhavn', region: 'North shore', east: -5600, north: 2700, radius: 1100, rotation: -0.4 },
  { name: 'Solberg', region: 'North shore', east: 4300, north: 2500, radius: 1100, rotation: 0.5 },
  { name: 'Bjørkelia', region: 'North shore', east: 1500, north: 6300, radius: 1000, rotation: -0.1 },
  { name: 'Åsgård', region: 'North shore', east: 8600, north: 2000, radius: 1000, rotation: 0.3 },
  { name: 'Sørvågen', region: 'South shore', east: -3400, north: -1900, radius: 1100, rotation: 0.1 },
  { name: 'Granli', region: 'South shore', east: 3400, north: -2100, radius: 1200, rotation: -0.3 },
  { name: 'Lyngøya', region: 'Islands', east: -12800, north: 500, radius: 700, rotation: 0.7 },
]

/** The roads between the towns. Each one has the names of the two towns that it connects. */
export const roads: [string, string][] = [
  ['Nordhavn', 'Fjordvik'],
  ['Fjordvik', 'Solberg'],
  ['Fjordvik', 'Bjørkelia'],
  ['Solberg', 'Åsgård'],
  ['Åsgård', 'Granli'],
  ['Sørvågen', 'Granli'],
]

const fjordCenter = { latitude: 62.47, longitude: 6.15 }
const metresPerDegreeNorth = 111_320
const metresPerDegreeEast = metresPerDegreeNorth * Math.cos((fjordCenter.latitude * Math.PI) / 180)

/** Converts to degrees as the server returns them: x is the latitude, and y the longitude. */
export function toGeoLocation({ east, north }: MapPosition) {
  const latitude = fjordCenter.latitude + north / metresPerDegreeNorth
  const longitude = fjordCenter.longitude + east / metresPerDegreeEast
  return { x: Number(latitude.toFixed(6)), y: Number(longitude.toFixed(6)) }
}

export function toMapPosition(latitude: number, longitude: number): MapPosition {
  return {
    east: (longitude - fjordCenter.longitude) * metresPerDegreeEast,
    north: (latitude - fjordCenter.latitude) * metresPerDegreeNorth,
  }
}

/**
 * Returns the approximate distance to the shore in metres: positive in the water, negative on land. Sums of sine waves
 * give the shores of the fjord, the sea, an island and a lake their natural look.
 */
export function distanceIntoWater({ east, north }: MapPosition) {
  const fjordBend = 500 * Math.sin(east / 2900) + 130 * Math.sin(east / 610)
  const halfFjordWidth = 900 - Math.max(0, east) / 11 + 120 * Math.sin(east / 870)
  const distanceIntoFjord = Math.min(halfFjordWidth - Math.abs(north - fjordBend), east + 10_500)
  const distanceIntoSea = -9500 - east + 900 * Math.sin(north / 1900) + 200 * Math.sin(north / 430)
  const distanceFromIsland = Math.hypot(east + 12_800, north - 500) - 1100 + 130 * Math.sin(north / 260)
  const distanceIntoLake = 800 - Math.hypot(east - 6400, (north - 6300) * 1.8) + 90 * Math.sin(east / 210)
  const distanceIntoOpenSea = Math.min(distanceIntoSea, distanceFromIsland)
  return Math.max(distanceIntoFjord, distanceIntoOpenSea, distanceIntoLake)
}

function isOnLand(position: MapPosition, minShoreDistance: number) {
  return distanceIntoWater(position) < -minShoreDistance
}

/** Returns the approximate distance to the town's boundary in metres: positive inside the town, negative outside. */
export function distanceInsideTown(town: Town, { east, north }: MapPosition) {
  const distanceToCenter = Math.hypot(east - town.east, north - town.north)
  return town.radius - distanceToCenter + 90 * Math.sin(east / 190) + 90 * Math.sin(north / 230)
}

/** The streets of a town divide it into square blocks of this size. There is a house in each quarter of a block. */
export const blockSize = 100
/** The positions of the houses within a block, in both directions. */
export const houseOffsets = [28, 72] as const

/** Converts a position to the town's own coordinates, which begin at its centre and run along its streets. */
export function toTownCoordinates({ rotation, ...center }: Town, { east, north }: MapPosition): MapPosition {
  return rotate({ east: east - center.east, north: north - center.north }, -rotation)
}

function fromTownCoordinates(town: Town, x: number, y: number): MapPosition {
  const { east, north } = rotate({ east: x, north: y }, town.rotation)
  return { east: town.east + east, north: town.north + north }
}

/** Returns the positions of all houses that are inside the town and far enough from the water. */
export function buildingLots(town: Town): MapPosition[] {
  const blocksFromCenter = Math.ceil(town.radius / blockSize) + 2
  const blockStarts = Array.from({ length: 2 * blocksFromCenter }, (_, index) => (index - blocksFromCenter) * blockSize)
  const houseCoordinates = blockStarts.flatMap(start => houseOffsets.map(offset => start + offset))
  const allLots = houseCoordinates.flatMap(x => houseCoordinates.map(y => fromTownCoordinates(town, x, y)))
  return allLots.filter(lot => distanceInsideTown(town, lot) > 0 && isOnLand(lot, 40))
}

/** Returns a random position on land, in or around a town. */
export function randomPositionNear(town: Town, random: Random): MapPosition {
  const maxDistance = 2.2 * town.radius
  for (;;) {
    const east = town.east + random.number(-maxDistance, maxDistance)
    const north = town.north + random.number(-maxDistance, maxDistance)
    if (isOnLand({ east, north }, 60)) return { east, north }
  }
}

/** Rotates a position counter-clockwise around the origin. The angle is in radians. */
function rotate({ east, north }: MapPosition, angle: number): MapPosition {
  const cosine = Math.cos(angle)
  const sine = Math.sin(angle)
  return { east: east * cosine - north * sine, north: east * sine + north * cosine }
}
