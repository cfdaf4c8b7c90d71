/**
 * The floor that the user has reached, as the server draws it. The drawing holds what is selected; the page gives it its
 * buttons and colours, and keeps those in step with what is edited elsewhere.
 */
import type { FloorWorkspaceInfo } from '../../catalogue/records.ts'
import { childrenWithRole } from '../../components/elements.ts'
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
  readMissingFill,
  showFloorFill,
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
import { setFloorPage } from '../floorPage.ts'
import { profile } from '../generations.ts'

/** The value that workspaces have from now on; without one they have none. */
interface ChangedValue {
  id: number
  name: string
  color?: string | null | undefined
  categoryId?: number | null | undefined
  categoryName?: string | null | undefined
  categoryColor?: string | null | undefined
}

/** The attributes that can be edited, and the beginning of the names of their fields. */
const attributes = {
  Type: 'type',
  Status: 'status',
  RentalStatus: 'rentalStatus',
  ChargeCode: 'chargeCode',
  QualityCode: 'qualityCode',
  UsageLevel: 'usageLevel',
} as const
const cleaningAttributes = {
  CleaningType: 'cleaningType',
  CleaningFrequency: 'cleaningFrequency',
  CleaningQualityType: 'cleaningQualityType',
} as const

type Attribute = keyof typeof attributes | keyof typeof cleaningAttributes

type AttributeEvents = {
  [Name in Attribute as `workspaceWorkspace${Name}Changed`]: { workspaceId: Id | readonly Id[] } & {
    [Value in `workspace${Name}`]?: ChangedValue | null | undefined
  }
}

declare module '../../core/events.ts' {
  interface Events extends AttributeEvents {}
}

interface State {
  readonly plan: HTMLElement
  readonly fillHost: FillHost
  /** What waits for the floor to be drawn. */
  waiting: (() => void)[]
}

const { startLife, stateOf } = componentState<State>('pageFloorplan')

/** Shows the current node's floor. Where it is shown already, its colours are renewed, and it gets what it lacks. */
function update(page: HTMLElement, onComplete?: () => void): void {
  enableWorkspaceSelectionType()
  const state = stateOf(page)
  const { plan, fillHost } = state
  const floorId = getCurrentNode()!.nodeId
  const isOther = !sameId(floorplan(plan, 'getFloorId'), floorId)
  // Whatever waited for another floor has been overtaken.
  if (isOther) state.waiting = [() => updateFloorFillColorkey(fillHost)]
  if (isOther || !isDrawn(plan)) state.waiting.push(() => runIfFunction(onComplete))
  else {
    updateFloorFill(fillHost)
    runIfFunction(onComplete)
  }
  floorplan(plan, 'open', floorId)
}

const isDrawn = (plan: Element) => floorplan(plan, 'getGraphicsPlan')!.hasChildNodes()

function onFloorLoaded(state: State): void {
  const { fillHost, waiting } = state
  fillWorkspaceBackgrounds(fillHost)
  state.waiting = []
  for (const complete of waiting) complete()
}

/** Asks again for what could not be read, and leaves all else as it is. */
function readMissing({ plan, fillHost }: State): void {
  readMissingFill(fillHost)
  const floorId = floorplan(plan, 'getFloorId')
  if (floorId != null) floorplan(plan, 'open', floorId)
}

function addButtons({ plan, fillHost }: State): void {
  const selectAll = { workspace: 'selectAllWorkspaces', component: 'selectAllWorkspaceComponents' } as const
  const unselectAll = { workspace: 'unselectAllWorkspaces', component: 'unselectAllWorkspaceComponents' } as const
  const changeSelectionType = (type: SelectionType) => {
    const isComponent = type === 'component'
    floorplan(plan, isComponent ? 'enableWorkspaceComponentSelectionType' : 'enableWorkspaceSelectionType')
    floorplan(plan, unselectAll[isComponent ? 'workspace' : 'component'])
  }
  addFloorButtons(floorplan(plan, 'getActionButtonsContainer')!, {
    showFill: isShown => showFloorFill(fillHost, isShown),
    fitBest: () => floorplan(plan, 'fitBest'),
    selectAll: type => floorplan(plan, selectAll[type]),
    unselectAll: type => floorplan(plan, unselectAll[type]),
    ...(profile.hasComponents && { changeSelectionType }),
  })
  createFloorFillInfoBox(fillHost)
}

function fillHostOf(plan: HTMLElement): FillHost {
  return {
    knowsCleaning: profile.hasCleaningAttributes,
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

/** Brings the floor's records and colours in line with what the information page has changed. */
function followAttributes({ plan, fillHost }: State, life: AbortSignal): void {
  const followed = { ...attributes, ...(profile.hasCleaningAttributes && cleaningAttributes) }
  for (const [name, field] of Object.entries(followed) as [Attribute, string][]) {
    const change = ({ detail }: CustomEvent<AttributeEvents[`workspaceWorkspace${Attribute}Changed`]>) => {
      const changed = new Set([detail.workspaceId].flat().map(String))
      const value = (detail as Record<string, unknown>)[`workspace${name}`] as ChangedValue | null | undefined
      for (const workspace of getRecord(plan, 'workspaces') ?? []) {
        if (changed.has(String(workspace.id))) Object.assign(workspace, fieldsOf(field, value))
      }
      updateFloorFill(fillHost)
    }
    listen(document, `workspaceWorkspace${name}Changed`, change, { signal: life })
  }
}

function fieldsOf(field: string, value: ChangedValue | null | undefined): Partial<FloorWorkspaceInfo> {
  const { categoryId, categoryName, categoryColor } = value ?? {}
  return {
    [`${field}Id`]: value?.id,
    [`${field}Name`]: value?.name,
    [`${field}Color`]: value?.color,
    ...(field === 'type' && { categoryId, categoryName, categoryColor }),
  }
}

export const pageFloorplan = registerComponent(
  'pageFloorplan',
  {
    init(page) {
      const [content] = childrenWithRole(page, 'pageContent')
      const [plan] = childrenWithRole(content!, 'floorplan')
      startLife(page, life => {
        const state: State = { plan: plan!, fillHost: fillHostOf(plan!), waiting: [] }
        // Before the first drawing, which could take their ids otherwise.
        addButtons(state)
        listen(plan!, 'floorLoaded', () => onFloorLoaded(state), { signal: life })
        followAttributes(state, life)
        return state
      })
      setFloorPage({
        name: 'floorplan',
        opensFloorsWhileHidden: true,
        getFloorId: () => floorplan(plan, 'getFloorId') ?? undefined,
        selectionType,
        getSelectedIds: type =>
          floorplan(plan, type === 'workspace' ? 'getSelectedWorkspaceIds' : 'getSelectedWorkspaceComponentIds')!,
        showCurrentFloor: () => update(page),
        retryFailedLoads: () => readMissing(stateOf(page)),
        openFloor: (_floorId, unselectWorkspaces) =>
          update(page, () => {
            if (unselectWorkspaces) floorplan(plan, 'unselectAllWorkspaces')
          }),
        // The page shows its own loading signal.
        openWorkspace(id, onComplete, zoom) {
          onComplete()
          update(page, () => {
            floorplan(plan, 'unselectAllWorkspaces')
            floorplan(plan, 'selectWorkspace', id, false, zoom)
          })
        },
        openComponent(id, onComplete, zoom) {
          onComplete()
          update(page, () => {
            floorplan(plan, 'unselectAllWorkspaces')
            floorplan(plan, 'unselectAllWorkspaceComponents')
            floorplan(plan, 'enableWorkspaceComponentSelectionType')
            floorplan(plan, 'selectWorkspaceComponent', id, false, zoom)
          })
        },
      })
    },
    update,
  },
  { selectionType },
  { setUp: 'onceEach' },
)

// Its generations alone have it.
publish({ pageFloorplan })
