/** The organisation's buildings: the ones worth a visit, named one by one, and the many others around them. */
import { type Chance, chance } from './chance.ts'
import { type Place, site, type Town, toLocation, towns } from './land.ts'
import type { Programme } from './plan/roomTypes.ts'
import type { Size } from './size.ts'

export type Shape =
  | { kind: 'bar'; width: number; roomDepth: number }
  | { kind: 'ring'; width: number; roomDepth: number; coreDepth: number }
  | { kind: 'wing'; width: number; roomDepth: number; wing: number }
  | { kind: 'hall'; width: number; roomDepth: number; aisles: number }

export interface FloorDescription {
  name: string
  popularName?: string
  height: number
  referenceHeight: number
}

export interface BuildingDescription {
  name: string
  popularName?: string
  uid?: string
  town: string
  location: { x: number; y: number } | null
  programme: Programme
  shape: Shape
  floors: FloorDescription[]
  /** The department that owns and uses the building. */
  department: string
}

interface Levels {
  basement?: string
  floors: number
  attic?: string
  roof?: string
}

const storey = 3.4

/** The floors of a building from the bottom up. */
function levels({ basement, floors, attic, roof }: Levels): FloorDescription[] {
  const list: FloorDescription[] = []
  if (basement) list.push({ name: basement, height: 2.8, referenceHeight: -2.8 })
  for (let level = 0; level < floors; level++) {
    list.push({ name: `Floor ${level + 1}`, height: storey, referenceHeight: storey * level })
  }
  if (attic) list.push({ name: attic, height: 2.6, referenceHeight: storey * floors })
  if (roof) list.push({ name: roof, height: 0, referenceHeight: storey * floors })
  return list.map(floor => ({ ...floor, referenceHeight: Number(floor.referenceHeight.toFixed(2)) }))
}

function at(east: number, north: number) {
  return toLocation({ east, north })
}

const notable = (size: Size): BuildingDescription[] => [
  {
    name: 'Fjordvik Town Hall',
    popularName: 'The Lighthouse',
    town: 'Fjordvik',
    location: at(60, 1950),
    programme: 'office',
    shape: { kind: 'ring', width: 48, roomDepth: 5.4, coreDepth: 5.4 },
    floors: levels({ basement: 'Basement', floors: 5, roof: 'Roof terrace' }),
    department: 'Administration',
  },
  {
    name: 'Fjordvik Hospital',
    town: 'Fjordvik',
    location: at(820, 2900),
    programme: 'hospital',
    shape: { kind: 'wing', width: 66, roomDepth: 6, wing: 36 },
    floors: levels({ basement: 'Basement', floors: 4, attic: 'Attic' }),
    department: 'Fjordvik Hospital',
  },
  {
    name: 'Solberg School',
    town: 'Solberg',
    location: at(5700, 3100),
    programme: 'school',
    shape: { kind: 'wing', width: 60, roomDepth: 7.2, wing: 30 },
    floors: levels({ floors: 2 }),
    department: 'Solberg School',
  },
  {
    name: 'Harbour Tower',
    popularName: 'Sjøtårnet',
    town: 'Fjordvik',
    location: at(-520, 1820),
    programme: 'office',
    shape: { kind: 'bar', width: 26.4, roomDepth: 5.4 },
    floors: levels({ floors: 12 }),
    department: 'City Planning',
  },
  {
    name: 'Central Storage',
    town: 'Granli',
    location: at(3900, -2900),
    programme: 'storage',
    shape:
      size === 'large'
        ? { kind: 'hall', width: 152.4, roomDepth: 3, aisles: 20 }
        : { kind: 'hall', width: 77.4, roomDepth: 3, aisles: 10 },
    floors: levels({ floors: 1 }),
    department: 'Building Services',
  },
  {
    name: '<b>A&B</b> {1} {{x}}',
    popularName: "Ås' 100% Café & Bar",
    town: 'Åsgård',
    location: at(9700, 900),
    programme: 'home',
    shape: { kind: 'bar', width: 14.4, roomDepth: 4.2 },
    floors: levels({ floors: 1, attic: 'Attic' }),
    department: 'Culture',
  },
  {
    name: 'Travelling Library',
    town: 'Fjordvik',
    location: null,
    programme: 'home',
    shape: { kind: 'bar', width: 10.8, roomDepth: 2.4 },
    floors: levels({ floors: 1 }),
    department: 'Culture',
  },
  {
    name: 'Old Boathouse',
    uid: 'boathouse/old 1',
    town: 'Sørvågen',
    location: at(-2500, -1850),
    programme: 'workshop',
    shape: { kind: 'bar', width: 12, roomDepth: 4.2 },
    floors: levels({ floors: 1 }),
    department: 'Building Services',
  },
  {
    name: 'Solberg Market Square',
    town: 'Solberg',
    location: at(5400, 3500),
    programme: 'workshop',
    shape: { kind: 'bar', width: 12, roomDepth: 4.2 },
    floors: [],
    department: 'Building Services',
  },
]

interface Ordinary {
  name: string
  programme: Programme
  department: string
  floors: [number, number]
}

const ordinary: Ordinary[] = [
  { name: 'Kindergarten', programme: 'school', department: 'Kindergartens', floors: [1, 1] },
  { name: 'School', programme: 'school', department: 'Schools', floors: [1, 2] },
  { name: 'Care Home', programme: 'hospital', department: 'Home Care', floors: [1, 3] },
  { name: 'Health Centre', programme: 'hospital', department: 'Home Care', floors: [1, 2] },
  { name: 'Fire Station', programme: 'workshop', department: 'Fire and Rescue', floors: [1, 2] },
  { name: 'Workshop', programme: 'workshop', department: 'Building Services', floors: [1, 1] },
  { name: 'Library', programme: 'office', department: 'Culture', floors: [1, 2] },
  { name: 'Office', programme: 'office', department: 'Administration', floors: [1, 3] },
  { name: 'House', programme: 'home', department: 'Housing', floors: [1, 2] },
  { name: 'House', programme: 'home', department: 'Housing', floors: [1, 2] },
]

/** "Granli House", and from the second one on "Granli House 2". */
function numbered() {
  const used = new Map<string, number>()
  return (name: string) => {
    const count = (used.get(name) ?? 0) + 1
    used.set(name, count)
    return count === 1 ? name : `${name} ${count}`
  }
}

function describeOrdinary(
  town: Town,
  place: Place,
  naming: (name: string) => string,
  luck: Chance,
): BuildingDescription {
  const kind = luck.pick(ordinary)
  return {
    name: naming(`${town.name} ${kind.name}`),
    town: town.name,
    location: toLocation(place),
    programme: kind.programme,
    shape: {
      kind: 'bar',
      width: 0.6 * luck.whole(20, kind.programme === 'home' ? 24 : 40),
      roomDepth: kind.programme === 'school' ? 6 : 4.2,
    },
    floors: levels({ floors: luck.whole(...kind.floors) }),
    department: kind.department,
  }
}

export function describeBuildings(size: Size): BuildingDescription[] {
  const list = notable(size)
  const naming = numbered()
  for (const building of list) naming(building.name)
  const luck = chance('buildings')
  const count = size === 'large' ? 5000 : 300
  while (list.length < count) {
    const town = luck.pick(towns)
    list.push(describeOrdinary(town, site(town, luck), naming, luck))
  }
  return list
}
