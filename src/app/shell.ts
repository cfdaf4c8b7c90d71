/**
 * Wires the pages to each other: the navigation bar, the current node, the breadcrumbs, the back and home buttons, and
 * the way out. Headers and footers that the shown page doesn't use are outside the document: events are heard on the
 * container, and an update finds only what is shown.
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
import { endMove, goOnWith, signalPageContainerLoading, startChoice, startMove } from './choices.ts'
import { getCurrentNodeData, storedNode, storeNode } from './currentNode.ts'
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

const pictureViewer = 'pageGalleryImageViewer'

let isDetailPage = false

/** The current node has changed behind a detail page: the next main page is to be brought in line with it. */
let isOutdated = false

/** The record `$.app`, in which an organisation's script may put a function of its own around ours. */
export const app = {
  /** `lastMainPage` is where the detail pages' back buttons lead. */
  history: {} as { lastMainPage?: string },

  loadMainPageContainer(user: TokenUser): void {
    // The answer comes in a later turn, when the pages stand.
    selectFirstNode()
    loadPageContainer(wirePages, () => {
      // The navigation bar reads its labels once, when it is set up.
      const name = [user.userFirstname, user.userLastname].filter(Boolean).join(' ')
      if (profile.translates !== 'nothing' && name) byId('userNavBarItem')!.dataset['label'] = name
    })
  },
}

function wirePages(): void {
  const container = byId('mainPageContainer')!
  byId('logOutButton')!.addEventListener('click', leaveForGood, { once: true })
  pageSelection(byId('pageSelection'))
  followNavigation(container)
  followBreadcrumbs(container)

  pageInformation(byId('pageInformation'))
  // The markup of the generation's own floor page brings its script.
  for (const name of ['pageFloor', 'pageFloorplan']) findComponent(name)?.(byId(name))
  pageSearch(byId('pageSearch'))
  pagePerson(byId('pagePerson'))
  pageOrganisation(byId('pageOrganisation'))
  pageComponent(byId('pageComponent'))
  followDetailPages(container)
  followPageChanges(container)
  listen(container, 'destinationChosen', ({ detail }) => openDestination[detail.type](detail))

  followWindowTitle(container)
  activatePage('map')
  container.addEventListener('click', event => {
    if (!isWithin(event, '#homeButton')) return
    navBarItem(byId('mapNavBarItem'), 'activate')
    readHeader()
    location(byId('location'), 'readMissing')
    goHome()
  })
}

function isWithin(event: Event, selector: string): boolean {
  return (event.target as Element).closest(selector) !== null
}

function followNavigation(container: HTMLElement): void {
  for (const change of ['workspaceSelectionChanged', 'workspaceSelected', 'workspaceUnselected'] as const) {
    listen(container, change, () => {
      updateNodePath()
      if (activeLink() === 'information') pageInformation(byId('pageInformation'), 'update')
    })
  }
  listen(container, 'activated', showCurrentNode)
  listen(container, 'activeItemTapped', readMissing)
  container.addEventListener('click', event => {
    if (isWithin(event, '[data-role=navBarItem][data-link=scan]')) scanBarcode()
  })
  listen(byId('location')!, 'locationUpdated', showCurrentNode)
  // A tap in the list is a choice as well.
  listen(byId('location')!, 'locationChanged', startChoice)
}

/** None on a detail page, so that a change of node leaves it open. The bar may be there all the same, on its way out. */
const activeLink = () => (isDetailPage ? null : navBar(byId('navBar'), 'getActiveItemLink'))

/** Asks again for a name that the shown page's header lacks. Other headers are outside the document. */
function readHeader(): void {
  locationPath(document.querySelectorAll<HTMLElement>('[data-role="locationPath"]'), 'readMissing')
}

/** Asks again for what the shown page lacks. On a floor, its page stands in the map's place. */
function readMissing(): void {
  readHeader()
  const link = activeLink()
  if (link === 'information') pageInformation(byId('pageInformation'), 'update')
  if (link !== 'map') return
  if (storedNode()?.nodeTypeId === 'floor') floorPage()?.readMissing()
  else location(byId('location'), 'readMissing')
}

/** The one reaction to every change of place and of the navigation bar: the right page, with the right content. */
function showCurrentNode(): void {
  const link = activeLink()
  isOutdated = !link
  // On a floor, its picture and list take the map's place.
  const page = link === 'map' && storedNode()?.nodeTypeId === 'floor' ? floorPage()!.name : link
  // The page first: it brings its header back into the document, where the breadcrumb is updated.
  if (page) activatePage(page)
  updateNodePath()
  if (page === floorPage()?.name) floorPage()?.update()
  if (page === 'information') pageInformation(byId('pageInformation'), 'update')
}

function updateNodePath(): void {
  const path = byId('nodePath')
  const node = getCurrentNodeData()
  // Furniture has no path of its own, and the header may still show where the user was before.
  nodePath(path, 'update', node?.nodeTypeId === 'component' ? storedNode() : node, () => {
    pageHeaderButton(byId('homeButton'), 'setActivation', !locationPath(path, 'hasItems'))
  })
}

function followBreadcrumbs(container: HTMLElement): void {
  listen(container, 'itemClick', (_event, item) => {
    // A tab raises it as well. The last item of a path is where the user stands.
    if (item.dataset['role'] !== 'locationPathItem' || !item.nextElementSibling) return
    const { nodeTypeId, nodeId, organisationId } = locationPathItem(item, 'getEntity')!
    if (nodeTypeId) selectNavigationNode(nodeTypeId, nodeId!, true)
    if (organisationId !== undefined) selectOrganisation(organisationId)
  })
}

const openDestination: Record<Destination['type'], (chosen: Destination) => void> = {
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

function followDetailPages(container: HTMLElement): void {
  listen(container, 'beforeOpeningOrganisation', event => {
    organisationPath(byId('organisationPath'), 'update', event.detail.organisationId)
  })
  listen(container, 'beforeOpeningPerson', event => personPath(byId('personPath'), 'update', event.detail.personId))
  listen(container, 'beforeOpeningComponent', event => {
    componentPath(byId('componentPath'), 'update', event.detail.componentId)
  })
}

function followPageChanges(container: HTMLElement): void {
  listen(container, 'askedAgain', readMissing)
  // An opened block asks again for what it lacks, and nothing else may tell that the name is missing.
  listen(container, 'open', readHeader)
  listen(container, 'pageActivated', event => {
    const { pageName } = event.detail
    const page = pageContainer(container, 'getPage', pageName)
    endMove()
    readHeader()
    isDetailPage = page?.dataset['footer'] !== 'mainPageFooter'
    // An organisation's picture viewer has the main footer as well, and is left for where it was opened.
    if (isDetailPage || pageName === pictureViewer) return
    app.history.lastMainPage = pageName
    location(byId('location'), 'readMissing')
    if (isOutdated) showCurrentNode()
  })
  container.addEventListener('click', event => {
    if (!isWithin(event, '[data-role=pageHeaderButton][data-icon=back]')) return
    if (isWithin(event, '#floorBackButton')) leaveFloor()
    else if (isWithin(event, '#galleryImageViewerBackButton')) leavePictureViewer()
    else leaveDetailPage()
  })
}

/** Whoever comes back by the navigation bar gets what is missing with the page's update. */
function leaveDetailPage(): void {
  activatePage(app.history.lastMainPage!)
  readMissing()
}

function leavePictureViewer(): void {
  const openedFrom = byId(pictureViewer)?.getAttribute('prevpage')
  activatePage(openedFrom ?? app.history.lastMainPage!, undefined, true)
}

function leaveFloor(): void {
  const building = floorPage()?.askBuildingId?.()
  if (building) goOnWith(startMove(), building, id => selectNavigationNode('building', id, true), leaveFloor)
}

function goHome(): void {
  const select = (navigation?: { id: number }) => {
    if (navigation) selectNavigation(navigation.id)
  }
  goOnWith(startChoice(), callServer(dataSources.navigation.primary.get, undefined), select, goHome)
}

/** The map page would wait for its first node for ever: without any, it starts with the list of all navigations. */
function selectFirstNode(isStart = true): void {
  const isNewestChoice = startChoice()
  const node = storedNode()
  const isStillThere = () => storedNode() === node
  const select = (navigation?: { id: number }) => {
    if (navigation && isNewestChoice()) selectNavigation(navigation.id)
    else if (isStart && isStillThere()) storeNode(undefined)
  }
  const again = () => {
    if (isStillThere()) selectFirstNode(false)
  }
  const onAnyError = () => {
    select()
    if (isStillThere()) raise(byId('location')!, 'loadFailed', { again })
  }
  dataSources.navigation.primary.get(undefined, select, { onAnyError })
}

/** Logs the user out. They leave for the launcher also when the server doesn't confirm it. */
function leaveForGood(): void {
  signalPageContainerLoading()
  const leave = () => {
    saveTypedText()
    const willBrowserAsk = hasUnsavedWork()
    hooks.onUnauthorized()
    // If the user has chosen to stay on the page, they can copy their unsaved work.
    if (willBrowserAsk) signalPageContainerLoading(false)
  }
  logOut().done(leave, () => {
    alert('Error: Could not log out!')
    leave()
  })
}
