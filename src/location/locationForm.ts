/** The differences between framework versions in the map, the list beside it and the breadcrumbs. */
import { dataSourcesTypedFor } from '../catalogue/dataSources.ts'
import { framework } from '../core/framework.ts'
import { formAt } from '../core/versions.ts'

export interface LocationForm {
  /** Whether the same node in another navigation counts as another place. */
  comparesNavigationIds: boolean
  /**
   * The type of record that the server returns as a folder's parent. With `folder`, the server returns nothing for a
   * folder at the top of its navigation.
   */
  folderParentType: 'folderOrNavigation' | 'folder'
  /** Whether a folder is identified by its own id and its navigation's id, or by its own id alone. */
  foldersNeedNavigationId: boolean
  /** The places that the map shows for a folder: all buildings below it, or its child folders. */
  folderZoomTarget: 'descendantBuildings' | 'childFolders'
  /** Whether the node path keeps the leading items that it shares with the previous path. */
  pathKeepsLeadingItems: boolean
  /** Whether folders have an icon in the node path. */
  pathHasFolderIcons: boolean
  /** Whether the path of a folder or building is requested as short records. */
  requestsAscendantInfos: boolean
  hasComponentPath: boolean
}

/** Returns the behaviour in the page's framework version. */
export const locationForm = () =>
  formAt<LocationForm>(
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
