/**
 * Every way to a place or a person: one function for each kind of thing that can be opened. Pages, breadcrumbs, the map
 * and the scanner all come through here.
 */
import { activatePage } from '../components/frame/activatePage.ts'
import { navBarItem } from '../components/frame/navBar.ts'
import { pageContainer } from '../components/frame/pageContainer.ts'
import type { StoredNodeType } from '../location/nodeData.ts'
import { signalFailure, signalMove, startChoice, startMove } from './choices.ts'
import { storedNode, storeNode } from './currentNode.ts'
import { dataSources } from './dataSources.ts'
import { type FloorPage, floorPage } from './floorPage.ts'
import { pageComponent } from './pages/pageComponent.ts'
import { pageOrganisation } from './pages/pageOrganisation.ts'
import { pagePerson } from './pages/pagePerson.ts'
import { type Classification, type CurrentSelection, type OnSelect, pageSelection } from './pages/pageSelection.ts'

const currentNavigationId = () => storedNode()?.navigationId ?? null

const byId = (id: string) => document.getElementById(id)

function showMapItem(showMap: boolean): void {
  if (showMap) navBarItem(byId('mapNavBarItem'), 'activate')
}

/** With the map item marked, without its event, also while a detail page keeps the navigation bar out of the document. */
function showFloorPage(): void {
  const container = byId('mainPageContainer')
  const footer = pageContainer(container, 'getStoredPageFooters')?.['mainPageFooter']
  navBarItem(footer?.querySelector('#mapNavBarItem'), 'activate', true)
  activatePage(floorPage()!.name)
}

export function selectNavigationNode(nodeTypeId: string, nodeId: number, showMap = false): void {
  const select: Record<StoredNodeType, () => void> = {
    navigation: () => selectNavigation(nodeId, showMap),
    navigationFolder: () => selectNavigationFolder(nodeId, undefined, showMap),
    building: () => selectBuilding(nodeId, showMap),
    floor: () => selectFloor(nodeId, showMap, showMap),
  }
  if (Object.hasOwn(select, nodeTypeId)) select[nodeTypeId as StoredNodeType]()
}

export function selectNavigation(id: number, showMap = false): void {
  startChoice()
  storeNode({ nodeTypeId: 'navigation', navigationId: id, nodeId: id })
  showMapItem(showMap)
}

export function selectNavigationFolder(id: number, navigationId?: number, showMap = false): void {
  startChoice()
  storeNode({ nodeTypeId: 'navigationFolder', navigationId: navigationId ?? currentNavigationId(), nodeId: id })
  showMapItem(showMap)
}

/** For scripts of an organisation: keeps no navigation but the given one. */
export function selectNavigationFolders(id: number, navigationId: number | null, showMap = false): void {
  startChoice()
  storeNode({ nodeTypeId: 'navigationFolder', navigationId, nodeId: id })
  showMapItem(showMap)
}

export function selectBuilding(id: number, showMap = false): void {
  startChoice()
  storeNode({ nodeTypeId: 'building', navigationId: currentNavigationId(), nodeId: id })
  showMapItem(showMap)
}

export function selectFloor(id: number, showFloorplan = false, unselectWorkspaces = false): void {
  startChoice()
  storeNode({ nodeTypeId: 'floor', navigationId: currentNavigationId(), nodeId: id })
  if (showFloorplan) showFloorPage()
  const page = floorPage()
  if (showFloorplan || page?.turnsUnseen) page?.openFloor(id, unselectWorkspaces)
}

/** Opens the workspace's floor, with the workspace as the only thing selected on it. */
export function selectWorkspace(id: number, showFloorplan = false, zoomWorkspace = false): void {
  selectOnFloorOf(id, showFloorplan, (page, onComplete) => page.openWorkspace(id, onComplete, zoomWorkspace))
}

/**
 * Opens the floor of the component's workspace, with the component as the only thing selected on it; the component's own
 * page where the floor page cannot show it.
 */
export function selectWorkspaceComponent(
  workspaceId: number,
  componentId: number,
  showFloorplan = false,
  zoomComponent = false,
): void {
  const open = (page: FloorPage, onComplete: () => void) => page.openComponent?.(componentId, onComplete, zoomComponent)
  if (floorPage()?.openComponent) selectOnFloorOf(workspaceId, showFloorplan, open)
  else selectComponent(componentId)
}

function selectOnFloorOf(
  workspaceId: number,
  showFloorplan: boolean,
  open: (page: FloorPage, onComplete: () => void) => void,
): void {
  // A choice that leads to no other page counts on whichever page the user has gone to meanwhile.
  const isAwaited = showFloorplan ? startMove() : startChoice()
  signalMove(showFloorplan)
  const show = (floor?: { id: number }) => {
    if (!isAwaited()) return
    // Without content: the workspace lies on no floor.
    if (!floor) return signalMove(false)
    storeNode({ nodeTypeId: 'floor', navigationId: currentNavigationId(), nodeId: floor.id })
    const page = floorPage()
    if (!page || !(showFloorplan || page.turnsUnseen)) return
    open(page, () => {
      if (!showFloorplan || !isAwaited()) return
      signalMove(false)
      showFloorPage()
    })
  }
  const onAnyError = () => {
    if (isAwaited()) signalFailure(() => selectOnFloorOf(workspaceId, showFloorplan, open))
  }
  dataSources.workspace.floor.get(workspaceId, undefined, show, { onAnyError })
}

export function selectComponent(id: number): void {
  startChoice()
  activatePage('component')
  pageComponent(byId('pageComponent'), 'open', id)
}

export function selectPerson(id: number): void {
  startChoice()
  activatePage('person')
  pagePerson(byId('pagePerson'), 'open', id)
}

export function selectOrganisation(id: number): void {
  startChoice()
  activatePage('organisation')
  pageOrganisation(byId('pageOrganisation'), 'open', id)
}

/** Lets the user choose one of a workspace's attributes; `onSelect` is told the chosen record. */
export function openSelection(type: Classification) {
  return (current: CurrentSelection, onSelect: OnSelect): void => {
    startChoice()
    activatePage('selection')
    pageSelection(byId('pageSelection'), 'open', type, current, onSelect)
  }
}

export const openWorkspaceTypeSelection = openSelection('workspaceType')
export const openWorkspaceStatusSelection = openSelection('workspaceStatus')
export const openWorkspaceRentalStatusSelection = openSelection('workspaceRentalStatus')
export const openWorkspaceChargeCodeSelection = openSelection('workspaceChargeCode')
export const openWorkspaceQualityCodeSelection = openSelection('workspaceQualityCode')
export const openWorkspaceUsageLevelSelection = openSelection('workspaceUsageLevel')
