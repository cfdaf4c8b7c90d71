/**
 * The differences between framework versions in this folder. Since framework 1.17, the list, the map and the path
 * follow a second design.
 */
import { dataSourcesTypedFor } from '../catalogue/dataSources.ts'
import { framework } from '../core/framework.ts'

export interface LocationOptions {
  /** Whether the same node in another navigation counts as another place. */
  comparesNavigationIds: boolean
  /**
   * What the server returns as a folder's parent. With `folder`, it returns nothing for a folder at the top of its
   * navigation.
   */
  folderParentType: 'folderOrNavigation' | 'folder'
  /** Whether a folder is identified by its own id and its navigation's id, or by its own id alone. */
  foldersNeedNavigationId: boolean
  /** What the map shows at a folder: all buildings below it, or the positions of its child folders. */
  folderZoomTarget: 'descendantBuildings' | 'childFolders'
  /** Whether the node path keeps the leading items that it shares with the previous path. */
  pathKeepsLeadingItems: boolean
  /** Whether folders have an icon in the node path. */
  pathHasFolderIcons: boolean
  /** Whether the path of a folder or building is requested as short records. */
  requestsAscendantInfos: boolean
  hasComponentPath: boolean
}

const hasSecondDesign = framework.atLeast('1.17')

export const options: LocationOptions = {
  comparesNavigationIds: hasSecondDesign,
  folderParentType: hasSecondDesign ? 'folder' : 'folderOrNavigation',
  foldersNeedNavigationId: hasSecondDesign,
  folderZoomTarget: hasSecondDesign ? 'childFolders' : 'descendantBuildings',
  pathKeepsLeadingItems: !hasSecondDesign,
  pathHasFolderIcons: hasSecondDesign,
  requestsAscendantInfos: hasSecondDesign,
  hasComponentPath: hasSecondDesign,
}

/** The catalogue's operations that only the first design calls. */
export const earlyDataSources = dataSourcesTypedFor('1.7')
