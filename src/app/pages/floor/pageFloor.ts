/**
 * The floor that the user has reached, as a list and as a picture. What is selected on it is kept here and nowhere else:
 * list and picture show it, and the rest of the app reads it and follows `workspaceSelectionChanged`.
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
  readMissingFill,
  renewFloorFill,
  showFloorFill,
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
import { setFloorPage } from '../../floorPage.ts'
import { profile } from '../../generations.ts'
import { cancelPendingAction, runWhenLoaded, startAction } from '../../pendingAction.ts'
import { type FloorplanData, hasAssetInfos, newFloorplanData } from './floorData.ts'
import { allOfKind, bringIntoSight, fillList, listed, markSelected, type Selectable } from './list.ts'
import { fetchFloorView, Picture } from './picture.ts'
import { kinds, kindsOfType, kindsToUnselect, Selection } from './selection.ts'

declare module '../../../core/events.ts' {
  interface Events {
    /** The selected workspaces are others, or may be. */
    workspaceSelectionChanged: null
  }
}

interface State {
  readonly selection: Selection
  readonly picture: Picture
  readonly fillHost: FillHost
  readonly quietChanges: LoadTracker
  /** None before the first one is shown. */
  floor?: FloorplanData
  /** The building of the floor shown, once the server has told it. */
  buildingId?: number | undefined
  /** The header's newest question, unless it has failed. */
  naming?: Result<unknown> | undefined
  /** The parts of the floor shown, built or being built. */
  built: Partial<Record<Part, Result<unknown>>>
  /** What waits for the floor to be shown. */
  waiting: (() => void)[]
  /** Whether the last "Select all" still waits for the server. */
  isSelectingAll?: () => boolean
}

const { startLife, stateOf } = componentState<State>('pageFloor')
const selectionOf = (page: Element) => stateOf(page).selection

const byId = (id: string) => document.getElementById(id)!
const texts = () => locale.messages.roomvio.pages.floor
const getFloorId = (page: Element) => stateOf(page).floor?.id
const infoBoxOf = (page: Element) => childWithClass(page, 'infoBox')!

// The floor, and the header that names it.

function open(page: HTMLElement, floorId: number, dontClearSelection?: boolean, onComplete?: () => void): void {
  if (sameId(floorId, getFloorId(page))) return
  byId('floorTabBar').inert = true
  moveTo(page, floorId, dontClearSelection)
  refresh(page, dontClearSelection, onComplete)
}

/** Brings the page in line with the current node. */
function refresh(page: HTMLElement, dontClearSelection?: boolean, onComplete?: () => void): void {
  const node = getCurrentNode()
  if (node?.nodeTypeId === 'floor' && !sameId(node.nodeId, getFloorId(page))) {
    moveTo(page, node.nodeId, dontClearSelection)
  }
  if (!dontClearSelection) enableWorkspaceSelectionType()
  // By the time that the user turns to the picture, its code has come.
  stateOf(page).picture.fetch()
  updateHeader(page)
  updateTabView(page, onComplete)
}

/** Asks again for what could not be read, and leaves all else as it is. */
function readMissing(page: HTMLElement): void {
  const { naming, fillHost } = stateOf(page)
  if (!naming) updateHeader(page)
  readMissingFill(fillHost)
  updateTabView(page)
}

/** Reads all that the page shows anew, the colours included. */
function reload(page: HTMLElement): void {
  byId('floorTabBar').inert = true
  readAnew(page, getFloorId(page)!)
  renewFloorFill(stateOf(page).fillHost)
  refresh(page, true)
}

function moveTo(page: HTMLElement, floorId: number, dontClearSelection?: boolean): void {
  const { selection, picture, fillHost, isSelectingAll } = stateOf(page)
  if (isSelectingAll?.()) cancelPendingAction()
  // Whatever waited for another floor has been overtaken.
  Object.assign(stateOf(page), { buildingId: undefined, waiting: [] })
  picture.resetFills()
  createFloorFillInfoBox(fillHost)
  if (!dontClearSelection) selection.clearQuietly()
  readAnew(page, floorId)
}

function readAnew(page: HTMLElement, floorId: number): void {
  Object.assign(stateOf(page), { floor: newFloorplanData(floorId), built: {} })
}

function updateHeader(page: HTMLElement): void {
  const state = stateOf(page)
  const floorId = getFloorId(page)!
  const isShown = () => sameId(floorId, getFloorId(page))
  const naming = fetchContent(dataSources.floor.info.get, floorId, undefined)
  state.naming = naming
  naming.done(
    ({ buildingId, buildingName, name }) => {
      if (!isShown()) return
      state.buildingId = buildingId
      setHeader(page, format(texts().pageHeaderLabel, buildingName, name))
    },
    () => {
      if (state.naming === naming) state.naming = undefined
      // Unless this floor was named before, the header still names the last one.
      if (isShown() && state.buildingId === undefined) setHeader(page, texts().pageHeaderLoadingLabel)
    },
  )
}

/** The header is outside the document while another page is shown. */
function inHeader(page: HTMLElement, selector: string): Element | null | undefined {
  const container = page.closest('[data-role="pageContainer"]')
  return pageContainer(container, 'getStoredPageHeaders')?.['floorPageHeader']?.querySelector(selector)
}

function setHeader(page: HTMLElement, text: string): void {
  const value = inHeader(page, '#floorPageHeaderValue')
  if (value) value.textContent = text
}

function askBuildingId(page: HTMLElement): Result<number> {
  const { buildingId, floor } = stateOf(page)
  return buildingId === undefined ? mapResult(floor!.getBuildingInfo(), ({ id }) => id) : successfulResult(buildingId)
}

// The two tabs.

interface Builder {
  build(page: HTMLElement): Result<unknown>
  /** Says that the part is missing, or takes that back. */
  setFailure(load?: () => void): void
}

/** What a floor's views are made of: one for each tab, and the names on the picture, which come when that stands. */
const parts = {
  floor: { build: showPicture, setFailure: load => setPictureFailure(byId('floorGraphicsOutput'), load) },
  names: { build: writeNames, setFailure: load => setPictureFailure(byId('floorGraphicsOutput'), load, true) },
  workspaceList: { build: buildList, setFailure: load => setLoadFailure(byId('floorWorkspaceList'), load) },
} satisfies Record<string, Builder>
type Part = keyof typeof parts

const tabLoads = trackLoads()
const listLoads = trackLoads()

/** Shows the active tab's view. Of several loads of one floor, the newest ends the loading signal and calls back. */
function updateTabView(page: HTMLElement, onComplete?: () => void): void {
  const tab = tabBar(byId('floorTabBar'), 'getActiveItemLink')
  if (tab !== 'floor' && tab !== 'workspaceList') {
    alert('Unknown tab bar item!!')
    runIfFunction(onComplete)
    return
  }
  byId('floorWorkspaceList').inert = tab !== 'workspaceList'
  byId('floorGraphicsOutput').inert = tab !== 'floor'
  infoBoxOf(page).hidden = tab !== 'floor'
  const isNewest = tabLoads.start()
  if (onComplete) stateOf(page).waiting.push(onComplete)
  const end = () => {
    if (!isNewest()) return
    showGraphicsLoadingScreen(page, false)
    byId('floorTabBar').inert = false
    const { waiting } = stateOf(page)
    stateOf(page).waiting = []
    for (const complete of waiting) runIfFunction(complete)
  }
  const { built, picture } = stateOf(page)
  const isShownAgain = built[tab] !== undefined
  const completePicture = () => {
    if (!isNewest() || tab !== 'floor') return
    // Scripts hear on the scene what is selected, each time that it is shown.
    if (isShownAgain) picture.showSelection('component')
    buildOnce(page, 'names')
  }
  showGraphicsLoadingScreen(page, true)
  buildOnce(page, tab).done(completePicture).done(end, end)
}

/** Builds a part of the floor where it isn't built yet. One that failed says so, and is tried again when it is shown next. */
function buildOnce(page: HTMLElement, part: Part): Result<unknown> {
  const known = stateOf(page).built[part]
  if (known) return known
  const { build, setFailure }: Builder = parts[part]
  setFailure()
  const building = build(page)
  stateOf(page).built[part] = building
  return building.fail(() => {
    if (stateOf(page).built[part] === building) lose(page, part)
  })
}

function lose(page: HTMLElement, part: Part): void {
  delete stateOf(page).built[part]
  parts[part].setFailure(() => readMissing(page))
}

function buildList(page: HTMLElement): Result<unknown> {
  const { selection, picture } = stateOf(page)
  const block = byId('floorWorkspaceListGridBlock')
  const isNewest = listLoads.start()
  gridViewBlock(block, 'emptyItems')
  // Back to the top, also when the new rows come at once.
  block.scrollIntoView({ block: 'nearest' })
  return listed[selectionType()](stateOf(page).floor!).done(found => {
    if (!isNewest()) return
    fillList(block, found, {
      isSelected: selectable => selection.has(selectable),
      onTap(tapped) {
        selection.toggle(tapped.kind, tapped.id)
        picture.zoomToChosen(tapped)
        bringIntoSight(block)
      },
      isWanted: isNewest,
    })
  })
}

function showPicture(page: HTMLElement): Result<unknown> {
  const { picture, floor } = stateOf(page)
  return picture.show(floor!)
}

function writeNames(page: HTMLElement): Result<unknown> {
  const { picture, floor } = stateOf(page)
  return picture.writeNames(floor!)
}

function showGraphicsLoadingScreen(_page: HTMLElement, show: boolean): void {
  byId('graphicsLoadingScreen').hidden = !show
}

// The selection.

/** Taps select the other type from now on: what was selected goes, and the list lists something else. */
function changeSelectionType(page: HTMLElement, type: SelectionType): void {
  const { built, picture } = stateOf(page)
  delete built.workspaceList
  picture.setSelectable()
  unselectAll(page, type === 'component' ? 'workspace' : 'component')
}

/** Shows a changed selection, then tells the rest of the app. */
function selectionChanged(page: HTMLElement, kind: SelectableKind, isQuiet?: boolean): void {
  const { isSelectingAll, picture } = stateOf(page)
  if (isSelectingAll?.()) cancelPendingAction()
  picture.showSelection(kind, isQuiet)
  markList(page)
  if (kind === 'workspace') raise(page, 'workspaceSelectionChanged')
}

function markList(page: HTMLElement): void {
  const selection = selectionOf(page)
  markSelected(byId('floorWorkspaceListGridBlock'), selectable => selection.has(selectable))
}

/** Shows what scripts have selected or cleared quietly: once, though they may go through thousands of workspaces. */
function showQuietly(page: HTMLElement): void {
  const { quietChanges, picture } = stateOf(page)
  const isNewest = quietChanges.start()
  queueMicrotask(() => {
    if (!isNewest()) return
    picture.showSelection('workspace', true)
    markList(page)
  })
}

/** Adds all that the floor has of these kinds, unless the user has selected or chosen anything else before the server tells. */
function selectAllOf(page: HTMLElement, kinds: readonly SelectableKind[], isQuiet?: boolean): void {
  const state = stateOf(page)
  const isAwaited = startAction()
  state.isSelectingAll = isAwaited
  const select = (lists: Selectable[][]) => {
    for (const [index, kind] of kinds.entries()) {
      const found = lists[index]!.filter(selectable => selectable.kind === kind)
      state.selection.select(
        kind,
        found.map(({ id }) => id),
        isQuiet,
      )
    }
  }
  const found = allResults(kinds.map(kind => allOfKind[kind](state.floor!)))
  runWhenLoaded(isAwaited, found, select, () => selectAllOf(page, kinds, isQuiet))
}

function unselectAll(page: HTMLElement, type: SelectionType, isQuiet?: boolean): void {
  for (const kind of kindsOfType[type]) selectionOf(page).unselectAll(kind, isQuiet)
}

function selectAll(page: HTMLElement, type: SelectionType, isQuiet?: boolean): void {
  const { selection, picture, built } = stateOf(page)
  // Until this floor's picture is asked for, the last one's stands.
  const visible = type === 'component' && built.floor && picture.getVisibleComponentIds()
  if (visible) selection.select('component', visible, isQuiet)
  else selectAllOf(page, kindsOfType[type], isQuiet)
}

// The page's set-up and its methods.

/** Shows the current node's floor with the workspace as all that is selected. */
function openWorkspace(page: HTMLElement, workspaceId: number, onComplete: () => void): void {
  const { selection, picture } = stateOf(page)
  enableWorkspaceSelectionType()
  selection.clearQuietly()
  selection.addQuietly('workspace', workspaceId)
  // Where the floor stands already, nothing is built that would show it.
  for (const kind of kinds) picture.showSelection(kind)
  markList(page)
  bringIntoSight(byId('floorWorkspaceListGridBlock'))
  picture.zoomToChosen()
  refresh(page, true, onComplete)
}

function fillHostOf(page: HTMLElement, picture: Picture): FillHost {
  return {
    knowsCleaning: profile.hasCleaningAttributes,
    getInfoBox: () => infoBoxOf(page),
    getFloorId: () => getFloorId(page),
    getWorkspaceInfos: () => stateOf(page).floor!.getWorkspaceInfos(),
    setWorkspaceColor: (id, color) => picture.setFill(id, color),
    resetWorkspaceColors: () => picture.resetFills(),
  }
}

/** The info box, a part of the page itself, stands between the tabs and the bar below, however large their text is. */
function placeInfoBox(page: HTMLElement, life: AbortSignal): void {
  const tabs = byId('floorTabBar')
  const content = tabs.parentElement!
  const observer = new ResizeObserver(() => {
    const [around, above, within] = [page, tabs, content].map(element => element.getBoundingClientRect())
    page.style.setProperty('--tabs-end', `${above!.bottom - around!.top}px`)
    page.style.setProperty('--bar-height', `${around!.bottom - within!.bottom}px`)
  })
  for (const element of [tabs, content]) observer.observe(element)
  life.addEventListener('abort', () => observer.disconnect())
}

function followTabs(page: HTMLElement): void {
  const bar = byId('floorTabBar')
  listen(bar, 'itemClick', ({ detail }) => {
    tabBarItem(bar.querySelector(`[data-link="${detail?.link}"]`), 'activate')
    readMissing(page)
    bringIntoSight(byId('floorWorkspaceListGridBlock'))
  })
}

/** The methods for what only newer servers tell of. */
const doorsAndWindows = {
  selectDoor: (page: Element, ids: number | readonly number[]) => selectionOf(page).select('door', ids),
  unselectDoor: (page: Element, id: number) => selectionOf(page).unselect('door', id),
  toggleDoor: (page: Element, id: number) => selectionOf(page).toggle('door', id),
  unselectAllDoors: (page: Element) => selectionOf(page).unselectAll('door'),
  selectAllDoors: (page: HTMLElement) => selectAllOf(page, ['door']),

  selectWindow: (page: Element, ids: number | readonly number[]) => selectionOf(page).select('window', ids),
  unselectWindow: (page: Element, id: number) => selectionOf(page).unselect('window', id),
  toggleWindow: (page: Element, id: number) => selectionOf(page).toggle('window', id),
  unselectAllWindows: (page: Element) => selectionOf(page).unselectAll('window'),
  selectAllWindows: (page: HTMLElement) => selectAllOf(page, ['window']),
}

export const pageFloor = registerComponent(
  'pageFloor',
  {
    init(page, { fetchView = fetchFloorView }: { fetchView?: typeof fetchFloorView } = {}) {
      addFloorButtons(byId('actionButtonContainer'), {
        showFill: isShown => showFloorFill(stateOf(page).fillHost, isShown),
        fitBest: () => stateOf(page).picture.fitBest(),
        selectAll: type => selectAll(page, type),
        unselectAll(type) {
          for (const kind of kindsToUnselect(type)) selectionOf(page).unselectAll(kind)
        },
        changeSelectionType: type => changeSelectionType(page, type),
      })
      startLife(page, life => {
        const selection = new Selection((...change) => selectionChanged(page, ...change))
        const picture = new Picture(selection, fetchView, life)
        placeInfoBox(page, life)
        const losePicture = () => {
          picture.drop()
          delete stateOf(page).built.names
          lose(page, 'floor')
        }
        listen(byId('floorGraphicsOutput'), 'pictureLost', losePicture, { signal: life })
        const fillHost = fillHostOf(page, picture)
        return { selection, picture, fillHost, quietChanges: trackLoads(life), built: {}, waiting: [] }
      })
      const box = div('')
      infoBox(box)
      page.append(box)
      byId('graphicsLoadingScreen').append(newSpinner())
      followTabs(page)
      inHeader(page, '#floorRefreshButton')?.addEventListener('click', () => reload(page))
      setFloorPage({
        name: 'floor',
        getFloorId: () => getFloorId(page),
        selectionType,
        getSelectedIds: type => [...selectionOf(page).idsOf(type)],
        showCurrentFloor: () => refresh(page),
        retryFailedLoads: () => readMissing(page),
        openFloor: id => (sameId(id, getFloorId(page)) ? readMissing(page) : open(page, id)),
        openWorkspace: (id, onComplete) => openWorkspace(page, id, onComplete),
        fetchBuildingId: () => askBuildingId(page),
      })
    },
    open,
    refresh,
    showGraphicsLoadingScreen,
    clearSelections(page) {
      selectionOf(page).clearQuietly()
      showQuietly(page)
    },
    enableWorkspaceSelectionType,
    enableWorkspaceComponentSelectionType,

    selectWorkspace(page, id: number, dontTriggerSelectEvent?: boolean) {
      if (!dontTriggerSelectEvent) return selectionOf(page).select('workspace', id)
      selectionOf(page).addQuietly('workspace', id)
      showQuietly(page)
    },
    unselectWorkspace: (page, id: number) => selectionOf(page).unselect('workspace', id),
    toggleWorkspace: (page, id: number) => selectionOf(page).toggle('workspace', id),
    unselectAllWorkspaces: page => unselectAll(page, 'workspace'),
    selectAllWorkspaces: page => selectAll(page, 'workspace'),

    selectComponent: (page, ids: number | readonly number[], dontTriggerSelectEvent?: boolean) =>
      selectionOf(page).select('component', ids, dontTriggerSelectEvent),
    unselectComponent: (page, id: number) => selectionOf(page).unselect('component', id),
    toggleComponent: (page, id: number) => selectionOf(page).toggle('component', id),
    /** With the doors and windows, as the Components button selects them together. */
    unselectAllComponents: (page, dontTriggerEvent?: boolean) => unselectAll(page, 'component', dontTriggerEvent),
    selectAllComponents: (page, dontTriggerEvent?: boolean) => selectAll(page, 'component', dontTriggerEvent),

    ...((hasAssetInfos ? doorsAndWindows : {}) as typeof doorsAndWindows),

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
  { setUp: 'onceEach' },
)

// Its generations alone have it.
publish({ pageFloor })
