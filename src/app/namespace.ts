/**
 * Publishes the app's functions on `$`, where organisations' scripts find them. Scripts use them to read the current
 * node, and to open places, persons and other things.
 */
import { publish } from '../core/library/publish.ts'
import { locationBehaviour } from '../location/locationBehaviour.ts'
import { getCurrentNodeTypeName, getSelectionOrCurrentNode } from './currentNode.ts'
import { pageComponent } from './pages/pageComponent.ts'
import { pageInformation } from './pages/pageInformation.ts'
import { pageOrganisation } from './pages/pageOrganisation.ts'
import { pagePerson } from './pages/pagePerson.ts'
import { pageSearch } from './pages/pageSearch.ts'
import { pageSelection } from './pages/pageSelection.ts'
import { valueOrUnset } from './pages/rows.ts'
import { signalPageContainerLoading } from './pendingAction.ts'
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

/** Replaces `selectNavigationFolder` in old framework versions, where this function has no parameter `navigationId`. */
const selectFolderById = (id: number, showMap?: boolean) => selectNavigationFolder(id, undefined, showMap)

/** Returns no description. Of all entities in lists, only organisations have a description below their name. */
const noDescription = () => undefined

publish({
  app,
  checkUnset: valueOrUnset,
  createBuildingDescription: noDescription,
  createComponentDescription: noDescription,
  createFloorDescription: noDescription,
  createNavigationDescription: noDescription,
  createNavigationFolderDescription: noDescription,
  createNavigationNodeDescription: noDescription,
  createWorkspaceDescription: noDescription,
  getCurrentNodeData: getSelectionOrCurrentNode,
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
  selectNavigationFolder: locationBehaviour().foldersNeedNavigationId ? selectNavigationFolder : selectFolderById,
  selectNavigationFolders,
  selectNavigationNode,
  selectOrganisation,
  selectPerson,
  selectWorkspace,
  selectWorkspaceComponent,
  signalPageContainerLoading,
})
