/** What the app itself offers on `$`: the current node, and every way to a place or person. */
import { publish } from '../core/library/publish.ts'
import { options } from '../location/locationForm.ts'
import { signalPageContainerLoading } from './choices.ts'
import { getCurrentNodeData, getCurrentNodeTypeName } from './currentNode.ts'
import { pageComponent } from './pages/pageComponent.ts'
import { pageInformation } from './pages/pageInformation.ts'
import { pageOrganisation } from './pages/pageOrganisation.ts'
import { pagePerson } from './pages/pagePerson.ts'
import { pageSearch } from './pages/pageSearch.ts'
import { pageSelection } from './pages/pageSelection.ts'
import { checkUnset } from './pages/rows.ts'
import {
  openWorkspaceChargeCodeSelection,
  openWorkspaceQualityCodeSelection,
  openWorkspaceRentalStatusSelection,
  openWorkspaceStatusSelection,
  openWorkspaceTypeSelection,
  openWorkspaceUsageLevelSelection,
  selectBuilding,
  selectComponent,
  selectNavigation,
  selectNavigationFolder,
  selectNavigationFolders,
  selectNavigationNode,
  selectOrganisation,
  selectPerson,
  selectWorkspace,
  selectWorkspaceComponent,
} from './select.ts'
import { app } from './shell.ts'

/** Where folders are looked at by themselves, scripts name no navigation with them. */
const selectFolderAlone = (id: number, showMap?: boolean) => selectNavigationFolder(id, undefined, showMap)

/** Places and things have no second line in lists. Scripts that ask for one get none. */
const noDescription = () => undefined

publish({
  app,
  checkUnset,
  createBuildingDescription: noDescription,
  createComponentDescription: noDescription,
  createFloorDescription: noDescription,
  createNavigationDescription: noDescription,
  createNavigationFolderDescription: noDescription,
  createNavigationNodeDescription: noDescription,
  createWorkspaceDescription: noDescription,
  getCurrentNodeData,
  getCurrentNodeTypeName,
  openWorkspaceChargeCodeSelection,
  openWorkspaceQualityCodeSelection,
  openWorkspaceRentalStatusSelection,
  openWorkspaceStatusSelection,
  openWorkspaceTypeSelection,
  openWorkspaceUsageLevelSelection,
  pageComponent,
  pageInformation,
  pageOrganisation,
  pagePerson,
  pageSearch,
  pageSelection,
  selectBuilding,
  selectComponent,
  selectNavigation,
  selectNavigationFolder: options.foldersNeedNavigationId ? selectNavigationFolder : selectFolderAlone,
  selectNavigationFolders,
  selectNavigationNode,
  selectOrganisation,
  selectPerson,
  selectWorkspace,
  selectWorkspaceComponent,
  signalPageContainerLoading,
})
