/** The organisation's buildings: ten that are described one by one, and many ordinary ones. */

import { buildingLots, type MapPosition, randomPositionNear, towns } from './landscape.ts'
import type { FloorShape } from './plan/layout.ts'
import type { FloorUse } from './plan/roomTypes.ts'
import { createRandom, type Random, shuffle } from './random.ts'
import type { OrganisationSize } from './records.ts'

/**
 * One level of a building. A basement lies below ground and has a negative referenceHeight, and a
 * roof has a height of 0 because nothing is built on it.
 */
export interface FloorDescription {
  name: string
  use: FloorUse
  height: number
  /** The height of the floor above the ground, in metres. */
  referenceHeight: number
}

export interface BuildingDescription {
  /**
   * Need not be unique here. generateBuildings numbers the repeated names later.
   */
  name: string
  popularName?: string
  /**
   * Must match the name of an entry in towns exactly, because generateBuildings finds both the
   * town and its free lots by this name.
   */
  town: string
  /** The shape of all floors of the building. */
  shape: FloorShape
  /** The floors, from the bottom up. */
  floors: FloorDescription[]
  /** The name of the department that owns the building. */
  owner: string
  /** The names of the departments or tenants that use the floors. The owner uses the floors without an entry. */
  floorUsers?: string[]
  /** The indices of the floors whose rooms have names instead of numbers. */
  floorsWithRoomNames?: number[]
}

/**
 * A building after generateBuildings has placed it. Its name is then unique in the returned list.
 */
export interface LocatedBuilding extends BuildingDescription {
  position: MapPosition
}

const storeyHeight = 3.4

interface SpecialFloorNames {
  basement?: string
  attic?: string
  roof?: string
}

/** Creates the full storeys, and a basement, attic or roof if it has a name. */
function createFloors(use: FloorUse, storeyCount: number, specialFloors: SpecialFloorNames = {}): FloorDescription[] {
  // The index starts at 0, so "Floor 1" stands on the ground at 0 and "Floor 3" at 2 × 3.4 = 6.8.
  const floors: FloorDescription[] = Array.from({ length: storeyCount }, (_, index) => ({
    name: `Floor ${index + 1}`,
    use,
    height: storeyHeight,
    referenceHeight: heightOfStoreys(index),
  }))
  // The level where the full storeys end and an attic or roof begins, such as 17 for five storeys.
  const top = heightOfStoreys(storeyCount)
  const { basement, attic, roof } = specialFloors
  // The depth equals the height, so the basement's ceiling is at ground level. Putting it first
  // keeps the order from the bottom up but moves the other indices by one: index 5 is "Floor 5" in
  // a building with a basement, and "Floor 6" in one without.
  if (basement) floors.unshift({ name: basement, use: 'basement', height: 2.8, referenceHeight: -2.8 })
  // Attics have the same types of rooms as basements.
  if (attic) floors.push({ name: attic, use: 'basement', height: 2.6, referenceHeight: top })
  if (roof) floors.push({ name: roof, use: 'roof', height: 0, referenceHeight: top })
  return floors
}

/**
 * Rounds to two decimals, so that floating-point remainders don't end up in the heights. Twelve
 * storeys give 40.8.
 */
const heightOfStoreys = (count: number) => Number((storeyHeight * count).toFixed(2))

/**
 * Several buildings share this one object, so changing it in place would change the shape of all
 * of them.
 */
const smallFloor: FloorShape = { kind: 'straight', width: 12, roomDepth: 4.2 }

/** The storage has 500 workspaces, or 2,000 in the large organisation. */
function storageShape(size: OrganisationSize): FloorShape {
  // Width and aisle count must change together. Both shapes fit 7.5 per aisle plus 2.4: 20 aisles
  // give 152.4, and 10 give 77.4.
  return size === 'large'
    ? { kind: 'hall', width: 152.4, roomDepth: 3, aisleCount: 20 }
    : { kind: 'hall', width: 77.4, roomDepth: 3, aisleCount: 10 }
}

/** The buildings with special features. The tests and the demo's README refer to them by name. */
function describeNotableBuildings(size: OrganisationSize): BuildingDescription[] {
  // The array is new on each call, which lets generateBuildings append the ordinary buildings to
  // it.
  return [
    {
      name: 'Fjordvik Town Hall',
      popularName: 'The Lighthouse',
      town: 'Fjordvik',
      shape: { kind: 'ring', width: 48, roomDepth: 5.4, coreDepth: 5.4 },
      floors: createFloors('office', 5, { basement: 'Basement', roof: 'Roof terrace' }),
      owner: 'Administration',
      floorUsers: [
        'Caretakers',
        'Administration',
        'Finance',
        'Education',
        'Health and Care',
        'City Planning',
        'Kafé Blåbær',
      ],
      floorsWithRoomNames: [5],
    },
    {
      name: 'Fjordvik Hospital',
      town: 'Fjordvik',
      shape: { kind: 'lShaped', width: 66, roomDepth: 6, wingLength: 36 },
      floors: createFloors('hospital', 4, { basement: 'Basement', attic: 'Attic' }),
      owner: 'Fjordvik Hospital',
      floorUsers: ['Fjordvik Hospital', 'Emergency Ward', 'Surgery', 'Maternity Ward'],
    },
    {
      name: 'Solberg School',
      town: 'Solberg',
      shape: { kind: 'lShaped', width: 60, roomDepth: 7.2, wingLength: 30 },
      floors: createFloors('school', 2),
      owner: 'Solberg School',
    },
    {
      name: 'Harbour Tower',
      popularName: 'Sjøtårnet',
      town: 'Fjordvik',
      shape: { kind: 'straight', width: 26.4, roomDepth: 5.4 },
      floors: createFloors('office', 12),
      owner: 'City Planning',
      floorsWithRoomNames: [1, 2, 3],
    },
    {
      name: 'Central Storage',
      town: 'Granli',
      shape: storageShape(size),
      floors: createFloors('storage', 1),
      owner: 'Building Services',
    },
    {
      name: '<b>A&B</b> {1} {{x}}',
      popularName: "Ås' 100% Café",
      town: 'Åsgård',
      shape: smallFloor,
      floors: createFloors('library', 1, { attic: 'Attic' }),
      owner: 'Culture',
      floorUsers: ["<b>Søn & Far's</b> 100% Bakery"],
    },
    {
      name: 'Travelling Library',
      town: 'Nordhavn',
      shape: smallFloor,
      floors: createFloors('library', 1),
      owner: 'Culture',
    },
    { name: 'Solberg Market Square', town: 'Solberg', shape: smallFloor, floors: [], owner: 'Culture' },
    {
      name: 'Lyngøya Lighthouse',
      town: 'Lyngøya',
      shape: smallFloor,
      floors: createFloors('home', 3),
      owner: 'Culture',
    },
    {
      name: 'Old Boathouse',
      town: 'Sørvågen',
      shape: smallFloor,
      floors: createFloors('workshop', 1),
      owner: 'Building Services',
    },
  ]
}

interface OrdinaryBuildingType {
  name: string
  use: FloorUse
  owner: string
  storeys: [min: number, max: number]
}

/** Houses are listed twice, so that there are more of them. */
const ordinaryBuildingTypes: OrdinaryBuildingType[] = [
  { name: 'Kindergarten', use: 'school', owner: 'Kindergartens', storeys: [1, 1] },
  { name: 'School', use: 'school', owner: 'Schools', storeys: [1, 2] },
  { name: 'Care Home', use: 'hospital', owner: 'Home Care', storeys: [1, 3] },
  { name: 'Health Centre', use: 'hospital', owner: 'Home Care', storeys: [1, 2] },
  { name: 'Fire Station', use: 'workshop', owner: 'Fire and Rescue', storeys: [1, 2] },
  { name: 'Workshop', use: 'workshop', owner: 'Building Services', storeys: [1, 1] },
  { name: 'Library', use: 'library', owner: 'Culture', storeys: [1, 2] },
  { name: 'Office', use: 'office', owner: 'Administration', storeys: [1, 3] },
  { name: 'House', use: 'home', owner: 'Housing', storeys: [1, 2] },
  { name: 'House', use: 'home', owner: 'Housing', storeys: [1, 2] },
]

/**
 * Draws the type, the width and the number of storeys, in this order. The generator is shared with
 * the caller, so an added or moved draw also changes what later buildings get.
 */
function generateOrdinaryBuilding(town: string, random: Random): BuildingDescription {
  const { name, use, owner, storeys } = random.pick(ordinaryBuildingTypes)
  // Widths are multiples of 0.6. The bounds 20 and 24 give homes 12 to 14.4, while the bound of 40
  // lets other buildings reach 24.
  const width = 0.6 * random.integer(20, use === 'home' ? 24 : 40)
  const [minStoreys, maxStoreys] = storeys
  return {
    name: `${town} ${name}`,
    town,
    shape: { kind: 'straight', width, roomDepth: use === 'school' ? 6 : 4.2 },
    floors: createFloors(use, random.integer(minStoreys, maxStoreys)),
    owner,
  }
}

/**
 * Collects all buildings first, then names and places them in the same order. The notable ones
 * stay at the front throughout, which decides who keeps a plain name and who gets a lot first.
 */
export function generateBuildings(size: OrganisationSize): LocatedBuilding[] {
  const random = createRandom('buildings')
  const buildings = describeNotableBuildings(size)
  // Must be read before the loop below, which adds to the same array.
  const notableCount = buildings.length
  // The total includes the notable buildings, so the smaller organisation gets 290 ordinary ones.
  const buildingCount = size === 'large' ? 5000 : 300
  // Only ordinary buildings are kept off the islands. The notable ones name their own towns.
  const mainlandTowns = towns.filter(({ region }) => region !== 'Islands')
  while (buildings.length < buildingCount) {
    buildings.push(generateOrdinaryBuilding(random.pick(mainlandTowns).name, random))
  }

  // Each lot is removed from its town's list when it is used, so no entry is given out twice. A
  // town needs at least as many lots as there are buildings placed inside it.
  const freeLots = new Map(towns.map(town => [town.name, shuffle(buildingLots(town), random)]))
  const uniqueNames = createUniqueNames(buildings)
  const locatedBuildings: LocatedBuilding[] = []
  for (const [index, building] of buildings.entries()) {
    const isNotable = index < notableCount
    // Notable buildings are always placed on a lot in their town, and no random value is drawn for
    // them.
    const isOutsideTown = !isNotable && random.boolean(0.25)
    const town = towns.find(({ name }) => name === building.town)!
    const position = isOutsideTown ? randomPositionNear(town, random) : freeLots.get(town.name)!.pop()!
    // The name comes after the spread, so that the unique name replaces the original one.
    locatedBuildings.push({ ...building, name: uniqueNames[index]!, position })
  }
  return locatedBuildings
}

/** Adds numbers to repeated names: "Solberg School", "Solberg School 2" and so on. */
function createUniqueNames(buildings: readonly BuildingDescription[]): string[] {
  // Counts how often each name has occurred so far. The first occurrence keeps its name unchanged,
  // so the notable buildings, which come first and have different names, are never numbered.
  const countByName = new Map<string, number>()
  const names: string[] = []
  for (const { name } of buildings) {
    const count = (countByName.get(name) ?? 0) + 1
    countByName.set(name, count)
    names.push(count === 1 ? name : `${name} ${count}`)
  }
  return names
}
