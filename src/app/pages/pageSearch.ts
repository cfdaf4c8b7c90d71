/**
 * The search page. It searches for all kinds of places, persons and things at the same time, and shows the results when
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
import { trackLoads } from '../../core/trackLoads.ts'
import { isAppClientType } from '../../platform/bridge.ts'
import { profile } from '../generations.ts'
import { removeMissingBlocks } from './blocks.ts'
import { componentRow, createRow, numberRow, organisationRow, personRow, type TextRow, workspaceRow } from './rows.ts'

interface SearchKind<Entity> {
  /** The id of the block that shows the results. */
  elementId: string
  headerKey: Exclude<keyof Texts, 'countingDetailHeader'>
  get(query: Query, onSuccess: (entities?: Entity[]) => void, events: RequestEvents): void
  /** The field by which the server sorts the results. */
  orderBy: string
  toRow(entity: Entity): TextRow
}

type Texts = ReturnType<typeof texts>
const texts = () => locale.messages.roomvio.pages.search

/** Lets the compiler check a kind with its own type of entity, although the list of all kinds has only one type. */
const defineKind = <Entity>(kind: SearchKind<Entity>): SearchKind<unknown> => kind

const { navigationFolders, buildings, floors, workspaces, persons, organisations } = dataSources

const folders = defineKind<NavigationFolderInfo>({
  elementId: 'searchResultNavigationFolderBlock',
  headerKey: 'navigationFolderHeader',
  // Framework 1.7 has no operation that returns folders with their navigations.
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

const searches = trackLoads()

/** The failed searches and failed parts of the results, such as the path of an organisation. */
let failedLoads: LoadFailures

/**
 * The functions that add the rows to the blocks, by the ids of the blocks. They run when the user opens a block,
 * because a search for a single letter can find tens of thousands of entities.
 */
const pendingRows = new Map<string, () => void>()

const byId = (id: string) => document.getElementById(id)!

export const pageSearch = registerComponent(
  'pageSearch',
  {
    init(page) {
      setUpResults()
      const field = byId('searchValue') as HTMLInputElement
      byId('searchForm').addEventListener('submit', event => {
        event.preventDefault()
        // Closes the phone's keyboard, which would cover the results.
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
  { setUp: 'oncePerComponent' },
)

function setUpResults(): void {
  const results = byId('searchResultWrapper')
  results.hidden = true
  failedLoads = collectLoadFailures(results)
  // Screen readers announce the number of results, but not all the rows.
  results.ariaLive = 'polite'
  byId('searchLoadingScreen').append(newSpinner())
  byId('searchResultNothingFound').append(createDescriptionText(texts().noResultLabel))
  for (const { elementId } of kinds) {
    const block = byId(elementId)
    block.ariaLive = 'off'
    gridViewBlock(block, 'collapse')
    listen(block, 'open', () => addPendingRows(elementId))
  }
}

function focusFieldWhenPageOpens(page: HTMLElement, field: HTMLElement): void {
  listen(page.closest('[data-role="pageContainer"]')!, 'afterPageContentActivated', ({ detail }) => {
    // If the user returns to a result, the focus is already there.
    const isResultFocused = byId('searchResultWrapper').contains(document.activeElement)
    if (detail.pageName === 'search' && !isResultFocused) field.focus({ preventScroll: true })
  })
}

interface Search {
  text: string
  /** Whether the user hasn't started another search. */
  isCurrent(): boolean
  resultCount: number
}

function startSearch(text: string): void {
  clearResults()
  searchKinds({ text, isCurrent: searches.start(), resultCount: 0 }, kinds)
}

function clearResults(): void {
  failedLoads.clear()
  byId('searchResultWrapper').hidden = false
  byId('searchResult').hidden = true
  byId('searchResultNothingFound').hidden = true
  pendingRows.clear()
  for (const { elementId } of kinds) {
    gridViewBlock(byId(elementId), 'hide')
    gridViewBlock(byId(elementId), 'emptyItems')
  }
}

/** Searches for some kinds of entities, and adds what is found to the results. */
function searchKinds(search: Search, searchedKinds: SearchKind<unknown>[]): void {
  const failedKinds: SearchKind<unknown>[] = []
  let pendingCount = searchedKinds.length
  byId('searchLoadingScreen').hidden = false

  const onResponse = (kind: SearchKind<unknown>, entities: unknown[]) => {
    if (!search.isCurrent()) return
    if (entities.length > 0) showBlock(kind, entities, search.isCurrent)
    search.resultCount += entities.length
    pendingCount--
    if (pendingCount === 0) finishSearch(search, failedKinds)
  }
  for (const kind of searchedKinds) {
    const onFailure = () => {
      failedKinds.push(kind)
      onResponse(kind, [])
    }
    fetchEntities(kind, search.text).done(entities => onResponse(kind, entities), onFailure)
  }
}

function fetchEntities(kind: SearchKind<unknown>, text: string): Result<unknown[]> {
  const { result, succeed, fail } = deferred<unknown[]>()
  const query = { generalSearch: addWildcards(text, kind), orderBy: kind.orderBy }
  const events = { onAnyError: fail, isLongResponse: true }
  kind.get(query, expectList(succeed, events), events)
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

/** Shows the block of a kind. Its rows are added when it is open. */
function showBlock(kind: SearchKind<unknown>, entities: unknown[], isCurrent: () => boolean): void {
  const { elementId, headerKey, toRow } = kind
  const block = byId(elementId)
  const createItem = (entity: unknown, index: number) => createRow(numberRow(toRow(entity), index))
  pendingRows.set(elementId, () => {
    appendInChunks(gridViewBlock(block, 'getItemsContainer'), entities, createItem, { isWanted: isCurrent })
  })
  if (gridViewBlock(block, 'isOpen')) addPendingRows(elementId)
  gridViewBlock(block, 'setHeaderLabel', format(texts().countingDetailHeader, texts()[headerKey], entities.length))
  gridViewBlock(block, 'show')
}

function addPendingRows(elementId: string): void {
  const addRows = pendingRows.get(elementId)
  pendingRows.delete(elementId)
  addRows?.()
}

/** Shows the number of results, or that nothing was found. If some searches have failed, the latter isn't certain. */
function showResultCount(resultCount: number, hasFailures: boolean): void {
  const isEmpty = resultCount === 0
  gridViewHeader(byId('searchResultHeader'), 'setLabel', format(texts().searchResultLabel, resultCount))
  byId('searchLoadingScreen').hidden = true
  byId('searchResult').hidden = isEmpty && hasFailures
  byId('searchResultNothingFound').hidden = !isEmpty || hasFailures
}
