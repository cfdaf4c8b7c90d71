/** What stands and hangs in the rooms, and how each kind of room is furnished. */

interface FurnitureSize {
  group: string
  width: number
  depth: number
  height: number
  /** Its lower edge above the floor, for what hangs on a wall. */
  elevation?: number
}

const types = {
  Desk: { group: 'Office furniture', width: 1.6, depth: 0.8, height: 0.73 },
  'Office chair': { group: 'Office furniture', width: 0.6, depth: 0.6, height: 1.1 },
  Bookcase: { group: 'Office furniture', width: 0.8, depth: 0.35, height: 1.9 },
  'Meeting table': { group: 'Meeting furniture', width: 2.4, depth: 1.2, height: 0.73 },
  Chair: { group: 'Meeting furniture', width: 0.5, depth: 0.5, height: 0.85 },
  Screen: { group: 'Meeting furniture', width: 1.4, depth: 0.1, height: 0.8, elevation: 1 },
  'Pupil desk': { group: 'School furniture', width: 1.2, depth: 0.6, height: 0.7 },
  Bed: { group: 'Beds and couches', width: 1, depth: 2.1, height: 0.6 },
  'Examination couch': { group: 'Beds and couches', width: 0.7, depth: 1.9, height: 0.75 },
  Sofa: { group: 'Beds and couches', width: 2, depth: 0.9, height: 0.8 },
  Toilet: { group: 'Sanitary equipment', width: 0.4, depth: 0.6, height: 0.4 },
  Washbasin: { group: 'Sanitary equipment', width: 0.5, depth: 0.4, height: 0.2, elevation: 0.65 },
  Mirror: { group: 'Sanitary equipment', width: 0.5, depth: 0.02, height: 0.8, elevation: 1.1 },
  'Hand dryer': { group: 'Sanitary equipment', width: 0.3, depth: 0.2, height: 0.3, elevation: 1.1 },
  Shower: { group: 'Sanitary equipment', width: 0.9, depth: 0.9, height: 2 },
  Shelving: { group: 'Storage', width: 1, depth: 0.4, height: 2.1 },
  'Kitchen unit': { group: 'Kitchen equipment', width: 1.8, depth: 0.6, height: 0.9 },
  Refrigerator: { group: 'Kitchen equipment', width: 0.6, depth: 0.6, height: 1.85 },
  Table: { group: 'Kitchen equipment', width: 1.4, depth: 0.8, height: 0.73 },
  Switchboard: { group: 'Technical equipment', width: 0.8, depth: 0.3, height: 1.2, elevation: 0.6 },
  'Fire extinguisher': { group: 'Safety equipment', width: 0.2, depth: 0.2, height: 0.6, elevation: 0.5 },
} satisfies Record<string, FurnitureSize>

export type FurnitureType = keyof typeof types

export const furnitureTypes: Record<FurnitureType, FurnitureSize> = types

/** A piece in its room: `along` the back wall from the left, `out` from that wall towards the door. */
export interface Piece {
  type: FurnitureType
  along: number
  out: number
  /** Degrees, counter-clockwise: at 0 its front looks away from the back wall. */
  turn: number
}

interface RoomSize {
  width: number
  depth: number
}

type Furnish = (room: RoomSize) => Piece[]

/** The middles of the equal parts, each at least `least` long, that a length is cut into. */
function spread(length: number, least: number) {
  const count = Math.max(1, Math.floor(length / least))
  return Array.from({ length: count }, (_, index) => ((index + 0.5) * length) / count)
}

/** A piece with its back to a wall; `at` is its middle, measured along that wall. */
function against(wall: 'back' | 'left' | 'front', type: FurnitureType, at: number, room: RoomSize): Piece {
  const halfWall = 0.15
  const distance = halfWall + furnitureTypes[type].depth / 2
  if (wall === 'left') return { type, along: distance, out: at, turn: 270 }
  if (wall === 'front') return { type, along: at, out: room.depth - distance, turn: 180 }
  return { type, along: at, out: distance, turn: 0 }
}

function workplace(along: number, out: number): Piece[] {
  return [
    { type: 'Desk', along, out, turn: 0 },
    { type: 'Office chair', along, out: out + 0.75, turn: 180 },
  ]
}

const desks: Furnish = ({ width, depth }) =>
  spread(depth - 1, 2.2).flatMap(out => spread(width, 2).flatMap(along => workplace(along, out)))

const office: Furnish = room => [
  ...spread(room.width, 2.2).flatMap(along => workplace(along, 0.9)),
  against('front', 'Bookcase', 0.6, room),
]

const meeting: Furnish = room => {
  const along = room.width / 2
  const out = room.depth / 2
  return [
    { type: 'Meeting table', along, out, turn: 0 },
    ...[-0.6, 0.6].flatMap((aside): Piece[] => [
      { type: 'Chair', along: along + aside, out: out - 0.9, turn: 0 },
      { type: 'Chair', along: along + aside, out: out + 0.9, turn: 180 },
    ]),
    against('left', 'Screen', out, room),
  ]
}

const classroom: Furnish = room => [
  against('left', 'Screen', room.depth / 2, room),
  ...spread(room.depth - 1, 1.6).flatMap(out =>
    spread(room.width - 2.4, 1.8).flatMap((along): Piece[] => [
      { type: 'Pupil desk', along: along + 2, out, turn: 270 },
      { type: 'Chair', along: along + 2.6, out, turn: 90 },
    ]),
  ),
]

const bedroom: Furnish = room => spread(room.width, 1.8).map(along => against('back', 'Bed', along, room))

const ward: Furnish = room => [...bedroom(room), against('front', 'Washbasin', 0.5, room)]

const examination: Furnish = room => [
  against('back', 'Examination couch', 0.6, room),
  ...workplace(room.width - 1, 0.6),
  against('front', 'Washbasin', 0.5, room),
]

/** A washbasin under its mirror. */
const washplace = (at: number, room: RoomSize) => [
  against('left', 'Washbasin', at, room),
  against('left', 'Mirror', at, room),
]

const toilets: Furnish = room => [
  ...spread(room.width, 0.9).map(along => against('back', 'Toilet', along, room)),
  ...washplace(room.depth / 2, room),
  against('left', 'Hand dryer', room.depth / 2 + 0.8, room),
]

const bathroom: Furnish = room => [
  against('back', 'Shower', room.width - 0.6, room),
  against('left', 'Toilet', room.depth / 2 - 0.5, room),
  ...washplace(room.depth / 2 + 0.5, room),
]

const shelves: Furnish = room => spread(room.width, 1.6).map(along => against('back', 'Shelving', along, room))

const archive: Furnish = room => [
  against('back', 'Shelving', room.width / 2, room),
  against('left', 'Shelving', room.depth / 2, room),
]

const cleaning: Furnish = room => [...shelves(room), against('left', 'Washbasin', room.depth / 2, room)]

const sitting: Furnish = ({ width, depth }) => [
  { type: 'Table', along: width / 2, out: depth / 2, turn: 0 },
  { type: 'Chair', along: width / 2, out: depth / 2 - 0.7, turn: 0 },
  { type: 'Chair', along: width / 2, out: depth / 2 + 0.7, turn: 180 },
]

const living: Furnish = room => [...sitting(room), against('left', 'Sofa', room.depth / 2, room)]

const reading: Furnish = room => [
  ...spread(room.width, 1).map(along => against('back', 'Bookcase', along, room)),
  ...sitting(room),
]

const kitchen: Furnish = room => [
  against('back', 'Refrigerator', 0.6, room),
  against('back', 'Kitchen unit', 2, room),
  ...sitting(room),
]

const technical: Furnish = room => [against('back', 'Switchboard', room.width / 2, room)]

const stairs: Furnish = room => [against('front', 'Fire extinguisher', 0.4, room)]

const empty: Furnish = () => []

export const furnishings = {
  desks,
  office,
  meeting,
  classroom,
  bedroom,
  ward,
  examination,
  toilets,
  bathroom,
  shelves,
  archive,
  cleaning,
  sitting,
  living,
  reading,
  kitchen,
  technical,
  stairs,
  empty,
} satisfies Record<string, Furnish>
