/**
 * The page that shows the current floor as a list and as a picture, since generation 1_30. It keeps what is selected
 * there: list and picture only show it, and the rest of the app reads it and listens to `workspaceSelectionChanged`.
 */
import './pageFloor.css'
import { fetchContent } from '../../../catalogue/serverCalls.ts'
import { childWithClass, div } from '../../../components/elements.ts'
import { pageContainer } from '../../../components/frame/pageContainer.ts'
import { newSpinner } from '../../../components/frame/spinner.ts'
import { tabBar, tabBarItem } from '../../../components/frame/tabBar.ts'
import { gridViewBlock } from '../../../components/lists/gridViewBlock.ts'
import { setLoadFailure } from '../../../components/loadFailure.ts'
import { runIfFunction } from '../../../core/callbacks.ts'
import { registerComponent } from '../../../core/component.ts'
import { componentState } from '../../../core/componentState.ts'
import { allResults, mapResult, type Result, successfulResult } from '../../../core/deferred.ts'
import { listen, raise } from '../../../core/events.ts'
import { format } from '../../../core/format/text.ts'
import { sameId } from '../../../core/ids.ts'
import { publish } from '../../../core/library/publish.ts'
import { locale } from '../../../core/locale.ts'
import { type LoadTracker, trackLoads } from '../../../core/trackLoads.ts'
import {
  createFloorFillInfoBox,
  type FillHost,
  retryFailedFillLoads,
  setFillPanelOpen,
  updateChosenFloorFill,
} from '../../../floorplan/fill/fillPanel.ts'
import {
  addFloorButtons,
  enableWorkspaceComponentSelectionType,
  enableWorkspaceSelectionType,
  type SelectionType,
  selectionType,
} from '../../../floorplan/floorButtons.ts'
import type { Fill, SelectableKind } from '../../../floorplan/floorView.ts'
import { infoBox } from '../../../floorplan/infoBox.ts'
import { setPictureFailure } from '../../../floorplan/pictureFailure.ts'
import { getCurrentNode } from '../../currentNode.ts'
import { dataSources } from '../../dataSources.ts'
import { type FloorPage, setFloorPage } from '../../floorPage.ts'
import { profile } from '../../generations.ts'
import { cancelPendingAction, runWhenLoaded, startAction } from '../../pendingAction.ts'
import { createFloorData, type FloorData } from './floorData.ts'
import { floorForm } from './floorForm.ts'
import { fetchIdsOfKind, fetchSelectables, fillList, markSelectedItems, scrollToSelectedItem } from './list.ts'
import { loadFloorView, Picture } from './picture.ts'
import { allKinds, kindsOfType, Selection } from './selection.ts'

declare module '../../../core/events.ts' {
  interface Events {
    /** Workspaces may have been selected or unselected. The selection already contains the change. */
    workspaceSelectionChanged: null
  }
}

interface State {
  readonly selection: Selection
  readonly picture: Picture
  readonly fillHost: FillHost
  /** Counts the changes by scripts that don't trigger events. Only the last of several changes updates the page. */
  readonly silentChanges: LoadTracker
  /** Undefined until the first floor is shown. */
  floor?: FloorData
  /** The building of the current floor, if it is already loaded. */
  buildingId?: number | undefined
  /** The latest request for the names in the header. Undefined if it has failed. */
  loadingNames?: Result<unknown> | undefined
  /** The parts of the current floor that are loaded or being loaded. */
  parts: Partial<Record<PartName, Result<unknown>>>
  /** Callbacks that run when the floor is shown. */
  onShown: (() => void)[]
  /** Tells whether the latest "Select all" still waits for the server. */
  isSelectAllPending?: () => boolean
}

const { startLifetime, stateOf } = componentState<State>('pageFloor')
const selectionOf = (page: Element) => stateOf(page).selection

const byId = (id: string) => document.getElementById(id)!
const texts = () => locale.messages.roomvio.pages.floor
const getFloorId = (page: Element) => stateOf(page).floor?.id
const infoBoxOf = (page: Element) => childWithClass(page, 'infoBox')!

function open(page: HTMLElement, floorId: number, dontClearSelection?: boolean, onComplete?: () => void): void {
  if (sameId(floorId, getFloorId(page))) return
  byId('floorTabBar').inert = true
  changeFloor(page, floorId, dontClearSelection)
  refresh(page, dontClearSelection, onComplete)
}

/** Shows the current floor, and loads the parts that aren't loaded yet. */
function refresh(page: HTMLElement, dontClearSelection?: boolean, onComplete?: () => void): void {
  const node = getCurrentNode()
  if (node?.nodeTypeId === 'floor' && !sameId(node.nodeId, getFloorId(page))) {
    changeFloor(page, node.nodeId, dontClearSelection)
  }
  if (!dontClearSelection) enableWorkspaceSelectionType()
  // Starts to load the code of the picture now, before the user opens its tab.
  stateOf(page).picture.loadCode()
  updateHeader(page)
  updateActiveTab(page, onComplete)
}

function retryFailedLoads(page: HTMLElement): void {
  const { loadingNames, fillHost } = stateOf(page)
  if (!loadingNames) updateHeader(page)
  retryFailedFillLoads(fillHost)
  updateActiveTab(page)
}

/** Loads everything again that the page shows, including the colours. */
function reload(page: HTMLElement): void {
  byId('floorTabBar').inert = true
  resetFloorData(page, getFloorId(page)!)
  updateChosenFloorFill(stateOf(page).fillHost)
  refresh(page, true)
}

function changeFloor(page: HTMLElement, floorId: number, dontClearSelection?: boolean): void {
  const state = stateOf(page)
  cancelSelectAll(page)
  state.buildingId = undefined
  // Drops the callbacks that wait for the previous floor.
  state.onShown = []
  state.picture.resetFills()
  createFloorFillInfoBox(state.fillHost)
  if (!dontClearSelection) state.selection.clearWithoutNotifying()
  resetFloorData(page, floorId)
}

function resetFloorData(page: HTMLElement, floorId: number): void {
  const state = stateOf(page)
  state.floor = createFloorData(floorId)
  state.parts = {}
}

/** Loads the names of the building and the floor, and shows them in the header. */
function updateHeader(page: HTMLElement): void {
  const state = stateOf(page)
  const floorId = getFloorId(page)!
  const isStillShown = () => sameId(floorId, getFloorId(page))
  const loadingNames = fetchContent(dataSources.floor.info.get, floorId, undefined)
  state.loadingNames = loadingNames
  loadingNames.done(
    ({ buildingId, buildingName, name }) => {
      if (!isStillShown()) return
      state.buildingId = buildingId
      setHeaderText(page, format(texts().pageHeaderLabel, buildingName, name))
    },
    () => {
      if (state.loadingNames === loadingNames) state.loadingNames = undefined
      // Without a building id, this floor's names have never been loaded, so the header still names the previous floor.
      if (isStillShown() && state.buildingId === undefined) setHeaderText(page, texts().pageHeaderLoadingLabel)
    },
  )
}

/** Finds an element in the page's header, which isn't in the document while another page is shown. */
function findInHeader(page: HTMLElement, selector: string): Element | null | undefined {
  const container = page.closest('[data-role="pageContainer"]')
  return pageContainer(container, 'getStoredPageHeaders')?.['floorPageHeader']?.querySelector(selector)
}

function setHeaderText(page: HTMLElement, text: string): void {
  const element = findInHeader(page, '#floorPageHeaderValue')
  if (element) element.textContent = text
}

function fetchBuildingId(page: HTMLElement): Result<number> {
  const { buildingId, floor } = stateOf(page)
  return buildingId === undefined ? mapResult(floor!.getBuildingInfo(), ({ id }) => id) : successfulResult(buildingId)
}

interface Part {
  load(page: HTMLElement): Result<unknown>
  /** Shows that the part couldn't be loaded, with a button to retry. Without `retry`, removes that message. */
  setFailure(retry?: () => void): void
}

/**
 * The content of the two tabs, by their links, and the names in the picture, which are added after the picture itself.
 */
const floorParts = {
  floor: { load: loadPicture, setFailure: retry => setPictureFailure(byId('floorGraphicsOutput'), retry) },
  names: { load: loadNames, setFailure: retry => setPictureFailure(byId('floorGraphicsOutput'), retry, true) },
  workspaceList: { load: loadList, setFailure: retry => setLoadFailure(byId('floorWorkspaceList'), retry) },
} satisfies Record<string, Part>
type PartName = keyof typeof floorParts
type TabName = Exclude<PartName, 'names'>

const tabLoads = trackLoads()
const listLoads = trackLoads()

/** Shows the active tab. `onComplete` runs when its content is loaded, or couldn't be loaded. */
function updateActiveTab(page: HTMLElement, onComplete?: () => void): void {
  const tab = tabBar(byId('floorTabBar'), 'getActiveItemLink')
  if (tab !== 'floor' && tab !== 'workspaceList') {
    alert('Unknown tab bar item!!')
    runIfFunction(onComplete)
    return
  }
  if (onComplete) stateOf(page).onShown.push(onComplete)
  showOnlyTab(page, tab)
  loadTab(page, tab)
}

/**
 * Loads a tab's content if necessary. If the tab is loaded several times at once, only the end of the last load counts.
 */
function loadTab(page: HTMLElement, tab: TabName): void {
  const isLatestLoad = tabLoads.start()
  const wasLoaded = stateOf(page).parts[tab] !== undefined
  const onLoaded = () => {
    if (isLatestLoad() && tab === 'floor') completePicture(page, wasLoaded)
  }
  const onEnd = () => {
    if (isLatestLoad()) finishLoading(page)
  }
  showGraphicsLoadingScreen(page, true)
  loadPart(page, tab).done(onLoaded).done(onEnd, onEnd)
}

function showOnlyTab(page: HTMLElement, tab: TabName): void {
  byId('floorWorkspaceList').inert = tab !== 'workspaceList'
  byId('floorGraphicsOutput').inert = tab !== 'floor'
  infoBoxOf(page).hidden = tab !== 'floor'
}

function completePicture(page: HTMLElement, wasLoaded: boolean): void {
  // The scene notifies scripts of the selected components each time the picture is shown.
  if (wasLoaded) stateOf(page).picture.showSelection('component')
  loadPart(page, 'names')
}

function finishLoading(page: HTMLElement): void {
  showGraphicsLoadingScreen(page, false)
  byId('floorTabBar').inert = false
  const state = stateOf(page)
  const callbacks = state.onShown
  state.onShown = []
  for (const callback of callbacks) runIfFunction(callback)
}

/** Loads a part of the floor, unless it is already loaded. A part that has failed is loaded again by the next call. */
function loadPart(page: HTMLElement, name: PartName): Result<unknown> {
  const { parts } = stateOf(page)
  const loadedPart = parts[name]
  if (loadedPart) return loadedPart
  const { load, setFailure }: Part = floorParts[name]
  setFailure()
  const loading = load(page)
  parts[name] = loading
  return loading.fail(() => {
    if (stateOf(page).parts[name] === loading) showPartFailure(page, name)
  })
}

function showPartFailure(page: HTMLElement, name: PartName): void {
  delete stateOf(page).parts[name]
  floorParts[name].setFailure(() => retryFailedLoads(page))
}

function loadList(page: HTMLElement): Result<unknown> {
  const { selection, picture, floor } = stateOf(page)
  const block = byId('floorWorkspaceListGridBlock')
  const isLatestList = listLoads.start()
  gridViewBlock(block, 'emptyItems')
  // Scrolls to the top, because the new items may be added immediately.
  block.scrollIntoView({ block: 'nearest' })
  return fetchSelectables(floor!, selectionType()).done(selectables => {
    if (!isLatestList()) return
    fillList(block, selectables, {
      isSelected: selectable => selection.has(selectable),
      onTap(selectable) {
        selection.toggle(selectable.kind, selectable.id)
        picture.zoomToSelected(selectable)
        scrollToSelectedItem(block)
      },
      isWanted: isLatestList,
    })
  })
}

function loadPicture(page: HTMLElement): Result<unknown> {
  const { picture, floor } = stateOf(page)
  return picture.show(floor!)
}

function loadNames(page: HTMLElement): Result<unknown> {
  const { picture, floor } = stateOf(page)
  return picture.showNames(floor!)
}

function showGraphicsLoadingScreen(_page: HTMLElement, isShown: boolean): void {
  byId('graphicsLoadingScreen').hidden = !isShown
}

/** Unselects everything of the previous type. The list must be loaded again, because it only shows one type. */
function changeSelectionType(page: HTMLElement, type: SelectionType): void {
  const { parts, picture } = stateOf(page)
  delete parts.workspaceList
  picture.updateSelectableKinds()
  unselectAll(page, type === 'component' ? 'workspace' : 'component')
}

/** Updates the picture and the list first, and then notifies the rest of the app. */
function handleSelectionChange(page: HTMLElement, kind: SelectableKind, withoutScriptEvents?: boolean): void {
  cancelSelectAll(page)
  stateOf(page).picture.showSelection(kind, withoutScriptEvents)
  updateListMarks(page)
  if (kind === 'workspace') raise(page, 'workspaceSelectionChanged')
}

function updateListMarks(page: HTMLElement): void {
  const selection = selectionOf(page)
  markSelectedItems(byId('floorWorkspaceListGridBlock'), selectable => selection.has(selectable))
}

/**
 * Updates the picture and the list after a script has changed the selection without triggering events. If the script
 * makes thousands of such changes in a row, the page is only updated once.
 */
function showSilentChange(page: HTMLElement): void {
  const { silentChanges, picture } = stateOf(page)
  const isLatestChange = silentChanges.start()
  queueMicrotask(() => {
    if (!isLatestChange()) return
    picture.showSelection('workspace', true)
    updateListMarks(page)
  })
}

function selectAll(page: HTMLElement, type: SelectionType, withoutScriptEvents?: boolean): void {
  const { selection, picture, parts } = stateOf(page)
  // Before this floor's picture is loaded, the view still has the components of the previous floor.
  const visibleIds = type === 'component' && parts.floor && picture.getVisibleComponentIds()
  if (visibleIds) selection.select('component', visibleIds, withoutScriptEvents)
  else loadAndSelectAll(page, kindsOfType(type), withoutScriptEvents)
}

/**
 * Loads the ids of everything of these kinds on the floor, and selects them. This is cancelled if the user selects or
 * opens something else before the server responds.
 */
function loadAndSelectAll(page: HTMLElement, kinds: readonly SelectableKind[], withoutScriptEvents?: boolean): void {
  const state = stateOf(page)
  const isPending = startAction()
  state.isSelectAllPending = isPending
  const select = (idsByKind: number[][]) => {
    for (const [index, kind] of kinds.entries()) state.selection.select(kind, idsByKind[index]!, withoutScriptEvents)
  }
  const loadingIds = allResults(kinds.map(kind => fetchIdsOfKind(state.floor!, kind)))
  runWhenLoaded(isPending, loadingIds, select, () => loadAndSelectAll(page, kinds, withoutScriptEvents))
}

function cancelSelectAll(page: HTMLElement): void {
  if (stateOf(page).isSelectAllPending?.()) cancelPendingAction()
}

function unselectAll(page: HTMLElement, type: SelectionType, withoutScriptEvents?: boolean): void {
  for (const kind of kindsOfType(type)) selectionOf(page).unselectAll(kind, withoutScriptEvents)
}

/** Handles the "Unselect all" button. */
function unselectAllByUser(page: HTMLElement, type: SelectionType): void {
  const kinds = floorForm().unselectsBothTypes ? allKinds() : kindsOfType(type)
  for (const kind of kinds) selectionOf(page).unselectAll(kind)
}

/** Shows the current floor with only this workspace selected. */
function openWorkspace(page: HTMLElement, workspaceId: number, onShown: () => void): void {
  const { selection, picture } = stateOf(page)
  enableWorkspaceSelectionType()
  selection.clearWithoutNotifying()
  selection.addWithoutNotifying('workspace', workspaceId)
  // If the floor is already loaded, `refresh` doesn't update the selection in the picture and the list.
  for (const kind of allKinds()) picture.showSelection(kind)
  updateListMarks(page)
  scrollToSelectedItem(byId('floorWorkspaceListGridBlock'))
  picture.zoomToSelected()
  refresh(page, true, onShown)
}

function createFillHost(page: HTMLElement, picture: Picture): FillHost {
  return {
    hasCleaningAttributes: profile.hasCleaningAttributes,
    getInfoBox: () => infoBoxOf(page),
    getFloorId: () => getFloorId(page),
    getWorkspaceInfos: () => stateOf(page).floor!.getWorkspaceInfos(),
    setWorkspaceColor: (id, color) => picture.setFill(id, color),
    resetWorkspaceColors: () => picture.resetFills(),
  }
}

function addInfoBox(page: HTMLElement): void {
  const box = div('')
  infoBox(box)
  page.append(box)
}

/**
 * Measures where the tabs end and how high the navigation bar is, for the position of the info box. Both depend on the
 * user's text size.
 */
function measureSpaceForInfoBox(page: HTMLElement, signal: AbortSignal): void {
  const tabs = byId('floorTabBar')
  const content = tabs.parentElement!
  const observer = new ResizeObserver(() => {
    const pageArea = page.getBoundingClientRect()
    const tabsEnd = tabs.getBoundingClientRect().bottom - pageArea.top
    const barHeight = pageArea.bottom - content.getBoundingClientRect().bottom
    page.style.setProperty('--tabs-end', `${tabsEnd}px`)
    page.style.setProperty('--bar-height', `${barHeight}px`)
  })
  for (const element of [tabs, content]) observer.observe(element)
  signal.addEventListener('abort', () => observer.disconnect())
}

function listenToTabs(page: HTMLElement): void {
  const bar = byId('floorTabBar')
  listen(bar, 'itemClick', ({ detail }) => {
    tabBarItem(bar.querySelector(`[data-link="${detail?.link}"]`), 'activate')
    retryFailedLoads(page)
    scrollToSelectedItem(byId('floorWorkspaceListGridBlock'))
  })
}

function createState(page: HTMLElement, loadView: typeof loadFloorView, signal: AbortSignal): State {
  const selection = new Selection((kind, withoutScriptEvents) => handleSelectionChange(page, kind, withoutScriptEvents))
  const picture = new Picture(selection, loadView, signal)
  const fillHost = createFillHost(page, picture)
  return { selection, picture, fillHost, silentChanges: trackLoads(signal), parts: {}, onShown: [] }
}

/** Shows a failure after the picture has lost its WebGL context. To draw it again, a new view must be created. */
function handleLostPicture(page: HTMLElement): void {
  const { picture, parts } = stateOf(page)
  picture.destroyView()
  delete parts.names
  showPartFailure(page, 'floor')
}

function createFloorPage(page: HTMLElement): FloorPage {
  return {
    name: 'floor',
    getFloorId: () => getFloorId(page),
    selectionType,
    getSelectedIds: type => [...selectionOf(page).idsOf(type)],
    showCurrentFloor: () => refresh(page),
    retryFailedLoads: () => retryFailedLoads(page),
    openFloor: id => (sameId(id, getFloorId(page)) ? retryFailedLoads(page) : open(page, id)),
    openWorkspace: (id, onShown) => openWorkspace(page, id, onShown),
    fetchBuildingId: () => fetchBuildingId(page),
  }
}

/** The functions for doors and windows. Only the versions in which these can be selected have them. */
const doorAndWindowFunctions = {
  selectDoor: (page: Element, ids: number | readonly number[]) => selectionOf(page).select('door', ids),
  unselectDoor: (page: Element, id: number) => selectionOf(page).unselect('door', id),
  toggleDoor: (page: Element, id: number) => selectionOf(page).toggle('door', id),
  unselectAllDoors: (page: Element) => selectionOf(page).unselectAll('door'),
  selectAllDoors: (page: HTMLElement) => loadAndSelectAll(page, ['door']),

  selectWindow: (page: Element, ids: number | readonly number[]) => selectionOf(page).select('window', ids),
  unselectWindow: (page: Element, id: number) => selectionOf(page).unselect('window', id),
  toggleWindow: (page: Element, id: number) => selectionOf(page).toggle('window', id),
  unselectAllWindows: (page: Element) => selectionOf(page).unselectAll('window'),
  selectAllWindows: (page: HTMLElement) => loadAndSelectAll(page, ['window']),
}

export const pageFloor = registerComponent(
  'pageFloor',
  {
    init(page, { loadView = loadFloorView }: { loadView?: typeof loadFloorView } = {}) {
      addFloorButtons(byId('actionButtonContainer'), {
        setFillPanelOpen: isShown => setFillPanelOpen(stateOf(page).fillHost, isShown),
        fitBest: () => stateOf(page).picture.fitBest(),
        selectAll: type => selectAll(page, type),
        unselectAll: type => unselectAllByUser(page, type),
        changeSelectionType: type => changeSelectionType(page, type),
      })
      startLifetime(page, signal => {
        const state = createState(page, loadView, signal)
        measureSpaceForInfoBox(page, signal)
        listen(byId('floorGraphicsOutput'), 'pictureLost', () => handleLostPicture(page), { signal })
        return state
      })
      addInfoBox(page)
      byId('graphicsLoadingScreen').append(newSpinner())
      listenToTabs(page)
      findInHeader(page, '#floorRefreshButton')?.addEventListener('click', () => reload(page))
      setFloorPage(createFloorPage(page))
    },
    open,
    refresh,
    showGraphicsLoadingScreen,
    clearSelections(page) {
      selectionOf(page).clearWithoutNotifying()
      showSilentChange(page)
    },
    enableWorkspaceSelectionType,
    enableWorkspaceComponentSelectionType,

    selectWorkspace(page, id: number, dontTriggerSelectEvent?: boolean) {
      if (!dontTriggerSelectEvent) return selectionOf(page).select('workspace', id)
      selectionOf(page).addWithoutNotifying('workspace', id)
      showSilentChange(page)
    },
    unselectWorkspace: (page, id: number) => selectionOf(page).unselect('workspace', id),
    toggleWorkspace: (page, id: number) => selectionOf(page).toggle('workspace', id),
    unselectAllWorkspaces: page => unselectAll(page, 'workspace'),
    selectAllWorkspaces: page => selectAll(page, 'workspace'),

    selectComponent: (page, ids: number | readonly number[], dontTriggerSelectEvent?: boolean) =>
      selectionOf(page).select('component', ids, dontTriggerSelectEvent),
    unselectComponent: (page, id: number) => selectionOf(page).unselect('component', id),
    toggleComponent: (page, id: number) => selectionOf(page).toggle('component', id),
    /** Also unselects the doors and windows, because they belong to the same selection type. */
    unselectAllComponents: (page, dontTriggerEvent?: boolean) => unselectAll(page, 'component', dontTriggerEvent),
    selectAllComponents: (page, dontTriggerEvent?: boolean) => selectAll(page, 'component', dontTriggerEvent),

    ...((floorForm().hasDoorsAndWindows ? doorAndWindowFunctions : {}) as typeof doorAndWindowFunctions),

    setWorkspaceColor: (page, id: number, fill?: Fill | null) => stateOf(page).picture.setFill(id, fill),
    resetWorkspaceColor: (page, id: number) => stateOf(page).picture.setFill(id),
    resetWorkspaceColors: page => stateOf(page).picture.resetFills(),
  },
  {
    getFloorId,
    selectionType,
    getNumberOfSelectedWorkspaces: page => selectionOf(page).idsOf('workspace').size,
    getSelectedWorkspaceIds: page => [...selectionOf(page).idsOf('workspace')],
    getSelectedComponentIds: page => [...selectionOf(page).idsOf('component')],
    getInfoBox: infoBoxOf,
  },
  { setUp: 'oncePerComponent' },
)

// Published here, because only the generations with this page have it on `$`.
publish({ pageFloor })
