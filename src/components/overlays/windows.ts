/**
 * Manages the open windows, which are popups and modals. The active window is the topmost one. It has the focus, and
 * Escape or the phone's back button closes it. Everything beneath it is inert, except for the elements that belong to the
 * organisation. The topmost window is the last visible window in the document. A popup on a hidden page isn't visible.
 */
import { findComponent } from '../../core/component.ts'
import { componentState } from '../../core/componentState.ts'
import { listen, raise } from '../../core/events.ts'
import { bridge } from '../../platform/bridge.ts'
import { removeElement } from '../elements.ts'
import type { pageContainer } from '../frame/pageContainer.ts'
import { windowBoxOf } from './windowParts.ts'

declare module '../../core/events.ts' {
  interface Events {
    /** A window or a dialog is about to be removed from the document. Its content can still be read. */
    closed: null
  }
}

interface WindowState {
  /** The element that had the focus before the window was shown. It gets the focus back when the window closes. */
  opener: Element | null
  /** Called when the user presses Escape or the back button. By default, the close button is clicked. */
  onBack?: (element: HTMLElement) => void
  isClosing?: boolean
}

const { initState, stateOf, hasState } = componentState<WindowState>('window')

const findWindows = () =>
  [...document.querySelectorAll<HTMLElement>('[data-role="popup"], [data-role="modal"]')].filter(hasState)

const findTopmostWindow = () => findWindows().filter(isWindowVisible).at(-1)

const isWindowVisible = (element: HTMLElement) =>
  !element.hidden && element.style.display !== 'none' && isOnCurrentPage(element)

/** Whether the element is on the current page, or outside of all pages, as modals are. */
export function isOnCurrentPage(element: Element): boolean {
  const page = element.closest('[data-role="page"]')
  return !page || page === findCurrentPage()
}

/** Returns the current page. During a page change, this is the new page. */
export function findCurrentPage(): HTMLElement | null {
  const containers = document.querySelectorAll('body > [data-role="pageContainer"]')
  return findComponent<typeof pageContainer>('pageContainer')?.(containers, 'getIncomingPage') ?? null
}

/** Returns the element in which popups open now: the topmost modal or, if no modal is open, the current page. */
export function findPopupContainer(): HTMLElement | null {
  const modals = findWindows().filter(element => element.matches('[data-role="modal"]'))
  const openModals = modals.filter(element => isWindowVisible(element) && !isClosing(element))
  return openModals.at(-1) ?? findCurrentPage()
}

/** Whether the window is closing, or is inside another window that is closing. */
function isClosing(element: HTMLElement): boolean {
  return findWindows().some(otherWindow => stateOf(otherWindow).isClosing && otherWindow.contains(element))
}

/** Registers a new popup or modal, and gives it the focus. Call this when its element is complete. */
export function openWindow(element: HTMLElement): void {
  initState(element, () => ({ opener: null }))
  activateWindow(element)
}

/** Gives the focus to a window that is new or shown again, and saves which element had the focus before. */
export function activateWindow(element: HTMLElement): void {
  if (!element.contains(document.activeElement)) stateOf(element).opener = document.activeElement
  activateTopmostWindow()
}

/**
 * Hides or removes a window with the given function. Then returns the focus to the element that had it before the
 * window opened, unless the user has moved the focus out of the window.
 */
export function hideWindow(element: HTMLElement, hideElement: () => void): void {
  const { opener } = stateOf(element)
  const { activeElement } = document
  const hasUserMovedFocus = activeElement !== document.body && !element.contains(activeElement)
  const elementToFocus = hasUserMovedFocus ? null : opener
  saveFocusedField(element, windowBoxOf(element))
  hideElement()
  passOpenerToChildWindows(element, opener)
  activateTopmostWindow(elementToFocus)
}

/**
 * Moves the focus from inside the element to `focusTarget`, because a field saves its text when it loses the focus.
 * Call this before the element is hidden or removed.
 */
export function saveFocusedField(element: HTMLElement, focusTarget = element): void {
  if (element.contains(document.activeElement)) focusWithoutScrolling(focusTarget)
}

/**
 * Makes windows that were opened from the hidden window return the focus to `newOpener` when they close. The element
 * that had the focus before, such as a button in the hidden window, is no longer visible.
 */
function passOpenerToChildWindows(hiddenWindow: HTMLElement, newOpener: Element | null): void {
  for (const state of findWindows().map(stateOf)) if (hiddenWindow.contains(state.opener)) state.opener = newOpener
}

/** Closes a window with the given function. Does nothing if the window is already closing or closed. */
export function closeWindow(element: HTMLElement, removeWindowElement: () => void): void {
  if (!hasState(element) || stateOf(element).isClosing) return
  stateOf(element).isClosing = true
  hideWindow(element, removeWindowElement)
}

export function removeWindow(element: HTMLElement): void {
  raise(element, 'closed')
  removeElement(element)
}

/** Sets what Escape and the back button do while this window is active. By default, they close the window. */
export function setBackHandler(element: HTMLElement, onBack: () => void): void {
  stateOf(element).onBack = onBack
}

/** The elements that are inert because the active window covers them. */
let coveredElements = new Set<Element>()

/** The window that was the topmost one when `activateTopmostWindow` last ran. */
let activeWindow: HTMLElement | undefined

/**
 * Activates the topmost window: makes the elements beneath it inert, and moves the focus to `elementToFocus` or, if the
 * window covers that element, to the window. Call this when a window was opened, closed, shown, hidden or moved.
 */
export function activateTopmostWindow(elementToFocus: Element | null = null): void {
  makeUncoveredElementsInteractive()
  moveFocus(elementToFocus)
  // The topmost window may have changed: a field saves its text when it loses the focus, which can open a window.
  activeWindow = findTopmostWindow()
  makeElementsBeneathInert(activeWindow)
  observeWindows()
  updateBackListener()
}

function moveFocus(elementToFocus: Element | null): void {
  if (elementToFocus?.isConnected) focusWithoutScrolling(elementToFocus)
  const topmostWindow = findTopmostWindow()
  const isFocusOutside = topmostWindow && !topmostWindow.contains(document.activeElement)
  if (isFocusOutside) focusWithoutScrolling(windowBoxOf(topmostWindow))
}

export const focusWithoutScrolling = (element: Element) => (element as HTMLElement).focus({ preventScroll: true })

function makeUncoveredElementsInteractive(): void {
  const stillCovered = new Set(findElementsBeneath(findTopmostWindow()))
  for (const element of coveredElements) if (!stillCovered.has(element)) element.removeAttribute('inert')
}

function makeElementsBeneathInert(topmostWindow: Element | undefined): void {
  const elementsBeneath = findElementsBeneath(topmostWindow)
  // Elements that other code has made inert aren't added, so that they stay inert when the window closes.
  const isInertForOtherReasons = (element: Element) => element.hasAttribute('inert') && !coveredElements.has(element)
  coveredElements = new Set(elementsBeneath.filter(element => !isInertForOtherReasons(element)))
  for (const element of coveredElements) element.setAttribute('inert', '')
}

/** Returns the siblings of the window and of its ancestors, without those that must not become inert. */
function findElementsBeneath(topmostWindow: Element | undefined): Element[] {
  if (!topmostWindow) return []
  const elementsBeneath: Element[] = []
  let element = topmostWindow
  while (element.parentElement && element !== document.body) {
    const siblings = [...element.parentElement.children].filter(sibling => sibling !== element)
    elementsBeneath.push(...siblings.filter(canBeInert))
    element = element.parentElement
  }
  return elementsBeneath
}

/**
 * Whether a window can make an element outside it inert. Pages stay as they are: a window's own page contains the window,
 * and all other pages are hidden, or will be when the page change ends. So do custom widgets, because scripts may show
 * them above the window at any time.
 */
const canBeInert = (element: Element) => !element.matches(`[data-role="page"], ${customWidgetSelector}`)

/** Matches custom widgets: elements that an organisation's script has added to the body, such as a date picker. */
const customWidgetSelector = 'body > :not([data-role])'

/**
 * Makes the Tab key skip the custom widgets behind a modal. They are inert only until the browser has moved the focus:
 * Firefox does so in a separate task, shortly after the others.
 */
function skipWidgetsBehindModal({ key }: KeyboardEvent): void {
  const modal = activeWindow?.closest('[data-role="modal"]')
  if (key !== 'Tab' || !modal) return
  const widgets = [...document.querySelectorAll<HTMLElement>(`${customWidgetSelector}:not([inert])`)]
  const widgetsBehind = widgets.filter(widget => isBehind(modal, widget))
  for (const widget of widgetsBehind) widget.setAttribute('inert', '')
  setTimeout(() => {
    for (const widget of widgetsBehind) widget.removeAttribute('inert')
  }, 100)
}

// With `capture`, this also works in fields whose scripts stop the propagation of the event.
document.addEventListener('keydown', skipWidgetsBehindModal, { capture: true })

/**
 * Whether the modal covers all visible parts of the widget. A widget without visible parts isn't behind the modal: it may
 * appear and take the focus when Tab reaches its field, or be a web component, whose parts are in a shadow tree.
 */
function isBehind(modal: Element, widget: Element): boolean {
  if (widget.contains(modal)) return false
  const boxes = [widget, ...widget.querySelectorAll('*')].map(part => part.getBoundingClientRect())
  const visibleBoxes = boxes.filter(({ height }) => height > 0)
  const isCovered = ({ x, y, width, height }: DOMRect) =>
    !widget.contains(document.elementFromPoint(x + width / 2, y + height / 2))
  return visibleBoxes.length > 0 && visibleBoxes.every(isCovered)
}

/** Observes the whole body, because scripts sometimes remove a window, or the page around it, without closing it. */
const removalObserver = new MutationObserver(updateIfActiveWindowRemoved)

/** Observes the style of all windows, because scripts sometimes hide a window by its style, and show it again. */
const styleObserver = new MutationObserver(updateIfTopmostChanged)

function observeWindows(): void {
  if (activeWindow) removalObserver.observe(document.body, { childList: true, subtree: true })
  else removalObserver.disconnect()
  styleObserver.disconnect()
  for (const element of findWindows()) styleObserver.observe(element, { attributeFilter: ['style'] })
}

function updateIfActiveWindowRemoved(): void {
  if (!activeWindow?.isConnected) updateIfTopmostChanged()
}

function updateIfTopmostChanged(): void {
  if (findTopmostWindow() === activeWindow) return
  activateTopmostWindow()
  raise(document, 'workEnded')
}

listen(document, 'pageActivated', () => activateTopmostWindow())

let stopListeningForBack: (() => void) | undefined

function updateBackListener(): void {
  if (activeWindow) {
    stopListeningForBack ??= listenForBack(goBack)
  } else {
    stopListeningForBack?.()
    stopListeningForBack = undefined
  }
}

/**
 * Calls `onBack` when the user presses the phone's back button or, in a browser, Escape. On phones, there is no
 * listener for Escape: tests simulate the back button with that key, and `onBack` would be called twice. The returned
 * function stops listening.
 */
function listenForBack(onBack: () => void): () => void {
  const device = bridge()
  if (device) return device.onBackButton(onBack)
  const onKeyDown = (event: KeyboardEvent) => {
    if (isEscape(event) && !isCustomWidgetFocused()) onBack()
  }
  document.addEventListener('keydown', onKeyDown)
  return () => document.removeEventListener('keydown', onKeyDown)
}

/**
 * Whether the focus is outside the window, in a custom widget. For example, this can be a date picker, which Escape
 * closes instead of the window.
 */
function isCustomWidgetFocused(): boolean {
  const focusedWidget = document.activeElement?.closest(customWidgetSelector)
  return focusedWidget != null && !focusedWidget.contains(activeWindow!)
}

/**
 * Whether the key is Escape, and no other listener has handled it yet. Escape doesn't count while the user composes an
 * accented letter, because it then only cancels the accent.
 */
export const isEscape = ({ key, defaultPrevented, isComposing }: KeyboardEvent) =>
  key === 'Escape' && !defaultPrevented && !isComposing

/**
 * Returns the popover that is on top. iPhones before iOS 17 don't know `:popover-open`. Without `:is` around it, they
 * would throw an error.
 */
export const findOpenPopover = () => [...document.querySelectorAll<HTMLElement>(':is(:popover-open)')].at(-1)

/** Closes the topmost popover or, if no popover is open, the topmost window. */
function goBack(): void {
  const popover = findOpenPopover()
  if (popover) {
    popover.hidePopover()
    return
  }
  const topmostWindow = findTopmostWindow()
  if (!topmostWindow) return
  const onBack = stateOf(topmostWindow).onBack ?? pressCloseButton
  onBack(topmostWindow)
}

/** Clicks the window's close button. Does nothing if there is none, or if the window is inert because it is loading. */
function pressCloseButton(element: HTMLElement): void {
  const closeButton = windowBoxOf(element).querySelector<HTMLElement>(
    ':scope > .closeButton, :scope > .header > .closeButton',
  )
  const isInert = closeButton?.closest('[inert]') != null
  if (!isInert) closeButton?.click()
}

/**
 * Keeps popups above the on-screen keyboard. Many phones show the keyboard over the page without making the page
 * smaller. Therefore, this function tells the style sheet how much of the page is covered.
 */
function keepPopupsAboveKeyboard({ type }: Event): void {
  const { offsetTop, height, scale } = visualViewport!
  const { style, clientHeight } = document.documentElement
  // If the user has zoomed in, the visible part is smaller because of the zoom. It doesn't mean that a keyboard is
  // open.
  const isZoomed = scale > 1.01
  const coveredAbove = isZoomed ? 0 : offsetTop
  const coveredBelow = isZoomed ? 0 : clientHeight - offsetTop - height
  style.setProperty('--covered-above', `${coveredAbove}px`)
  style.setProperty('--covered-below', `${coveredBelow}px`)
  if (type === 'resize' && !isZoomed) scrollToFocusedField()
}

/** Scrolls to the field again, because the popup has become smaller after the browser had scrolled to the field. */
function scrollToFocusedField(): void {
  findTopmostWindow()?.querySelector(':focus')?.scrollIntoView({ block: 'nearest' })
}

for (const type of ['resize', 'scroll']) visualViewport?.addEventListener(type, keepPopupsAboveKeyboard)
