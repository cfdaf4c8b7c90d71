/**
 * A modal: a window above all pages. The user can maximise it, and move it by dragging its header with the mouse. Other
 * modals can open above it.
 */
import './modal.css'
import { type Elements, elementsOf, registerComponent } from '../../core/component.ts'
import { componentState } from '../../core/componentState.ts'
import { raise } from '../../core/events.ts'
import { generateElementId } from '../../core/siblings.ts'
import { type Content, childWithClass, div, toNodes } from '../elements.ts'
import { newSpinner } from '../frame/spinner.ts'
import { parseFormattedText } from '../markup.ts'
import { getDefaultModalContainer, getOrCreateClosestModalContainer, modalContainer } from './modalContainer.ts'
import {
  edgesWithinBorders,
  layoutEdges,
  moveBy,
  offsetIntoReach,
  offsetIntoView,
  type Size,
  switchToPixelCoordinates,
  viewportSize,
} from './modalPosition.ts'
import { content, newHeaderIcon, newWindowBox, newWindowButton, windowBoxOf } from './windowParts.ts'
import { activateTopmostWindow, closeWindow, openWindow, removeWindow } from './windows.ts'

declare module '../../core/events.ts' {
  interface Events {
    /** The modal is about to close. */
    closing: null
    /** Raised on a modal's container when the modal has been removed from the document. */
    modalClosed: null
    /** The user has moved, maximised or restored the modal, or the browser's window has changed its size. */
    modalwindowresize: null
  }
}

export interface ModalOptions {
  id?: string
  styleClass?: string
  width?: string
  maxWidth?: string
  height?: string
  maxHeight?: string
  /** The title in the header. Without `headerLabel` and `headerIconUrl`, the modal has no header. */
  headerLabel?: Content
  headerIconUrl?: string
  /** Whether a string in `headerLabel` is markup. By default, it is text. */
  forceAppendHeaderLabel?: boolean
  closeButton?: boolean
  maximizeButton?: boolean
  moveable?: boolean
  /** The element with which the user drags the window. By default, this is the header. */
  moveHandler?: 'header' | Elements
}

interface State {
  signal: AbortSignal
  /** The size of the viewport when the window's position was last adjusted to it. */
  viewport: Size
  /** The element with which the user drags the window. */
  dragHandle?: HTMLElement
  /** The inline style that the window had before it was maximised. */
  previousStyle?: string
}

const { initState, stateOf } = componentState<State>('modal')

export const modal = registerComponent(
  'modal',
  {
    init(element, options: ModalOptions = {}) {
      const { id, styleClass, moveable = true, moveHandler: dragHandle = 'header' } = options
      element.id = id || generateElementId('modal__')
      element.setAttribute('data-role', 'modal')
      if (styleClass) element.className = styleClass
      element.classList.add('onOpen', 'modal')
      initState(element, signal => {
        window.addEventListener('resize', () => adjustToViewport(element), { signal })
        return { signal, viewport: viewportSize(element) }
      })
      element.append(newBox(element, options))
      if (moveable) makeMoveable(element, dragHandle)
      openWindow(element)
    },
    /** Covers the window and makes it inert while its content is being loaded. Any value except true uncovers it. */
    loading(element, enabled?: boolean) {
      const isLoading = enabled === true
      const box = windowBoxOf(element)
      const loadingScreen = childWithClass(box, 'windowLoadingScreen')!
      loadingScreen.hidden = !isLoading
      box.ariaBusy = String(isLoading)
      // A field saves its text when it loses the focus. That has to happen before the field becomes inert.
      if (isLoading && box.contains(document.activeElement)) box.focus()
      for (const part of box.children) if (part !== loadingScreen) part.toggleAttribute('inert', isLoading)
    },
    bringToFront(element) {
      if (element.nextElementSibling) element.parentElement!.append(element)
      activateTopmostWindow()
    },
    setMoveHandler: setDragHandle,
    maximize(element) {
      if (isMaximized(element)) return
      const box = windowBoxOf(element)
      stateOf(element).previousStyle = box.style.cssText
      box.classList.add('maximized')
      box.style.cssText = 'inset: 0; width: auto; height: auto; max-width: none; max-height: none; margin: 0'
      raise(element, 'modalwindowresize')
    },
    unmaximize(element) {
      if (!isMaximized(element)) return
      const box = windowBoxOf(element)
      box.classList.remove('maximized')
      box.style.cssText = stateOf(element).previousStyle ?? ''
      keepInView(element)
      raise(element, 'modalwindowresize')
    },
    toggleMaximize(element) {
      modal(element, isMaximized(element) ? 'unmaximize' : 'maximize')
    },
    close(element) {
      closeWindow(element, () => {
        raise(element, 'closing')
        const container = element.parentElement
        removeWindow(element)
        if (container?.getAttribute('data-role') !== 'modalContainer') return
        raise(container, 'modalClosed')
        if (modalContainer(container, 'getModals')?.length === 0) container.remove()
      })
    },
  },
  { isMaximized },
  {
    runInit: 'always',
    nullableOptions: ['closeButton', 'maximizeButton', 'moveable', 'moveHandler'],
    destroy: false,
    values: { content },
  },
)

function isMaximized(element: HTMLElement): boolean {
  return windowBoxOf(element).classList.contains('maximized')
}

/** Opens a modal in the given element, or above all pages if `appendTo` is missing. */
export function newModal(appendTo?: Elements, options?: ModalOptions): HTMLElement {
  const element = document.createElement('div')
  const parent = appendTo ? elementsOf(appendTo)[0] : getDefaultModalContainer(true)
  parent?.append(element)
  modal(element, 'init', options)
  return element
}

/** Opens a modal above the modal that contains the element `anchor` or, if no modal contains it, above all pages. */
export function newModalInClosestModal(anchor?: Elements, options?: ModalOptions): HTMLElement {
  return newModal(getOrCreateClosestModalContainer(anchor), options)
}

function newBox(element: HTMLElement, options: ModalOptions): HTMLElement {
  const header = newHeader(element, options)
  const title = header?.querySelector('.label')?.textContent
  const box = newWindowBox(title)
  setSize(box, options)
  box.classList.toggle('hasHeader', header !== null)
  if (header) box.append(header)
  box.append(div('content'))
  if (!header) box.append(...newButtons(element, options))
  box.append(newLoadingScreen())
  return box
}

function setSize(box: HTMLElement, { width, maxWidth, height, maxHeight }: ModalOptions): void {
  if (width) box.style.width = width
  if (height) box.style.height = height
  if (maxWidth) box.style.maxWidth = `min(100%, ${maxWidth})`
  if (maxHeight) box.style.maxHeight = `min(100%, ${maxHeight})`
}

/** Returns null if the modal has neither a header label nor an icon. Its buttons are then directly in the box. */
function newHeader(element: HTMLElement, options: ModalOptions): HTMLElement | null {
  const { headerIconUrl, headerLabel, forceAppendHeaderLabel: allowsMarkup } = options
  if (headerIconUrl == null && headerLabel == null) return null
  const header = div('header')
  if (headerIconUrl) {
    header.classList.add('hasIcon')
    header.append(newHeaderIcon(headerIconUrl))
  }
  if (headerLabel != null) {
    const isMarkup = allowsMarkup === true && typeof headerLabel === 'string'
    const label = isMarkup ? parseFormattedText(headerLabel) : headerLabel
    header.append(div('label', ...toNodes(label)))
  }
  header.append(...newButtons(element, options))
  return header
}

function newButtons(element: HTMLElement, { closeButton = true, maximizeButton = true }: ModalOptions): HTMLElement[] {
  const buttons = []
  if (closeButton) buttons.push(newWindowButton('close', () => modal(element, 'close')))
  if (maximizeButton) buttons.push(newWindowButton('maximize', () => modal(element, 'toggleMaximize')))
  return buttons
}

function newLoadingScreen(): HTMLElement {
  const spinner = newSpinner()
  spinner.classList.add('figure')
  const loadingScreen = div('windowLoadingScreen', spinner)
  loadingScreen.hidden = true
  return loadingScreen
}

function makeMoveable(element: HTMLElement, dragHandle: 'header' | Elements): void {
  const box = windowBoxOf(element)
  playOpeningAnimation(box, () => {
    if (!isMaximized(element)) switchToPixelCoordinates(box)
  })
  if (dragHandle === 'header') {
    const header = childWithClass(box, 'header')
    header?.classList.add('moveHandler')
    setDragHandle(element, header)
  } else setDragHandle(element, dragHandle)
}

function playOpeningAnimation(box: HTMLElement, onEnd: () => void): void {
  box.classList.add('onOpen')
  box.addEventListener('animationend', ({ target }) => {
    const isOpeningAnimation = target === box
    if (isOpeningAnimation) onEnd()
  })
}

function setDragHandle(element: HTMLElement, handleElements: Elements): void {
  const [dragHandle] = elementsOf(handleElements)
  if (!dragHandle) return
  const state = stateOf(element)
  state.dragHandle = dragHandle
  dragHandle.addEventListener('mousedown', event => startDrag(element, event), { signal: state.signal })
}

function startDrag(element: HTMLElement, { pageX, pageY }: MouseEvent): void {
  if (isMaximized(element)) return
  const drag = new AbortController()
  let previousPosition = { x: pageX, y: pageY }
  const onMouseMove = ({ pageX: x, pageY: y }: MouseEvent) => {
    moveBy(windowBoxOf(element), { x: x - previousPosition.x, y: y - previousPosition.y })
    previousPosition = { x, y }
  }
  const onMouseUp = () => {
    drag.abort()
    keepHandleInReach(element)
  }
  const { signal } = drag
  document.addEventListener('mousemove', onMouseMove, { signal })
  document.addEventListener('mouseup', onMouseUp, { signal })
  // The modal may be closed during the drag.
  stateOf(element).signal.addEventListener('abort', () => drag.abort(), { signal })
}

/** Moves the window back if the handle with which the user drags it has left the viewport. */
function keepHandleInReach(element: HTMLElement): void {
  const handleEdges = edgesWithinBorders(element, stateOf(element).dragHandle!)
  moveBy(windowBoxOf(element), offsetIntoReach(handleEdges, viewportSize(element)))
  raise(element, 'modalwindowresize')
}

function adjustToViewport(element: HTMLElement): void {
  if (!isMaximized(element)) keepInView(element)
  if (stateOf(element).dragHandle) keepHandleInReach(element)
}

/** Moves the window if the viewport has become too small for its position. */
function keepInView(element: HTMLElement): void {
  const state = stateOf(element)
  const previousViewport = state.viewport
  state.viewport = viewportSize(element)
  const box = windowBoxOf(element)
  moveBy(box, offsetIntoView(layoutEdges(box), previousViewport, state.viewport))
}
