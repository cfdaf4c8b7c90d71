/**
 * The page that shows the current floor as the server draws it, in the generations up to 1_26. The component
 * `floorplan` shows the drawing and keeps the selection. This page adds the buttons and the colours, and updates the
 * colours when attributes of workspaces are changed on the information page.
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
  createFloorFillInfoBox,
  type FillHost,
  fillWorkspaceBackgrounds,
  retryFailedFillLoads,
  setFillPanelOpen,
  updateFloorFill,
  updateFloorFillColorkey,
} from '../../floorplan/fill/fillPanel.ts'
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

/** The new value of an attribute. Its fields are those of the attribute's type, such as `WorkspaceTypeInfo`. */
interface AttributeValue {
  id: number
  name: string
  color?: string | null | undefined
  categoryId?: number | null | undefined
  categoryName?: string | null | undefined
  categoryColor?: string | null | undefined
}

/** The attributes that can be changed, with the beginning of the names of their fields in a workspace's record. */
const fieldPrefixes = {
  Type: 'type',
  Status: 'status',
  RentalStatus: 'rentalStatus',
  ChargeCode: 'chargeCode',
  QualityCode: 'qualityCode',
  UsageLevel: 'usageLevel',
} as const
const cleaningFieldPrefixes = {
  CleaningType: 'cleaningType',
  CleaningFrequency: 'cleaningFrequency',
  CleaningQualityType: 'cleaningQualityType',
} as const

type Attribute = keyof typeof fieldPrefixes | keyof typeof cleaningFieldPrefixes

/** An event for each attribute. The value is missing if the attribute was set to "(unset)". */
type AttributeEvents = {
  [Name in Attribute as `workspaceWorkspace${Name}Changed`]: { workspaceId: Id | readonly Id[] } & {
    [Value in `workspace${Name}`]?: AttributeValue | null | undefined
  }
}

declare module '../../core/events.ts' {
  interface Events extends AttributeEvents {}
}

interface State {
  readonly plan: HTMLElement
  readonly fillHost: FillHost
  /** The callbacks that run when the floor is loaded. */
  loadCallbacks: (() => void)[]
}

const { startLifetime, stateOf } = componentState<State>('pageFloorplan')

/** Shows the current floor. If it is already shown, only its colours and failed requests are loaded again. */
function showCurrentFloor(page: HTMLElement, onComplete?: () => void): void {
  enableWorkspaceSelectionType()
  const state = stateOf(page)
  const { plan, fillHost } = state
  const floorId = getCurrentNode()!.nodeId
  const isOtherFloor = !sameId(floorplan(plan, 'getFloorId'), floorId)
  // This also drops the callbacks that wait for the previous floor.
  if (isOtherFloor) state.loadCallbacks = [() => updateFloorFillColorkey(fillHost)]
  if (isOtherFloor || !isDrawn(plan)) {
    state.loadCallbacks.push(() => runIfFunction(onComplete))
  } else {
    updateFloorFill(fillHost)
    runIfFunction(onComplete)
  }
  floorplan(plan, 'open', floorId)
}

const isDrawn = (plan: Element) => floorplan(plan, 'getGraphicsPlan')!.hasChildNodes()

function handleFloorLoaded(state: State): void {
  fillWorkspaceBackgrounds(state.fillHost)
  const callbacks = state.loadCallbacks
  state.loadCallbacks = []
  for (const callback of callbacks) callback()
}

function retryFailedLoads({ plan, fillHost }: State): void {
  retryFailedFillLoads(fillHost)
  const floorId = floorplan(plan, 'getFloorId')
  // If the floor is already open, this only repeats its failed requests.
  if (floorId != null) floorplan(plan, 'open', floorId)
}

function addButtons({ plan, fillHost }: State): void {
  const selectAll = { workspace: 'selectAllWorkspaces', component: 'selectAllWorkspaceComponents' } as const
  const unselectAll = { workspace: 'unselectAllWorkspaces', component: 'unselectAllWorkspaceComponents' } as const
  const changeSelectionType = (type: SelectionType) => {
    if (type === 'component') {
      floorplan(plan, 'enableWorkspaceComponentSelectionType')
      floorplan(plan, 'unselectAllWorkspaces')
    } else {
      floorplan(plan, 'enableWorkspaceSelectionType')
      floorplan(plan, 'unselectAllWorkspaceComponents')
    }
  }
  addFloorButtons(floorplan(plan, 'getActionButtonsContainer')!, {
    setFillPanelOpen: isShown => setFillPanelOpen(fillHost, isShown),
    fitBest: () => floorplan(plan, 'fitBest'),
    selectAll: type => floorplan(plan, selectAll[type]),
    unselectAll: type => floorplan(plan, unselectAll[type]),
    ...(profile.hasComponents && { changeSelectionType }),
  })
  createFloorFillInfoBox(fillHost)
}

function createFillHost(plan: HTMLElement): FillHost {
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

/** Updates the floor's records and colours when an attribute is changed on the information page. */
function listenToAttributeChanges(state: State, signal: AbortSignal): void {
  const prefixes = { ...fieldPrefixes, ...(profile.hasCleaningAttributes && cleaningFieldPrefixes) }
  for (const [attribute, fieldPrefix] of Object.entries(prefixes) as [Attribute, string][]) {
    const onChange = ({ detail }: CustomEvent<AttributeEvents[`workspaceWorkspace${Attribute}Changed`]>) => {
      const value = (detail as Record<string, unknown>)[`workspace${attribute}`] as AttributeValue | null | undefined
      updateWorkspaces(state, [detail.workspaceId].flat(), createFields(fieldPrefix, value))
    }
    listen(document, `workspaceWorkspace${attribute}Changed`, onChange, { signal })
  }
}

function updateWorkspaces({ plan, fillHost }: State, ids: readonly Id[], fields: Partial<FloorWorkspaceInfo>): void {
  const changedIds = new Set(ids.map(String))
  for (const workspace of getRecord(plan, 'workspaces') ?? []) {
    if (changedIds.has(String(workspace.id))) Object.assign(workspace, fields)
  }
  updateFloorFill(fillHost)
}

/** Returns the fields with which a workspace's record describes the value, such as `statusId` and `statusName`. */
function createFields(fieldPrefix: string, value: AttributeValue | null | undefined): Partial<FloorWorkspaceInfo> {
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
      // The page can be opened at once, because it has its own busy sign.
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
      startLifetime(page, signal => {
        const state: State = { plan, fillHost: createFillHost(plan), loadCallbacks: [] }
        // The buttons must be added before the first drawing: ids that the page already uses are removed from drawings.
        addButtons(state)
        listen(plan, 'floorLoaded', () => handleFloorLoaded(state), { signal })
        listenToAttributeChanges(state, signal)
        return state
      })
      setFloorPage(createFloorPage(page, plan))
    },
    update: showCurrentFloor,
  },
  { selectionType },
  { setUp: 'oncePerComponent' },
)

// Published here, because only the generations with this page have it on `$`.
publish({ pageFloorplan })
