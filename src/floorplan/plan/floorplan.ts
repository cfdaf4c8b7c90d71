/**
 * Shows a floor as the server draws it. The user can move and zoom the drawing, and select workspaces and components.
 * The selection, the colours and the current view are stored only in the drawing's elements, where scripts read them.
 */
import './floorplan.css'
import { childWithClass, div, emptyElement } from '../../components/elements.ts'
import { newSpinner } from '../../components/frame/spinner.ts'
import { registerComponent } from '../../core/component.ts'
import type { Id } from '../../core/ids.ts'
import { locale } from '../../core/locale.ts'
import { mergeOptions } from '../../core/options.ts'
import { getRecord } from '../../core/records.ts'
import { trackLoads } from '../../core/trackLoads.ts'
import { actionButtons } from '../actionButton.ts'
import { infoBox } from '../infoBox.ts'
import { findById } from './drawing.ts'
import {
  defaultOptions,
  type FloorplanOptions,
  getActionButtonsContainer,
  getGraphics,
  getGraphicsPlan,
  isTappable,
  type State,
  signalLoading,
  startLifetime,
  stateOf,
} from './floorplanState.ts'
import { LegibleTexts } from './legibleTexts.ts'
import { openFloor } from './openFloor.ts'
import { PanZoom } from './panZoom.ts'
import {
  enableSelectionType,
  findShapeGroup,
  select,
  selectAll,
  selectedIds,
  toggle,
  unselect,
  unselectAll,
  zoomTo,
} from './selection.ts'
import { resetWorkspaceColor, resetWorkspaceColors, setWorkspaceColor } from './workspaceColors.ts'

/**
 * From this number of pixels per unit of the drawing on, the outline of selected rooms grows with the drawing. With the
 * same width as before, the walls would cover it.
 */
const closeViewScale = 20

/** Creates the elements in which the floor, its buttons and its info box are shown. */
function createContent(element: HTMLElement): void {
  const buttons = div('')
  const box = div('')
  const loadingScreen = div('loadingScreen', div('', locale.msgMobileCommon.floorplanLoadingText), newSpinner())
  element.append(loadingScreen, div('graphics', div('plan'), buttons), box)
  actionButtons(buttons)
  infoBox(box)
}

function createState(element: HTMLElement, options: FloorplanOptions, signal: AbortSignal): State {
  const panZoom = new PanZoom(visibleArea => {
    state.texts.setVisibleArea(visibleArea)
    findShapeGroup('workspace')?.classList.toggle('seenClosely', visibleArea.pixelsPerUnit > closeViewScale)
  })
  const state: State = {
    options: mergeOptions(defaultOptions, options),
    panZoom,
    loads: trackLoads(signal),
    isLoading: false,
    texts: new LegibleTexts(),
    unlabelledComponents: [],
  }
  if (state.options.allowZoomAndPan) panZoom.listenToGestures(getGraphics(element)!, signal)
  const resizes = new ResizeObserver(() => panZoom.reportVisibleArea())
  resizes.observe(getGraphicsPlan(element)!)
  signal.addEventListener('abort', () => {
    resizes.disconnect()
    state.labelRequests?.abort()
  })
  return state
}

/** Selects or unselects the tapped workspace or component, and calls the function that the page has passed for it. */
function handleTap(element: HTMLElement, target: Element): void {
  const { options, panZoom } = stateOf(element)
  // A component can consist of several shapes, so the target may be inside it.
  const tappedElement = target.closest('.workspaceFront, .ownName, .workspaceComponent')
  if (!tappedElement || panZoom.wasGesture) return
  const id = Number(tappedElement.id.replace(/^\D+/, ''))
  if (tappedElement.matches('.workspaceComponent')) {
    if (options.allowWorkspaceComponentSelection) toggle(element, 'component', id)
    options.onWorkspaceComponentClick?.(id)
  } else {
    if (options.allowWorkspaceSelection) toggle(element, 'workspace', id)
    options.onWorkspaceClick?.(id)
  }
}

function showWorkspaceText(workspaceId: Id, isShown?: boolean): void {
  findById(`wsT${workspaceId}`)?.style.setProperty('display', isShown === true ? 'inline' : 'none')
}

export const floorplan = registerComponent(
  'floorplan',
  {
    init(element, options: FloorplanOptions = {}) {
      emptyElement(element)
      createContent(element)
      startLifetime(element, signal => {
        const onClick = (event: MouseEvent) => handleTap(element, event.target as Element)
        getGraphicsPlan(element)!.addEventListener('click', onClick, { signal })
        return createState(element, options, signal)
      })
      element.classList.toggle('movable', stateOf(element).options.allowZoomAndPan)
      element.classList.toggle('takesWorkspaces', isTappable(element, 'workspace'))
      element.classList.toggle('takesComponents', isTappable(element, 'component'))
    },
    open: openFloor,

    selectWorkspace: (element, id: Id, dontTriggerSelectEvent?: boolean, zoom?: boolean) =>
      select(element, 'workspace', id, dontTriggerSelectEvent, zoom),
    unselectWorkspace: (element, id: Id) => unselect(element, 'workspace', id),
    toggleWorkspace: (element, id: Id) => toggle(element, 'workspace', id),
    selectAllWorkspaces: element => selectAll(element, 'workspace'),
    unselectAllWorkspaces: element => unselectAll(element, 'workspace'),

    selectWorkspaceComponent: (element, id: Id, dontTriggerSelectEvent?: boolean, zoom?: boolean) =>
      select(element, 'component', id, dontTriggerSelectEvent, zoom),
    unselectWorkspaceComponent: (element, id: Id) => unselect(element, 'component', id),
    toggleWorkspaceComponent: (element, id: Id) => toggle(element, 'component', id),
    selectAllWorkspaceComponents: element => selectAll(element, 'component'),
    unselectAllWorkspaceComponents: element => unselectAll(element, 'component'),

    enableWorkspaceSelectionType: () => enableSelectionType('workspace'),
    enableWorkspaceComponentSelectionType: () => enableSelectionType('component'),

    setWorkspaceColor,
    resetWorkspaceColor: (_element, id: Id) => resetWorkspaceColor(id),
    resetWorkspaceColors,
    showWorkspaceText: (_element, id: Id, isShown?: boolean) => showWorkspaceText(id, isShown),
    hideWorkspaceTextForAllExcept(element, workspaceIds: readonly Id[]) {
      const shownIds = new Set(workspaceIds.map(String))
      for (const { id } of getRecord(element, 'workspaces') ?? []) showWorkspaceText(id, shownIds.has(String(id)))
    },

    fitBest: element => stateOf(element).panZoom.fitBest(),
    zoomWorkspace: (element, id: Id) => zoomTo(element, 'workspace', id),
    zoomWorkspaceComponent: (element, id: Id) => zoomTo(element, 'component', id),
    signalLoading,
  },
  {
    getFloorId: element => stateOf(element).floorId,
    getNumberOfSelectedWorkspaces: () => selectedIds('workspace').length,
    getSelectedWorkspaceIds: () => selectedIds('workspace'),
    getNumberOfSelectedWorkspaceComponents: () => selectedIds('component').length,
    getSelectedWorkspaceComponentIds: () => selectedIds('component'),
    getGraphics,
    getGraphicsPlan,
    getInfoBox: element => childWithClass(element, 'infoBox'),
    getActionButtonsContainer,
    getActionButtons: element => [
      ...(getActionButtonsContainer(element)?.querySelectorAll(':scope > .actionButton') ?? []),
    ],
  },
  { nullableOptions: Object.keys(defaultOptions) },
)
