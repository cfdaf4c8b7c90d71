/** Adds a floor to the organisation: its plan, and the workspaces and components that follow from the plan. */
import type { BuildingDescription, Shape } from './buildings.ts'
import { chance, shuffled } from './chance.ts'
import { classify, isShared } from './classify.ts'
import { area, perimeter } from './geometry.ts'
import { drawFloor } from './plan/drawFloor.ts'
import type { FloorPlan, Room } from './plan/floorPlan.ts'
import { barLayout, hallLayout, type Layout, ringLayout, wingLayout } from './plan/layout.ts'
import type { Programme, RoomType } from './plan/roomTypes.ts'
import {
  type Classification,
  type ClassificationIds,
  classifications,
  type Department,
  type Floor,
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

/** The names that people use for rooms of a type, in turn; the last one goes on with numbers. */
const usualNames: Partial<Record<RoomType, string[]>> = {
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

function usualName(rooms: readonly Room[], index: number) {
  const { type } = rooms[index]!
  const names = usualNames[type] ?? [type]
  const before = rooms.slice(0, index).filter(room => room.type === type).length
  return names[before] ?? `${names.at(-1)} ${before - names.length + 2}`
}

export function addFloor(organisation: Organisation, buildingId: number, building: BuildingDescription, level: number) {
  const { name, programme, height, referenceHeight } = building.floors[level]!
  const id = organisation.floors.length + 1
  const floor = { id, uid: `floor-${id}`, name, popularName: null, buildingId, height, referenceHeight }
  const plan = drawFloor({
    layout: layoutOf(building.shape),
    programme,
    services: servicesOf(building.shape, programme),
    hasEntrance: referenceHeight === 0,
    chance: chance(`floor ${id}`),
  })
  organisation.floors.push(floor)
  organisation.plans.set(id, plan)
  const named = (department: string) => organisation.organisations.find(candidate => candidate.name === department)!
  const owner = named(building.department)
  const tenant = named(building.tenants?.[level] ?? building.department)
  addComponents(organisation, floor, plan)
  addOpenings(organisation, floor, plan)
  addWorkspaces(organisation, floor, plan, owner, tenant, building.namedFloors?.includes(level))
}

function addWorkspaces(
  organisation: Organisation,
  floor: Floor,
  { rooms }: FloorPlan,
  owner: Department,
  tenant: Department,
  hasNames = false,
) {
  const luck = chance(`rooms on floor ${floor.id}`)
  const mark = floor.name.match(/\d+$/)?.[0] ?? floor.name.charAt(0)
  const names = shuffled(meetingRoomNames, luck)
  const isLet = tenant.parentId === null
  rooms.forEach((room, index) => {
    const id = organisation.workspaces.length + 1
    const values = classify(room.type, isLet, luck)
    const isUsed = values.workspacestatus === 'In use' && !isShared(room.type)
    const isCarpeted = values.workspacecleaningtype === 'Office cleaning'
    organisation.workspaces.push({
      id,
      uid: `workspace-${id}`,
      name: hasNames ? usualName(rooms, index) : `${mark}.${String(index + 1).padStart(3, '0')}`,
      popularName: room.type === 'Meeting room' && !hasNames ? (names.pop() ?? null) : null,
      floorId: floor.id,
      room: index,
      ...areasOf(room),
      ownerId: owner.id,
      organisationIds: isUsed ? [tenant.id] : [],
      extraCleaningServiceTypeIds: isCarpeted && luck.happens(0.2) ? [luck.whole(1, 3)] : [],
      ...idsOf(organisation, values),
    })
  })
}

function addComponents(organisation: Organisation, floor: Floor, { furniture }: FloorPlan) {
  // the workspaces follow
  const firstWorkspace = organisation.workspaces.length + 1
  furniture.forEach(({ type, room }, index) => {
    const id = organisation.components.length + 1
    organisation.components.push({
      id,
      uid: `component-${id}`,
      name: `${type} ${id}`,
      typeId: organisation.componentTypes.find(candidate => candidate.name === type)!.id,
      floorId: floor.id,
      workspaceId: firstWorkspace + room,
      furniture: index,
      organisationId: null,
      attributes: type === 'Desk' ? [{ name: 'Workstation-ID', value: `D${id}` }] : [],
    })
  })
}

function addOpenings(organisation: Organisation, floor: Floor, { walls }: FloorPlan) {
  for (const kind of ['doors', 'windows'] as const) {
    const rows = organisation[kind]
    walls.forEach((wall, index) => {
      for (const opening of wall[kind].keys())
        rows.push({ id: rows.length + 1, floorId: floor.id, wall: index, opening })
    })
  }
}

function layoutOf(shape: Shape): Layout {
  if (shape.kind === 'ring') return ringLayout(shape.width, shape.roomDepth, shape.coreDepth)
  if (shape.kind === 'wing') return wingLayout(shape.width, shape.roomDepth, shape.wing)
  if (shape.kind === 'hall') return hallLayout(shape.width, shape.roomDepth, shape.aisles)
  return barLayout(shape.width, shape.roomDepth)
}

function servicesOf({ kind, width }: Shape, programme: Programme): RoomType[] {
  if (kind === 'hall') return []
  if (programme === 'home') return ['Bathroom']
  if (width < 24) return ['Toilets']
  return ['Stairs', 'Lift', 'Toilets', 'Toilets', 'Cleaning room', 'Technical room']
}

function areasOf(room: Room) {
  const grossarea = area(room.outline) - room.holes.reduce((sum, hole) => sum + area(hole), 0)
  const halfWall = 0.06
  const round = (squareMetres: number) => Math.round(squareMetres * 100) / 100
  return { grossarea: round(grossarea), netarea: round(grossarea - perimeter(room.outline) * halfWall) }
}

function idsOf({ classifications: tables }: Organisation, values: Record<Classification, string>) {
  const resources = Object.keys(classifications) as Classification[]
  const id = (resource: Classification) => tables[resource].find(({ name }) => name === values[resource])!.id
  return Object.fromEntries(
    resources.map(resource => [`${classifications[resource]}Id`, id(resource)]),
  ) as unknown as ClassificationIds
}
