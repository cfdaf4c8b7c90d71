/**
 * One text, looked for in everything that the organisation's servers hold: a search for each kind of thing, all of them
 * at once. The result shows when the last one has answered.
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
import { listen, raise } from '../../core/events.ts'
import { format } from '../../core/format/text.ts'
import { locale } from '../../core/locale.ts'
import { buildNavigationNodeName } from '../../core/names.ts'
import { trackLoads } from '../../core/trackLoads.ts'
import { isAppClientType } from '../../platform/bridge.ts'
import { profile } from '../generations.ts'
import { keepPresent } from './blocks.ts'
import { componentRow, type Entry, newRow, organisationRow, personRow, withNumber, workspaceRow } from './rows.ts'

interface Kind<Hit> {
  /** The id of the block that shows the hits. */
  element: string
  header: Exclude<keyof Texts, 'countingDetailHeader'>
  get(query: Query, onSuccess: (hits?: Hit[]) => void, events: RequestEvents): void
  /** The field by which the server sorts. */
  orderBy: string
  row(hit: Hit): Entry
}

type Texts = ReturnType<typeof texts>
const texts = () => locale.messages.roomvio.pages.search

/** Lets the compiler know each kind's own hits, and the list hold them all. */
const kind = <Hit>(described: Kind<Hit>): Kind<unknown> => described

const { navigationFolders, buildings, floors, workspaces, persons, organisations } = dataSources

const folders = kind<NavigationFolderInfo>({
  element: 'searchResultNavigationFolderBlock',
  header: 'navigationFolderHeader',
  // The oldest framework lists folders without their navigations.
  get: (navigationFolders.infos ?? navigationFolders).get,
  orderBy: 'name',
  row: folder => ({
    text: buildNavigationNodeName(folder),
    secondary: folder.navigationNavigationFolderId ? folder.navigationName : undefined,
    leadsTo: { type: 'navigationFolder', id: folder.id, navigationId: folder.navigationId },
  }),
})

const kinds = keepPresent([
  folders,
  kind({
    element: 'searchResultBuildingBlock',
    header: 'buildingsHeader',
    get: buildings.get,
    orderBy: 'name',
    row: building => ({ text: buildNavigationNodeName(building), leadsTo: { type: 'building', id: building.id } }),
  }),
  kind({
    element: 'searchResultFloorBlock',
    header: 'floorsHeader',
    get: floors.get,
    orderBy: 'name',
    row: floor => ({ text: buildNavigationNodeName(floor), leadsTo: { type: 'floor', id: floor.id } }),
  }),
  kind({
    element: 'searchResultWorkspaceBlock',
    header: 'workspacesHeader',
    get: workspaces.get,
    orderBy: 'name',
    row: workspaceRow,
  }),
  kind({
    element: 'searchResultPersonBlock',
    header: 'personsHeader',
    get: persons.get,
    orderBy: 'lastname',
    row: personRow,
  }),
  kind({
    element: 'searchResultOrganisationBlock',
    header: 'organisationsHeader',
    get: organisations.get,
    orderBy: 'name',
    row: organisationRow,
  }),
  kind({
    element: 'searchResultComponentBlock',
    header: 'componentsHeader',
    get: workspaces.components.infos.get,
    orderBy: 'typeName',
    row: componentRow,
  }),
])

const searches = trackLoads()

/** The searches that have failed, and what the hits lack. */
let missing: LoadFailures

/** What fills the blocks, which are folded at first: one letter can find tens of thousands. */
const fillBlock = new Map<string, () => void>()

const byId = (id: string) => document.getElementById(id)!

export const pageSearch = registerComponent(
  'pageSearch',
  {
    init(page) {
      const result = byId('searchResultWrapper')
      result.hidden = true
      missing = collectLoadFailures(result)
      // Screen readers tell of the number of hits when it is there, and of no rows.
      result.ariaLive = 'polite'
      byId('searchLoadingScreen').append(newSpinner())
      byId('searchResultNothingFound').append(createDescriptionText(texts().noResultLabel))
      for (const { element } of kinds) {
        byId(element).ariaLive = 'off'
        gridViewBlock(byId(element), 'collapse')
        listen(byId(element), 'open', () => fill(element))
      }
      const field = byId('searchValue') as HTMLInputElement
      byId('searchForm').addEventListener('submit', event => {
        event.preventDefault()
        // A phone's keyboard would stay, and cover the result.
        if (matchMedia('(pointer: coarse)').matches) field.blur()
        pageSearch(page, 'search', field.value)
      })
      // In the app the keyboard would come with the focus.
      if (!isAppClientType()) focusOnArrival(page, field)
    },
    search(_page, value?: string | number | null) {
      const text = String(value ?? '').trim()
      if (text) search(text)
    },
  },
  {},
  { setUp: 'onceEach' },
)

function focusOnArrival(page: HTMLElement, field: HTMLElement): void {
  listen(page.closest('[data-role="pageContainer"]')!, 'afterPageContentActivated', ({ detail }) => {
    // Who comes back to a result goes on there.
    const isAtResult = byId('searchResultWrapper').contains(document.activeElement)
    // What the user has scrolled to stays in sight.
    if (detail.pageName === 'search' && !isAtResult) field.focus({ preventScroll: true })
  })
}

function search(text: string): void {
  showNothing()
  searchFor(text, kinds, searches.start())
}

/** Adds the hits of some kinds to those that are shown. */
function searchFor(text: string, wanted: Kind<unknown>[], isNewest: () => boolean, shown = 0): void {
  let total = shown
  let waitingFor = wanted.length
  const failed: Kind<unknown>[] = []
  byId('searchLoadingScreen').hidden = false
  for (const kind of wanted) {
    const end = (hits: unknown[]) => {
      if (!isNewest()) return
      if (hits.length > 0) showHits(kind, hits, isNewest)
      total += hits.length
      waitingFor--
      if (waitingFor > 0) return
      showResult(total, failed.length > 0)
      const again = () => searchFor(text, failed, isNewest, total)
      if (failed.length > 0) raise(byId('searchResultWrapper'), 'loadFailed', { again })
    }
    const onAnyError = () => {
      failed.push(kind)
      end([])
    }
    const query = { generalSearch: searchValue(kind, text), orderBy: kind.orderBy }
    const events = { onAnyError, isLongResponse: true }
    kind.get(query, expectList(end, events), events)
  }
}

function searchValue(kind: Kind<unknown>, text: string): string {
  const { searchWildcards } = profile
  const isPlain = searchWildcards === 'nowhere' || (searchWildcards === 'exceptInFolders' && kind === folders)
  return isPlain ? text : `%${text}%`
}

function showNothing(): void {
  missing.clear()
  byId('searchResultWrapper').hidden = false
  byId('searchResult').hidden = true
  byId('searchResultNothingFound').hidden = true
  fillBlock.clear()
  for (const { element } of kinds) {
    gridViewBlock(byId(element), 'hide')
    gridViewBlock(byId(element), 'emptyItems')
  }
}

function showHits({ element, header, row }: Kind<unknown>, hits: unknown[], isNewest: () => boolean): void {
  const block = byId(element)
  const items = gridViewBlock(block, 'getItemsContainer')
  const newItem = (hit: unknown, index: number) => newRow(withNumber(row(hit), index))
  fillBlock.set(element, () => appendInChunks(items, hits, newItem, { isWanted: isNewest }))
  if (gridViewBlock(block, 'isOpen')) fill(element)
  gridViewBlock(block, 'setHeaderLabel', format(texts().countingDetailHeader, texts()[header], hits.length))
  gridViewBlock(block, 'show')
}

function fill(element: string): void {
  fillBlock.get(element)?.()
  fillBlock.delete(element)
}

/** While some searches have failed, nobody knows that there is nothing. */
function showResult(total: number, isIncomplete: boolean): void {
  const hasNothing = total === 0
  gridViewHeader(byId('searchResultHeader'), 'setLabel', format(texts().searchResultLabel, total))
  byId('searchLoadingScreen').hidden = true
  byId('searchResult').hidden = hasNothing && isIncomplete
  byId('searchResultNothingFound').hidden = !hasNothing || isIncomplete
}
