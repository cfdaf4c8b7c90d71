/** Draws the map of the organisation's land, one square picture at a time, as web maps cut it. */
import {
  block,
  lotOffsets,
  offshore,
  type Place,
  roads,
  type Town,
  toPlace,
  toTown,
  towns,
  withinTown,
} from '../organisation/land.ts'
import { type Color, png } from './png.ts'

const size = 256
const earth = 40_075_017

const water: Color = [170, 205, 222]
const shore: Color = [140, 184, 206]
const meadow: Color = [238, 241, 230]
const forest: Color = [205, 222, 190]
const built: Color = [233, 229, 221]
const house: Color = [209, 201, 190]
const street: Color = [255, 255, 255]
const road: Color = [250, 214, 140]

/** What a tile has to draw beyond the land itself, and how many metres one of its pixels is wide. */
interface View {
  pixel: number
  towns: Town[]
  roads: [Town, Town][]
}

export function mapTile(zoom: number, column: number, row: number): Buffer {
  const tiles = 2 ** zoom
  const longitudes = Array.from({ length: size }, (_, x) => ((column + (x + 0.5) / size) / tiles) * 360 - 180)
  const latitudes = Array.from({ length: size }, (_, y) => latitudeOf((row + (y + 0.5) / size) / tiles))
  const centre = toPlace(latitudes[size / 2]!, longitudes[size / 2]!)
  const pixel = (earth * Math.cos((latitudes[size / 2]! * Math.PI) / 180)) / tiles / size
  const view = viewFrom(centre, pixel)
  return png({ width: size, height: size, colorAt: (x, y) => colorOf(toPlace(latitudes[y]!, longitudes[x]!), view) })
}

function viewFrom(centre: Place, pixel: number): View {
  const reach = size * pixel
  return {
    pixel,
    towns: towns.filter(town => withinTown(town, centre) > -reach - 200),
    roads: roadEnds.filter(([from, to]) => distanceToLine(centre, from, to) < reach),
  }
}

function latitudeOf(share: number) {
  return (Math.atan(Math.sinh(Math.PI * (1 - 2 * share))) * 180) / Math.PI
}

function colorOf(place: Place, view: View): Color {
  const { pixel } = view
  const depth = offshore(place)
  if (depth > 3 * pixel) return water
  const ground = mix(meadow, forest, woods(place))
  const land = roadColor(place, view, townColor(place, view, ground))
  const coast = mix(land, shore, cover(depth, pixel))
  return mix(coast, water, cover(depth - 1.5 * pixel, pixel))
}

function woods({ east, north }: Place) {
  const hills =
    Math.sin((east + 0.4 * north) / 1130) + Math.sin((north - 0.7 * east) / 1710) + Math.sin((0.3 * east + north) / 610)
  return Math.min(1, Math.max(0, hills + 0.3))
}

function townColor(place: Place, { towns, pixel }: View, ground: Color): Color {
  const town = towns.find(candidate => withinTown(candidate, place) > 0)
  if (!town) return ground
  const area = mix(ground, built, withinTown(town, place) / 80)
  if (pixel > 12) return area
  const { east, north } = toTown(town, place)
  const across = ((east % block) + block) % block
  const along = ((north % block) + block) % block
  const toStreet = Math.min(across, block - across, along, block - along)
  const toHouse = Math.max(toLot(across), toLot(along)) - 11
  return mix(mix(area, house, cover(-toHouse, pixel)), street, cover(5 - toStreet, pixel))
}

function toLot(at: number) {
  return Math.min(Math.abs(at - lotOffsets[0]), Math.abs(at - lotOffsets[1]))
}

function roadColor(place: Place, { roads, pixel }: View, ground: Color): Color {
  const width = Math.max(7, 1.2 * pixel)
  let color = ground
  for (const [from, to] of roads) color = mix(color, road, cover(width - distanceToLine(place, from, to), pixel))
  return color
}

const roadEnds = roads.map(names => names.map(name => towns.find(town => town.name === name)!) as [Town, Town])

function distanceToLine(place: Place, from: Place, to: Place) {
  const east = to.east - from.east
  const north = to.north - from.north
  const along = ((place.east - from.east) * east + (place.north - from.north) * north) / (east * east + north * north)
  const share = Math.min(1, Math.max(0, along))
  return Math.hypot(place.east - from.east - share * east, place.north - from.north - share * north)
}

/** How much of a pixel a shape covers whose edge lies `inside` metres away. */
function cover(inside: number, pixel: number) {
  return Math.min(1, Math.max(0, inside / pixel + 0.5))
}

function mix(below: Color, above: Color, share: number): Color {
  if (share <= 0) return below
  if (share >= 1) return above
  return [part(below[0], above[0], share), part(below[1], above[1], share), part(below[2], above[2], share)]
}

function part(from: number, to: number, share: number) {
  return Math.round(from + (to - from) * share)
}
