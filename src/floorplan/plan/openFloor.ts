/**
 * Loads a floor's drawing and the records of its workspaces and components, and shows them. If something can't be
 * loaded, the rest is shown with a message, and opening the same floor again loads only what is missing.
 */
import { dataSources } from '../../catalogue/dataSources.ts'
import type { ComponentInfo } from '../../catalogue/records.ts'
import { callServer, fetchList } from '../../catalogue/serverCalls.ts'
import { emptyElement } from '../../components/elements.ts'
import { pageContainer } from '../../components/frame/pageContainer.ts'
import { removeLoadFailure } from '../../components/loadFailure.ts'
import { parseDrawingMarkup } from '../../components/markup.ts'
import { runIfFunction } from '../../core/callbacks.ts'
import { isInitialized } from '../../core/component.ts'
import { failedResult, type Result } from '../../core/deferred.ts'
import { raise } from '../../core/events.ts'
import { framework } from '../../core/framework.ts'
import { sameId } from '../../core/ids.ts'
import { getRecord, putRecord, removeRecord } from '../../core/records.ts'
import { sendInOrder } from '../../core/sendInOrder.ts'
import type { Load } from '../../core/trackLoads.ts'
import { selectionType } from '../floorButtons.ts'
import { setPictureFailure } from '../pictureFailure.ts'
import { addDeskLabels } from './deskLabels.ts'
import { findDrawing } from './drawing.ts'
import { DrawingTexts } from './drawingTexts.ts'
import { getGraphics, getGraphicsPlan, isTappable, signalLoading, stateOf } from './floorplanState.ts'
import { addRoomName } from './roomNames.ts'
import { enableSelectionType, hideFloorComponents } from './selection.ts'

declare module '../../core/events.ts' {
  interface Events {
    /** The requests for the floor have ended, and everything that has loaded is shown. Raised again after a retry. */
    floorLoaded: null
  }
}

/** Since framework 1.18, furniture is labelled with the people who sit there. */
const hasDeskLabels = () => framework.atLeast('1.18')

/** Opens a floor. If the floor is already open, only loads what couldn't be loaded before. */
export function openFloor(element: HTMLElement, floorId: number, onComplete?: () => void): void {
  const state = stateOf(element)
  const isSameFloor = sameId(floorId, state.floorId)
  if (isSameFloor && state.isLoading) return
  if (!isSameFloor) {
    removeFloor(element)
    state.floorId = floorId
  }
  const missingParts = findMissingParts(element)
  if (missingParts.length > 0) loadParts(missingParts, element, floorId, onComplete)
  else loadMissingLabels(element)
}

function removeFloor(element: HTMLElement): void {
  const state = stateOf(element)
  state.labelRequests.abort()
  state.labelRequests = new AbortController()
  state.unlabelledComponents = []
  state.drawingMarkup = undefined
  state.panZoom.reset()
  removeRecord(element, 'workspaces')
  removeRecord(element, 'components')
  emptyElement(getGraphicsPlan(element)!)
}

/** Loads parts of the floor, and then shows everything that has loaded, even if some requests have failed. */
function loadParts(parts: LoadPart[], element: HTMLElement, floorId: number, onComplete?: () => void): void {
  const state = stateOf(element)
  const needsDrawing = parts.includes(loadDrawing)
  state.isLoading = true
  removeLoadFailure(getGraphics(element)!)
  if (needsDrawing) signalLoading(element, true)

  const load = state.loads.start()
  const requestFunctions = parts.map(
    loadPart => () => (load.isOutdated ? cancelledRequest : loadPart(element, floorId, load)),
  )
  sendInOrder(requestFunctions).done(() => {
    if (load.isOutdated) return
    state.isLoading = false
    if (needsDrawing) showDrawing(element)
    showNamesAndLabels(element)
    raise(element, 'floorLoaded')
    runIfFunction(onComplete)
  })
}

/** The result for parts that are no longer requested, because the user has opened another floor meanwhile. */
const cancelledRequest = failedResult('Another floor was opened.')

/** Returns the functions that load what the plan doesn't have yet. */
function findMissingParts(element: HTMLElement): LoadPart[] {
  const missingParts: LoadPart[] = []
  if (!getRecord(element, 'workspaces')) missingParts.push(loadWorkspaces)
  if (!getRecord(element, 'components')) missingParts.push(loadComponents)
  if (!findDrawing()) missingParts.push(loadDrawing)
  return missingParts
}

/** Loads a part of the floor, and stores it unless the load is outdated because the user has opened another floor. */
type LoadPart = (element: HTMLElement, floorId: number, load: Load) => Result<unknown>

const loadWorkspaces: LoadPart = (element, floorId, load) =>
  fetchList(dataSources.floor.workspaces.infos.get, floorId, undefined).done(infos => {
    if (!load.isOutdated) putRecord(element, 'workspaces', infos)
  })

const loadComponents: LoadPart = (element, floorId, load) => {
  const query = hasDeskLabels() ? { includeAttributes: 'true' } : undefined
  return fetchList(dataSources.floor.workspaces.components.infos.get, floorId, query).done(infos => {
    if (load.isOutdated) return
    putRecord(element, 'components', infos)
    if (hasDeskLabels()) stateOf(element).unlabelledComponents = infos
  })
}

const loadDrawing: LoadPart = (element, floorId, load) => {
  const query = { incWsComps: 'true', incFlComps: 'true' }
  return callServer(dataSources.floor.graphics.get, floorId, query).done(markup => {
    if (!load.isOutdated) stateOf(element).drawingMarkup = markup
  })
}

function showNamesAndLabels(element: HTMLElement): void {
  const state = stateOf(element)
  for (const workspace of getRecord(element, 'workspaces') ?? []) addRoomName(workspace, state)
  loadMissingLabels(element)
}

/** Inserts the drawing and hides the loading screen. If the drawing couldn't be loaded, the plan is empty. */
function showDrawing(element: HTMLElement): void {
  const state = stateOf(element)
  const plan = getGraphicsPlan(element)!
  const markup = state.drawingMarkup ?? ''
  state.drawingMarkup = undefined
  const pageRoots = getDocumentAndDetachedParts()
  plan.replaceChildren(parseDrawingMarkup(markup, '#svgDrawing', pageRoots))
  hideUnselectableShapes(element)
  state.texts = new DrawingTexts()
  signalLoading(element, false)
  const hasStyleSheet = /<style\b/i.test(markup)
  markTransparentShapes(plan, hasStyleSheet ? readComputedOpacity : readOwnOpacity)
  state.panZoom.storeInitialView()
}

/** Hides what the user can't select at the moment: either the workspaces or the components. */
function hideUnselectableShapes(element: HTMLElement): void {
  hideFloorComponents()
  if (isTappable(element, 'component')) enableSelectionType(selectionType())
}

/**
 * Returns the document, and the stored headers and footers of hidden pages, which are outside the document until their
 * page is opened. Together, they contain all elements whose ids must not occur in the drawing.
 */
function getDocumentAndDetachedParts(): ParentNode[] {
  const container = document.querySelector('[data-role="pageContainer"]')
  // An organisation's own page can have a container that is set up later, or never.
  if (!isInitialized(container)) return [document]
  const headers = pageContainer(container, 'getStoredPageHeaders') ?? {}
  const footers = pageContainer(container, 'getStoredPageFooters') ?? {}
  return [document, ...Object.values(headers), ...Object.values(footers)]
}

/**
 * Keeps the browser from painting shapes that are completely transparent. Thousands of them would make the drawing slow
 * to move.
 */
function markTransparentShapes(plan: HTMLElement, readOpacity: (shape: SVGElement) => number): void {
  const shapes = [...plan.querySelectorAll<SVGElement>('.workspaceFront, .workspaceComponent')]
  // All opacities are read before the first class changes. Otherwise, the browser would calculate the styles again for
  // each shape.
  const transparentShapes = shapes.filter(shape => readOpacity(shape) === 0)
  for (const shape of transparentShapes) shape.classList.add('unpainted')
}

/** Reads the opacity from the shape's attributes, which is much faster than `getComputedStyle`. */
const readOwnOpacity = (shape: SVGElement) =>
  Number.parseFloat(shape.style.opacity || (shape.getAttribute('opacity') ?? ''))

const readComputedOpacity = (shape: SVGElement) => Number.parseFloat(getComputedStyle(shape).opacity)

/** Requests the labels of all furniture that has none. A later call retries the requests that have failed. */
function loadMissingLabels(element: HTMLElement): void {
  const state = stateOf(element)
  if (findDrawing()) {
    const componentsToLabel = state.unlabelledComponents
    state.unlabelledComponents = []
    const onFailure = (component: ComponentInfo) => reportMissingLabel(element, component)
    addDeskLabels(componentsToLabel, state.texts, state.labelRequests.signal, onFailure)
  }
  updateFailureMessage(element)
}

function reportMissingLabel(element: HTMLElement, component: ComponentInfo): void {
  const { unlabelledComponents } = stateOf(element)
  unlabelledComponents.push(component)
  const isFirstFailure = unlabelledComponents.length === 1
  if (isFirstFailure) updateFailureMessage(element)
}

/** Shows a message if the drawing, or a name or label on it, couldn't be loaded. Otherwise, removes the message. */
function updateFailureMessage(element: HTMLElement): void {
  const { floorId, unlabelledComponents } = stateOf(element)
  const isDrawn = findDrawing() !== undefined
  const hasRecords = getRecord(element, 'workspaces') !== undefined && getRecord(element, 'components') !== undefined
  const isComplete = isDrawn && hasRecords && unlabelledComponents.length === 0
  const retry = () => openFloor(element, floorId!)
  setPictureFailure(getGraphics(element)!, isComplete ? null : retry, isDrawn)
}
