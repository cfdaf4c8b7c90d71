/** Adds a floor to the organisation: its plan, and the workspaces and components that follow from the plan. */
import type { BuildingDescription, FloorDescription, Shape } from './buildings.ts'
import { type Chance, chance } from './chance.ts'
import { area, perimeter } from './geometry.ts'
import { drawFloor } from './plan/drawFloor.ts'
import type { Room } from './plan/floorPlan.ts'
import { barLayout, hallLayout, type Layout, ringLayout, wingLayout } from './plan/layout.ts'
import type { RoomType } from './plan/roomTypes.ts'
import { type Classification, type ClassificationIds, classifications, type Organisation } from './records.ts'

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

export function addFloor(
  organisation: Organisation,
  buildingId: number,
  { shape, department }: BuildingDescription,
  { name, programme, height, referenceHeight }: FloorDescription,
) {
  const id = organisation.floors.length + 1
  const luck = chance(`floor ${id}`)
  const plan = drawFloor({
    layout: layoutOf(shape),
    programme,
    services: servicesOf(shape),
    hasEntrance: referenceHeight === 0,
    chance: luck,
  })
  organisation.plans.set(id, plan)
  organisation.floors.push({ id, uid: `floor-${id}`, name, popularName: null, buildingId, height, referenceHeight })

  const ownerId = organisation.organisations.find(candidate => candidate.name === department)!.id
  const firstWorkspace = organisation.workspaces.length + 1
  const mark = name.match(/\d+$/)?.[0] ?? name.charAt(0)
  plan.rooms.forEach((room, index) => {
    const workspaceId = firstWorkspace + index
    organisation.workspaces.push({
      id: workspaceId,
      uid: `workspace-${workspaceId}`,
      name: `${mark}.${String(index + 1).padStart(3, '0')}`,
      popularName: room.type === 'Meeting room' ? luck.pick(meetingRoomNames) : null,
      floorId: id,
      room: index,
      ...areasOf(room),
      ownerId,
      organisationIds: room.type === 'Corridor' ? [] : [ownerId],
      extraCleaningServiceTypeIds: luck.happens(0.1) ? [luck.whole(1, 3)] : [],
      ...classify(organisation, room, luck),
    })
  })
  plan.furniture.forEach(({ type, room }, index) => {
    const componentId = organisation.components.length + 1
    organisation.components.push({
      id: componentId,
      uid: `component-${componentId}`,
      name: `${type} ${componentId}`,
      typeId: organisation.componentTypes.find(candidate => candidate.name === type)!.id,
      floorId: id,
      workspaceId: firstWorkspace + room,
      furniture: index,
      organisationId: null,
      attributes: type === 'Desk' ? [{ name: 'Workstation-ID', value: `D${componentId}` }] : [],
    })
  })
}

function layoutOf(shape: Shape): Layout {
  if (shape.kind === 'ring') return ringLayout(shape.width, shape.roomDepth, shape.coreDepth)
  if (shape.kind === 'wing') return wingLayout(shape.width, shape.roomDepth, shape.wing)
  if (shape.kind === 'hall') return hallLayout(shape.width, shape.roomDepth, shape.aisles)
  return barLayout(shape.width, shape.roomDepth)
}

function servicesOf({ kind, width }: Shape): RoomType[] {
  if (kind === 'hall') return []
  if (width < 24) return ['Toilet']
  return ['Stairs', 'Lift', 'Toilet', 'Toilet', 'Cleaning room', 'Technical room']
}

function areasOf(room: Room) {
  const grossarea = area(room.outline) - room.holes.reduce((sum, hole) => sum + area(hole), 0)
  const halfWall = 0.06
  const round = (squareMetres: number) => Math.round(squareMetres * 100) / 100
  return { grossarea: round(grossarea), netarea: round(grossarea - perimeter(room.outline) * halfWall) }
}

function classify(organisation: Organisation, room: Room, luck: Chance) {
  const ids: Record<string, number> = {}
  for (const resource of Object.keys(classifications) as Classification[]) {
    const values = organisation.classifications[resource]
    const value = resource === 'workspacetype' ? values.find(({ name }) => name === room.type)! : luck.pick(values)
    ids[`${classifications[resource]}Id`] = value.id
  }
  return ids as unknown as ClassificationIds
}
