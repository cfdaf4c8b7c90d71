/** Draws the tiles of the demo's map: the square images of which web maps consist. */

import {
  blockSize,
  distanceInsideTown,
  distanceIntoWater,
  houseOffsets,
  type MapPosition,
  roads,
  type Town,
  toMapPosition,
  toTownCoordinates,
  towns,
} from '../organisation/landscape.ts'
import { type Color, mixColors } from './colors.ts'
import { createPng } from './png.ts'

const tileSize = 256
const earthCircumference = 40_075_017

const waterColor: Color = [170, 205, 222]
const shoreColor: Color = [140, 184, 206]
const meadowColor: Color = [238, 241, 230]
const forestColor: Color = [205, 222, 190]
const townColor: Color = [233, 229, 221]
const houseColor: Color = [209, 201, 190]
const streetColor: Color = [255, 255, 255]
const roadColor: Color = [250, 214, 140]

type Road = [start: Town, end: Town]

interface Tile {
  metresPerPixel: number
  /** The towns and roads that can be visible on the tile. */
  towns: Town[]
  roads: Road[]
}

/** Draws a tile as a PNG. `zoom`, `column` and `row` are the numbers in the URL of the tile. */
export function createMapTile(zoom: number, column: number, row: number): Buffer {
  const tileCount = 2 ** zoom
  const pixelCenters = Array.from({ length: tileSize }, (_, index) => (index + 0.5) / tileSize)
  const longitudes = pixelCenters.map(pixelCenter => ((column + pixelCenter) / tileCount) * 360 - 180)
  const latitudes = pixelCenters.map(pixelCenter => toLatitude((row + pixelCenter) / tileCount))
  const centerLatitude = latitudes[tileSize / 2]!
  const center = toMapPosition(centerLatitude, longitudes[tileSize / 2]!)
  const metresPerPixel = (earthCircumference * Math.cos((centerLatitude * Math.PI) / 180)) / tileCount / tileSize
  const tile = createTile(center, metresPerPixel)
  return createPng({
    width: tileSize,
    height: tileSize,
    colorAt: (x, y) => colorAt(toMapPosition(latitudes[y]!, longitudes[x]!), tile),
  })
}

/** Converts a vertical position on the world map (0 at the top, 1 at the bottom) to a latitude in degrees. */
function toLatitude(fraction: number) {
  return (Math.atan(Math.sinh(Math.PI * (1 - 2 * fraction))) * 180) / Math.PI
}

const allRoads = roads.map(names => names.map(name => towns.find(town => town.name === name)!) as Road)

function createTile(center: MapPosition, metresPerPixel: number): Tile {
  const tileWidth = tileSize * metresPerPixel
  return {
    metresPerPixel,
    towns: towns.filter(town => distanceInsideTown(town, center) > -tileWidth - 200),
    roads: allRoads.filter(road => distanceToRoad(center, road) < tileWidth),
  }
}

function colorAt(position: MapPosition, tile: Tile): Color {
  const { metresPerPixel } = tile
  const distanceFromLand = distanceIntoWater(position)
  if (distanceFromLand > 3 * metresPerPixel) return waterColor
  const groundColor = mixColors(meadowColor, forestColor, forestDensityAt(position))
  const landColor = addRoads(addTown(groundColor, position, tile), position, tile)
  const coastColor = mixColors(landColor, shoreColor, pixelCoverage(distanceFromLand, metresPerPixel))
  return mixColors(coastColor, waterColor, pixelCoverage(distanceFromLand - 1.5 * metresPerPixel, metresPerPixel))
}

/** Returns a number from 0 (meadow) to 1 (forest). */
function forestDensityAt({ east, north }: MapPosition) {
  const waves =
    Math.sin((east + 0.4 * north) / 1130) + Math.sin((north - 0.7 * east) / 1710) + Math.sin((0.3 * east + north) / 610)
  return Math.min(1, Math.max(0, waves + 0.3))
}

/** Adds the town at this position. Streets and houses are only visible on detailed tiles. */
function addTown(groundColor: Color, position: MapPosition, { towns, metresPerPixel }: Tile): Color {
  const town = towns.find(candidate => distanceInsideTown(candidate, position) > 0)
  if (!town) return groundColor
  const fadeDistance = 80
  const areaColor = mixColors(groundColor, townColor, distanceInsideTown(town, position) / fadeDistance)
  const isDetailed = metresPerPixel <= 12
  return isDetailed ? addHousesAndStreets(areaColor, toTownCoordinates(town, position), metresPerPixel) : areaColor
}

function addHousesAndStreets(areaColor: Color, { east, north }: MapPosition, metresPerPixel: number): Color {
  const halfHouseWidth = 11
  const halfStreetWidth = 5
  const [x, y] = [positionInBlock(east), positionInBlock(north)]
  const distanceInsideHouse = halfHouseWidth - Math.max(distanceToHouse(x), distanceToHouse(y))
  const distanceInsideStreet = halfStreetWidth - Math.min(x, blockSize - x, y, blockSize - y)
  const colorWithHouses = mixColors(areaColor, houseColor, pixelCoverage(distanceInsideHouse, metresPerPixel))
  return mixColors(colorWithHouses, streetColor, pixelCoverage(distanceInsideStreet, metresPerPixel))
}

/** Returns a number from 0 to the size of a block, also for negative coordinates. */
function positionInBlock(coordinate: number) {
  return ((coordinate % blockSize) + blockSize) % blockSize
}

/** Returns the distance to the centre of the nearest house, measured along one of the two axes. */
function distanceToHouse(coordinate: number) {
  const [firstHouse, secondHouse] = houseOffsets
  return Math.min(Math.abs(coordinate - firstHouse), Math.abs(coordinate - secondHouse))
}

function addRoads(groundColor: Color, position: MapPosition, { roads, metresPerPixel }: Tile): Color {
  const halfWidth = Math.max(7, 1.2 * metresPerPixel)
  return roads.reduce<Color>((color, road) => {
    const distanceInsideRoad = halfWidth - distanceToRoad(position, road)
    return mixColors(color, roadColor, pixelCoverage(distanceInsideRoad, metresPerPixel))
  }, groundColor)
}

/** Returns the distance to the nearest point of the straight road. */
function distanceToRoad({ east, north }: MapPosition, [start, end]: Road) {
  const roadEast = end.east - start.east
  const roadNorth = end.north - start.north
  const squaredLength = roadEast * roadEast + roadNorth * roadNorth
  const projection = ((east - start.east) * roadEast + (north - start.north) * roadNorth) / squaredLength
  const fraction = Math.min(1, Math.max(0, projection))
  return Math.hypot(east - start.east - fraction * roadEast, north - start.north - fraction * roadNorth)
}

/** Returns how much of a pixel a shape covers, from 0 to 1. `distanceInside` is the distance to the shape's edge. */
function pixelCoverage(distanceInside: number, metresPerPixel: number) {
  return Math.min(1, Math.max(0, distanceInside / metresPerPixel + 0.5))
}
