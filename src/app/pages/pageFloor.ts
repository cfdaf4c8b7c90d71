/**
 * The floor that the user has reached, as a list and as a picture. What is selected on it is kept here and nowhere else:
 * list and picture show it, and the rest of the app reads it and follows `workspaceSelectionChanged`.
 */
import './pageFloor.css'
import { dataSources } from '../../catalogue/dataSources.ts'
import { busySign } from '../../components/busySign.ts'
import { childWithClass, div } from '../../components/elements.ts'
import { gridViewBlock } from '../../components/gridViewBlock.ts'
import { icon } from '../../components/icons.ts'
import { pageContainer } from '../../components/pageContainer.ts'
import { tabBar, tabBarItem } from '../../components/tabBar.ts'
import { registerComponent } from '../../core/component.ts'
import type { Result } from '../../core/deferred.ts'
import { listen, raise } from '../../core/events.ts'
import { format } from '../../core/format/text.ts'
import { sameId } from '../../core/ids.ts'
import { latest } from '../../core/latest.ts'
import { locale } from '../../core/locale.ts'
import { actionButton, actionButtons } from '../../floorplan/actionButton.ts'
import { newFloorOutline } from '../../floorplan/floorOutline.ts'
import type { Fill, FloorView, NewFloorView, SelectableKind } from '../../floorplan/floorView.ts'
import { infoBox } from '../../floorplan/infoBox.ts'
import { storedNode } from '../currentNode.ts'
import { entriesOfKind, listEntries, type SelectionType } from './floor/entries.ts'
import {
  floorplanDataUtils,
  floorSource,
  getFloorplanData,
  hasAssetInfos,
  resetFloorplanData,
} from './floor/floorplanData.ts'
import { fillList, markSelected } from './floor/list.ts'

declare module '../../core/events.ts' {
  interface Events {
    /** The selected workspaces are others, or may be. */
    workspaceSelectionChanged: null
  }
}

interface State {
  readonly newFloorView: NewFloorView
  readonly selected: Readonly<Record<SelectableKind, Set<number>>>
  /** The building of the floor shown, once the server has told it. */
  buildingId?: number | undefined
  floorView?: FloorView | undefined
  /** The tabs' views of the floor shown, built or being built. */
  built: Partial<Record<Tab, Result<unknown>>>
}

const states = new WeakMap<Element, State>()
const stateOf = (page: Element) => states.get(page)!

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
  if (!dontClearSelection) clearSelections(page)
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

const views = { floor: buildFloorView, workspaceList: buildList }
type Tab = keyof typeof views

const tabLoads = latest()
const listLoads = latest()

/** Shows the active tab's view. A load that a newer one has overtaken neither ends the loading signal nor calls back. */
function updateTabView(page: HTMLElement, onComplete?: () => void): void {
  const tab = tabBar(byId('floorTabBar'), 'getActiveItemLink') as Tab
  byId('floorWorkspaceList').hidden = tab !== 'workspaceList'
  byId('floorGraphicsOutput').classList.toggle('away', tab !== 'floor')
  const isNewest = tabLoads.start()
  const end = () => {
    if (!isNewest()) return
    showGraphicsLoadingScreen(page, false)
    byId('floorTabBar').inert = false
    onComplete?.()
  }
  showGraphicsLoadingScreen(page, true)
  viewOf(page, tab).done(end, end)
}

/** The tab's view, built where it isn't yet. One that could not be built is tried again when it is shown next. */
function viewOf(page: HTMLElement, tab: Tab): Result<unknown> {
  const { built } = stateOf(page)
  const known = built[tab]
  if (known) return known
  const view = views[tab](page)
  built[tab] = view
  return view.done(undefined, () => {
    if (built[tab] === view) delete built[tab]
  })
}

function buildList(page: HTMLElement): Result<unknown> {
  const { selected } = stateOf(page)
  const block = byId('floorWorkspaceListGridBlock')
  const isNewest = listLoads.start()
  gridViewBlock(block, 'emptyItems')
  return listEntries(page, selectionType()).done(entries => {
    if (!isNewest()) return
    fillList(block, entries, ({ kind, id }) => toggle(page, kind, id))
    for (const kind of kinds) markSelected(block, kind, selected[kind])
  })
}

function buildFloorView(page: HTMLElement): Result<unknown> {
  const state = stateOf(page)
  removeFloorView(state)
  const view = state.newFloorView(byId('floorGraphicsOutput'), (kind, id) => {
    if (kindsOfType[selectionType()].includes(kind)) toggle(page, kind, id)
  })
  state.floorView = view
  return view.build(floorSource(page)).done(() => {
    if (state.floorView !== view) return
    for (const kind of kinds) view.showSelection(kind, state.selected[kind])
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

function clearSelections(page: HTMLElement): void {
  for (const ids of Object.values(stateOf(page).selected)) ids.clear()
}

/** Shows a changed selection, then tells of it. */
function selectionChanged(page: HTMLElement, kind: SelectableKind): void {
  const { selected, floorView } = stateOf(page)
  floorView?.showSelection(kind, selected[kind])
  markSelected(byId('floorWorkspaceListGridBlock'), kind, selected[kind])
  if (kind === 'workspace') raise(page, 'workspaceSelectionChanged')
}

function select(page: HTMLElement, kind: SelectableKind, wanted: number | readonly number[]): void {
  const ids = stateOf(page).selected[kind]
  for (const id of [wanted].flat()) ids.add(id)
  selectionChanged(page, kind)
}

function unselect(page: HTMLElement, kind: SelectableKind, id: number): void {
  stateOf(page).selected[kind].delete(id)
  selectionChanged(page, kind)
}

function toggle(page: HTMLElement, kind: SelectableKind, id: number): void {
  if (stateOf(page).selected[kind].has(id)) unselect(page, kind, id)
  else select(page, kind, id)
}

function unselectAllOfKind(page: HTMLElement, kind: SelectableKind): void {
  stateOf(page).selected[kind].clear()
  selectionChanged(page, kind)
}

/** Adds all that the floor has of a kind, as soon as the server has told; an answer for another floor adds nothing. */
function selectAllOfKind(page: HTMLElement, kind: SelectableKind): void {
  const floorId = getFloorId(page)
  entriesOfKind[kind](page).done(entries => {
    if (!sameId(floorId, getFloorId(page))) return
    const ids = entries.filter(entry => entry.kind === kind).map(({ id }) => id)
    select(page, kind, ids)
  })
}

function unselectAll(page: HTMLElement, type: SelectionType): void {
  for (const kind of kindsOfType[type]) unselectAllOfKind(page, kind)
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
  })
}

export const pageFloor = registerComponent(
  'pageFloor',
  {
    init(page, { newFloorView = newFloorOutline }: { newFloorView?: NewFloorView } = {}) {
      const selected = {
        workspace: new Set<number>(),
        component: new Set<number>(),
        door: new Set<number>(),
        window: new Set<number>(),
      }
      states.set(page, { newFloorView, selected, built: {} })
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
    showGraphicsLoadingScreen,
    open,
    refresh,
    askBuildingId,
    clearSelections,
    enableWorkspaceSelectionType,
    enableWorkspaceComponentSelectionType,

    /** Without its event the selection is not shown either: the caller opens the floor next. */
    selectWorkspace(page, id: number, dontTriggerSelectEvent?: boolean) {
      if (dontTriggerSelectEvent) stateOf(page).selected.workspace.add(id)
      else select(page, 'workspace', id)
    },
    unselectWorkspace: (page, id: number) => unselect(page, 'workspace', id),
    toggleWorkspace: (page, id: number) => toggle(page, 'workspace', id),
    unselectAllWorkspaces: page => unselectAll(page, 'workspace'),
    selectAllWorkspaces: page => selectAll(page, 'workspace'),

    selectComponent: (page, ids: number | readonly number[]) => select(page, 'component', ids),
    unselectComponent: (page, id: number) => unselect(page, 'component', id),
    toggleComponent: (page, id: number) => toggle(page, 'component', id),
    /** With the doors and windows, as the Components button selects them together. */
    unselectAllComponents: page => unselectAll(page, 'component'),
    selectAllComponents: page => selectAll(page, 'component'),

    selectDoor: (page, ids: number | readonly number[]) => select(page, 'door', ids),
    unselectDoor: (page, id: number) => unselect(page, 'door', id),
    toggleDoor: (page, id: number) => toggle(page, 'door', id),
    unselectAllDoors: page => unselectAllOfKind(page, 'door'),
    selectAllDoors: page => selectAllOfKind(page, 'door'),

    selectWindow: (page, ids: number | readonly number[]) => select(page, 'window', ids),
    unselectWindow: (page, id: number) => unselect(page, 'window', id),
    toggleWindow: (page, id: number) => toggle(page, 'window', id),
    unselectAllWindows: page => unselectAllOfKind(page, 'window'),
    selectAllWindows: page => selectAllOfKind(page, 'window'),

    setWorkspaceColor: (page, id: number, fill?: Fill | null) => stateOf(page).floorView?.setFill(id, fill || null),
    resetWorkspaceColor: (page, id: number) => stateOf(page).floorView?.setFill(id, null),
    resetWorkspaceColors: page => stateOf(page).floorView?.resetFills(),
  },
  {
    getFloorId,
    selectionType,
    getNumberOfSelectedWorkspaces: page => stateOf(page).selected.workspace.size,
    getSelectedWorkspaceIds: page => [...stateOf(page).selected.workspace],
    getSelectedComponentIds: page => [...stateOf(page).selected.component],
    getInfoBox: page => childWithClass(page, 'infoBox'),
  },
  { setUp: 'onceEach' },
)
