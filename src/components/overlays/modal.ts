/**
 * A window over everything: it is dragged by its header with the mouse, fills the viewport when it is maximised, and can
 * open further modals above itself.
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
import { layoutEdges, moveBy, pin, type Size, shiftIntoReach, shiftIntoSight, viewportSize } from './modalPlace.ts'
import {
  activateWindow,
  addWindowBox,
  closeWindow,
  content,
  newHeaderIcon,
  newWindowButton,
  removeWindow,
  updateWindows,
  windowBoxOf,
} from './windows.ts'

declare module '../../core/events.ts' {
  interface Events {
    /** The modal begins to close. */
    closing: null
    /** Raised on the container: one of its modals has left the document. */
    modalClosed: null
    /** The window was moved, maximised or restored, or the browser's window has another size. */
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
  /** With a label or an icon, an empty label too, the window has a header. */
  headerLabel?: Content
  headerIconUrl?: string
  /** The label is markup. Elements are taken as they are in any case. */
  forceAppendHeaderLabel?: boolean
  closeButton?: boolean
  maximizeButton?: boolean
  moveable?: boolean
  /** What drags the window: its header, or an element. */
  moveHandler?: 'header' | Elements
}

interface State {
  life: AbortSignal
  /** In which the window has its place. */
  viewport: Size
  moveHandler?: HTMLElement
  /** The window's place and size while it is maximised. */
  styleBefore?: string
}

const { startLife, stateOf } = componentState<State>('modal')

export const modal = registerComponent(
  'modal',
  {
    init(element, options: ModalOptions = {}) {
      const { id, styleClass, moveable = true, moveHandler = 'header' } = options
      element.id = id || generateElementId('modal__')
      element.setAttribute('data-role', 'modal')
      if (styleClass) element.className = styleClass
      element.classList.add('onOpen', 'modal')
      startLife(element, life => {
        window.addEventListener('resize', () => followViewport(element), { signal: life })
        return { life, viewport: viewportSize(element) }
      })

      const header = newHeader(element, options)
      const box = addWindowBox(element, header?.querySelector('.label')?.textContent)
      setSize(box, options)
      box.classList.toggle('hasHeader', header !== null)
      if (header) box.append(header)
      box.append(div('content'))
      if (!header) box.append(...newButtons(element, options))
      const loadingScreen = div('windowLoadingScreen', newSpinner())
      loadingScreen.firstElementChild!.classList.add('figure')
      loadingScreen.hidden = true
      box.append(loadingScreen)

      if (moveable) {
        box.classList.add('onOpen')
        box.addEventListener('animationend', ({ target }) => {
          if (target === box && !isMaximized(element)) pin(box)
        })
        if (moveHandler !== 'header') modal(element, 'setMoveHandler', moveHandler)
        else if (header) {
          header.classList.add('moveHandler')
          modal(element, 'setMoveHandler', header)
        }
      }
      activateWindow(element)
    },
    /** Covers the window while what it shows is on its way; anything but true uncovers it. */
    loading(element, enabled?: boolean) {
      const box = windowBoxOf(element)
      const screen = childWithClass(box, 'windowLoadingScreen')!
      screen.hidden = enabled !== true
      box.ariaBusy = String(enabled === true)
      // First, so that a field in the window saves what was typed.
      if (enabled === true && box.contains(document.activeElement)) box.focus()
      for (const part of box.children) if (part !== screen) part.toggleAttribute('inert', enabled === true)
    },
    bringToFront(element) {
      if (element.nextElementSibling) element.parentElement!.append(element)
      updateWindows()
    },
    setMoveHandler(element, moveHandler: Elements) {
      const [handle] = elementsOf(moveHandler)
      if (!handle) return
      stateOf(element).moveHandler = handle
      handle.addEventListener('mousedown', event => startDrag(element, event), { signal: stateOf(element).life })
    },
    maximize(element) {
      const box = windowBoxOf(element)
      if (isMaximized(element)) return
      stateOf(element).styleBefore = box.style.cssText
      box.classList.add('maximized')
      box.style.cssText = 'inset: 0; width: auto; height: auto; max-width: none; max-height: none; margin: 0'
      raise(element, 'modalwindowresize')
    },
    unmaximize(element) {
      if (!isMaximized(element)) return
      const box = windowBoxOf(element)
      box.classList.remove('maximized')
      box.style.cssText = stateOf(element).styleBefore ?? ''
      keepInSight(element)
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
    setUp: 'always',
    takesNull: ['closeButton', 'maximizeButton', 'moveable', 'moveHandler'],
    destroy: false,
    values: { content },
  },
)

function isMaximized(element: HTMLElement): boolean {
  return windowBoxOf(element).classList.contains('maximized')
}

/** Opens a modal in the element, or above all others. */
export function newModal(appendTo?: Elements, options?: ModalOptions): HTMLElement {
  const element = document.createElement('div')
  const parent = appendTo ? elementsOf(appendTo)[0] : getDefaultModalContainer(true)
  parent?.append(element)
  modal(element, options)
  return element
}

/** Opens a modal above the one that the element is in. */
export function newModalInClosestModal(anchor?: Elements, options?: ModalOptions): HTMLElement {
  return newModal(getOrCreateClosestModalContainer(anchor), options)
}

function setSize(box: HTMLElement, { width, maxWidth, height, maxHeight }: ModalOptions): void {
  if (width) box.style.width = width
  if (height) box.style.height = height
  if (maxWidth) box.style.maxWidth = `min(100%, ${maxWidth})`
  if (maxHeight) box.style.maxHeight = `min(100%, ${maxHeight})`
}

function startDrag(element: HTMLElement, { pageX, pageY }: MouseEvent): void {
  if (isMaximized(element)) return
  const drag = new AbortController()
  const { signal } = drag
  stateOf(element).life.addEventListener('abort', () => drag.abort(), { signal })
  let [x, y] = [pageX, pageY]
  document.addEventListener(
    'mousemove',
    event => {
      moveBy(windowBoxOf(element), [event.pageX - x, event.pageY - y])
      ;[x, y] = [event.pageX, event.pageY]
    },
    { signal },
  )
  const end = () => {
    drag.abort()
    bringIntoReach(element)
  }
  document.addEventListener('mouseup', end, { signal })
}

function bringIntoReach(element: HTMLElement): void {
  const { left, top, right, bottom } = stateOf(element).moveHandler!.getBoundingClientRect()
  // The window's place begins within the borders.
  const { clientLeft: x, clientTop: y } = element
  const edges = { left: left - x, top: top - y, right: right - x, bottom: bottom - y }
  moveBy(windowBoxOf(element), shiftIntoReach(edges, viewportSize(element)))
  raise(element, 'modalwindowresize')
}

function followViewport(element: HTMLElement): void {
  if (!isMaximized(element)) keepInSight(element)
  if (stateOf(element).moveHandler) bringIntoReach(element)
}

function keepInSight(element: HTMLElement): void {
  const state = stateOf(element)
  const former = state.viewport
  state.viewport = viewportSize(element)
  moveBy(windowBoxOf(element), shiftIntoSight(layoutEdges(windowBoxOf(element)), former, state.viewport))
}

function newHeader(element: HTMLElement, options: ModalOptions): HTMLElement | null {
  const { headerIconUrl, headerLabel, forceAppendHeaderLabel } = options
  if (headerIconUrl == null && headerLabel == null) return null
  const header = div('header')
  if (headerIconUrl) {
    header.classList.add('hasIcon')
    header.append(newHeaderIcon(headerIconUrl))
  }
  if (headerLabel != null) {
    const isMarkup = forceAppendHeaderLabel === true && typeof headerLabel === 'string'
    header.append(div('label', ...toNodes(isMarkup ? parseFormattedText(headerLabel) : headerLabel)))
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
