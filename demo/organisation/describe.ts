/** Puts the organisation together: buildings with their floors, rooms and furniture, people, departments and trees. */
import { type BuildingDescription, describeBuildings, type FloorDescription, type Shape } from './buildings.ts'
import { chance } from './chance.ts'
import { categories, classificationValues, extraCleaningServiceTypes } from './classificationValues.ts'
import { describeDepartments } from './departments.ts'
import { area, perimeter } from './geometry.ts'
import { describeNavigations } from './navigations.ts'
import { describePeople } from './people.ts'
import { drawFloor } from './plan/drawFloor.ts'
import type { FloorPlan, Room } from './plan/floorPlan.ts'
import { type FurnitureType, furnitureTypes } from './plan/furniture.ts'
import { barLayout, hallLayout, type Layout, ringLayout, wingLayout } from './plan/layout.ts'
import type { RoomType } from './plan/roomTypes.ts'
import type { Building, Classification, ClassificationIds, Floor, Organisation } from './records.ts'
import { classifications } from './records.ts'
import type { Size } from './size.ts'
import { addSpecialCases } from './specialCases.ts'

export function describeOrganisation(size: Size): Organisation {
  const organisation: Organisation = {
    navigations: [],
    folders: [],
    folderPlaces: [],
    buildings: [],
    buildingPlaces: [],
    floors: [],
    plans: new Map(),
    workspaces: [],
    workspaceCategories: categories,
    classifications: classificationValues,
    extraCleaningServiceTypes,
    componentTypes: Object.entries(furnitureTypes).map(([name, { group }], index) => ({
      id: index + 1,
      uid: `componenttype-${index + 1}`,
      name: name as FurnitureType,
      groupName: group,
    })),
    components: [],
    organisations: describeDepartments(),
    persons: [],
  }
  const descriptions = describeBuildings(size)
  for (const description of descriptions) addBuilding(organisation, description)
  organisation.persons = describePeople(size, organisation)
  Object.assign(organisation, describeNavigations(descriptions))
  addSpecialCases(organisation)
  return organisation
}

function addBuilding(organisation: Organisation, description: BuildingDescription) {
  const id = organisation.buildings.length + 1
  const building: Building = {
    id,
    uid: description.uid ?? `building-${id}`,
    name: description.name,
    popularName: description.popularName ?? null,
    geoLocation: description.location,
  }
  organisation.buildings.push(building)
  for (const floor of description.floors) addFloor(organisation, building, description, floor)
}

function addFloor(
  organisation: Organisation,
  building: Building,
  { shape, programme, department }: BuildingDescription,
  description: FloorDescription,
) {
  const id = organisation.floors.length + 1
  const plan = drawFloor({
    layout: layoutOf(shape),
    programme,
    services: programme === 'storage' ? [] : servicesOf(shape),
    hasEntrance: description.referenceHeight === 0,
    chance: chance(`floor ${id}`),
  })
  const floor: Floor = {
    id,
    uid: `floor-${id}`,
    name: description.name,
    popularName: description.popularName ?? null,
    buildingId: building.id,
    height: description.height,
    referenceHeight: description.referenceHeight,
  }
  organisation.floors.push(floor)
  organisation.plans.set(id, plan)
  const owner = organisation.organisations.find(({ name }) => name === department)!.id
  addWorkspaces(organisation, floor, plan, owner)
}

function layoutOf(shape: Shape): Layout {
  if (shape.kind === 'ring') return ringLayout(shape.width, shape.roomDepth, shape.coreDepth)
  if (shape.kind === 'wing') return wingLayout(shape.width, shape.roomDepth, shape.wing)
  if (shape.kind === 'hall') return hallLayout(shape.width, shape.roomDepth, shape.aisles)
  return barLayout(shape.width, shape.roomDepth)
}

function servicesOf(shape: Shape): RoomType[] {
  const small = shape.width < 24
  return small ? ['Toilet'] : ['Stairs', 'Lift', 'Toilet', 'Toilet', 'Cleaning room', 'Technical room']
}

function addWorkspaces(organisation: Organisation, floor: Floor, plan: FloorPlan, owner: number) {
  const luck = chance(`workspaces ${floor.id}`)
  const first = organisation.workspaces.length + 1
  plan.rooms.forEach((room, index) => {
    const id = first + index
    const grossarea = areaOf(room)
    organisation.workspaces.push({
      id,
      uid: `workspace-${id}`,
      name: `${floor.name.replace(/\D/g, '') || floor.name.charAt(0)}.${String(index + 1).padStart(3, '0')}`,
      popularName: null,
      floorId: floor.id,
      room: index,
      grossarea,
      netarea: round(grossarea - perimeter(room.outline) * 0.06),
      ownerId: owner,
      organisationIds: room.type === 'Corridor' ? [] : [owner],
      extraCleaningServiceTypeIds: luck.happens(0.1) ? [luck.whole(1, 3)] : [],
      ...(Object.fromEntries(
        Object.entries(classifications).map(([resource, stem]) => {
          const values = organisation.classifications[resource as Classification]
          const value = stem === 'type' ? values.find(({ name }) => name === room.type)! : luck.pick(values)
          return [`${stem}Id`, value.id]
        }),
      ) as ClassificationIds),
    })
  })
  addComponents(organisation, floor, plan, first)
}

function addComponents(organisation: Organisation, floor: Floor, plan: FloorPlan, firstWorkspace: number) {
  plan.furniture.forEach((piece, index) => {
    const id = organisation.components.length + 1
    const type = organisation.componentTypes.find(({ name }) => name === piece.type)!
    organisation.components.push({
      id,
      uid: `component-${id}`,
      name: `${piece.type} ${id}`,
      typeId: type.id,
      floorId: floor.id,
      workspaceId: firstWorkspace + piece.room,
      furniture: index,
      organisationId: null,
      attributes: piece.type === 'Desk' ? [{ name: 'Workstation-ID', value: `D${id}` }] : [],
    })
  })
}

function areaOf(room: Room) {
  return round(area(room.outline) - room.holes.reduce((sum, hole) => sum + area(hole), 0))
}

function round(squareMetres: number) {
  return Math.round(squareMetres * 100) / 100
}
