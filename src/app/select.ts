/**
 * Opens a place, a person or another thing: one function for each kind. Pages, breadcrumbs, the map, the scanner and
 * organisations' scripts all use these functions.
 */
import { callServer } from '../catalogue/serverCalls.ts'
import { activatePage } from '../components/frame/activatePage.ts'
import { navBarItem } from '../components/frame/navBar.ts'
import { pageContainer } from '../components/frame/pageContainer.ts'
import type { NodeData, StoredNodeType } from '../location/nodeData.ts'
import { getCurrentNode, setCurrentNode } from './currentNode.ts'
import { dataSources } from './dataSources.ts'
import { type FloorPage, floorPage } from './floorPage.ts'
import { pageComponent } from './pages/pageComponent.ts'
import { pageOrganisation } from './pages/pageOrganisation.ts'
import { pagePerson } from './pages/pagePerson.ts'
import { type Classification, type CurrentSelection, type OnSelect, pageSelection } from './pages/pageSelection.ts'
import {
  cancelPendingAction,
  hideSign,
  showBusySign,
  showFailureSign,
  startAction,
  startNavigation,
} from './pendingAction.ts'

const currentNavigationId = () => getCurrentNode()?.navigationId ?? null

const byId = (id: string) => document.getElementById(id)

export function selectNavigationNode(nodeTypeId: string, nodeId: number, showMap = false): void {
  const selectByType: Record<StoredNodeType, () => void> = {
    navigation: () => selectNavigation(nodeId, showMap),
    navigationFolder: () => selectNavigationFolder(nodeId, undefined, showMap),
    building: () => selectBuilding(nodeId, showMap),
    floor: () => selectFloor(nodeId, showMap, showMap),
  }
  if (Object.hasOwn(selectByType, nodeTypeId)) selectByType[nodeTypeId as StoredNodeType]()
}

export function selectNavigation(id: number, showMap = false): void {
  selectNode({ nodeTypeId: 'navigation', navigationId: id, nodeId: id }, showMap)
}

/** Opens a folder, by default within the current navigation. */
export function selectNavigationFolder(id: number, navigationId?: number, showMap = false): void {
  selectNavigationFolders(id, navigationId ?? currentNavigationId(), showMap)
}

/** Opens a folder within the given navigation, or without one. Only scripts need this function. */
export function selectNavigationFolders(id: number, navigationId: number | null, showMap = false): void {
  selectNode({ nodeTypeId: 'navigationFolder', navigationId, nodeId: id }, showMap)
}

export function selectBuilding(id: number, showMap = false): void {
  selectNode({ nodeTypeId: 'building', navigationId: currentNavigationId(), nodeId: id }, showMap)
}

function selectNode(node: NodeData, showMap: boolean): void {
  cancelPendingAction()
  setCurrentNode(node)
  if (showMap) navBarItem(byId('mapNavBarItem'), 'activate')
}

export function selectFloor(id: number, showFloorplan = false, unselectWorkspaces = false): void {
  cancelPendingAction()
  setCurrentFloor(id)
  if (showFloorplan) showFloorPage()
  const page = floorPage()
  if (showFloorplan || page?.opensFloorsWhileHidden) page?.openFloor(id, unselectWorkspaces)
}

function setCurrentFloor(id: number): void {
  setCurrentNode({ nodeTypeId: 'floor', navigationId: currentNavigationId(), nodeId: id })
}

/**
 * Opens the floor page and marks the map item in the navigation bar. On detail pages the bar isn't in the document, so
 * it is looked up among the stored footers. The item must not raise its event: that would open the current node's page.
 */
function showFloorPage(): void {
  const footers = pageContainer(byId('mainPageContainer'), 'getStoredPageFooters')
  const mapItem = footers?.['mainPageFooter']?.querySelector('#mapNavBarItem')
  const dontTriggerActivatedEvent = true
  navBarItem(mapItem, 'activate', dontTriggerActivatedEvent)
  activatePage(floorPage()!.name)
}

/** Opens the workspace's floor with only this workspace selected. */
export function selectWorkspace(id: number, showFloorplan = false, zoomWorkspace = false): void {
  openFloorOfWorkspace(id, showFloorplan, (page, onShown) => page.openWorkspace(id, onShown, zoomWorkspace))
}

/**
 * Opens the floor of a component's workspace with only this component selected. If the floor page can't show single
 * components, the component's own page opens instead.
 */
export function selectWorkspaceComponent(
  workspaceId: number,
  componentId: number,
  showFloorplan = false,
  zoomComponent = false,
): void {
  if (!floorPage()?.openComponent) {
    selectComponent(componentId)
    return
  }
  openFloorOfWorkspace(workspaceId, showFloorplan, (page, onShown) =>
    page.openComponent?.(componentId, onShown, zoomComponent),
  )
}

/**
 * Requests the workspace's floor and makes it the current node. Then `selectOnPage` selects something on that floor.
 */
function openFloorOfWorkspace(
  workspaceId: number,
  showFloorplan: boolean,
  selectOnPage: (page: FloorPage, onShown: () => void) => void,
): void {
  // If the floor page isn't to be shown, the user can go to any other page meanwhile without cancelling the action.
  const isPending = showFloorplan ? startNavigation() : startAction()
  if (showFloorplan) showBusySign()

  const onFloorLoaded = (floor?: { id: number }) => {
    if (!isPending()) return
    // The response is empty if the workspace isn't on any floor.
    if (!floor) return hideSign()
    setCurrentFloor(floor.id)
    const page = floorPage()
    if (page && (showFloorplan || page.opensFloorsWhileHidden)) selectOnPage(page, onShown)
  }
  const onShown = () => {
    if (!showFloorplan || !isPending()) return
    hideSign()
    showFloorPage()
  }
  const onFailure = () => {
    if (isPending()) showFailureSign(() => openFloorOfWorkspace(workspaceId, showFloorplan, selectOnPage))
  }
  callServer(dataSources.workspace.floor.get, workspaceId, undefined).done(onFloorLoaded, onFailure)
}

export function selectComponent(id: number): void {
  cancelPendingAction()
  activatePage('component')
  pageComponent(byId('pageComponent'), 'open', id)
}

export function selectPerson(id: number): void {
  cancelPendingAction()
  activatePage('person')
  pagePerson(byId('pagePerson'), 'open', id)
}

export function selectOrganisation(id: number): void {
  cancelPendingAction()
  activatePage('organisation')
  pageOrganisation(byId('pageOrganisation'), 'open', id)
}

/** Returns a function that lets the user choose a value of this classification, and passes the value to `onSelect`. */
export function openSelection(classification: Classification) {
  return (current: CurrentSelection, onSelect: OnSelect): void => {
    cancelPendingAction()
    activatePage('selection')
    pageSelection(byId('pageSelection'), 'open', classification, current, onSelect)
  }
}

export const openWorkspaceTypeSelection = openSelection('workspaceType')
export const openWorkspaceStatusSelection = openSelection('workspaceStatus')
export const openWorkspaceRentalStatusSelection = openSelection('workspaceRentalStatus')
export const openWorkspaceChargeCodeSelection = openSelection('workspaceChargeCode')
export const openWorkspaceQualityCodeSelection = openSelection('workspaceQualityCode')
export const openWorkspaceUsageLevelSelection = openSelection('workspaceUsageLevel')
