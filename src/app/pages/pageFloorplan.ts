/**
 * The floor page in versions of the app up to 1_26. It shows a drawing from the server. The component `floorplan` shows
 * the drawing and stores what is selected. This page adds the buttons and the colours. It updates the colours when the
 * user changes attributes of workspaces on the information page.
 */
import type { FloorWorkspaceInfo } from '../../catalogue/records.ts'
import { runIfFunction } from '../../core/callbacks.ts'
import { registerComponent } from '../../core/component.ts'
import { componentState } from '../../core/componentState.ts'
import { failedResult, successfulResult } from '../../core/deferred.ts'
import { listen } from '../../core/events.ts'
import { type Id, sameId } from '../../core/ids.ts'
import { publish } from '../../core/library/publish.ts'
import { getRecord } from '../../core/records.ts'
import {
  type ColorPanelHost,
  createFloorFillInfoBox,
  fillWorkspaceBackgrounds,
  retryFailedFillLoads,
  setColorPanelOpen,
  updateFloorFill,
  updateFloorFillColorkey,
} from '../../floorplan/fill/colorPanel.ts'
import {
  addFloorButtons,
  enableWorkspaceSelectionType,
  type SelectionType,
  selectionType,
} from '../../floorplan/floorButtons.ts'
import { floorplan } from '../../floorplan/plan/floorplan.ts'
import '../../floorplan/plan/namespace.ts'
import { getCurrentNode } from '../currentNode.ts'
import { type FloorPage, setFloorPage } from '../floorPage.ts'
import { profile } from '../generations.ts'

/** The value that the user has chosen for an attribute. Only the values of the attribute `Type` have a category. */
interface AttributeValue {
  id: number
  name: string
  color?: string | null | undefined
  categoryId?: number | null | undefined
  categoryName?: string | null | undefined
  categoryColor?: string | null | undefined
}

/**
 * The attributes of workspaces, and the common beginning of their fields in a workspace's record. For example, the
 * fields of the attribute `Status` are `statusId`, `statusName` and `statusColor`.
 */
const attributes = [
  { name: 'Type', fieldPrefix: 'type' },
  { name: 'Status', fieldPrefix: 'status' },
  { name: 'RentalStatus', fieldPrefix: 'rentalStatus' },
  { name: 'ChargeCode', fieldPrefix: 'chargeCode' },
  { name: 'QualityCode', fieldPrefix: 'qualityCode' },
  { name: 'UsageLevel', fieldPrefix: 'usageLevel' },
] as const
const cleaningAttributes = [
  { name: 'CleaningType', fieldPrefix: 'cleaningType' },
  { name: 'CleaningFrequency', fieldPrefix: 'cleaningFrequency' },
  { name: 'CleaningQualityType', fieldPrefix: 'cleaningQualityType' },
] as const

type AttributeName = (typeof attributes)[number]['name'] | (typeof cleaningAttributes)[number]['name']

/**
 * The details of an event for a changed attribute. They contain the new value in a field such as `workspaceStatus`, or
 * no value if the user has chosen "(unset)".
 */
type AttributeChange = { workspaceId: Id | Id[] } & {
  [ValueField in `workspace${AttributeName}`]?: AttributeValue | null | undefined
}

/** There is one event for each attribute, such as `workspaceWorkspaceStatusChanged`. */
type AttributeEvents = Record<`workspaceWorkspace${AttributeName}Changed`, AttributeChange>

declare module '../../core/events.ts' {
  interface Events extends AttributeEvents {}
}

interface State {
  readonly plan: HTMLElement
  readonly colorPanelHost: ColorPanelHost
  floorLoadedCallbacks: (() => void)[]
}

const { initState, stateOf } = componentState<State>('pageFloorplan')

/** Shows the current floor. If the page already shows it, only updates the colours and repeats failed requests. */
function showCurrentFloor(page: HTMLElement, onComplete?: () => void): void {
  enableWorkspaceSelectionType()
  const state = stateOf(page)
  const floorId = getCurrentNode()!.nodeId
  const isFloorOpen = sameId(floorplan(state.plan, 'getFloorId'), floorId)
  const onFloorLoaded = () => runIfFunction(onComplete)
  if (isFloorOpen) updateOpenFloor(state, onFloorLoaded)
  else openOtherFloor(state, floorId, onFloorLoaded)
}

function openOtherFloor(state: State, floorId: number, onFloorLoaded: () => void): void {
  const { plan, colorPanelHost } = state
  // This removes the callbacks for the previous floor, which must not run any more.
  state.floorLoadedCallbacks = [() => updateFloorFillColorkey(colorPanelHost), onFloorLoaded]
  floorplan(plan, 'open', floorId)
}

function updateOpenFloor({ plan, colorPanelHost, floorLoadedCallbacks }: State, onFloorLoaded: () => void): void {
  if (isDrawn(plan)) {
    updateFloorFill(colorPanelHost)
    onFloorLoaded()
  } else {
    floorLoadedCallbacks.push(onFloorLoaded)
  }
  repeatFailedRequests(plan)
}

/** Opens the same floor again, which only loads what couldn't be loaded before. */
function repeatFailedRequests(plan: HTMLElement): void {
  const floorId = floorplan(plan, 'getFloorId')
  if (floorId != null) floorplan(plan, 'open', floorId)
}

const isDrawn = (plan: Element) => floorplan(plan, 'getGraphicsPlan')!.hasChildNodes()

function handleFloorLoaded(state: State): void {
  fillWorkspaceBackgrounds(state.colorPanelHost)
  const callbacks = state.floorLoadedCallbacks
  state.floorLoadedCallbacks = []
  for (const callback of callbacks) callback()
}

function retryFailedLoads({ plan, colorPanelHost }: State): void {
  retryFailedFillLoads(colorPanelHost)
  repeatFailedRequests(plan)
}

function addButtons({ plan, colorPanelHost }: State): void {
  const selectAllMethods = { workspace: 'selectAllWorkspaces', component: 'selectAllWorkspaceComponents' } as const
  const unselectAllMethods = {
    workspace: 'unselectAllWorkspaces',
    component: 'unselectAllWorkspaceComponents',
  } as const
  addFloorButtons(floorplan(plan, 'getActionButtonsContainer')!, {
    setColorPanelOpen: isOpen => setColorPanelOpen(colorPanelHost, isOpen),
    fitBest: () => floorplan(plan, 'fitBest'),
    selectAll: type => floorplan(plan, selectAllMethods[type]),
    unselectAll: type => floorplan(plan, unselectAllMethods[type]),
    ...(profile.hasComponents && { changeSelectionType: type => changeSelectionType(plan, type) }),
  })
}

/** Changes what the user can select on the floor, and unselects everything of the other type. */
function changeSelectionType(plan: HTMLElement, type: SelectionType): void {
  if (type === 'component') {
    floorplan(plan, 'enableWorkspaceComponentSelectionType')
    floorplan(plan, 'unselectAllWorkspaces')
  } else {
    floorplan(plan, 'enableWorkspaceSelectionType')
    floorplan(plan, 'unselectAllWorkspaceComponents')
  }
}

function createColorPanelHost(plan: HTMLElement): ColorPanelHost {
  return {
    hasCleaningAttributes: profile.hasCleaningAttributes,
    getInfoBox: () => floorplan(plan, 'getInfoBox')!,
    getFloorId: () => floorplan(plan, 'getFloorId') ?? undefined,
    getWorkspaceInfos() {
      const infos = getRecord(plan, 'workspaces')
      return infos ? successfulResult(infos) : failedResult(undefined)
    },
    setWorkspaceColor: (id, color) => floorplan(plan, 'setWorkspaceColor', id, color),
    resetWorkspaceColors: () => floorplan(plan, 'resetWorkspaceColors'),
  }
}

/** Updates the records and the colours of workspaces when the user changes an attribute on the information page. */
function listenToAttributeChanges(state: State, signal: AbortSignal): void {
  const allAttributes = profile.hasCleaningAttributes ? [...attributes, ...cleaningAttributes] : attributes
  for (const { name, fieldPrefix } of allAttributes) {
    const eventName = `workspaceWorkspace${name}Changed` as const
    const valueField = `workspace${name}` as const
    const onChange = ({ detail }: CustomEvent<AttributeChange>) => {
      const changedFields = createAttributeFields(fieldPrefix, detail[valueField])
      updateWorkspaces(state, detail.workspaceId, changedFields)
    }
    listen(document, eventName, onChange, { signal })
  }
}

/** Changes the same fields in the records of one or several workspaces, and updates the colours. */
function updateWorkspaces(
  { plan, colorPanelHost }: State,
  workspaceId: Id | Id[],
  changedFields: Partial<FloorWorkspaceInfo>,
): void {
  const workspaceIds = Array.isArray(workspaceId) ? workspaceId : [workspaceId]
  const changedIds = new Set(workspaceIds.map(String))
  for (const workspace of getRecord(plan, 'workspaces') ?? []) {
    if (changedIds.has(String(workspace.id))) Object.assign(workspace, changedFields)
  }
  updateFloorFill(colorPanelHost)
}

/** Returns the fields of a workspace's record that describe the value, such as `statusId` and `statusName`. */
function createAttributeFields(
  fieldPrefix: string,
  value: AttributeValue | null | undefined,
): Partial<FloorWorkspaceInfo> {
  const { categoryId, categoryName, categoryColor } = value ?? {}
  return {
    [`${fieldPrefix}Id`]: value?.id,
    [`${fieldPrefix}Name`]: value?.name,
    [`${fieldPrefix}Color`]: value?.color,
    ...(fieldPrefix === 'type' && { categoryId, categoryName, categoryColor }),
  }
}

function createFloorPage(page: HTMLElement, plan: HTMLElement): FloorPage {
  return {
    name: 'floorplan',
    opensFloorsWhileHidden: true,
    getFloorId: () => floorplan(plan, 'getFloorId') ?? undefined,
    selectionType,
    getSelectedIds: type =>
      floorplan(plan, type === 'workspace' ? 'getSelectedWorkspaceIds' : 'getSelectedWorkspaceComponentIds')!,
    showCurrentFloor: () => showCurrentFloor(page),
    retryFailedLoads: () => retryFailedLoads(stateOf(page)),
    openFloor(_floorId, unselectWorkspaces) {
      showCurrentFloor(page, () => {
        if (unselectWorkspaces) floorplan(plan, 'unselectAllWorkspaces')
      })
    },
    openWorkspace(id, onShown, zoom) {
      // The page can be opened immediately: it shows its own spinner until the floor is loaded.
      onShown()
      showCurrentFloor(page, () => {
        floorplan(plan, 'unselectAllWorkspaces')
        floorplan(plan, 'selectWorkspace', id, false, zoom)
      })
    },
    openComponent(id, onShown, zoom) {
      onShown()
      showCurrentFloor(page, () => {
        floorplan(plan, 'unselectAllWorkspaces')
        floorplan(plan, 'unselectAllWorkspaceComponents')
        floorplan(plan, 'enableWorkspaceComponentSelectionType')
        floorplan(plan, 'selectWorkspaceComponent', id, false, zoom)
      })
    },
  }
}

export const pageFloorplan = registerComponent(
  'pageFloorplan',
  {
    init(page) {
      const plan = page.querySelector<HTMLElement>(':scope > [data-role="pageContent"] > [data-role="floorplan"]')!
      initState(page, signal => {
        const state: State = { plan, colorPanelHost: createColorPanelHost(plan), floorLoadedCallbacks: [] }
        // The buttons must be added before a drawing is loaded. If a part of the drawing has the same id as a button,
        // that part then loses its id, and `getElementById` still finds the button.
        addButtons(state)
        createFloorFillInfoBox(state.colorPanelHost)
        listen(plan, 'floorLoaded', () => handleFloorLoaded(state), { signal })
        listenToAttributeChanges(state, signal)
        return state
      })
      setFloorPage(createFloorPage(page, plan))
    },
    update: showCurrentFloor,
  },
  { selectionType },
  { runInit: 'oncePerComponent' },
)

// Published here and not in `namespace.ts`, because only some versions of the app have this page.
publish({ pageFloorplan })
