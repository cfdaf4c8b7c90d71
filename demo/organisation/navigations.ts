/** Generates the navigations: trees of folders in which users find the buildings. */

import type { LocatedBuilding } from './buildings.ts'
import { distanceIntoWater, towns } from './landscape.ts'
import type { BuildingPlacement, FolderPlacement, NamedRow, Organisation } from './records.ts'

type NavigationTables = Pick<Organisation, 'navigations' | 'folders' | 'folderPlacements' | 'buildingPlacements'>

interface Navigation {
  id: number
  name: string
  /**
   * Returns the names of the folders that contain the building, from the top down. The list is empty for a building at
   * the top of the tree. The result is undefined if the building isn't in this navigation.
   */
  folderNamesOf(building: LocatedBuilding): string[] | undefined
}

/** The folders of the navigation "By use", by the department that owns the building. */
const folderByDepartment: Record<string, string> = {
  'Building Services': 'Workshops',
  Culture: 'Culture',
  'Fire and Rescue': 'Workshops',
  'Home Care': 'Care',
  'Fjordvik Hospital': 'Care',
  Housing: 'Homes',
  Kindergartens: 'Schools',
  Schools: 'Schools',
  'Solberg School': 'Schools',
}
const favourites = ['Fjordvik Town Hall', 'Fjordvik Hospital', 'Harbour Tower']

const navigations: Navigation[] = [
  { id: 1, name: 'By town', folderNamesOf: foldersByTown },
  { id: 2, name: 'By use', folderNamesOf: foldersByUse },
  { id: 3, name: 'Archive', folderNamesOf: () => undefined },
  { id: 0, name: 'Favourites', folderNamesOf: ({ name }) => (favourites.includes(name) ? [] : undefined) },
]

function foldersByTown(building: LocatedBuilding) {
  if (building.name === 'Fjordvik Town Hall') return []
  const { name, region } = towns.find(town => town.name === building.town)!
  return name === 'Fjordvik' ? [region, name, quarterOf(building)] : [region, name]
}

/** Puts the buildings at the harbour into the folder "Harbour", which is also in the navigation "By town". */
function foldersByUse(building: LocatedBuilding) {
  const isAtHarbour = building.town === 'Fjordvik' && quarterOf(building) === 'Harbour'
  return [isAtHarbour ? 'Harbour' : (folderByDepartment[building.owner] ?? 'Offices')]
}

/** Returns the name of the quarter in Fjordvik. The harbour is the area within 400 metres of the shore. */
function quarterOf({ position }: LocatedBuilding) {
  if (distanceIntoWater(position) > -400) return 'Harbour'
  return position.east < 0 ? 'West End' : 'East End'
}

export function generateNavigations(buildings: readonly LocatedBuilding[]): NavigationTables {
  const folders: NamedRow[] = []
  const folderPlacements: FolderPlacement[] = []
  const buildingPlacements: BuildingPlacement[] = []

  /** Returns the folder with this name. If there is none yet, it is created. All navigations share their folders. */
  function getOrAddFolder(name: string): NamedRow {
    const existingFolder = folders.find(folder => folder.name === name)
    if (existingFolder) return existingFolder
    const id = folders.length + 1
    const folder = { id, uid: `folder-${id}`, name, popularName: null }
    folders.push(folder)
    return folder
  }

  /**
   * Adds the folders of a path that aren't in the navigation yet. Returns the id of the innermost folder, or null if
   * the path is empty.
   */
  function addFolderPath(navigationId: number, folderNames: readonly string[]): number | null {
    let parentId: number | null = null
    for (const name of folderNames) {
      const folderId = getOrAddFolder(name).id
      const isInNavigation = folderPlacements.some(placement => {
        return placement.navigationId === navigationId && placement.folderId === folderId
      })
      if (!isInNavigation) {
        folderPlacements.push({ id: folderPlacements.length + 1, navigationId, folderId, parentId })
      }
      parentId = folderId
    }
    return parentId
  }

  for (const { id: navigationId, folderNamesOf } of navigations) {
    buildings.forEach((building, index) => {
      const folderNames = folderNamesOf(building)
      if (!folderNames) return
      const folderId = addFolderPath(navigationId, folderNames)
      buildingPlacements.push({ id: buildingPlacements.length + 1, navigationId, buildingId: index + 1, folderId })
    })
  }
  const navigationRows = navigations.map(({ id, name }) => ({
    id,
    uid: `navigation-${id}`,
    name,
    popularName: null,
  }))
  return { navigations: navigationRows, folders, folderPlacements, buildingPlacements }
}
