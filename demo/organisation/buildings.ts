/** The organisation's buildings: the ones worth a visit, named one by one, and the many others around them. */
import { type Chance, chance, shuffled } from './chance.ts'
import { lots, outskirts, type Place, towns } from './land.ts'
import type { Programme } from './plan/roomTypes.ts'
import type { Size } from './size.ts'

export type Shape =
  | { kind: 'bar'; width: number; roomDepth: number }
  | { kind: 'ring'; width: number; roomDepth: number; coreDepth: number }
  | { kind: 'wing'; width: number; roomDepth: number; wing: number }
  | { kind: 'hall'; width: number; roomDepth: number; aisles: number }

export interface FloorDescription {
  name: string
  programme: Programme
  height: number
  referenceHeight: number
}

export interface BuildingDescription {
  name: string
  popularName?: string
  town: string
  shape: Shape
  floors: FloorDescription[]
  /** The department that owns the building. */
  department: string
  /** Who uses its floors, from the bottom up; where none is named, the owner. */
  tenants?: string[]
  /** The floors, counted from 0, whose rooms have the names that people use; on all others they have numbers. */
  namedFloors?: number[]
}

export interface SitedBuilding extends BuildingDescription {
  place: Place
}

interface Levels {
  basement?: string
  attic?: string
  roof?: string
}

const storey = 3.4

/** The floors of a building from the bottom up: as many full ones as named, and what lies below and above them. */
function levels(programme: Programme, count: number, { basement, attic, roof }: Levels = {}): FloorDescription[] {
  const top = Number((storey * count).toFixed(2))
  return [
    ...(basement ? [{ name: basement, programme: 'basement' as const, height: 2.8, referenceHeight: -2.8 }] : []),
    ...Array.from({ length: count }, (_, level) => ({
      name: `Floor ${level + 1}`,
      programme,
      height: storey,
      referenceHeight: Number((storey * level).toFixed(2)),
    })),
    ...(attic ? [{ name: attic, programme: 'basement' as const, height: 2.6, referenceHeight: top }] : []),
    ...(roof ? [{ name: roof, programme: 'roof' as const, height: 0, referenceHeight: top }] : []),
  ]
}

function notable(size: Size): BuildingDescription[] {
  const cabin: Shape = { kind: 'bar', width: 12, roomDepth: 4.2 }
  return [
    {
      name: 'Fjordvik Town Hall',
      popularName: 'The Lighthouse',
      town: 'Fjordvik',
      shape: { kind: 'ring', width: 48, roomDepth: 5.4, coreDepth: 5.4 },
      floors: levels('office', 5, { basement: 'Basement', roof: 'Roof terrace' }),
      department: 'Administration',
      tenants: [
        'Caretakers',
        'Administration',
        'Finance',
        'Education',
        'Health and Care',
        'City Planning',
        'Kafé Blåbær',
      ],
      namedFloors: [5],
    },
    {
      name: 'Fjordvik Hospital',
      town: 'Fjordvik',
      shape: { kind: 'wing', width: 66, roomDepth: 6, wing: 36 },
      floors: levels('hospital', 4, { basement: 'Basement', attic: 'Attic' }),
      department: 'Fjordvik Hospital',
      tenants: ['Fjordvik Hospital', 'Emergency Ward', 'Surgery', 'Maternity Ward'],
    },
    {
      name: 'Solberg School',
      town: 'Solberg',
      shape: { kind: 'wing', width: 60, roomDepth: 7.2, wing: 30 },
      floors: levels('school', 2),
      department: 'Solberg School',
    },
    {
      name: 'Harbour Tower',
      popularName: 'Sjøtårnet',
      town: 'Fjordvik',
      shape: { kind: 'bar', width: 26.4, roomDepth: 5.4 },
      floors: levels('office', 12),
      department: 'City Planning',
      namedFloors: [1, 2, 3],
    },
    {
      name: 'Central Storage',
      town: 'Granli',
      // 500 boxes to be looked at, 2,000 to be measured with
      shape:
        size === 'large'
          ? { kind: 'hall', width: 152.4, roomDepth: 3, aisles: 20 }
          : { kind: 'hall', width: 77.4, roomDepth: 3, aisles: 10 },
      floors: levels('storage', 1),
      department: 'Building Services',
    },
    {
      name: '<b>A&B</b> {1} {{x}}',
      popularName: "Ås' 100% Café",
      town: 'Åsgård',
      shape: cabin,
      floors: levels('library', 1, { attic: 'Attic' }),
      department: 'Culture',
      tenants: ["<b>Søn & Far's</b> 100% Bakery"],
    },
    { name: 'Travelling Library', town: 'Nordhavn', shape: cabin, floors: levels('library', 1), department: 'Culture' },
    { name: 'Solberg Market Square', town: 'Solberg', shape: cabin, floors: [], department: 'Culture' },
    { name: 'Lyngøya Lighthouse', town: 'Lyngøya', shape: cabin, floors: levels('home', 3), department: 'Culture' },
    {
      name: 'Old Boathouse',
      town: 'Sørvågen',
      shape: cabin,
      floors: levels('workshop', 1),
      department: 'Building Services',
    },
  ]
}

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
  { name: 'Library', programme: 'library', department: 'Culture', floors: [1, 2] },
  { name: 'Office', programme: 'office', department: 'Administration', floors: [1, 3] },
  { name: 'House', programme: 'home', department: 'Housing', floors: [1, 2] },
  { name: 'House', programme: 'home', department: 'Housing', floors: [1, 2] },
]

function describeOrdinary(town: string, luck: Chance): BuildingDescription {
  const { name, programme, department, floors } = luck.pick(ordinary)
  const width = 0.6 * luck.whole(20, programme === 'home' ? 24 : 40)
  return {
    name: `${town} ${name}`,
    town,
    shape: { kind: 'bar', width, roomDepth: programme === 'school' ? 6 : 4.2 },
    floors: levels(programme, luck.whole(...floors)),
    department,
  }
}

export function describeBuildings(size: Size): SitedBuilding[] {
  const luck = chance('buildings')
  const notables = notable(size)
  const list = [...notables]
  const mainland = towns.filter(({ region }) => region !== 'Islands')
  const count = size === 'large' ? 5000 : 300
  while (list.length < count) list.push(describeOrdinary(luck.pick(mainland).name, luck))

  const sites = new Map(towns.map(town => [town.name, { town, free: shuffled(lots(town), luck) }]))
  const names = new Map<string, number>()
  return list.map((building, index) => {
    const number = (names.get(building.name) ?? 0) + 1
    names.set(building.name, number)
    const name = number === 1 ? building.name : `${building.name} ${number}`
    const { town, free } = sites.get(building.town)!
    const isOutside = index >= notables.length && luck.happens(0.25)
    return { ...building, name, place: isOutside ? outskirts(town, luck) : free.pop()! }
  })
}
