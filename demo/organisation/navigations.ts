/** The trees in which the buildings are found: by town, by use, the favourites, and one that is still empty. */
import type { SitedBuilding } from './buildings.ts'
import { offshore, towns } from './land.ts'
import type { BuildingPlace, FolderPlace, Organisation, PlaceRow } from './records.ts'

type Trees = Pick<Organisation, 'navigations' | 'folders' | 'folderPlaces' | 'buildingPlaces'>

interface Tree {
  id: number
  name: string
  /** The folders above a building from the top down; nothing for a building that the tree does not hold. */
  pathOf(building: SitedBuilding): string[] | undefined
}

const uses: Record<string, string> = {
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

const trees: Tree[] = [
  {
    id: 1,
    name: 'By town',
    pathOf: building => {
      if (building.name === 'Fjordvik Town Hall') return []
      const { name, region } = towns.find(town => town.name === building.town)!
      return name === 'Fjordvik' ? [region, name, quarterOf(building)] : [region, name]
    },
  },
  {
    id: 2,
    name: 'By use',
    // the harbour is a folder of both trees
    pathOf: building =>
      building.town === 'Fjordvik' && quarterOf(building) === 'Harbour'
        ? ['Harbour']
        : [uses[building.department] ?? 'Offices'],
  },
  { id: 3, name: 'Archive', pathOf: () => undefined },
  { id: 0, name: 'Favourites', pathOf: ({ name }) => (favourites.includes(name) ? [] : undefined) },
]

function quarterOf({ place }: SitedBuilding) {
  if (offshore(place) > -400) return 'Harbour'
  return place.east < 0 ? 'West End' : 'East End'
}

export function describeNavigations(buildings: readonly SitedBuilding[]): Trees {
  const folders: PlaceRow[] = []
  const folderPlaces: FolderPlace[] = []
  const buildingPlaces: BuildingPlace[] = []

  /** The folder at the end of a path, made and hung up where it is missing; folders of one name are one folder. */
  function folderAt(navigationId: number, path: readonly string[]): number | null {
    const name = path.at(-1)
    if (name === undefined) return null
    const parentId = folderAt(navigationId, path.slice(0, -1))
    let folder = folders.find(known => known.name === name)
    if (!folder) {
      folder = { id: folders.length + 1, uid: `folder-${folders.length + 1}`, name, popularName: null }
      folders.push(folder)
    }
    const folderId = folder.id
    if (!folderPlaces.some(place => place.navigationId === navigationId && place.folderId === folderId)) {
      folderPlaces.push({ id: folderPlaces.length + 1, navigationId, folderId, parentId })
    }
    return folderId
  }

  for (const { id: navigationId, pathOf } of trees) {
    buildings.forEach((building, index) => {
      const path = pathOf(building)
      if (!path) return
      const folderId = folderAt(navigationId, path)
      buildingPlaces.push({ id: buildingPlaces.length + 1, navigationId, buildingId: index + 1, folderId })
    })
  }
  const navigations = trees.map(({ id, name }) => ({ id, uid: `navigation-${id}`, name, popularName: null }))
  return { navigations, folders, folderPlaces, buildingPlaces }
}
