/**
 * Sets up the pages and connects them with the navigation bar, the current node, the breadcrumbs, and the back, home
 * and log-out buttons. Only the header and the footer of the current page are in the document. The listeners for their
 * events are therefore on the page container, and updates of a header only have an effect while its page is visible.
 */
import './pages/pageUser.css'
import { logOut } from '../account/leaving.ts'
import type { TokenUser } from '../account/vorhold.ts'
import { callServer } from '../catalogue/serverCalls.ts'
import { activatePage } from '../components/frame/activatePage.ts'
import { loadPageContainer } from '../components/frame/loadPageContainer.ts'
import { navBar, navBarItem } from '../components/frame/navBar.ts'
import { pageContainer } from '../components/frame/pageContainer.ts'
import { pageHeaderButton } from '../components/frame/pageHeader.ts'
import { findComponent } from '../core/component.ts'
import { listen, raise } from '../core/events.ts'
import { hooks } from '../core/hooks.ts'
import { hasUnsavedWork, saveTypedText } from '../core/unsavedWork.ts'
import { location } from '../location/location.ts'
import { componentPath, nodePath, organisationPath, personPath } from '../location/path/entityPaths.ts'
import { locationPath } from '../location/path/locationPath.ts'
import { locationPathItem } from '../location/path/locationPathItem.ts'
import { getCurrentNode, getSelectionOrCurrentNode, setCurrentNode } from './currentNode.ts'
import { dataSources } from './dataSources.ts'
import { floorPage } from './floorPage.ts'
import { profile } from './generations.ts'
import { pageComponent } from './pages/pageComponent.ts'
import { pageInformation } from './pages/pageInformation.ts'
import { pageOrganisation } from './pages/pageOrganisation.ts'
import { pagePerson } from './pages/pagePerson.ts'
import { pageSearch } from './pages/pageSearch.ts'
import { pageSelection } from './pages/pageSelection.ts'
import type { Destination } from './pages/rows.ts'
import {
  cancelActionOfPreviousPage,
  cancelPendingAction,
  runWhenLoaded,
  signalPageContainerLoading,
  startAction,
} from './pendingAction.ts'
import { scanBarcode } from './scan.ts'
import {
  selectBuilding,
  selectComponent,
  selectFloor,
  selectNavigation,
  selectNavigationFolder,
  selectNavigationNode,
  selectOrganisation,
  selectPerson,
  selectWorkspace,
  selectWorkspaceComponent,
} from './select.ts'
import { keepWindowTitleUpToDate } from './windowTitle.ts'

const byId = (id: string) => document.getElementById(id)

const pictureViewerName = 'pageGalleryImageViewer'

/** Whether the current page has no navigation bar, such as the page of a person. */
let isDetailPageShown = false

/** Whether the next main page must be updated, because the current node has changed while a detail page was open. */
let needsMainPageUpdate = false

/** Published as `$.app`. Organisations' scripts may wrap `loadMainPageContainer` in their own function. */
export const app = {
  /** `lastMainPage` is the page that the back buttons of detail pages open. */
  history: {} as { lastMainPage?: string },

  loadMainPageContainer(user: TokenUser): void {
    // Requests the first node to show. The response is handled after the pages have been set up.
    openInitialNode()
    const setUserLabel = () => {
      const name = [user.userFirstname, user.userLastname].filter(Boolean).join(' ')
      if (profile.showsUserName && name) byId('userNavBarItem')!.dataset['label'] = name
    }
    loadPageContainer(setUpPages, setUserLabel)
  },
}

function setUpPages(): void {
  const container = byId('mainPageContainer')!
  byId('logOutButton')!.addEventListener('click', logOutAndLeave, { once: true })
  pageSelection(byId('pageSelection'), 'init')
  listenToNavigationBar(container)
  listenToNodeChanges(container)
  listenToBreadcrumbs(container)

  pageInformation(byId('pageInformation'), 'init')
  setUpFloorPage()
  pageSearch(byId('pageSearch'), 'init')
  pagePerson(byId('pagePerson'), 'init')
  pageOrganisation(byId('pageOrganisation'), 'init')
  pageComponent(byId('pageComponent'), 'init')
  listenToDetailPages(container)
  listenToPageChanges(container)
  listenToHeaderButtons(container)
  listen(container, 'destinationChosen', ({ detail }) => destinationHandlers[detail.type](detail))

  keepWindowTitleUpToDate(container)
  activatePage('map')
}

/** Sets up the floor page. Each version of the app only loads the script of one of these two components. */
function setUpFloorPage(): void {
  for (const name of ['pageFloor', 'pageFloorplan']) findComponent(name)?.(byId(name))
}

function isClickOn(selector: string, event: Event): boolean {
  return (event.target as Element).closest(selector) !== null
}

function listenToNavigationBar(container: HTMLElement): void {
  listen(container, 'activated', showCurrentNode)
  listen(container, 'activeItemTapped', retryFailedLoads)
  container.addEventListener('click', event => {
    if (isClickOn('[data-role=navBarItem][data-link=scan]', event)) scanBarcode()
  })
}

function listenToNodeChanges(container: HTMLElement): void {
  listen(byId('location')!, 'locationUpdated', showCurrentNode)
  listen(byId('location')!, 'locationChanged', cancelPendingAction)
  for (const selectionEvent of ['workspaceSelectionChanged', 'workspaceSelected', 'workspaceUnselected'] as const) {
    listen(container, selectionEvent, showSelection)
  }
}

/** Updates the breadcrumb and the information page after a change of what is selected on the floor page. */
function showSelection(): void {
  updateNodePath()
  if (activeMainPage() === 'information') pageInformation(byId('pageInformation'), 'update')
}

/** Returns the name of the page that is active in the navigation bar, or null while a detail page is open. */
function activeMainPage(): string | null | undefined {
  // The variable is necessary because the navigation bar remains in the document while a detail page slides in.
  return isDetailPageShown ? null : navBar(byId('navBar'), 'getActiveItemLink')
}

/** Loads the breadcrumbs of the current page again if that has failed. */
function retryFailedBreadcrumbs(): void {
  locationPath(document.querySelectorAll<HTMLElement>('[data-role="locationPath"]'), 'readMissing')
}

/** Repeats the failed requests of the map and its list of places. */
function retryFailedMapLoads(): void {
  location(byId('location'), 'readMissing')
}

function retryFailedLoads(): void {
  retryFailedBreadcrumbs()
  const pageName = activeMainPage()
  if (pageName === 'information') pageInformation(byId('pageInformation'), 'update')
  if (pageName !== 'map') return
  if (isAtFloor()) floorPage()?.retryFailedLoads()
  else retryFailedMapLoads()
}

/** Whether the current node is a floor. The item "Map" of the navigation bar then opens the floor page. */
const isAtFloor = () => getCurrentNode()?.nodeTypeId === 'floor'

/**
 * Opens the page that is active in the navigation bar, and shows the current node there. If a detail page is open, this
 * happens when the user leaves that page.
 */
function showCurrentNode(): void {
  const mainPageName = activeMainPage()
  const isDetailPageOpen = !mainPageName
  needsMainPageUpdate = isDetailPageOpen
  if (isDetailPageOpen) {
    updateNodePath()
    return
  }
  const isFloorShown = mainPageName === 'map' && isAtFloor()
  const pageName = isFloorShown ? floorPage()!.name : mainPageName
  // The page must be opened first, because this adds the header with the breadcrumb to the document.
  activatePage(pageName)
  updateNodePath()
  if (isFloorShown) floorPage()!.showCurrentFloor()
  if (pageName === 'information') pageInformation(byId('pageInformation'), 'update')
}

function updateNodePath(): void {
  const path = byId('nodePath')
  const selectionOrNode = getSelectionOrCurrentNode()
  const areComponentsSelected = selectionOrNode?.nodeTypeId === 'component'
  // There is no path to a component. The path to the floor is shown instead.
  const lastNodeOfPath = areComponentsSelected ? getCurrentNode() : selectionOrNode
  const updateHomeButton = () => {
    const isPathEmpty = !locationPath(path, 'hasItems')
    pageHeaderButton(byId('homeButton'), 'setActivation', isPathEmpty)
  }
  nodePath(path, 'update', lastNodeOfPath, updateHomeButton)
}

function listenToBreadcrumbs(container: HTMLElement): void {
  listen(container, 'itemClick', (_event, item) => {
    // Tabs also raise `itemClick`. Those events are ignored here.
    const isBreadcrumb = item.dataset['role'] === 'locationPathItem'
    const isCurrentPlace = !item.nextElementSibling
    if (!isBreadcrumb || isCurrentPlace) return
    const { nodeTypeId, nodeId, organisationId } = locationPathItem(item, 'getEntity')!
    if (nodeTypeId) selectNavigationNode(nodeTypeId, nodeId!, true)
    if (organisationId !== undefined) selectOrganisation(organisationId)
  })
}

/** The functions that open a place, person or other thing whose row or link the user has tapped. */
const destinationHandlers: Record<Destination['type'], (destination: Destination) => void> = {
  navigationFolder: ({ id, navigationId }) => selectNavigationFolder(id, navigationId ?? undefined, true),
  building: ({ id }) => selectBuilding(id, true),
  floor: ({ id }) => selectFloor(id, true, true),
  workspace: ({ id }) => selectWorkspace(id, true, true),
  person: ({ id }) => selectPerson(id),
  organisation: ({ id }) => selectOrganisation(id),
  component: ({ id }) => selectComponent(id),
  placedComponent({ id, workspaceId }) {
    if (workspaceId == null) selectComponent(id)
    else selectWorkspaceComponent(workspaceId, id, true, true)
  },
}

function listenToDetailPages(container: HTMLElement): void {
  listen(container, 'beforeOpeningOrganisation', ({ detail }) => {
    organisationPath(byId('organisationPath'), 'update', detail.organisationId)
  })
  listen(container, 'beforeOpeningPerson', ({ detail }) => {
    personPath(byId('personPath'), 'update', detail.personId)
  })
  listen(container, 'beforeOpeningComponent', ({ detail }) => {
    componentPath(byId('componentPath'), 'update', detail.componentId)
  })
}

function listenToPageChanges(container: HTMLElement): void {
  listen(container, 'pageActivated', ({ detail }) => handlePageActivated(container, detail.pageName))
  listen(container, 'askedAgain', retryFailedLoads)
  // Breadcrumbs have no retry button. If one couldn't be loaded, it is loaded again when the user opens a block.
  listen(container, 'open', retryFailedBreadcrumbs)
}

function handlePageActivated(container: HTMLElement, pageName: string): void {
  cancelActionOfPreviousPage()
  retryFailedBreadcrumbs()
  isDetailPageShown = !hasNavigationBar(container, pageName)
  // Organisations can add a picture viewer, which has a navigation bar, but isn't a main page.
  const isPictureViewer = pageName === pictureViewerName
  if (!isDetailPageShown && !isPictureViewer) handleMainPageActivated(pageName)
}

function hasNavigationBar(container: HTMLElement, pageName: string): boolean {
  const page = pageContainer(container, 'getPage', pageName)
  return page?.dataset['footer'] === 'mainPageFooter'
}

function handleMainPageActivated(pageName: string): void {
  app.history.lastMainPage = pageName
  retryFailedMapLoads()
  if (needsMainPageUpdate) showCurrentNode()
}

function listenToHeaderButtons(container: HTMLElement): void {
  container.addEventListener('click', event => {
    if (isClickOn('#homeButton', event)) goHome()
    else if (isClickOn('[data-role=pageHeaderButton][data-icon=back]', event)) goBack(event)
  })
}

function goBack(event: Event): void {
  if (isClickOn('#floorBackButton', event)) leaveFloor()
  else if (isClickOn('#galleryImageViewerBackButton', event)) leavePictureViewer()
  else leaveDetailPage()
}

function leaveDetailPage(): void {
  activatePage(app.history.lastMainPage!)
  retryFailedLoads()
}

function leavePictureViewer(): void {
  const previousPage = byId(pictureViewerName)?.getAttribute('prevpage')
  const popFromViewStack = true
  activatePage(previousPage ?? app.history.lastMainPage!, undefined, popFromViewStack)
}

/** Opens the floor's building on the map page. */
function leaveFloor(): void {
  const loadingId = floorPage()?.fetchBuildingId?.()
  if (!loadingId) return
  const openBuilding = (id: number) => selectNavigationNode('building', id, true)
  const actionSignal = startAction({ isCancelledByPageChange: true })
  runWhenLoaded(actionSignal, loadingId, openBuilding, leaveFloor)
}

/** Opens the map page with the organisation's primary navigation. */
function goHome(): void {
  navBarItem(byId('mapNavBarItem'), 'activate')
  retryFailedBreadcrumbs()
  retryFailedMapLoads()
  selectPrimaryNavigation()
}

function selectPrimaryNavigation(): void {
  const actionSignal = startAction()
  const selectIfFound = (navigation?: { id: number }) => {
    if (navigation) selectNavigation(navigation.id)
  }
  const loading = callServer(dataSources.navigation.primary.get, undefined)
  runWhenLoaded(actionSignal, loading, selectIfFound, selectPrimaryNavigation)
}

/**
 * Makes the organisation's primary navigation the current node when the app starts. If there is none, or if the request
 * fails, opens the root, because the map page shows a spinner until a node is open.
 */
function openInitialNode(): void {
  const actionSignal = startAction()
  const openRootIfNothingIsOpen = () => {
    if (!getCurrentNode()) setCurrentNode(undefined)
  }
  const onLoaded = (navigation?: { id: number }) => {
    if (navigation && !actionSignal.aborted) selectNavigation(navigation.id)
    else openRootIfNothingIsOpen()
  }
  const onFailure = () => {
    openRootIfNothingIsOpen()
    offerToRetryInitialNode()
  }
  callServer(dataSources.navigation.primary.get, undefined).done(onLoaded, onFailure)
}

/** Shows a failure message with a retry button on the map page, unless the user has already opened a node. */
function offerToRetryInitialNode(): void {
  if (!getCurrentNode()) raise(byId('location')!, 'loadFailed', { again: retryInitialNode })
}

function retryInitialNode(): void {
  if (getCurrentNode()) return
  const actionSignal = startAction()
  const selectIfFound = (navigation?: { id: number }) => {
    if (navigation && !actionSignal.aborted) selectNavigation(navigation.id)
  }
  callServer(dataSources.navigation.primary.get, undefined).done(selectIfFound, offerToRetryInitialNode)
}

/** Logs the user out and opens the launcher, even if the server doesn't confirm the log-out. */
function logOutAndLeave(): void {
  signalPageContainerLoading()
  const showErrorAndLeave = () => {
    alert('Error: Could not log out!')
    leaveApp()
  }
  logOut().done(leaveApp, showErrorAndLeave)
}

/** Opens the launcher. Organisations' scripts can replace the hook that does this. */
function leaveApp(): void {
  saveTypedText()
  const canUserStay = hasUnsavedWork()
  hooks.onUnauthorized()
  // If there is unsaved work, the browser asks for confirmation. The user can stay on the page and copy that work.
  if (canUserStay) signalPageContainerLoading(false)
}
