/** Adds floors to the organisation, with all rows that are derived from their floor plans. */

import type { BuildingDescription } from './buildings.ts'
import { classifyRoom, isSharedRoom } from './classifyRoom.ts'
import { areaOf, perimeterOf } from './geometry.ts'
import type { FloorPlan, Room } from './plan/floorPlan.ts'
import { generateFloorPlan } from './plan/generateFloorPlan.ts'
import type { FloorShape } from './plan/layout.ts'
import type { FloorUse, RoomType } from './plan/roomTypes.ts'
import { createRandom, type Random, shuffle } from './random.ts'
import {
  allClassifications,
  type Classification,
  type ClassificationIds,
  type Department,
  type Floor,
  idFieldOf,
  type Organisation,
} from './records.ts'

const meetingRoomNames = [
  'Blåtind',
  'Fjellstua',
  'Havørn',
  'Midnattssol',
  'Nordlys',
  'Rødøya',
  'Storfossen',
  'Ytterøya',
]

/** The names of rooms, by type. If a floor has more rooms of a type, the last name is repeated with numbers. */
const roomNames: Partial<Record<RoomType, string[]>> = {
  Office: ['Personalsjef', 'Økonomisjef', 'Byplansjef', 'Arkivleder', 'Advokat', 'Kontor'],
  'Shared office': ['Lønn og regnskap', 'Byggesak', 'Prosjektkontor'],
  'Open-plan office': ['Kundetorget', 'Kart og oppmåling', 'Åpent landskap'],
  'Meeting room': ['Møterom Fløyen', 'Møterom Ulriken', 'Møterom Løvstakken', 'Møterom'],
  'Quiet room': ['Stillerom'],
  'Storage room': ['Fjernarkiv', 'Rekvisitalager', 'Lager'],
  'Cleaning room': ['Renholdssentral'],
  'Technical room': ['Ventilasjonsrom'],
  Toilets: ['Garderobe', 'Toalett'],
  Stairs: ['Trapperom'],
  Lift: ['Heis'],
  Shaft: ['Sjakt'],
  Corridor: ['Korridor'],
}

/** Adds one of the building's floors, with its floor plan, components, doors, windows and workspaces. */
export function addFloor(
  organisation: Organisation,
  buildingId: number,
  building: BuildingDescription,
  floorIndex: number,
) {
  const { name, use, height, referenceHeight } = building.floors[floorIndex]!
  const id = organisation.floors.length + 1
  const floor = { id, uid: `floor-${id}`, name, popularName: null, buildingId, height, referenceHeight }
  const plan = generateFloorPlan({
    shape: building.shape,
    use,
    firstRooms: serviceRoomsOf(building.shape, use),
    hasEntrance: referenceHeight === 0,
    random: createRandom(`floor ${id}`),
  })
  organisation.floors.push(floor)
  organisation.plans.set(id, plan)
  addComponents(organisation, floor, plan)
  addDoorsAndWindows(organisation, floor, plan)
  addWorkspaces(organisation, floor, plan, {
    owner: findDepartment(organisation, building.owner),
    user: findDepartment(organisation, building.floorUsers?.[floorIndex] ?? building.owner),
    hasRoomNames: building.floorsWithRoomNames?.includes(floorIndex) ?? false,
  })
}

function findDepartment({ organisations }: Organisation, name: string): Department {
  return organisations.find(department => department.name === name)!
}

/** Returns the rooms that are in the same place on every floor of a building, such as stairs and toilets. */
function serviceRoomsOf({ kind, width }: FloorShape, use: FloorUse): RoomType[] {
  if (kind === 'hall') return []
  if (use === 'home') return ['Bathroom']
  const isSmallBuilding = width < 24
  if (isSmallBuilding) return ['Toilets']
  return ['Stairs', 'Lift', 'Toilets', 'Toilets', 'Cleaning room', 'Technical room']
}

/** Adds the floor's furniture. Call it before `addWorkspaces`: it calculates the ids that the workspaces will have. */
function addComponents({ components, componentTypes, workspaces }: Organisation, floor: Floor, plan: FloorPlan) {
  const firstWorkspaceId = workspaces.length + 1
  plan.furniture.forEach(({ type, roomIndex }, index) => {
    const id = components.length + 1
    components.push({
      id,
      uid: `component-${id}`,
      name: `${type} ${id}`,
      typeId: componentTypes.find(({ name }) => name === type)!.id,
      floorId: floor.id,
      workspaceId: firstWorkspaceId + roomIndex,
      furniture: index,
      organisationId: null,
      attributes: type === 'Desk' ? [{ name: 'Workstation-ID', value: `D${id}` }] : [],
    })
  })
}

function addDoorsAndWindows({ doors, windows }: Organisation, floor: Floor, plan: FloorPlan) {
  plan.walls.forEach((wall, wallIndex) => {
    for (const opening of wall.doors.keys()) {
      doors.push({ id: doors.length + 1, floorId: floor.id, wall: wallIndex, opening })
    }
    for (const opening of wall.windows.keys()) {
      windows.push({ id: windows.length + 1, floorId: floor.id, wall: wallIndex, opening })
    }
  })
}

interface FloorUsage {
  owner: Department
  /** The department or tenant that uses the floor. */
  user: Department
  /** Whether the rooms have names instead of numbers. */
  hasRoomNames: boolean
}

function addWorkspaces(
  organisation: Organisation,
  floor: Floor,
  { rooms }: FloorPlan,
  { owner, user, hasRoomNames }: FloorUsage,
) {
  const random = createRandom(`rooms on floor ${floor.id}`)
  const unusedNames = shuffle(meetingRoomNames, random)
  const isLet = user.parentId === null
  rooms.forEach((room, index) => {
    const id = organisation.workspaces.length + 1
    const values = classifyRoom(room.type, isLet, random)
    const hasUser = values.workspacestatus === 'In use' && !isSharedRoom(room.type)
    const hasPopularName = room.type === 'Meeting room' && !hasRoomNames
    organisation.workspaces.push({
      id,
      uid: `workspace-${id}`,
      name: hasRoomNames ? roomNameOf(rooms, index) : roomNumberOf(floor, index),
      popularName: hasPopularName ? (unusedNames.pop() ?? null) : null,
      floorId: floor.id,
      room: index,
      ...areasOf(room),
      ownerId: owner.id,
      organisationIds: hasUser ? [user.id] : [],
      extraCleaningServiceTypeIds: pickExtraCleaningServices(values, random),
      ...classificationIdsOf(organisation, values),
    })
  })
}

/** Returns a room number that begins with the number of the floor or the first letter of its name: "2.014", "B.003". */
function roomNumberOf(floor: Floor, roomIndex: number) {
  const floorNumber = floor.name.match(/\d+$/)?.[0]
  const floorPrefix = floorNumber ?? floor.name.charAt(0)
  return `${floorPrefix}.${String(roomIndex + 1).padStart(3, '0')}`
}

function roomNameOf(rooms: readonly Room[], roomIndex: number) {
  const { type } = rooms[roomIndex]!
  const names = roomNames[type] ?? [type]
  const earlierRooms = rooms.slice(0, roomIndex).filter(room => room.type === type)
  return names[earlierRooms.length] ?? `${names.at(-1)} ${earlierRooms.length - names.length + 2}`
}

/** One in five rooms with office cleaning has an extra cleaning service. */
function pickExtraCleaningServices(values: Record<Classification, string>, random: Random): number[] {
  const hasExtraService = values.workspacecleaningtype === 'Office cleaning' && random.boolean(0.2)
  return hasExtraService ? [random.integer(1, 3)] : []
}

function areasOf(room: Room) {
  const halfWallThickness = 0.06
  const holesArea = room.holes.reduce((sum, hole) => sum + areaOf(hole), 0)
  const grossArea = areaOf(room.outline) - holesArea
  const netArea = grossArea - perimeterOf(room.outline) * halfWallThickness
  const round = (squareMetres: number) => Math.round(squareMetres * 100) / 100
  return { grossarea: round(grossArea), netarea: round(netArea) }
}

/** Returns the ids of the values with these names, as the fields of a workspace. */
function classificationIdsOf({ classifications }: Organisation, valueNames: Record<Classification, string>) {
  const fields = allClassifications.map(classification => {
    const value = classifications[classification].find(({ name }) => name === valueNames[classification])!
    return [idFieldOf(classification), value.id]
  })
  return Object.fromEntries(fields) as ClassificationIds
}
