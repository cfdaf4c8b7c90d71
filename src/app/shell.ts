/**
 * Wires the pages to each other: the navigation bar, the current node, the breadcrumbs, the back and home buttons, and
 * the way out. Headers and footers that the shown page doesn't use are outside the document: events are heard on the
 * container, and an update finds only what is shown.
 */
import { logOut, openLauncher } from '../account/leaving.ts'
import type { TokenUser } from '../account/vorhold.ts'
import { dataSources } from '../catalogue/dataSources.ts'
import { activatePage } from '../components/activatePage.ts'
import { loadPageContainer } from '../components/loadPageContainer.ts'
import { navBar, navBarItem } from '../components/navBar.ts'
import { pageContainer } from '../components/pageContainer.ts'
import { pageHeaderButton } from '../components/pageHeader.ts'
import { listen } from '../core/events.ts'
import { componentPath, nodePath, organisationPath, personPath } from '../location/entityPaths.ts'
import { locationPath } from '../location/locationPath.ts'
import { locationPathItem } from '../location/locationPathItem.ts'
import { isAppClientType } from '../platform/bridge.ts'
import { getCurrentNodeData, getCurrentNodeTypeName } from './currentNode.ts'
import { pageComponent } from './pages/pageComponent.ts'
import { pageFloor } from './pages/pageFloor.ts'
import { pageInformation } from './pages/pageInformation.ts'
import { pageOrganisation } from './pages/pageOrganisation.ts'
import { pagePerson } from './pages/pagePerson.ts'
import { pageSearch } from './pages/pageSearch.ts'
import { pageSelection } from './pages/pageSelection.ts'
import { scanBarcode } from './scan.ts'
import { selectNavigation, selectNavigationNode, selectOrganisation, startChoice } from './select.ts'

const byId = (id: string) => document.getElementById(id)

/** The page that a detail page's back button leads to: the main page shown last. */
let lastMainPage = 'map'

export function loadMainPageContainer(user: TokenUser, { showUserName }: { showUserName: boolean }): void {
  loadPageContainer(wirePages, () => {
    // The navigation bar reads its labels once, when it is set up.
    if (showUserName) byId('userNavBarItem')!.dataset['label'] = `${user.userFirstname} ${user.userLastname}`
  })
}

function wirePages(): void {
  const container = byId('mainPageContainer')!
  byId('logOutButton')!.addEventListener('click', leaveForGood, { once: true })
  pageSelection(byId('pageSelection'))
  followNavigation(container)
  followBreadcrumbs(container)

  pageInformation(byId('pageInformation'))
  pageFloor(byId('pageFloor'))
  pageSearch(byId('pageSearch'))
  pagePerson(byId('pagePerson'))
  pageOrganisation(byId('pageOrganisation'))
  pageComponent(byId('pageComponent'))
  followDetailPages(container)
  followPageChanges(container)

  activatePage('map')
  selectPrimaryNavigation()
  container.addEventListener('click', event => {
    if (!isWithin(event, '#homeButton')) return
    navBarItem(byId('mapNavBarItem'), 'activate')
    selectPrimaryNavigation()
  })
}

function isWithin(event: Event, selector: string): boolean {
  return (event.target as Element).closest(selector) !== null
}

function followNavigation(container: HTMLElement): void {
  listen(container, 'workspaceSelectionChanged', () => {
    updateNodePath()
    if (activeLink() === 'information') pageInformation(byId('pageInformation'), 'update')
  })
  listen(container, 'activated', showCurrentNode)
  container.addEventListener('click', event => {
    if (isWithin(event, '[data-role=navBarItem][data-link=scan]')) scanBarcode()
  })
  listen(byId('location')!, 'locationUpdated', showCurrentNode)
}

const activeLink = () => navBar(byId('navBar'), 'getActiveItemLink')

/** The one reaction to every change of place and of the navigation bar: the right page, with the right content. */
function showCurrentNode(): void {
  const link = activeLink()
  const page = link === 'map' ? mapOrFloor() : link
  // The page first: it brings its header back into the document, where the breadcrumb is updated.
  if (page) activatePage(page)
  updateNodePath()
  if (page === 'floor') pageFloor(byId('pageFloor'), 'refresh')
  if (page === 'information') pageInformation(byId('pageInformation'), 'update')
}

function mapOrFloor(): 'map' | 'floor' {
  const typeName = getCurrentNodeTypeName()
  return typeName === 'floor' || typeName === 'workspace' || typeName === 'workspaces' ? 'floor' : 'map'
}

function updateNodePath(): void {
  const path = byId('nodePath')
  nodePath(path, 'update', getCurrentNodeData(), () => {
    pageHeaderButton(byId('homeButton'), 'setActivation', !locationPath(path, 'hasItems'))
  })
}

function followBreadcrumbs(container: HTMLElement): void {
  listen(container, 'itemClick', (_event, item) => {
    if (!item.nextElementSibling) return
    const { nodeTypeId, nodeId, organisationId } = locationPathItem(item, 'getEntity')!
    if (nodeTypeId) selectNavigationNode(nodeTypeId, nodeId!, true)
    if (organisationId !== undefined) selectOrganisation(organisationId)
  })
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
  listen(container, 'pageActivated', event => {
    const { pageName } = event.detail
    const page = pageContainer(container, 'getPage', pageName)
    if (page?.dataset['footer'] === 'mainPageFooter') lastMainPage = pageName
  })
  container.addEventListener('click', event => {
    if (!isWithin(event, '[data-role=pageHeaderButton][data-icon=back]')) return
    if (isWithin(event, '#floorBackButton')) leaveFloor()
    else activatePage(lastMainPage)
  })
  if (isAppClientType()) return
  listen(container, 'afterPageContentActivated', event => {
    if (event.detail.pageName === 'search') byId('searchValue')?.focus()
  })
}

function leaveFloor(): void {
  pageFloor(byId('pageFloor'), 'askBuildingId', buildingId => selectNavigationNode('building', buildingId, true))
}

function selectPrimaryNavigation(): void {
  const isNewestChoice = startChoice()
  dataSources.navigation.primary.get(undefined, navigation => {
    if (isNewestChoice()) selectNavigation(navigation.id)
  })
}

/** Logs the user out. They leave for the launcher also when the server doesn't confirm it. */
function leaveForGood(): void {
  logOut().done(openLauncher, () => {
    alert('Error: Could not log out!')
    openLauncher()
  })
}
