/** The private state of the floor plan, and functions that find the parts of its element. */
import type { ComponentInfo, FloorWorkspaceInfo } from '../../catalogue/records.ts'
import { childWithClass } from '../../components/elements.ts'
import { componentState } from '../../core/componentState.ts'
import type { LoadTracker } from '../../core/trackLoads.ts'
import type { SelectionType } from '../floorButtons.ts'
import type { DrawingTexts } from './drawingTexts.ts'
import type { PanZoom } from './panZoom.ts'

declare module '../../core/records.ts' {
  interface ElementRecords {
    /** The workspaces on the shown floor, in the server's order. */
    workspaces: FloorWorkspaceInfo[]
    /** The furniture and equipment on the shown floor, in the server's order. */
    components: ComponentInfo[]
  }
}

export const defaultOptions = {
  allowZoomAndPan: true,
  allowWorkspaceSelection: true,
  allowWorkspaceComponentSelection: true,
}

export interface FloorplanOptions extends Partial<typeof defaultOptions> {
  onWorkspaceClick?: (workspaceId: number) => void
  onWorkspaceComponentClick?: (componentId: number) => void
}

export interface State {
  readonly options: typeof defaultOptions & FloorplanOptions
  readonly panZoom: PanZoom
  readonly loads: LoadTracker
  floorId?: number | undefined
  isLoading: boolean
  /** The markup of the floor's drawing, from the server's response until it is inserted. */
  drawingMarkup?: string | undefined
  /** The names of the rooms and the labels of the furniture. */
  texts: DrawingTexts
  /** Cancels the requests for the labels of the furniture. */
  labelRequests: AbortController
  /** The furniture whose label hasn't been requested yet, or couldn't be loaded. */
  unlabelledComponents: ComponentInfo[]
}

export const { initState, stateOf } = componentState<State>('floorplan')

/**
 * Whether a tap on a workspace or component has an effect: it either selects the workspace or component, or runs a
 * callback of the host page.
 */
export function isTappable(element: Element, type: SelectionType): boolean {
  const { options } = stateOf(element)
  return type === 'workspace'
    ? options.allowWorkspaceSelection || options.onWorkspaceClick !== undefined
    : options.allowWorkspaceComponentSelection || options.onWorkspaceComponentClick !== undefined
}

export const getGraphics = (element: Element) => childWithClass(element, 'graphics')

/** Returns the element that contains the drawing. */
export const getGraphicsPlan = (element: Element) => element.querySelector<HTMLElement>(':scope > .graphics > .plan')

export const getActionButtonsContainer = (element: Element) =>
  element.querySelector<HTMLElement>(':scope > .graphics > .actionButtons')

export function signalLoading(element: Element, isLoading?: boolean): void {
  element.classList.toggle('loading', isLoading === true)
}
