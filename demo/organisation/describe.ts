/** Puts the organisation together: buildings with their floors, people, departments, trees and files. */
import { describeBuildings } from './buildings.ts'
import { categories, classificationValues, extraCleaningServiceTypes } from './classificationValues.ts'
import { describeDepartments } from './departments.ts'
import { documentFiles, galleryImages } from './files.ts'
import { addFloor } from './floors.ts'
import { toLocation } from './land.ts'
import { describeNavigations } from './navigations.ts'
import { describePeople } from './people.ts'
import { type FurnitureType, furnitureTypes } from './plan/furniture.ts'
import type { ComponentType, Organisation } from './records.ts'
import type { Size } from './size.ts'
import { addSpecialCases } from './specialCases.ts'

export function describeOrganisation(size: Size): Organisation {
  const buildings = describeBuildings(size)
  // The departments and component types must be filled in before any floor is added, because
  // `addFloor` looks up both by name. The empty lists are filled in place, and their lengths
  // determine the next ids.
  const organisation: Organisation = {
    ...describeNavigations(buildings),
    buildings: buildings.map(({ name, popularName = null, place }, index) => ({
      id: index + 1,
      uid: `building-${index + 1}`,
      name,
      popularName,
      geoLocation: toLocation(place),
    })),
    floors: [],
    plans: new Map(),
    workspaces: [],
    doors: [],
    windows: [],
    workspaceCategories: categories,
    classifications: classificationValues,
    extraCleaningServiceTypes,
    componentTypes: describeComponentTypes(),
    components: [],
    pointers: [],
    organisations: describeDepartments(),
    persons: [],
    documentFiles,
    galleryImages,
  }
  // `index + 1` repeats the building id assigned above. Floor ids continue across buildings: if
  // the first has three floors, the second begins with floor 4. An extra floor therefore shifts
  // the ids of all later ones, and with them the text that `addFloor` gives to `createRandom`.
  buildings.forEach((building, index) => {
    for (const level of building.floors.keys()) addFloor(organisation, index + 1, building, level)
  })
  // This comes after the loop so that `describePeople` receives the organisation with its floors
  // and workspaces; `persons` is still empty at that point.
  organisation.persons = describePeople(size, organisation)
  // The result of this call isn't used, so special cases take effect only by changing the
  // organisation itself.
  addSpecialCases(organisation)
  return organisation
}

/**
 * The names are the keys of `furnitureTypes`, which lets `addComponents` find the type of a piece
 * of furniture by name.
 */
function describeComponentTypes(): ComponentType[] {
  return (Object.keys(furnitureTypes) as FurnitureType[]).map((name, index) => ({
    id: index + 1,
    uid: `componenttype-${index + 1}`,
    name,
    groupName: furnitureTypes[name].group,
  }))
}
