/**
 * Connects the pages with each other: the navigation bar, the current node, the breadcrumbs, the back and home buttons,
 * and logging out. Headers and footers that the shown page doesn't use aren't in the document. Their events are
 * therefore listened to on the container, and updates only reach the header that is shown.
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
import { getCurrentNode, getNodeOrSelection, setCurrentNode } from './currentNode.ts'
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
  cancelPendingAction,
  cancelPendingNavigation,
  runWhenLoaded,
  signalPageContainerLoading,
  startAction,
  startNavigation,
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
import { followWindowTitle } from './windowTitle.ts'

const byId = (id: string) => document.getElementById(id)

const pictureViewerName = 'pageGalleryImageViewer'

let isDetailPageShown = false

/** Whether the current node has changed while a detail page was shown. The next main page must then be updated. */
let isMainPageOutdated = false

/**
 * The app's record on `$`. Organisations' scripts may replace its functions with their own, which call the original.
 */
export const app = {
  /** The back buttons of detail pages lead to `lastMainPage`. */
  history: {} as { lastMainPage?: string },

  loadMainPageContainer(user: TokenUser): void {
    // Sends the request before the pages are set up. The response always arrives after that.
    openPrimaryNavigation({ fallsBackToRoot: true })
    const setUserLabel = () => {
      const name = [user.userFirstname, user.userLastname].filter(Boolean).join(' ')
      if (profile.translatedTexts !== 'none' && name) byId('userNavBarItem')!.dataset['label'] = name
    }
    loadPageContainer(wirePages, setUserLabel)
  },
}

function wirePages(): void {
  const container = byId('mainPageContainer')!
  byId('logOutButton')!.addEventListener('click', logOutAndLeave, { once: true })
  pageSelection(byId('pageSelection'))
  listenToNavigation(container)
  listenToBreadcrumbs(container)

  pageInformation(byId('pageInformation'))
  // The page contains only one of the two floor pages. Its markup also loads the script that registers the component.
  for (const name of ['pageFloor', 'pageFloorplan']) findComponent(name)?.(byId(name))
  pageSearch(byId('pageSearch'))
  pagePerson(byId('pagePerson'))
  pageOrganisation(byId('pageOrganisation'))
  pageComponent(byId('pageComponent'))
  listenToDetailPages(container)
  listenToPageChanges(container)
  listenToBackButtons(container)
  listen(container, 'destinationChosen', ({ detail }) => openDestination[detail.type](detail))

  followWindowTitle(container)
  activatePage('map')
  container.addEventListener('click', event => {
    if (isClickOn('#homeButton', event)) goHome()
  })
}

function isClickOn(selector: string, event: Event): boolean {
  return (event.target as Element).closest(selector) !== null
}

function listenToNavigation(container: HTMLElement): void {
  for (const selectionEvent of ['workspaceSelectionChanged', 'workspaceSelected', 'workspaceUnselected'] as const) {
    listen(container, selectionEvent, () => {
      updateNodePath()
      if (activeMainPage() === 'information') pageInformation(byId('pageInformation'), 'update')
    })
  }
  listen(container, 'activated', showCurrentNode)
  listen(container, 'activeItemTapped', retryFailedLoads)
  container.addEventListener('click', event => {
    if (isClickOn('[data-role=navBarItem][data-link=scan]', event)) scanBarcode()
  })
  listen(byId('location')!, 'locationUpdated', showCurrentNode)
  listen(byId('location')!, 'locationChanged', cancelPendingAction)
}

/**
 * Returns the page that is active in the navigation bar, or null on a detail page, which stays open when the node
 * changes. The bar can't tell by itself: while a detail page slides in, the bar is still in the document.
 */
function activeMainPage(): string | null | undefined {
  return isDetailPageShown ? null : navBar(byId('navBar'), 'getActiveItemLink')
}

/** Requests the names in the shown header again if they couldn't be loaded. */
function retryHeaderPath(): void {
  locationPath(document.querySelectorAll<HTMLElement>('[data-role="locationPath"]'), 'readMissing')
}

/** Requests everything on the shown page again that couldn't be loaded. */
function retryFailedLoads(): void {
  retryHeaderPath()
  const pageName = activeMainPage()
  if (pageName === 'information') pageInformation(byId('pageInformation'), 'update')
  if (pageName !== 'map') return
  if (isAtFloor()) floorPage()?.retryFailedLoads()
  else location(byId('location'), 'readMissing')
}

/** Whether the current node is a floor. The floor page then takes the place of the map page. */
const isAtFloor = () => getCurrentNode()?.nodeTypeId === 'floor'

/** Shows the right page with the right content, after each change of the current node or of the navigation bar. */
function showCurrentNode(): void {
  const activePage = activeMainPage()
  isMainPageOutdated = !activePage
  const pageName = activePage === 'map' && isAtFloor() ? floorPage()!.name : activePage
  // The page must come first: it adds its header to the document, in which the breadcrumb is updated.
  if (pageName) activatePage(pageName)
  updateNodePath()
  if (pageName === floorPage()?.name) floorPage()?.showCurrentFloor()
  if (pageName === 'information') pageInformation(byId('pageInformation'), 'update')
}

function updateNodePath(): void {
  const path = byId('nodePath')
  const node = getNodeOrSelection()
  // Components have no path of their own, so the floor's is shown.
  const nodeWithPath = node?.nodeTypeId === 'component' ? getCurrentNode() : node
  nodePath(path, 'update', nodeWithPath, () => {
    pageHeaderButton(byId('homeButton'), 'setActivation', !locationPath(path, 'hasItems'))
  })
}

function listenToBreadcrumbs(container: HTMLElement): void {
  listen(container, 'itemClick', (_event, item) => {
    // Tabs raise the same event. The last item of a path is the current place, so it leads nowhere.
    if (item.dataset['role'] !== 'locationPathItem' || !item.nextElementSibling) return
    const { nodeTypeId, nodeId, organisationId } = locationPathItem(item, 'getEntity')!
    if (nodeTypeId) selectNavigationNode(nodeTypeId, nodeId!, true)
    if (organisationId !== undefined) selectOrganisation(organisationId)
  })
}

const openDestination: Record<Destination['type'], (destination: Destination) => void> = {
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
  listen(container, 'askedAgain', retryFailedLoads)
  // Opening a block retries its own failed requests. The header has no retry button, so it is retried at the same time.
  listen(container, 'open', retryHeaderPath)
  listen(container, 'pageActivated', ({ detail }) => {
    cancelPendingNavigation()
    retryHeaderPath()
    const page = pageContainer(container, 'getPage', detail.pageName)
    isDetailPageShown = page?.dataset['footer'] !== 'mainPageFooter'
    // The picture viewer, a page that organisations can add, has the main footer but isn't a main page.
    if (isDetailPageShown || detail.pageName === pictureViewerName) return
    app.history.lastMainPage = detail.pageName
    location(byId('location'), 'readMissing')
    if (isMainPageOutdated) showCurrentNode()
  })
}

function listenToBackButtons(container: HTMLElement): void {
  container.addEventListener('click', event => {
    if (!isClickOn('[data-role=pageHeaderButton][data-icon=back]', event)) return
    if (isClickOn('#floorBackButton', event)) leaveFloor()
    else if (isClickOn('#galleryImageViewerBackButton', event)) leavePictureViewer()
    else leaveDetailPage()
  })
}

function leaveDetailPage(): void {
  activatePage(app.history.lastMainPage!)
  retryFailedLoads()
}

function leavePictureViewer(): void {
  const previousPage = byId(pictureViewerName)?.getAttribute('prevpage')
  activatePage(previousPage ?? app.history.lastMainPage!, undefined, true)
}

/** Opens the floor's building on the map page. */
function leaveFloor(): void {
  const loadingId = floorPage()?.fetchBuildingId?.()
  if (!loadingId) return
  const openBuilding = (id: number) => selectNavigationNode('building', id, true)
  runWhenLoaded(startNavigation(), loadingId, openBuilding, leaveFloor)
}

/** Opens the map page with the organisation's primary navigation. */
function goHome(): void {
  navBarItem(byId('mapNavBarItem'), 'activate')
  retryHeaderPath()
  location(byId('location'), 'readMissing')
  selectPrimaryNavigation()
}

function selectPrimaryNavigation(): void {
  const isPending = startAction()
  const selectIfFound = (navigation?: { id: number }) => {
    if (navigation) selectNavigation(navigation.id)
  }
  const loading = callServer(dataSources.navigation.primary.get, undefined)
  runWhenLoaded(isPending, loading, selectIfFound, selectPrimaryNavigation)
}

/**
 * Makes the organisation's primary navigation the current node when the app starts, unless the user has already opened
 * something else. If there is none, or the request fails, the app starts at the root, which lists all navigations:
 * without any node, the map page would be loading forever.
 */
function openPrimaryNavigation({ fallsBackToRoot }: { fallsBackToRoot: boolean }): void {
  const isPending = startAction()
  const previousNode = getCurrentNode()
  const isNodeUnchanged = () => getCurrentNode() === previousNode
  const openRootIfNeeded = () => {
    if (fallsBackToRoot && isNodeUnchanged()) setCurrentNode(undefined)
  }
  const onLoaded = (navigation?: { id: number }) => {
    if (navigation && isPending()) selectNavigation(navigation.id)
    else openRootIfNeeded()
  }
  const retry = () => {
    if (isNodeUnchanged()) openPrimaryNavigation({ fallsBackToRoot: false })
  }
  const onFailure = () => {
    openRootIfNeeded()
    if (isNodeUnchanged()) raise(byId('location')!, 'loadFailed', { again: retry })
  }
  callServer(dataSources.navigation.primary.get, undefined).done(onLoaded, onFailure)
}

/** Logs the user out and opens the launcher, even if the server doesn't confirm the log-out. */
function logOutAndLeave(): void {
  signalPageContainerLoading()
  const openLauncher = () => {
    saveTypedText()
    const willBrowserAsk = hasUnsavedWork()
    hooks.onUnauthorized()
    // If the user has chosen to stay on the page, they can copy their unsaved work.
    if (willBrowserAsk) signalPageContainerLoading(false)
  }
  logOut().done(openLauncher, () => {
    alert('Error: Could not log out!')
    openLauncher()
  })
}
