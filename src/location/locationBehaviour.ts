/** The differences between framework versions in the map, the list beside it and the breadcrumbs. */
import { dataSourcesTypedFor } from '../catalogue/dataSources.ts'
import { framework } from '../core/framework.ts'
import { behaviourAt } from '../core/versions.ts'

export interface LocationBehaviour {
  /** Whether a folder or building that is in several navigations counts as a different node in each of them. */
  comparesNavigationIds: boolean
  /**
   * Whether the server returns a parent for the folders at the top of a tree. This parent is the tree's root, which is
   * called a navigation.
   */
  serverReturnsParentOfTopFolders: boolean
  /** Whether requests for a folder need its navigation's id in addition to its own. */
  foldersNeedNavigationId: boolean
  /** What the map shows for a folder: the buildings in and below it, or its child folders. */
  placesShownForFolder: 'descendantBuildings' | 'childFolders'
  /**
   * Whether breadcrumbs that are also part of the new path are kept. Otherwise, all breadcrumbs are created again, with
   * their current labels.
   */
  pathKeepsLeadingItems: boolean
  /** Whether folders have an icon in the breadcrumbs. */
  pathHasFolderIcons: boolean
  /** Whether the ancestors of a folder or building are requested with the operation `infos` instead of `get`. */
  requestsAscendantInfos: boolean
  hasComponentPath: boolean
}

export const locationBehaviour = () =>
  behaviourAt<LocationBehaviour>(
    {
      '1.7': {
        comparesNavigationIds: false,
        serverReturnsParentOfTopFolders: true,
        foldersNeedNavigationId: false,
        placesShownForFolder: 'descendantBuildings',
        pathKeepsLeadingItems: true,
        pathHasFolderIcons: false,
        requestsAscendantInfos: false,
        hasComponentPath: false,
      },
      '1.17': {
        comparesNavigationIds: true,
        serverReturnsParentOfTopFolders: false,
        foldersNeedNavigationId: true,
        placesShownForFolder: 'childFolders',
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
