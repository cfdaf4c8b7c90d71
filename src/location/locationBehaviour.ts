/** The differences between framework versions in the map, the list beside it and the breadcrumbs. */
import { dataSourcesTypedFor } from '../catalogue/dataSources.ts'
import { framework } from '../core/framework.ts'
import { behaviourAt } from '../core/versions.ts'

export interface LocationBehaviour {
  /** Whether a node counts as another one if it is reached through another navigation. */
  comparesNavigationIds: boolean
  /**
   * The type of record that the server returns as a folder's parent. With `folder`, the server returns nothing for a
   * folder at the top of its navigation.
   */
  folderParentType: 'folderOrNavigation' | 'folder'
  /** Whether requests for a folder need its navigation's id in addition to its own. */
  foldersNeedNavigationId: boolean
  /** What the map shows for a folder: the buildings in and below it, or its child folders. */
  folderZoomTarget: 'descendantBuildings' | 'childFolders'
  /** Whether the items that a node's path shares with the previous one remain unchanged. */
  pathKeepsLeadingItems: boolean
  /** Whether folders have an icon in the breadcrumbs. */
  pathHasFolderIcons: boolean
  /** Whether the ascendants of a folder or building are requested with the operation `infos` instead of `get`. */
  requestsAscendantInfos: boolean
  hasComponentPath: boolean
}

/** Returns the behaviour in the page's framework version. */
export const locationBehaviour = () =>
  behaviourAt<LocationBehaviour>(
    {
      '1.7': {
        comparesNavigationIds: false,
        folderParentType: 'folderOrNavigation',
        foldersNeedNavigationId: false,
        folderZoomTarget: 'descendantBuildings',
        pathKeepsLeadingItems: true,
        pathHasFolderIcons: false,
        requestsAscendantInfos: false,
        hasComponentPath: false,
      },
      '1.17': {
        comparesNavigationIds: true,
        folderParentType: 'folder',
        foldersNeedNavigationId: true,
        folderZoomTarget: 'childFolders',
        pathKeepsLeadingItems: false,
        pathHasFolderIcons: true,
        requestsAscendantInfos: true,
        hasComponentPath: true,
      },
    },
    framework,
  )

/** The catalogue of framework 1.7. Its operations for folders are only used before framework 1.17. */
export const legacyDataSources = dataSourcesTypedFor('1.7')
