/**
 * Loads a floor's drawing and the records of its workspaces and components, and shows them. If something can't be
 * loaded, the rest is shown with a message, and opening the same floor again loads only what is missing.
 */
import { dataSources } from '../../catalogue/dataSources.ts'
import { callServer, fetchList } from '../../catalogue/serverCalls.ts'
import { emptyElement } from '../../components/elements.ts'
import { pageContainer } from '../../components/frame/pageContainer.ts'
import { parseDrawingMarkup } from '../../components/markup.ts'
import { runIfFunction } from '../../core/callbacks.ts'
import { isInitialized } from '../../core/component.ts'
import type { Result } from '../../core/deferred.ts'
import { raise } from '../../core/events.ts'
import { framework } from '../../core/framework.ts'
import { sameId } from '../../core/ids.ts'
import { getRecord, putRecord, removeRecord } from '../../core/records.ts'
import { sendInOrder } from '../../core/sendInOrder.ts'
import { selectionType } from '../floorButtons.ts'
import { setPictureFailure } from '../pictureFailure.ts'
import { addDeskLabels } from './deskLabels.ts'
import { findDrawing, setGroupVisible } from './drawing.ts'
import { getGraphics, getGraphicsPlan, isTappable, signalLoading, stateOf } from './floorplanState.ts'
import { LegibleTexts } from './legibleTexts.ts'
import { addRoomName } from './roomNames.ts'
import { enableSelectionType } from './selection.ts'

declare module '../../core/events.ts' {
  interface Events {
    /** The requests for the floor have ended, and everything that has loaded is shown. Raised again after a retry. */
    floorLoaded: null
  }
}

/** Since framework 1.18, furniture is labelled with the people who sit there. */
const hasDeskLabels = () => framework.atLeast('1.18')

/** Opens a floor. If it is already open, only loads what is missing. */
export function openFloor(element: HTMLElement, floorId: number, onComplete?: () => void): void {
  const state = stateOf(element)
  const isSameFloor = sameId(floorId, state.floorId)
  if (isSameFloor && state.isLoading) return
  if (!isSameFloor) {
    removeFloor(element)
    state.floorId = floorId
  }
  loadMissingParts(element, floorId, onComplete)
}

function removeFloor(element: HTMLElement): void {
  const state = stateOf(element)
  state.labelRequests?.abort()
  state.labelRequests = undefined
  state.unlabelledComponents = []
  state.panZoom.reset()
  removeRecord(element, 'workspaces')
  removeRecord(element, 'components')
  emptyElement(getGraphicsPlan(element)!)
}

/** Sends the requests one after another, and shows the floor when all of them have ended, even if some have failed. */
function loadMissingParts(element: HTMLElement, floorId: number, onComplete?: () => void): void {
  const state = stateOf(element)
  const isLatestLoad = state.loads.start()
  const wasDrawn = findDrawing() !== undefined
  const missingParts = findMissingParts(element)
  if (missingParts.length === 0) {
    labelFurniture(element)
    return
  }
  state.isLoading = true
  setPictureFailure(getGraphics(element)!)
  if (!wasDrawn) signalLoading(element, true)
  const requests = missingParts.map(loadPart => (onEnd: () => void) => {
    if (isLatestLoad()) loadPart(element, floorId, isLatestLoad).done(onEnd, onEnd)
  })
  sendInOrder(requests, () => {
    if (isLatestLoad()) showLoadedParts(element, wasDrawn, onComplete)
  })
}

function findMissingParts(element: HTMLElement): LoadPart[] {
  const missingParts: LoadPart[] = []
  if (!getRecord(element, 'workspaces')) missingParts.push(loadWorkspaces)
  if (!getRecord(element, 'components')) missingParts.push(loadComponents)
  if (!findDrawing()) missingParts.push(loadDrawing)
  return missingParts
}

/** Loads a part of the floor, and stores it unless the user has opened another floor meanwhile. */
type LoadPart = (element: HTMLElement, floorId: number, isLatestLoad: () => boolean) => Result<unknown>

const loadWorkspaces: LoadPart = (element, floorId, isLatestLoad) =>
  fetchList(dataSources.floor.workspaces.infos.get, floorId, undefined).done(infos => {
    if (isLatestLoad()) putRecord(element, 'workspaces', infos)
  })

const loadComponents: LoadPart = (element, floorId, isLatestLoad) => {
  const query = hasDeskLabels() ? { includeAttributes: 'true' } : undefined
  return fetchList(dataSources.floor.workspaces.components.infos.get, floorId, query).done(infos => {
    if (isLatestLoad()) putRecord(element, 'components', infos)
  })
}

const loadDrawing: LoadPart = (element, floorId, isLatestLoad) => {
  const query = { incWsComps: 'true', incFlComps: 'true' }
  return callServer(dataSources.floor.graphics.get, floorId, query).done(markup => {
    if (isLatestLoad()) stateOf(element).drawingMarkup = markup
  })
}

function showLoadedParts(element: HTMLElement, wasDrawn: boolean, onComplete?: () => void): void {
  const state = stateOf(element)
  state.isLoading = false
  if (!wasDrawn) showDrawing(element)
  for (const workspace of getRecord(element, 'workspaces') ?? []) {
    addRoomName(workspace, state.texts, matrix => state.panZoom.isMirrored(matrix))
  }
  labelFurniture(element)
  raise(element, 'floorLoaded')
  runIfFunction(onComplete)
}

/** Inserts the drawing. If it couldn't be loaded, this only ends the loading state. */
function showDrawing(element: HTMLElement): void {
  const state = stateOf(element)
  const plan = getGraphicsPlan(element)!
  const markup = state.drawingMarkup ?? ''
  state.drawingMarkup = undefined
  plan.replaceChildren(parseDrawingMarkup(markup, '#svgDrawing', findRootsWithIds()))
  setGroupVisible('floorCompOutlinesGroup', false)
  if (isTappable(element, 'component')) enableSelectionType(selectionType())
  state.texts = new LegibleTexts()
  signalLoading(element, false)
  const hasStyleSheet = /<style\b/i.test(markup)
  markTransparentShapes(plan, hasStyleSheet)
  state.panZoom.storeInitialView()
}

/**
 * Returns the document and the headers and footers of pages that aren't shown. These are outside the document for now,
 * but their ids must remain unique when they return.
 */
function findRootsWithIds(): ParentNode[] {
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
function markTransparentShapes(plan: HTMLElement, hasStyleSheet: boolean): void {
  const shapes = [...plan.querySelectorAll<SVGElement>('.workspaceFront, .workspaceComponent')]
  // `getComputedStyle` is slow, and only needed with a style sheet: the browser calculates the styles of the whole
  // floor.
  const opacityOf = (shape: SVGElement) =>
    hasStyleSheet ? getComputedStyle(shape).opacity : shape.style.opacity || shape.getAttribute('opacity')
  // All opacities are read before the first class changes. Otherwise, the styles would be calculated for each shape.
  const transparentShapes = shapes.filter(shape => Number.parseFloat(opacityOf(shape) ?? '') === 0)
  for (const shape of transparentShapes) shape.classList.add('unpainted')
}

/** Labels the furniture. If that was done before, only labels those pieces again whose people couldn't be loaded. */
function labelFurniture(element: HTMLElement): void {
  const state = stateOf(element)
  const components = state.labelRequests ? state.unlabelledComponents : getRecord(element, 'components')
  state.unlabelledComponents = []
  updateFailureMessage(element)
  if (!hasDeskLabels() || !components || !findDrawing()) return
  state.labelRequests ??= new AbortController()
  addDeskLabels(components, state.texts, state.labelRequests.signal, component => {
    state.unlabelledComponents.push(component)
    const isFirstFailure = state.unlabelledComponents.length === 1
    if (isFirstFailure) updateFailureMessage(element)
  })
}

/** Shows a message if the drawing, or anything that should be written on it, is missing. */
function updateFailureMessage(element: HTMLElement): void {
  const { floorId, unlabelledComponents } = stateOf(element)
  const isDrawn = findDrawing() !== undefined
  const hasRecords = getRecord(element, 'workspaces') !== undefined && getRecord(element, 'components') !== undefined
  const isComplete = isDrawn && hasRecords && unlabelledComponents.length === 0
  const retry = () => openFloor(element, floorId!)
  setPictureFailure(getGraphics(element)!, isComplete ? null : retry, isDrawn)
}
