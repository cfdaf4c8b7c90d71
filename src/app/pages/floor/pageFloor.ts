/**
 * The floor page since version 1_30 of the app. It has two tabs: a list of the floor's rooms or components, and a
 * picture of the floor. The page stores what is selected there, and shows it in both tabs. The rest of the app reads
 * the selection from the page, and listens to `workspaceSelectionChanged`.
 */
import './pageFloor.css'
import type { FloorInfo } from '../../../catalogue/records.ts'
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
import { mapResult, type Result, successfulResult } from '../../../core/deferred.ts'
import { listen, raise } from '../../../core/events.ts'
import { format } from '../../../core/format/text.ts'
import { sameId } from '../../../core/ids.ts'
import { publish } from '../../../core/library/publish.ts'
import { locale } from '../../../core/locale.ts'
import { type LoadTracker, trackLoads } from '../../../core/trackLoads.ts'
import {
  type ColorPanelHost,
  createFloorFillInfoBox,
  retryFailedFillLoads,
  setColorPanelOpen,
  updateChosenFloorFill,
} from '../../../floorplan/fill/colorPanel.ts'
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
import { floorBehaviour } from './floorBehaviour.ts'
import { createFloorData, type FloorData } from './floorData.ts'
import {
  fetchSelectables,
  fetchSelectablesOfKinds,
  markSelectedItems,
  type Selectable,
  scrollToSelectedItem,
  showSelectables,
} from './list.ts'
import { loadFloorViewFactory, Picture } from './picture.ts'
import { allKinds, kindsOfType, Selection } from './selection.ts'

declare module '../../../core/events.ts' {
  interface Events {
    /** The user or a script has selected or unselected workspaces. Also raised if this has changed nothing. */
    workspaceSelectionChanged: null
  }
}

interface State {
  readonly selection: Selection
  readonly picture: Picture
  readonly colorPanelHost: ColorPanelHost
  /** The updates that `scheduleSelectionUpdate` has scheduled. Only the latest of them runs. */
  readonly selectionUpdates: LoadTracker
  /** The current floor. Undefined until the first floor is shown. */
  floor?: FloorData
  /** The id of the current floor's building. Undefined until the header is loaded. */
  buildingId?: number | undefined
  /** The latest request for the texts in the header. Undefined if this request has failed. */
  headerRequest?: Result<unknown> | undefined
  /** The parts of the current floor that are loaded or being loaded. */
  partLoads: Partial<Record<PartName, Result<unknown>>>
  /** Each callback runs once, when the floor is shown or couldn't be loaded. */
  floorShownCallbacks: (() => void)[]
  /** Aborted when "Select all" is cancelled while it waits for the server. */
  selectAllSignal?: AbortSignal
}

const { initState, stateOf } = componentState<State>('pageFloor')
const selectionOf = (page: Element) => stateOf(page).selection

const byId = (id: string) => document.getElementById(id)!
const texts = () => locale.messages.roomvio.pages.floor
const getFloorId = (page: Element) => stateOf(page).floor?.id
const infoBoxOf = (page: Element) => childWithClass(page, 'infoBox')!

/** Opens a floor. Does nothing if the page already shows this floor. */
function open(page: HTMLElement, floorId: number, keepsSelection?: boolean, onComplete?: () => void): void {
  if (sameId(floorId, getFloorId(page))) return
  byId('floorTabBar').inert = true
  changeFloor(page, floorId, keepsSelection)
  refresh(page, keepsSelection, onComplete)
}

/**
 * Shows the current floor, and loads what is missing. Unless `keepsSelection` is true, the selection is cleared when
 * the floor has changed, and taps select workspaces afterwards.
 */
function refresh(page: HTMLElement, keepsSelection?: boolean, onComplete?: () => void): void {
  const node = getCurrentNode()
  const isOtherFloor = node?.nodeTypeId === 'floor' && !sameId(node.nodeId, getFloorId(page))
  if (isOtherFloor) changeFloor(page, node.nodeId, keepsSelection)
  if (!keepsSelection) enableWorkspaceSelectionType()
  stateOf(page).picture.preloadCode()
  loadHeader(page)
  showActiveTab(page, onComplete)
}

function retryFailedLoads(page: HTMLElement): void {
  const { headerRequest, colorPanelHost } = stateOf(page)
  if (!headerRequest) loadHeader(page)
  retryFailedFillLoads(colorPanelHost)
  showActiveTab(page)
}

/** Loads all data of the floor again, including the colours. */
function reload(page: HTMLElement): void {
  byId('floorTabBar').inert = true
  resetFloorData(page, getFloorId(page)!)
  updateChosenFloorFill(stateOf(page).colorPanelHost)
  const keepsSelection = true
  refresh(page, keepsSelection)
}

function changeFloor(page: HTMLElement, floorId: number, keepsSelection?: boolean): void {
  const state = stateOf(page)
  cancelSelectAll(page)
  state.buildingId = undefined
  // Removes the callbacks for the previous floor, which must not run any more.
  state.floorShownCallbacks = []
  state.picture.resetFills()
  createFloorFillInfoBox(state.colorPanelHost)
  if (!keepsSelection) state.selection.clearWithoutNotifying()
  resetFloorData(page, floorId)
}

function resetFloorData(page: HTMLElement, floorId: number): void {
  const state = stateOf(page)
  state.floor = createFloorData(floorId)
  state.partLoads = {}
}

/** Loads the names of the building and the floor, and shows them in the header. */
function loadHeader(page: HTMLElement): void {
  const state = stateOf(page)
  const floorId = getFloorId(page)!
  const request = fetchContent(dataSources.floor.info.get, floorId, undefined)
  state.headerRequest = request
  const onLoaded = (floorInfo: FloorInfo) => {
    const isCurrentFloor = sameId(floorId, getFloorId(page))
    if (isCurrentFloor) showNamesInHeader(page, floorInfo)
  }
  const onFailure = () => {
    const isLatestRequest = state.headerRequest === request
    if (isLatestRequest) handleFailedHeader(page)
  }
  request.done(onLoaded, onFailure)
}

function showNamesInHeader(page: HTMLElement, { buildingId, buildingName, name }: FloorInfo): void {
  stateOf(page).buildingId = buildingId
  setHeaderText(page, format(texts().pageHeaderLabel, buildingName, name))
}

/** Removes the names of the previous floor from the header, and makes `retryFailedLoads` load the header again. */
function handleFailedHeader(page: HTMLElement): void {
  const state = stateOf(page)
  state.headerRequest = undefined
  const showsNamesOfPreviousFloor = state.buildingId === undefined
  if (showsNamesOfPreviousFloor) setHeaderText(page, texts().pageHeaderLoadingLabel)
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

/** A part of the page that is loaded separately. */
interface Part {
  load(page: HTMLElement): Result<unknown>
  /** Shows a failure message whose button calls `retry`. Without `retry`, removes the message. */
  setFailure(retry?: () => void): void
}

/**
 * The picture of the floor, the names of the rooms in the picture, and the list. `floor` and `workspaceList` are also
 * the names of the two tabs.
 */
const floorParts = {
  floor: { load: loadPicture, setFailure: retry => setPictureFailure(byId('floorGraphicsOutput'), retry) },
  roomNames: { load: loadRoomNames, setFailure: retry => setPictureFailure(byId('floorGraphicsOutput'), retry, true) },
  workspaceList: { load: loadList, setFailure: retry => setLoadFailure(byId('floorWorkspaceList'), retry) },
} satisfies Record<string, Part>
type PartName = keyof typeof floorParts
type TabName = Exclude<PartName, 'roomNames'>

const tabLoads = trackLoads()
const listLoads = trackLoads()

/** Shows the active tab, and loads its content if necessary. `onComplete` runs when loading has succeeded or failed. */
function showActiveTab(page: HTMLElement, onComplete?: () => void): void {
  const tab = tabBar(byId('floorTabBar'), 'getActiveItemLink')
  if (tab !== 'floor' && tab !== 'workspaceList') {
    alert('Unknown tab bar item!!')
    runIfFunction(onComplete)
    return
  }
  if (onComplete) stateOf(page).floorShownCallbacks.push(onComplete)
  hideOtherTab(page, tab)
  loadTab(page, tab)
}

function hideOtherTab(page: HTMLElement, tab: TabName): void {
  byId('floorWorkspaceList').inert = tab !== 'workspaceList'
  byId('floorGraphicsOutput').inert = tab !== 'floor'
  infoBoxOf(page).hidden = tab !== 'floor'
}

/** Loads a tab's content if necessary. If several calls overlap, only the latest one ends the loading state. */
function loadTab(page: HTMLElement, tab: TabName): void {
  const tabLoad = tabLoads.start()
  const wasLoadedBefore = stateOf(page).partLoads[tab] !== undefined
  const onLoaded = () => {
    if (tabLoad.isOutdated || tab !== 'floor') return
    if (wasLoadedBefore) repeatSelectionEvents(page)
    loadPart(page, 'roomNames')
  }
  const onEnd = () => {
    if (!tabLoad.isOutdated) finishLoading(page)
  }
  showGraphicsLoadingScreen(page, true)
  loadPart(page, tab).done(onLoaded).done(onEnd, onEnd)
}

/** Notifies scripts of the selected components again, because they expect this each time the user opens the picture. */
function repeatSelectionEvents(page: HTMLElement): void {
  stateOf(page).picture.showSelection('component')
}

function finishLoading(page: HTMLElement): void {
  showGraphicsLoadingScreen(page, false)
  byId('floorTabBar').inert = false
  const state = stateOf(page)
  const callbacks = state.floorShownCallbacks
  state.floorShownCallbacks = []
  for (const callback of callbacks) runIfFunction(callback)
}

/** Loads a part of the floor, or returns the result of the earlier load. After a failure, the part is loaded again. */
function loadPart(page: HTMLElement, name: PartName): Result<unknown> {
  const { partLoads } = stateOf(page)
  const earlierLoad = partLoads[name]
  if (earlierLoad) return earlierLoad
  removePartFailure(name)
  const newLoad = floorParts[name].load(page)
  partLoads[name] = newLoad
  return newLoad.fail(() => {
    const isOutdated = stateOf(page).partLoads[name] !== newLoad
    if (!isOutdated) handlePartFailure(page, name)
  })
}

function removePartFailure(name: PartName): void {
  const part: Part = floorParts[name]
  part.setFailure()
}

/** Shows a failure message with a retry button, and makes the next call of `loadPart` load the part again. */
function handlePartFailure(page: HTMLElement, name: PartName): void {
  delete stateOf(page).partLoads[name]
  floorParts[name].setFailure(() => retryFailedLoads(page))
}

function loadList(page: HTMLElement): Result<unknown> {
  const { selection, floor } = stateOf(page)
  const block = byId('floorWorkspaceListGridBlock')
  const listLoad = listLoads.start()
  gridViewBlock(block, 'emptyItems')
  // Scrolls to the top before the new items are added.
  block.scrollIntoView({ block: 'nearest' })
  return fetchSelectables(floor!, selectionType()).done(selectables => {
    if (listLoad.isOutdated) return
    showSelectables(block, selectables, {
      isSelected: selectable => selection.has(selectable),
      onTap: selectable => handleListTap(page, selectable),
      isWanted: () => !listLoad.isOutdated,
    })
  })
}

function handleListTap(page: HTMLElement, selectable: Selectable): void {
  const { selection, picture } = stateOf(page)
  selection.toggle(selectable.kind, selectable.id)
  picture.zoomToSelected(selectable)
  scrollToSelectedItem(byId('floorWorkspaceListGridBlock'))
}

function loadPicture(page: HTMLElement): Result<unknown> {
  const { picture, floor } = stateOf(page)
  return picture.show(floor!)
}

function loadRoomNames(page: HTMLElement): Result<unknown> {
  const { picture, floor } = stateOf(page)
  return picture.showNames(floor!)
}

function showGraphicsLoadingScreen(_page: HTMLElement, isShown: boolean): void {
  byId('graphicsLoadingScreen').hidden = !isShown
}

/** Updates the page when the user switches from selecting workspaces to selecting components, or back. */
function handleSelectionTypeChange(page: HTMLElement, type: SelectionType): void {
  const { partLoads, picture } = stateOf(page)
  // The list only shows what the user can select, so it must be loaded again.
  delete partLoads.workspaceList
  picture.updateSelectableKinds()
  unselectAll(page, type === 'component' ? 'workspace' : 'component')
}

/** Shows the changed selection in the picture and the list, and then notifies the rest of the app. */
function handleSelectionChange(page: HTMLElement, kind: SelectableKind, notifiesScripts = true): void {
  cancelSelectAll(page)
  stateOf(page).picture.showSelection(kind, notifiesScripts)
  updateListMarks(page)
  if (kind === 'workspace') raise(page, 'workspaceSelectionChanged')
}

function updateListMarks(page: HTMLElement): void {
  const selection = selectionOf(page)
  markSelectedItems(byId('floorWorkspaceListGridBlock'), selectable => selection.has(selectable))
}

/**
 * Updates the picture and the list when the running script has ended. Used for changes without events: a script may
 * select thousands of workspaces in a loop, and the page is then only updated once.
 */
function scheduleSelectionUpdate(page: HTMLElement): void {
  const { selectionUpdates, picture } = stateOf(page)
  const update = selectionUpdates.start()
  queueMicrotask(() => {
    if (update.isOutdated) return
    const notifiesScripts = false
    picture.showSelection('workspace', notifiesScripts)
    updateListMarks(page)
  })
}

function selectAll(page: HTMLElement, type: SelectionType, notifiesScripts = true): void {
  const { selection, picture, partLoads } = stateOf(page)
  // Until the current floor's picture is requested, the view contains the components of the previous floor.
  const wasPictureRequested = partLoads.floor !== undefined
  const visibleComponentIds = wasPictureRequested ? picture.getVisibleComponentIds() : undefined
  if (type === 'component' && visibleComponentIds) {
    selection.select('component', visibleComponentIds, notifiesScripts)
  } else {
    loadAndSelectAll(page, kindsOfType(type), notifiesScripts)
  }
}

/**
 * Loads everything on the floor that has one of these kinds, and selects it. This is cancelled if the user selects or
 * opens something else before the server responds.
 */
function loadAndSelectAll(page: HTMLElement, kinds: readonly SelectableKind[], notifiesScripts = true): void {
  const state = stateOf(page)
  const selectAllSignal = startAction()
  state.selectAllSignal = selectAllSignal
  const loadingSelectables = fetchSelectablesOfKinds(state.floor!, kinds)
  const onLoaded = (selectables: Selectable[]) => {
    for (const kind of kinds) state.selection.select(kind, idsOfKind(selectables, kind), notifiesScripts)
  }
  const retry = () => loadAndSelectAll(page, kinds, notifiesScripts)
  runWhenLoaded(selectAllSignal, loadingSelectables, onLoaded, retry)
}

function idsOfKind(selectables: Selectable[], kind: SelectableKind): number[] {
  return selectables.filter(selectable => selectable.kind === kind).map(({ id }) => id)
}

function cancelSelectAll(page: HTMLElement): void {
  const { selectAllSignal } = stateOf(page)
  const isPending = selectAllSignal?.aborted === false
  if (isPending) cancelPendingAction()
}

function unselectAll(page: HTMLElement, type: SelectionType, notifiesScripts = true): void {
  for (const kind of kindsOfType(type)) selectionOf(page).unselectAll(kind, notifiesScripts)
}

/** Handles the "Unselect all" button. */
function unselectAllByUser(page: HTMLElement, type: SelectionType): void {
  const kinds = floorBehaviour().unselectsBothTypes ? allKinds() : kindsOfType(type)
  for (const kind of kinds) selectionOf(page).unselectAll(kind)
}

/** Shows the current floor with only this workspace selected. */
function openWorkspace(page: HTMLElement, workspaceId: number, onShown: () => void): void {
  const { selection, picture } = stateOf(page)
  enableWorkspaceSelectionType()
  selection.clearWithoutNotifying()
  selection.addWithoutNotifying('workspace', workspaceId)
  // Shows the selection in the parts of the page that are already loaded. `refresh` only does this for parts that it
  // has to load.
  for (const kind of allKinds()) picture.showSelection(kind)
  updateListMarks(page)
  scrollToSelectedItem(byId('floorWorkspaceListGridBlock'))
  picture.zoomToSelected()
  const keepsSelection = true
  refresh(page, keepsSelection, onShown)
}

function createColorPanelHost(page: HTMLElement, picture: Picture): ColorPanelHost {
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
  infoBox(box, 'init')
  page.append(box)
}

/**
 * Passes the position of the tabs and the height of the navigation bar to the style sheet, which places the info box
 * between them. Both depend on the user's text size.
 */
function trackSpaceForInfoBox(page: HTMLElement, signal: AbortSignal): void {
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

function createState(page: HTMLElement, loadFactory: typeof loadFloorViewFactory, signal: AbortSignal): State {
  const selection = new Selection((kind, notifiesScripts) => handleSelectionChange(page, kind, notifiesScripts))
  const picture = new Picture(selection, loadFactory, signal)
  const colorPanelHost = createColorPanelHost(page, picture)
  const selectionUpdates = trackLoads(signal)
  return { selection, picture, colorPanelHost, selectionUpdates, partLoads: {}, floorShownCallbacks: [] }
}

/** Shows a failure message after the picture has lost its WebGL context. Retrying creates a new view. */
function handleLostPicture(page: HTMLElement): void {
  const { picture, partLoads } = stateOf(page)
  picture.destroyView()
  delete partLoads.roomNames
  handlePartFailure(page, 'floor')
}

function createFloorPage(page: HTMLElement): FloorPage {
  return {
    name: 'floor',
    getFloorId: () => getFloorId(page),
    selectionType,
    getSelectedIds: type => [...selectionOf(page).idsOf(type)],
    showCurrentFloor: () => refresh(page),
    retryFailedLoads: () => retryFailedLoads(page),
    openFloor(id) {
      const isAlreadyOpen = sameId(id, getFloorId(page))
      if (isAlreadyOpen) retryFailedLoads(page)
      else open(page, id)
    },
    openWorkspace: (id, onShown) => openWorkspace(page, id, onShown),
    fetchBuildingId: () => fetchBuildingId(page),
  }
}

/** The functions for doors and windows. They only exist in framework versions in which the user can select these. */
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
    init(page, { loadView = loadFloorViewFactory }: { loadView?: typeof loadFloorViewFactory } = {}) {
      addFloorButtons(byId('actionButtonContainer'), {
        setColorPanelOpen: isShown => setColorPanelOpen(stateOf(page).colorPanelHost, isShown),
        fitBest: () => stateOf(page).picture.fitBest(),
        selectAll: type => selectAll(page, type),
        unselectAll: type => unselectAllByUser(page, type),
        changeSelectionType: type => handleSelectionTypeChange(page, type),
      })
      initState(page, signal => {
        const state = createState(page, loadView, signal)
        trackSpaceForInfoBox(page, signal)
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
      scheduleSelectionUpdate(page)
    },
    enableWorkspaceSelectionType,
    enableWorkspaceComponentSelectionType,

    selectWorkspace(page, id: number, dontTriggerSelectEvent?: boolean) {
      if (!dontTriggerSelectEvent) return selectionOf(page).select('workspace', id)
      selectionOf(page).addWithoutNotifying('workspace', id)
      scheduleSelectionUpdate(page)
    },
    unselectWorkspace: (page, id: number) => selectionOf(page).unselect('workspace', id),
    toggleWorkspace: (page, id: number) => selectionOf(page).toggle('workspace', id),
    unselectAllWorkspaces: page => unselectAll(page, 'workspace'),
    selectAllWorkspaces: page => selectAll(page, 'workspace'),

    selectComponent: (page, ids: number | readonly number[], dontTriggerSelectEvent?: boolean) =>
      selectionOf(page).select('component', ids, !dontTriggerSelectEvent),
    unselectComponent: (page, id: number) => selectionOf(page).unselect('component', id),
    toggleComponent: (page, id: number) => selectionOf(page).toggle('component', id),
    /** Also unselects the doors and windows, because they belong to the same selection type. */
    unselectAllComponents: (page, dontTriggerEvent?: boolean) => unselectAll(page, 'component', !dontTriggerEvent),
    selectAllComponents: (page, dontTriggerEvent?: boolean) => selectAll(page, 'component', !dontTriggerEvent),

    ...((floorBehaviour().hasDoorsAndWindows ? doorAndWindowFunctions : {}) as typeof doorAndWindowFunctions),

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
  { runInit: 'oncePerComponent' },
)

// Published here and not in `namespace.ts`, because only some versions of the app have this page.
publish({ pageFloor })
