/**
 * The search page. It sends one request for each kind of place, person or thing, and shows the number of results when
 * all responses have arrived.
 */
import './pageSearch.css'
import type { Query } from '../../catalogue/query.ts'
import type { NavigationFolderInfo } from '../../catalogue/records.ts'
import type { RequestEvents } from '../../catalogue/requestEvents.ts'
import { expectList } from '../../catalogue/responseContent.ts'
import { newSpinner } from '../../components/frame/spinner.ts'
import { appendInChunks } from '../../components/lists/appendInChunks.ts'
import { createDescriptionText } from '../../components/lists/factories.ts'
import { gridViewHeader } from '../../components/lists/gridView.ts'
import { gridViewBlock } from '../../components/lists/gridViewBlock.ts'
import { dataSources } from '../dataSources.ts'
import '../../components/forms/input.ts'
import '../../components/forms/paddingBox.ts'
import { collectLoadFailures, type LoadFailures } from '../../components/loadFailure.ts'
import { registerComponent } from '../../core/component.ts'
import { deferred, type Result } from '../../core/deferred.ts'
import { listen, raise } from '../../core/events.ts'
import { format } from '../../core/format/text.ts'
import { locale } from '../../core/locale.ts'
import { buildNavigationNodeName } from '../../core/names.ts'
import { isAppClientType } from '../../platform/bridge.ts'
import { profile } from '../generations.ts'
import { removeMissingBlocks } from './blocks.ts'
import { componentRow, createRow, numberRow, organisationRow, personRow, type TextRow, workspaceRow } from './rows.ts'

/** A kind of entity that the user can find, such as buildings or persons. */
interface SearchKind<Entity> {
  /** The id of the block that shows the found entities. */
  elementId: string
  headerKey: Exclude<keyof Texts, 'countingDetailHeader'>
  get(query: Query, onSuccess: (entities?: Entity[]) => void, events: RequestEvents): void
  /** The field by which the server sorts the found entities. */
  orderBy: string
  toRow(entity: Entity): TextRow
}

type Texts = ReturnType<typeof texts>
const texts = () => locale.messages.roomvio.pages.search

/** Makes the compiler check that `get` returns the type of entity that `toRow` expects, such as persons. */
const defineKind = <Entity>(kind: SearchKind<Entity>): SearchKind<unknown> => kind

const { navigationFolders, buildings, floors, workspaces, persons, organisations } = dataSources

const folders = defineKind<NavigationFolderInfo>({
  elementId: 'searchResultNavigationFolderBlock',
  headerKey: 'navigationFolderHeader',
  // Framework 1.7 only has the operation that returns folders without their navigations.
  get: (navigationFolders.infos ?? navigationFolders).get,
  orderBy: 'name',
  toRow: folder => ({
    text: buildNavigationNodeName(folder),
    secondLine: folder.navigationNavigationFolderId ? folder.navigationName : undefined,
    destination: { type: 'navigationFolder', id: folder.id, navigationId: folder.navigationId },
  }),
})

const kinds = removeMissingBlocks([
  folders,
  defineKind({
    elementId: 'searchResultBuildingBlock',
    headerKey: 'buildingsHeader',
    get: buildings.get,
    orderBy: 'name',
    toRow: building => ({
      text: buildNavigationNodeName(building),
      destination: { type: 'building', id: building.id },
    }),
  }),
  defineKind({
    elementId: 'searchResultFloorBlock',
    headerKey: 'floorsHeader',
    get: floors.get,
    orderBy: 'name',
    toRow: floor => ({ text: buildNavigationNodeName(floor), destination: { type: 'floor', id: floor.id } }),
  }),
  defineKind({
    elementId: 'searchResultWorkspaceBlock',
    headerKey: 'workspacesHeader',
    get: workspaces.get,
    orderBy: 'name',
    toRow: workspaceRow,
  }),
  defineKind({
    elementId: 'searchResultPersonBlock',
    headerKey: 'personsHeader',
    get: persons.get,
    orderBy: 'lastname',
    toRow: personRow,
  }),
  defineKind({
    elementId: 'searchResultOrganisationBlock',
    headerKey: 'organisationsHeader',
    get: organisations.get,
    orderBy: 'name',
    toRow: organisationRow,
  }),
  defineKind({
    elementId: 'searchResultComponentBlock',
    headerKey: 'componentsHeader',
    get: workspaces.components.infos.get,
    orderBy: 'typeName',
    toRow: componentRow,
  }),
])

interface Search {
  readonly text: string
  resultCount: number
  /**
   * The found entities whose rows aren't in the page yet. Rows are only created when the user opens their block,
   * because a search for a single letter can find tens of thousands of entities.
   */
  readonly entitiesWithoutRows: Map<SearchKind<unknown>, unknown[]>
}

let latestSearch: Search | undefined

/** Shows a message for failed searches and for missing parts of the results, such as the path of an organisation. */
let failedLoads: LoadFailures

const byId = (id: string) => document.getElementById(id)!

export const pageSearch = registerComponent(
  'pageSearch',
  {
    init(page) {
      setUpResults()
      const field = byId('searchValue') as HTMLInputElement
      byId('searchForm').addEventListener('submit', event => {
        event.preventDefault()
        // On phones, this closes the keyboard, which would cover the results.
        if (matchMedia('(pointer: coarse)').matches) field.blur()
        pageSearch(page, 'search', field.value)
      })
      // In the mobile app, the focus would open the keyboard.
      if (!isAppClientType()) focusFieldWhenPageOpens(page, field)
    },
    search(_page, value?: string | number | null) {
      const text = String(value ?? '').trim()
      if (text) startSearch(text)
    },
  },
  {},
  { runInit: 'oncePerComponent' },
)

function setUpResults(): void {
  const results = byId('searchResultWrapper')
  results.hidden = true
  failedLoads = collectLoadFailures(results)
  // Screen readers announce the number of results, but not all the rows.
  results.ariaLive = 'polite'
  byId('searchLoadingScreen').append(newSpinner())
  byId('searchResultNothingFound').append(createDescriptionText(texts().noResultLabel))
  for (const kind of kinds) {
    const block = byId(kind.elementId)
    block.ariaLive = 'off'
    gridViewBlock(block, 'collapse')
    listen(block, 'open', () => addMissingRows(kind))
  }
}

function focusFieldWhenPageOpens(page: HTMLElement, field: HTMLElement): void {
  listen(page.closest('[data-role="pageContainer"]')!, 'afterPageContentActivated', ({ detail }) => {
    // If the user has just returned from the page of a result, the focus is on that result and must stay there.
    const isResultFocused = byId('searchResultWrapper').contains(document.activeElement)
    if (detail.pageName === 'search' && !isResultFocused) field.focus({ preventScroll: true })
  })
}

function startSearch(text: string): void {
  latestSearch = { text, resultCount: 0, entitiesWithoutRows: new Map() }
  clearResults()
  searchKinds(latestSearch, kinds)
}

function clearResults(): void {
  failedLoads.clear()
  byId('searchResultWrapper').hidden = false
  byId('searchResult').hidden = true
  byId('searchResultNothingFound').hidden = true
  for (const { elementId } of kinds) {
    gridViewBlock(byId(elementId), 'hide')
    gridViewBlock(byId(elementId), 'emptyItems')
  }
}

/** Searches for entities of these kinds and adds them to the results, unless the user has started a newer search. */
function searchKinds(search: Search, searchedKinds: SearchKind<unknown>[]): void {
  const failedKinds: SearchKind<unknown>[] = []
  let pendingCount = searchedKinds.length
  byId('searchLoadingScreen').hidden = false

  const onRequestEnd = () => {
    pendingCount--
    if (pendingCount === 0 && search === latestSearch) finishSearch(search, failedKinds)
  }
  for (const kind of searchedKinds) {
    const onLoaded = (entities: unknown[]) => {
      if (search === latestSearch) addResults(search, kind, entities)
    }
    const onFailure = () => failedKinds.push(kind)
    fetchEntities(kind, search.text).done(onLoaded, onFailure).done(onRequestEnd, onRequestEnd)
  }
}

function fetchEntities(kind: SearchKind<unknown>, text: string): Result<unknown[]> {
  const { result, succeed, fail } = deferred<unknown[]>()
  const query = { generalSearch: addWildcards(text, kind), orderBy: kind.orderBy }
  kind.get(query, expectList(succeed, fail), { onAnyError: fail, isLongResponse: true })
  return result
}

function addWildcards(text: string, kind: SearchKind<unknown>): string {
  const { searchWildcards } = profile
  const hasWildcards = searchWildcards === 'everywhere' || (searchWildcards === 'exceptInFolders' && kind !== folders)
  return hasWildcards ? `%${text}%` : text
}

function finishSearch(search: Search, failedKinds: SearchKind<unknown>[]): void {
  const hasFailures = failedKinds.length > 0
  showResultCount(search.resultCount, hasFailures)
  const retry = () => searchKinds(search, failedKinds)
  if (hasFailures) raise(byId('searchResultWrapper'), 'loadFailed', { again: retry })
}

function addResults(search: Search, kind: SearchKind<unknown>, entities: unknown[]): void {
  if (entities.length === 0) return
  search.resultCount += entities.length
  search.entitiesWithoutRows.set(kind, entities)
  const block = byId(kind.elementId)
  if (gridViewBlock(block, 'isOpen')) addMissingRows(kind)
  const header = format(texts().countingDetailHeader, texts()[kind.headerKey], entities.length)
  gridViewBlock(block, 'setHeaderLabel', header)
  gridViewBlock(block, 'show')
}

/** Adds the rows of the latest search to a block, unless they have already been added. */
function addMissingRows(kind: SearchKind<unknown>): void {
  const search = latestSearch
  const entities = search?.entitiesWithoutRows.get(kind)
  if (!search || !entities) return
  search.entitiesWithoutRows.delete(kind)
  const container = gridViewBlock(byId(kind.elementId), 'getItemsContainer')
  const createItem = (entity: unknown, index: number) => createRow(numberRow(kind.toRow(entity), index))
  appendInChunks(container, entities, createItem, { isWanted: () => search === latestSearch })
}

/**
 * Shows the number of results, or the message that nothing was found. If requests have failed, this message isn't
 * shown, because the user can repeat these requests and may still find something.
 */
function showResultCount(resultCount: number, hasFailures: boolean): void {
  const isEmpty = resultCount === 0
  gridViewHeader(byId('searchResultHeader'), 'setLabel', format(texts().searchResultLabel, resultCount))
  byId('searchLoadingScreen').hidden = true
  byId('searchResult').hidden = isEmpty && hasFailures
  byId('searchResultNothingFound').hidden = !isEmpty || hasFailures
}
