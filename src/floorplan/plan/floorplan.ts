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
import { DrawingTexts, type VisibleArea } from './drawingTexts.ts'
import {
  defaultOptions,
  type FloorplanOptions,
  getActionButtonsContainer,
  getGraphics,
  getGraphicsPlan,
  initState,
  isTappable,
  type State,
  signalLoading,
  stateOf,
} from './floorplanState.ts'
import { openFloor } from './openFloor.ts'
import { PanZoom } from './panZoom.ts'
import {
  enableSelectionType,
  findShapeGroup,
  select,
  selectAll,
  selectedIds,
  toggleSelected,
  unselect,
  unselectAll,
  zoomToShape,
} from './selection.ts'
import { resetWorkspaceColor, resetWorkspaceColors, setWorkspaceColor } from './workspaceColors.ts'

/**
 * The scale, in pixels per unit of the drawing, above which the outline of selected rooms grows with the drawing. An
 * outline with a constant width would be covered by the walls, which also grow.
 */
const closeViewScale = 20

/** Creates the elements in which the floor, its buttons and its info box are shown. */
function createContent(element: HTMLElement): void {
  const buttons = div('')
  const box = div('')
  const loadingScreen = div('loadingScreen', div('', locale.msgMobileCommon.floorplanLoadingText), newSpinner())
  element.append(loadingScreen, div('graphics', div('plan'), buttons), box)
  actionButtons(buttons, 'init')
  infoBox(box, 'init')
}

/** Adapts the texts and the outline of selected rooms when the user sees another part of the drawing. */
function onVisibleAreaChange(element: HTMLElement, visibleArea: VisibleArea): void {
  stateOf(element).texts.setVisibleArea(visibleArea)
  const isCloseView = visibleArea.pixelsPerUnit > closeViewScale
  findShapeGroup('workspace')?.classList.toggle('seenClosely', isCloseView)
}

function createState(element: HTMLElement, options: FloorplanOptions, signal: AbortSignal): State {
  const panZoom = new PanZoom(visibleArea => onVisibleAreaChange(element, visibleArea))
  const state: State = {
    options: mergeOptions(defaultOptions, options),
    panZoom,
    loads: trackLoads(signal),
    isLoading: false,
    texts: new DrawingTexts(),
    labelRequests: new AbortController(),
    unlabelledComponents: [],
  }
  if (state.options.allowZoomAndPan) panZoom.listenToGestures(getGraphics(element)!, signal)
  const resizes = new ResizeObserver(() => panZoom.reportVisibleArea())
  resizes.observe(getGraphicsPlan(element)!)
  signal.addEventListener('abort', () => {
    resizes.disconnect()
    state.labelRequests.abort()
  })
  return state
}

/** Selects or unselects the tapped workspace or component, and calls the function that the page has passed for taps. */
function handleTap(element: HTMLElement, target: Element): void {
  const { options, panZoom } = stateOf(element)
  // A component can consist of several shapes, and `target` is only one of them.
  const tappedElement = target.closest('.workspaceFront, .ownName, .workspaceComponent')
  if (!tappedElement || panZoom.wasGesture) return
  const idPrefix = /^\D+/
  const id = Number(tappedElement.id.replace(idPrefix, ''))
  if (tappedElement.matches('.workspaceComponent')) {
    if (options.allowWorkspaceComponentSelection) toggleSelected(element, 'component', id)
    options.onWorkspaceComponentClick?.(id)
  } else {
    if (options.allowWorkspaceSelection) toggleSelected(element, 'workspace', id)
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
      initState(element, signal => {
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
    toggleWorkspace: (element, id: Id) => toggleSelected(element, 'workspace', id),
    selectAllWorkspaces: element => selectAll(element, 'workspace'),
    unselectAllWorkspaces: element => unselectAll(element, 'workspace'),

    selectWorkspaceComponent: (element, id: Id, dontTriggerSelectEvent?: boolean, zoom?: boolean) =>
      select(element, 'component', id, dontTriggerSelectEvent, zoom),
    unselectWorkspaceComponent: (element, id: Id) => unselect(element, 'component', id),
    toggleWorkspaceComponent: (element, id: Id) => toggleSelected(element, 'component', id),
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
    zoomWorkspace: (element, id: Id) => zoomToShape(element, 'workspace', id),
    zoomWorkspaceComponent: (element, id: Id) => zoomToShape(element, 'component', id),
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
