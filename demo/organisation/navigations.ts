/** The trees in which the buildings are found: by town, by use, and an empty one. */
import type { BuildingDescription } from './buildings.ts'
import { towns } from './land.ts'
import type { BuildingPlace, FolderPlace, Organisation, PlaceRow } from './records.ts'

type Trees = Pick<Organisation, 'navigations' | 'folders' | 'folderPlaces' | 'buildingPlaces'>

const uses = {
  office: 'Offices',
  hospital: 'Care',
  school: 'Schools',
  home: 'Homes',
  workshop: 'Workshops',
  storage: 'Storage',
}

export function describeNavigations(buildings: readonly BuildingDescription[]): Trees {
  const navigations = ['By town', 'By use', 'Archive'].map((name, id) => place('navigation', id + 1, name))
  const folders: PlaceRow[] = []
  const folderPlaces: FolderPlace[] = []
  const buildingPlaces: BuildingPlace[] = []

  function hang(navigationId: number, folderId: number, parentId: number | null) {
    folderPlaces.push({ id: folderPlaces.length + 1, navigationId, folderId, parentId })
  }
  function addFolder(navigationId: number, name: string, parentId: number | null) {
    const folder = place('folder', folders.length + 1, name)
    folders.push(folder)
    hang(navigationId, folder.id, parentId)
    return folder.id
  }

  const townFolders = new Map(towns.map(({ name }) => [name, addFolder(1, name, null)]))
  const useFolders = new Map(Object.entries(uses).map(([use, name]) => [use, addFolder(2, name, null)]))
  buildings.forEach(({ town, programme }, index) => {
    const buildingId = index + 1
    buildingPlaces.push({ id: 2 * index + 1, navigationId: 1, buildingId, folderId: townFolders.get(town)! })
    buildingPlaces.push({ id: 2 * index + 2, navigationId: 2, buildingId, folderId: useFolders.get(programme)! })
  })
  return { navigations, folders, folderPlaces, buildingPlaces }
}

function place(kind: string, id: number, name: string): PlaceRow {
  return { id, uid: `${kind}-${id}`, name, popularName: null }
}
