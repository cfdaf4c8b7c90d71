/** Generates the demo's data: a municipality with buildings, floors, furniture, departments and persons. */

import { generateBuildings } from './buildings.ts'
import { classificationValues, extraCleaningServiceTypes, workspaceCategories } from './classificationValues.ts'
import { createDepartments } from './departments.ts'
import { documentFiles, galleryImages } from './files.ts'
import { addFloor } from './floors.ts'
import { toGeoLocation } from './landscape.ts'
import { generateNavigations } from './navigations.ts'
import { generatePersons } from './persons.ts'
import { type FurnitureType, furnitureTypes } from './plan/furniture.ts'
import type { ComponentType, Organisation, OrganisationSize } from './records.ts'
import { addSpecialCases } from './specialCases.ts'

/** Generates an organisation of this size. Its data is the same each time. */
export function generateOrganisation(size: OrganisationSize): Organisation {
  // The position in this array determines a building's id: `generateNavigations`, the building
  // rows and the loop over the floors each compute index + 1. Sorting or filtering the array
  // between these steps would attach folders and floors to the wrong buildings.
  const buildings = generateBuildings(size)
  const organisation: Organisation = {
    ...generateNavigations(buildings),
    buildings: buildings.map(({ name, popularName = null, position }, index) => ({
      id: index + 1,
      uid: `building-${index + 1}`,
      name,
      popularName,
      geoLocation: toGeoLocation(position),
    })),
    floors: [],
    plans: new Map(),
    workspaces: [],
    doors: [],
    windows: [],
    workspaceCategories,
    classifications: classificationValues,
    extraCleaningServiceTypes,
    componentTypes: createComponentTypes(),
    components: [],
    pointers: [],
    organisations: createDepartments(),
    persons: [],
    documentFiles,
    galleryImages,
  }
  buildings.forEach((building, index) => {
    const buildingId = index + 1
    for (const floorIndex of building.floors.keys()) addFloor(organisation, buildingId, building, floorIndex)
  })
  // Persons get their places from the workspaces, plans and components of the floors, so this must
  // come after the loop. Without workspaces, the small organisation would get no persons, and the
  // large one would fail when it looks up the first person's room.
  organisation.persons = generatePersons(size, organisation)
  // Runs after the persons are generated, so a workspace that is added here gets no person from
  // `generatePersons`.
  addSpecialCases(organisation)
  return organisation
}

function createComponentTypes(): ComponentType[] {
  // Ids follow the order of the keys in `furnitureTypes`, so a type inserted in the middle shifts
  // the ids of all later ones. `generatePersons` finds the desk type by its name instead.
  return (Object.keys(furnitureTypes) as FurnitureType[]).map((name, index) => ({
    id: index + 1,
    uid: `componenttype-${index + 1}`,
    name,
    groupName: furnitureTypes[name].group,
  }))
}
