/**
 * The floor that the user has reached, as a list and as a picture. What is selected on it is kept here and nowhere else:
 * list and picture show it, and the rest of the app reads it and follows `workspaceSelectionChanged`.
 */
import './pageFloor.css'
import { dataSources } from '../../../catalogue/dataSources.ts'
import { childWithClass, div } from '../../../components/elements.ts'
import { busySign } from '../../../components/frame/busySign.ts'
import { pageContainer } from '../../../components/frame/pageContainer.ts'
import { tabBar, tabBarItem } from '../../../components/frame/tabBar.ts'
import { icon } from '../../../components/icons.ts'
import { gridViewBlock } from '../../../components/lists/gridViewBlock.ts'
import { registerComponent } from '../../../core/component.ts'
import type { Result } from '../../../core/deferred.ts'
import { listen, raise } from '../../../core/events.ts'
import { format } from '../../../core/format/text.ts'
import { sameId } from '../../../core/ids.ts'
import { latest } from '../../../core/latest.ts'
import { locale } from '../../../core/locale.ts'
import { actionButton, actionButtons } from '../../../floorplan/actionButton.ts'
import { newFloorOutline } from '../../../floorplan/floorOutline.ts'
import type { Fill, FloorView, NewFloorView, SelectableKind } from '../../../floorplan/floorView.ts'
import { infoBox } from '../../../floorplan/infoBox.ts'
import { storedNode } from '../../currentNode.ts'
import { entriesOfKind, listEntries, type SelectionType } from './entries.ts'
import {
  floorplanDataUtils,
  floorSource,
  getFloorplanData,
  hasAssetInfos,
  resetFloorplanData,
} from './floorplanData.ts'
import { bringIntoSight, fillList, markSelected } from './list.ts'
import { Selection } from './selection.ts'

declare module '../../../core/events.ts' {
  interface Events {
    /** The selected workspaces are others, or may be. */
    workspaceSelectionChanged: null
  }
}

interface State {
  readonly newFloorView: NewFloorView
  readonly selection: Selection
  /** The building of the floor shown, once the server has told it. */
  buildingId?: number | undefined
  floorView?: FloorView | undefined
  /** The tabs' views of the floor shown, built or being built. */
  built: Partial<Record<Tab, Result<unknown>>>
}

const states = new WeakMap<Element, State>()
const stateOf = (page: Element) => states.get(page)!
const selectionOf = (page: Element) => stateOf(page).selection

const byId = (id: string) => document.getElementById(id)!
const texts = () => locale.messages.roomvio.pages.floor
const getFloorId = (page: Element) => getFloorplanData(page).floorId

// The floor, and the header that names it.

function open(
  page: HTMLElement,
  floorId: number,
  dontClearSelection?: boolean,
  onComplete?: () => void,
  reload?: boolean,
): void {
  if (!reload && sameId(floorId, getFloorId(page))) return
  byId('floorTabBar').inert = true
  moveTo(page, floorId, dontClearSelection)
  refresh(page, dontClearSelection, onComplete)
}

/** Brings the page in line with the current node. */
function refresh(page: HTMLElement, dontClearSelection?: boolean, onComplete?: () => void): void {
  const node = storedNode()
  if (node?.nodeTypeId === 'floor' && !sameId(node.nodeId, getFloorId(page))) {
    moveTo(page, node.nodeId, dontClearSelection)
  }
  if (!dontClearSelection) enableWorkspaceSelectionType()
  updateHeader(page)
  updateTabView(page, onComplete)
}

function moveTo(page: HTMLElement, floorId: number, dontClearSelection?: boolean): void {
  const state = stateOf(page)
  if (!sameId(floorId, getFloorId(page))) state.buildingId = undefined
  resetFloorplanData(page, floorId)
  removeFloorView(state)
  state.built = {}
  if (!dontClearSelection) state.selection.clearQuietly()
}

function updateHeader(page: HTMLElement): void {
  const state = stateOf(page)
  const floorId = getFloorId(page)!
  const isShown = () => sameId(floorId, getFloorId(page))
  dataSources.floor.info.get(
    floorId,
    undefined,
    ({ buildingId, buildingName, name }) => {
      if (!isShown()) return
      state.buildingId = buildingId
      setHeader(page, format(texts().pageHeaderLabel, buildingName, name))
    },
    {
      onAnyError() {
        // Unless this floor was named before, the header still names the last one.
        if (isShown() && state.buildingId === undefined) setHeader(page, texts().pageHeaderLoadingLabel)
      },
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

function askBuildingId(page: HTMLElement, onAnswer: (buildingId: number) => void): void {
  const { buildingId } = stateOf(page)
  if (buildingId !== undefined) {
    onAnswer(buildingId)
    return
  }
  const floorId = getFloorId(page)
  floorplanDataUtils.getBuildingInfo(page).done(({ id }) => {
    if (sameId(floorId, getFloorId(page))) onAnswer(id)
  })
}

// The two tabs.

const builders = { floor: buildFloorView, workspaceList: buildList }
type Tab = keyof typeof builders

const tabLoads = latest()
const listLoads = latest()

/** Shows the active tab's view. A load that a newer one has overtaken neither ends the loading signal nor calls back. */
function updateTabView(page: HTMLElement, onComplete?: () => void): void {
  const tab = tabBar(byId('floorTabBar'), 'getActiveItemLink')
  if (tab !== 'floor' && tab !== 'workspaceList') {
    alert('Unknown tab bar item!!')
    onComplete?.()
    return
  }
  byId('floorWorkspaceList').inert = tab !== 'workspaceList'
  byId('floorGraphicsOutput').inert = tab !== 'floor'
  const isNewest = tabLoads.start()
  const end = () => {
    if (!isNewest()) return
    showGraphicsLoadingScreen(page, false)
    byId('floorTabBar').inert = false
    onComplete?.()
  }
  showGraphicsLoadingScreen(page, true)
  buildOnce(page, tab).done(end, end)
}

/** Builds the tab's view where it isn't built yet. One that failed is tried again when it is shown next. */
function buildOnce(page: HTMLElement, tab: Tab): Result<unknown> {
  const { built } = stateOf(page)
  const known = built[tab]
  if (known) return known
  const building = builders[tab](page)
  built[tab] = building
  return building.done(undefined, () => {
    if (built[tab] === building) delete built[tab]
  })
}

function buildList(page: HTMLElement): Result<unknown> {
  const { selection } = stateOf(page)
  const block = byId('floorWorkspaceListGridBlock')
  const isNewest = listLoads.start()
  gridViewBlock(block, 'emptyItems')
  // Back to the top, also when the new rows come at once.
  block.scrollIntoView({ block: 'nearest' })
  return listEntries(page, selectionType()).done(entries => {
    if (!isNewest()) return
    fillList(block, entries, ({ kind, id }) => selection.toggle(kind, id))
    for (const kind of kinds) markSelected(block, kind, selection.idsOf(kind))
    bringIntoSight(block)
  })
}

function buildFloorView(page: HTMLElement): Result<unknown> {
  const state = stateOf(page)
  removeFloorView(state)
  const view = state.newFloorView(byId('floorGraphicsOutput'), (kind, id) => {
    if (kindsOfType[selectionType()].includes(kind)) state.selection.toggle(kind, id)
  })
  state.floorView = view
  return view.build(floorSource(page)).done(() => {
    if (state.floorView !== view) return
    for (const kind of kinds) view.showSelection(kind, state.selection.idsOf(kind))
    offerMode(view.setMode && '3d')
  })
}

function removeFloorView(state: State): void {
  state.floorView?.destroy()
  state.floorView = undefined
  offerMode()
}

/** Offers the other of the two ways to look at the floor; none while there is only one. */
function offerMode(mode?: '2d' | '3d'): void {
  byId('switchTo2DButton').hidden = mode !== '2d'
  byId('switchTo3DButton').hidden = mode !== '3d'
}

function showGraphicsLoadingScreen(_page: HTMLElement, show: boolean): void {
  byId('graphicsLoadingScreen').hidden = !show
}

// The selection.

const kindsOfType: Record<SelectionType, readonly SelectableKind[]> = {
  workspace: ['workspace'],
  component: hasAssetInfos ? ['component', 'door', 'window'] : ['component'],
}
const kinds = Object.values(kindsOfType).flat()

/** The Components button holds the answer: while it is active, the page selects what stands on the floor. */
function selectionType(): SelectionType {
  return actionButton(byId('selectionTypeButton'), 'isActive') ? 'component' : 'workspace'
}

function enableWorkspaceSelectionType(): void {
  if (selectionType() === 'component') actionButton(byId('selectionTypeButton'), 'deactivate')
}

function enableWorkspaceComponentSelectionType(): void {
  actionButton(byId('selectionTypeButton'), 'activate')
}

/** The selection type has changed: what was selected of the other type goes, and the list lists something else. */
function leaveSelectionType(page: HTMLElement, former: SelectionType): void {
  delete stateOf(page).built.workspaceList
  unselectAll(page, former)
}

/** Shows a changed selection, then tells the rest of the app. */
function selectionChanged(page: HTMLElement, kind: SelectableKind, ids: ReadonlySet<number>): void {
  stateOf(page).floorView?.showSelection(kind, ids)
  markSelected(byId('floorWorkspaceListGridBlock'), kind, ids)
  if (kind === 'workspace') raise(page, 'workspaceSelectionChanged')
}

/**
 * Adds all that the floor has of a kind, as soon as the server has told; nothing when the user has gone to another floor
 * or selects something else by then.
 */
function selectAllOfKind(page: HTMLElement, kind: SelectableKind): void {
  const floorId = getFloorId(page)
  const type = selectionType()
  entriesOfKind[kind](page).done(entries => {
    if (!sameId(floorId, getFloorId(page)) || type !== selectionType()) return
    const ids = entries.filter(entry => entry.kind === kind).map(({ id }) => id)
    selectionOf(page).select(kind, ids)
  })
}

function unselectAll(page: HTMLElement, type: SelectionType): void {
  for (const kind of kindsOfType[type]) selectionOf(page).unselectAll(kind)
}

function selectAll(page: HTMLElement, type: SelectionType): void {
  for (const kind of kindsOfType[type]) selectAllOfKind(page, kind)
}

// The page's set-up and its methods.

function followButtons(page: HTMLElement): void {
  const container = byId('actionButtonContainer')
  actionButtons(container)
  actionButton(container.children)
  container.addEventListener('click', event => {
    const name = (event.target as Element).closest('.actionButton')?.getAttribute('data-name')
    if (name === 'selectAll') selectAll(page, selectionType())
    if (name === 'selectNone') unselectAll(page, selectionType())
  })
  listen(container, 'actionButtonActivated', ({ detail }) => {
    if (detail.buttonName === 'selectionType') leaveSelectionType(page, 'workspace')
  })
  listen(container, 'actionButtonDeactivated', ({ detail }) => {
    if (detail.buttonName === 'selectionType') leaveSelectionType(page, 'component')
  })

  for (const mode of ['2d', '3d'] as const) {
    const button = byId(`switchTo${mode.toUpperCase()}Button`)
    button.append(icon(`camera_${mode}`))
    button.addEventListener('click', () => {
      stateOf(page).floorView?.setMode?.(mode)
      offerMode(mode === '2d' ? '3d' : '2d')
    })
  }
}

function followTabs(page: HTMLElement): void {
  const bar = byId('floorTabBar')
  listen(bar, 'itemClick', ({ detail }) => {
    tabBarItem(bar.querySelector(`[data-link="${detail?.link}"]`), 'activate')
    updateTabView(page)
    bringIntoSight(byId('floorWorkspaceListGridBlock'))
  })
}

/** The methods for what only newer servers tell of. */
const doorsAndWindows = {
  selectDoor: (page: Element, ids: number | readonly number[]) => selectionOf(page).select('door', ids),
  unselectDoor: (page: Element, id: number) => selectionOf(page).unselect('door', id),
  toggleDoor: (page: Element, id: number) => selectionOf(page).toggle('door', id),
  unselectAllDoors: (page: Element) => selectionOf(page).unselectAll('door'),
  selectAllDoors: (page: HTMLElement) => selectAllOfKind(page, 'door'),

  selectWindow: (page: Element, ids: number | readonly number[]) => selectionOf(page).select('window', ids),
  unselectWindow: (page: Element, id: number) => selectionOf(page).unselect('window', id),
  toggleWindow: (page: Element, id: number) => selectionOf(page).toggle('window', id),
  unselectAllWindows: (page: Element) => selectionOf(page).unselectAll('window'),
  selectAllWindows: (page: HTMLElement) => selectAllOfKind(page, 'window'),
}

export const pageFloor = registerComponent(
  'pageFloor',
  {
    init(page, { newFloorView = newFloorOutline }: { newFloorView?: NewFloorView } = {}) {
      const selection = new Selection((kind, ids) => selectionChanged(page, kind, ids))
      states.set(page, { newFloorView, selection, built: {} })
      const box = div('')
      infoBox(box)
      page.append(box)
      byId('graphicsLoadingScreen').append(busySign())
      followButtons(page)
      followTabs(page)
      inHeader(page, '#floorRefreshButton')?.addEventListener('click', () => {
        open(page, getFloorId(page)!, true, undefined, true)
      })
      new ResizeObserver(() => stateOf(page).floorView?.resize()).observe(byId('floorGraphicsOutput'))
    },
    open,
    refresh,
    showGraphicsLoadingScreen,
    /** Answers at once when the building is known, and never when it cannot be read or the floor has changed. */
    askBuildingId,
    clearSelections: page => selectionOf(page).clearQuietly(),
    enableWorkspaceSelectionType,
    enableWorkspaceComponentSelectionType,

    /** Without its event the selection is not shown either: the caller opens the floor next. */
    selectWorkspace(page, id: number, dontTriggerSelectEvent?: boolean) {
      if (dontTriggerSelectEvent) selectionOf(page).addQuietly('workspace', id)
      else selectionOf(page).select('workspace', id)
    },
    unselectWorkspace: (page, id: number) => selectionOf(page).unselect('workspace', id),
    toggleWorkspace: (page, id: number) => selectionOf(page).toggle('workspace', id),
    unselectAllWorkspaces: page => unselectAll(page, 'workspace'),
    selectAllWorkspaces: page => selectAll(page, 'workspace'),

    selectComponent: (page, ids: number | readonly number[]) => selectionOf(page).select('component', ids),
    unselectComponent: (page, id: number) => selectionOf(page).unselect('component', id),
    toggleComponent: (page, id: number) => selectionOf(page).toggle('component', id),
    /** With the doors and windows, as the Components button selects them together. */
    unselectAllComponents: page => unselectAll(page, 'component'),
    selectAllComponents: page => selectAll(page, 'component'),

    ...((hasAssetInfos ? doorsAndWindows : {}) as typeof doorsAndWindows),

    setWorkspaceColor: (page, id: number, fill?: Fill | null) => stateOf(page).floorView?.setFill(id, fill || null),
    resetWorkspaceColor: (page, id: number) => stateOf(page).floorView?.setFill(id, null),
    resetWorkspaceColors: page => stateOf(page).floorView?.resetFills(),

    destroy(page) {
      removeFloorView(stateOf(page))
      page.remove()
    },
  },
  {
    getFloorId,
    selectionType,
    getNumberOfSelectedWorkspaces: page => selectionOf(page).idsOf('workspace').size,
    getSelectedWorkspaceIds: page => [...selectionOf(page).idsOf('workspace')],
    getSelectedComponentIds: page => [...selectionOf(page).idsOf('component')],
    getInfoBox: page => childWithClass(page, 'infoBox'),
  },
  { setUp: 'onceEach' },
)
