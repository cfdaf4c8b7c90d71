/** What stands in the rooms, and how each kind of room is furnished. */

interface FurnitureSize {
  group: string
  width: number
  depth: number
  height: number
}

export const furnitureTypes = {
  Desk: { group: 'Office furniture', width: 1.6, depth: 0.8, height: 0.73 },
  'Office chair': { group: 'Office furniture', width: 0.6, depth: 0.6, height: 1.1 },
  Bookcase: { group: 'Office furniture', width: 0.8, depth: 0.35, height: 1.9 },
  'Meeting table': { group: 'Meeting furniture', width: 2.4, depth: 1.2, height: 0.73 },
  Chair: { group: 'Meeting furniture', width: 0.5, depth: 0.5, height: 0.85 },
  Screen: { group: 'Meeting furniture', width: 1.4, depth: 0.1, height: 1.8 },
  'Pupil desk': { group: 'School furniture', width: 1.2, depth: 0.6, height: 0.7 },
  Bed: { group: 'Care equipment', width: 1, depth: 2.1, height: 0.6 },
  'Examination couch': { group: 'Care equipment', width: 0.7, depth: 1.9, height: 0.75 },
  Washbasin: { group: 'Sanitary equipment', width: 0.5, depth: 0.4, height: 0.85 },
  Toilet: { group: 'Sanitary equipment', width: 0.4, depth: 0.6, height: 0.4 },
  Shelving: { group: 'Storage', width: 1, depth: 0.4, height: 2.1 },
  Refrigerator: { group: 'Kitchen equipment', width: 0.6, depth: 0.6, height: 1.85 },
  Table: { group: 'Kitchen equipment', width: 1.4, depth: 0.8, height: 0.73 },
  Switchboard: { group: 'Technical equipment', width: 0.8, depth: 0.3, height: 2 },
} satisfies Record<string, FurnitureSize>

export type FurnitureType = keyof typeof furnitureTypes

/** A piece in its room: `along` the back wall from the left, `out` from that wall towards the door. */
export interface Piece {
  type: FurnitureType
  along: number
  out: number
  turn: number
}

type Furnish = (width: number, depth: number) => Piece[]

/** `count` places spread evenly over a length. */
function spread(length: number, count: number) {
  return Array.from({ length: count }, (_, index) => ((index + 0.5) * length) / count)
}

function workplace(along: number, out: number): Piece[] {
  return [
    { type: 'Desk', along, out, turn: 0 },
    { type: 'Office chair', along, out: out + 0.75, turn: 180 },
  ]
}

const desks: Furnish = (width, depth) => {
  const rows = spread(depth - 1, Math.max(1, Math.floor((depth - 1) / 2.2)))
  return rows.flatMap(out => spread(width, Math.max(1, Math.floor(width / 2))).flatMap(along => workplace(along, out)))
}

const office: Furnish = (width, depth) => [
  ...spread(width, Math.max(1, Math.floor(width / 2.2))).flatMap(along => workplace(along, 0.9)),
  { type: 'Bookcase', along: 0.6, out: depth - 0.35, turn: 180 },
]

const meeting: Furnish = (width, depth) => [
  { type: 'Meeting table', along: width / 2, out: depth / 2, turn: 0 },
  ...[-0.6, 0.6].flatMap((aside): Piece[] => [
    { type: 'Chair', along: width / 2 + aside, out: depth / 2 - 0.9, turn: 0 },
    { type: 'Chair', along: width / 2 + aside, out: depth / 2 + 0.9, turn: 180 },
  ]),
  { type: 'Screen', along: width / 2, out: 0.15, turn: 0 },
]

const classroom: Furnish = (width, depth) => [
  { type: 'Screen', along: 0.15, out: depth / 2, turn: 90 },
  ...spread(depth - 1, 3).flatMap(out =>
    spread(width - 2.4, Math.floor((width - 2.4) / 1.8)).flatMap((along): Piece[] => [
      { type: 'Pupil desk', along: along + 2, out, turn: 90 },
      { type: 'Chair', along: along + 2.6, out, turn: 90 },
    ]),
  ),
]

const ward: Furnish = (width, depth) => [
  ...spread(width, Math.floor(width / 1.8)).map((along): Piece => ({ type: 'Bed', along, out: 1.4, turn: 0 })),
  { type: 'Washbasin', along: 0.5, out: depth - 0.3, turn: 180 },
]

const examination: Furnish = (width, depth) => [
  { type: 'Examination couch', along: 0.6, out: 1.3, turn: 0 },
  ...workplace(width - 1, 0.6),
  { type: 'Washbasin', along: 0.5, out: depth - 0.3, turn: 180 },
]

const toilet: Furnish = (width, depth) => [
  { type: 'Toilet', along: width / 2, out: 0.4, turn: 0 },
  { type: 'Washbasin', along: 0.35, out: depth / 2, turn: 270 },
]

const shelves: Furnish = width =>
  spread(width, Math.max(1, Math.floor(width / 1.6))).map(along => ({ type: 'Shelving', along, out: 0.3, turn: 0 }))

const archive: Furnish = (width, depth) => [
  { type: 'Shelving', along: width / 2, out: 0.3, turn: 0 },
  { type: 'Shelving', along: 0.3, out: depth / 2, turn: 270 },
]

const sitting: Furnish = (width, depth) => [
  { type: 'Table', along: width / 2, out: depth / 2, turn: 0 },
  { type: 'Chair', along: width / 2, out: depth / 2 - 0.7, turn: 0 },
  { type: 'Chair', along: width / 2, out: depth / 2 + 0.7, turn: 180 },
]

const kitchen: Furnish = (width, depth) => [
  { type: 'Refrigerator', along: 0.5, out: 0.4, turn: 0 },
  ...sitting(width, depth),
]

const technical: Furnish = width => [{ type: 'Switchboard', along: width / 2, out: 0.25, turn: 0 }]

const empty: Furnish = () => []

export const furnishings = {
  desks,
  office,
  meeting,
  classroom,
  ward,
  examination,
  toilet,
  shelves,
  archive,
  sitting,
  kitchen,
  technical,
  empty,
} satisfies Record<string, Furnish>
