/** What differs here between the framework's versions. 1.17 brought a second design of the list, the map and the path. */
import { dataSourcesOf } from '../catalogue/dataSources.ts'
import { framework } from '../core/framework.ts'

export interface LocationOptions {
  /** Whether the same node in another navigation is another place. */
  comparesNavigation: boolean
  /** What the server knows a folder's parent as: any node of the tree, or a folder and otherwise nothing. */
  folderParentFrom: 'node' | 'folder'
  /** Whether a folder is asked for within a navigation, or by itself. */
  foldersWithinNavigation: boolean
  /** What the map shows at a folder: every building below it, or the places of the folders in it. */
  folderMapZoom: 'buildingsBelow' | 'childFolders'
  /** Whether the node path keeps the items that it shares with the place before. */
  pathKeepsLeadingItems: boolean
  /** Whether folders have an icon in the node path. */
  hasFolderIcon: boolean
  /** Whether the path of a folder and a building is asked for as short records. */
  ascendantInfos: boolean
  hasComponentPath: boolean
}

const secondDesign = framework.atLeast('1.17')

export const options: LocationOptions = {
  comparesNavigation: secondDesign,
  folderParentFrom: secondDesign ? 'folder' : 'node',
  foldersWithinNavigation: secondDesign,
  folderMapZoom: secondDesign ? 'childFolders' : 'buildingsBelow',
  pathKeepsLeadingItems: !secondDesign,
  hasFolderIcon: secondDesign,
  ascendantInfos: secondDesign,
  hasComponentPath: secondDesign,
}

/** The catalogue's operations that only the first design calls. */
export const earlyDataSources = dataSourcesOf('1.7')
