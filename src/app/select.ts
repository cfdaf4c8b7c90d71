/**
 * The functions that open a place, a person or another thing. Pages, breadcrumbs, the map, the scanner and
 * organisations' scripts use them.
 */
import { callServer } from '../catalogue/serverCalls.ts'
import { activatePage } from '../components/frame/activatePage.ts'
import { navBarItem } from '../components/frame/navBar.ts'
import { pageContainer } from '../components/frame/pageContainer.ts'
import type { NodeData } from '../location/nodeData.ts'
import { getCurrentNode, setCurrentNode } from './currentNode.ts'
import { dataSources } from './dataSources.ts'
import { type FloorPage, floorPage } from './floorPage.ts'
import { pageComponent } from './pages/pageComponent.ts'
import { pageOrganisation } from './pages/pageOrganisation.ts'
import { pagePerson } from './pages/pagePerson.ts'
import { type Classification, type CurrentSelection, type OnSelect, pageSelection } from './pages/pageSelection.ts'
import {
  cancelPendingAction,
  hideActionStatus,
  showActionFailure,
  showActionSpinner,
  startAction,
} from './pendingAction.ts'

const currentNavigationId = () => getCurrentNode()?.navigationId ?? null

const byId = (id: string) => document.getElementById(id)

export function selectNavigationNode(nodeTypeId: string, nodeId: number, showMap = false): void {
  const unselectWorkspaces = showMap
  if (nodeTypeId === 'navigation') selectNavigation(nodeId, showMap)
  else if (nodeTypeId === 'navigationFolder') selectNavigationFolder(nodeId, undefined, showMap)
  else if (nodeTypeId === 'building') selectBuilding(nodeId, showMap)
  else if (nodeTypeId === 'floor') selectFloor(nodeId, showMap, unselectWorkspaces)
}

export function selectNavigation(id: number, showMap = false): void {
  selectNode({ nodeTypeId: 'navigation', navigationId: id, nodeId: id }, showMap)
}

/** Opens a folder, by default within the current navigation. */
export function selectNavigationFolder(id: number, navigationId?: number, showMap = false): void {
  selectNavigationFolders(id, navigationId ?? currentNavigationId(), showMap)
}

/**
 * Opens a folder of a navigation, which is a tree of folders and buildings. `navigationId` can be null if the
 * navigation isn't known. Organisations' scripts call this function.
 */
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

/** Opens the floor page and marks the map item in the navigation bar. */
function showFloorPage(): void {
  // On detail pages, the navigation bar isn't in the document, but it is always among the stored footers.
  const footers = pageContainer(byId('mainPageContainer'), 'getStoredPageFooters')
  const mapItem = footers?.['mainPageFooter']?.querySelector('#mapNavBarItem')
  // The event would make the shell open the page of the current node.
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
  openFloorOfWorkspace(workspaceId, showFloorplan, (page, onShown) => {
    page.openComponent?.(componentId, onShown, zoomComponent)
  })
}

/** Selects something on the floor page, and calls `onFloorShown` when the user can see the floor. */
type SelectOnFloorPage = (page: FloorPage, onFloorShown: () => void) => void

/**
 * Requests the floor of a workspace, makes it the current node and selects something on it. Only opens the floor page
 * if `showFloorplan` is true.
 */
function openFloorOfWorkspace(workspaceId: number, showFloorplan: boolean, selectOnFloorPage: SelectOnFloorPage): void {
  // If the floor page won't be opened, the action continues when the user goes to another page.
  const actionSignal = startAction({ isCancelledByPageChange: showFloorplan })
  if (showFloorplan) showActionSpinner()

  const onResponse = (floor?: { id: number }) => {
    if (actionSignal.aborted) return
    if (!floor) {
      // The workspace isn't on any floor.
      hideActionStatus()
      return
    }
    setCurrentFloor(floor.id)
    if (showFloorplan) openFloorPageWithSelection(selectOnFloorPage, actionSignal)
    else selectOnHiddenFloorPage(selectOnFloorPage)
  }
  const retry = () => openFloorOfWorkspace(workspaceId, showFloorplan, selectOnFloorPage)
  const onFailure = () => {
    if (!actionSignal.aborted) showActionFailure(retry)
  }
  callServer(dataSources.workspace.floor.get, workspaceId, undefined).done(onResponse, onFailure)
}

/**
 * Selects something on the floor page, and only opens the page when it can show the floor. If the user cancels the
 * action before that, the page isn't opened.
 */
function openFloorPageWithSelection(selectOnFloorPage: SelectOnFloorPage, actionSignal: AbortSignal): void {
  const page = floorPage()
  if (!page) return
  selectOnFloorPage(page, () => {
    if (actionSignal.aborted) return
    hideActionStatus()
    showFloorPage()
  })
}

function selectOnHiddenFloorPage(selectOnFloorPage: SelectOnFloorPage): void {
  const page = floorPage()
  const doNothing = () => {}
  if (page?.opensFloorsWhileHidden) selectOnFloorPage(page, doNothing)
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

/** Opens the page on which the user chooses a value for an attribute of workspaces. */
export function openSelection(classification: Classification, current: CurrentSelection, onSelect: OnSelect): void {
  cancelPendingAction()
  activatePage('selection')
  pageSelection(byId('pageSelection'), 'open', classification, current, onSelect)
}

/** Creates a version of `openSelection` for a single attribute. Organisations' scripts find these versions on `$`. */
function openSelectionOf(classification: Classification) {
  return (current: CurrentSelection, onSelect: OnSelect) => openSelection(classification, current, onSelect)
}

export const openWorkspaceTypeSelection = openSelectionOf('workspaceType')
export const openWorkspaceStatusSelection = openSelectionOf('workspaceStatus')
export const openWorkspaceRentalStatusSelection = openSelectionOf('workspaceRentalStatus')
export const openWorkspaceChargeCodeSelection = openSelectionOf('workspaceChargeCode')
export const openWorkspaceQualityCodeSelection = openSelectionOf('workspaceQualityCode')
export const openWorkspaceUsageLevelSelection = openSelectionOf('workspaceUsageLevel')
