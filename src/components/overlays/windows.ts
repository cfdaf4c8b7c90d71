/**
 * Manages the open windows, which are popups and modals. The topmost window has the focus, and everything beneath it is
 * inert. Escape or the phone's back button closes it. It is the last window in the document that is shown; a popup on a
 * hidden page doesn't count.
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
  /** The element that had the focus when the window was shown, and gets it back. */
  opener: Element | null
  /** The elements of organisations that were visible when the window opened. If it is a modal, it covers them. */
  organisationElementsBehind: Set<Element>
  /** Called for Escape and the back button. By default, these press the close button. */
  onBack?: (element: HTMLElement) => void
  isClosing?: boolean
}

const { startLifetime, stateOf, hasState } = componentState<WindowState>('window')

const findWindows = () =>
  [...document.querySelectorAll<HTMLElement>('[data-role="popup"], [data-role="modal"]')].filter(hasState)

const findTopmostWindow = () => findWindows().filter(isWindowShown).at(-1)

const isWindowShown = (element: HTMLElement) =>
  !element.hidden && element.style.display !== 'none' && isOnShownPage(element)

/** Whether the element is on the page that the user sees, or beside all pages, as modals are. */
export function isOnShownPage(element: Element): boolean {
  const page = element.closest('[data-role="page"]')
  return !page || page === getShownPage()
}

/** Returns the page that the user sees. During a page change, that is the new page. */
export function getShownPage(): HTMLElement | null {
  const containers = document.querySelectorAll('body > [data-role="pageContainer"]')
  return findComponent<typeof pageContainer>('pageContainer')?.(containers, 'getIncomingPage') ?? null
}

/** Returns the topmost modal, because modals cover all pages, or else the page that the user sees. */
export function findPopupContainer(): HTMLElement | null {
  const windows = findWindows()
  const closingWindows = windows.filter(element => stateOf(element).isClosing)
  const isClosing = (element: Element) => closingWindows.some(closingWindow => closingWindow.contains(element))
  const openModals = windows.filter(
    element => element.matches('[data-role="modal"]') && isWindowShown(element) && !isClosing(element),
  )
  return openModals.at(-1) ?? getShownPage()
}

/** Registers a new popup or modal, and gives it the focus. Call this when its element is complete. */
export function openWindow(element: HTMLElement): void {
  startLifetime(element, () => ({ opener: null, organisationElementsBehind: findVisibleOrganisationElements() }))
  activateWindow(element)
}

/** Gives the focus to a window that is new or shown again, and remembers which element had it before. */
export function activateWindow(element: HTMLElement): void {
  if (!element.contains(document.activeElement)) stateOf(element).opener = document.activeElement
  updateWindows()
}

/**
 * Hides or removes a window with the given function, and returns the focus to where it was before the window opened.
 */
export function deactivateWindow(element: HTMLElement, hideWindow: () => void): void {
  const { opener } = stateOf(element)
  const focused = document.activeElement
  const hadFocus = element.contains(focused) || focused === document.body
  // A field saves its text when it loses the focus.
  if (element.contains(focused)) focusWithoutScrolling(windowBoxOf(element))
  hideWindow()
  replaceOpenersIn(element, opener)
  updateWindows(hadFocus ? opener : null)
}

/**
 * A button may open another window before it closes its own. Then that window returns the focus to the first opener.
 */
function replaceOpenersIn(closedWindow: HTMLElement, newOpener: Element | null): void {
  for (const state of findWindows().map(stateOf)) if (closedWindow.contains(state.opener)) state.opener = newOpener
}

/** Closes a window with the given function. Does nothing if the window is already closing, or closed. */
export function closeWindow(element: HTMLElement, removeWindowElement: () => void): void {
  if (!hasState(element) || stateOf(element).isClosing) return
  stateOf(element).isClosing = true
  deactivateWindow(element, removeWindowElement)
}

export function removeWindow(element: HTMLElement): void {
  raise(element, 'closed')
  removeElement(element)
}

/** Sets what Escape and the back button do while this window is the topmost one. By default, they close it. */
export function setBackHandler(element: HTMLElement, onBack: () => void): void {
  stateOf(element).onBack = onBack
}

/** The elements that are inert because the topmost window covers them. */
let coveredElements = new Set<Element>()

/** The topmost window, as `updateWindows` found it when it last ran. */
let frontWindow: HTMLElement | undefined

/**
 * Call this when a window was opened, closed, shown, hidden or moved. Makes the elements beneath the topmost window
 * inert, and gives the focus to `focusTarget`, if it isn't covered, or else to that window.
 */
export function updateWindows(focusTarget: Element | null = null): void {
  releaseUncoveredElements()
  if (focusTarget?.isConnected) focusWithoutScrolling(focusTarget)
  const topmostWindow = findTopmostWindow()
  const hasFocus = topmostWindow?.contains(document.activeElement)
  if (topmostWindow && !hasFocus) focusWithoutScrolling(windowBoxOf(topmostWindow))

  // The topmost window may have changed: fields save when they lose the focus, and their listeners may open a window.
  frontWindow = findTopmostWindow()
  coverElementsBeneath(frontWindow)
  observeWindows()
  updateBackListener()
}

const focusWithoutScrolling = (element: Element) => (element as HTMLElement).focus({ preventScroll: true })

function releaseUncoveredElements(): void {
  const stillCovered = new Set(findElementsBeneath(findTopmostWindow()))
  for (const element of coveredElements) if (!stillCovered.has(element)) element.removeAttribute('inert')
}

function coverElementsBeneath(topmostWindow: Element | undefined): void {
  const elementsBeneath = findElementsBeneath(topmostWindow)
  // Elements that other code has made inert are left out, so that they stay inert when the window closes.
  const isInertForOtherReasons = (element: Element) => element.hasAttribute('inert') && !coveredElements.has(element)
  coveredElements = new Set(elementsBeneath.filter(element => !isInertForOtherReasons(element)))
  for (const element of coveredElements) element.setAttribute('inert', '')
}

/** Returns the siblings of the window and of all its ancestors, except for those that stay usable. */
function findElementsBeneath(topmostWindow: Element | undefined): Element[] {
  if (!topmostWindow) return []
  const elementsBeneath: Element[] = []
  let element = topmostWindow
  while (element.parentElement && element !== document.body) {
    const siblings = [...element.parentElement.children].filter(sibling => sibling !== element)
    elementsBeneath.push(...siblings.filter(sibling => isCoveredBy(topmostWindow, sibling)))
    element = element.parentElement
  }
  return elementsBeneath
}

/**
 * Whether the window covers an element beside it, or beside one of its ancestors. Other pages aren't covered, because
 * they are hidden or about to be. An organisation's elements stay usable beside a popup. A modal covers those that were
 * visible when it opened, but not a date picker that appears later.
 */
function isCoveredBy(topmostWindow: Element, element: Element): boolean {
  if (element.matches('[data-role="page"]')) return false
  if (!element.matches(organisationElement)) return true
  const modal = topmostWindow.closest('[data-role="modal"]')
  return modal !== null && hasState(modal) && stateOf(modal).organisationElementsBehind.has(element)
}

/**
 * Matches the elements that an organisation has added to the body, such as a menu beside the pages or a date picker.
 */
const organisationElement = 'body > :not([data-role])'

function findVisibleOrganisationElements(): Set<Element> {
  const elements = document.querySelectorAll<HTMLElement>(organisationElement)
  return new Set([...elements].filter(element => element.offsetHeight > 0))
}

/** Scripts sometimes remove a window, or the page around it, without closing it. */
const removalObserver = new MutationObserver(() => {
  if (!frontWindow?.isConnected) updateIfTopmostChanged()
})

/** Scripts sometimes hide a window by its style, and show it again. */
const styleObserver = new MutationObserver(updateIfTopmostChanged)

function observeWindows(): void {
  if (frontWindow) removalObserver.observe(document.body, { childList: true, subtree: true })
  else removalObserver.disconnect()
  styleObserver.disconnect()
  for (const element of findWindows()) styleObserver.observe(element, { attributeFilter: ['style'] })
}

function updateIfTopmostChanged(): void {
  if (findTopmostWindow() === frontWindow) return
  updateWindows()
  raise(document, 'workEnded')
}

listen(document, 'pageActivated', () => updateWindows())

let stopListeningForBack: (() => void) | undefined

function updateBackListener(): void {
  if (frontWindow) {
    stopListeningForBack ??= listenForBack(goBack)
  } else {
    stopListeningForBack?.()
    stopListeningForBack = undefined
  }
}

/**
 * Calls the handler for the device's back button or, in a browser, for Escape. Never for both, because the simulated
 * device uses Escape as its back button. The returned function stops listening.
 */
function listenForBack(onBack: () => void): () => void {
  const device = bridge()
  if (device) return device.onBackButton(onBack)
  const onKeyDown = (event: KeyboardEvent) => {
    if (isEscape(event) && !isFocusBesideWindow()) onBack()
  }
  document.addEventListener('keydown', onKeyDown)
  return () => document.removeEventListener('keydown', onKeyDown)
}

/** Whether the focus is in an organisation's element beside the window. If that is a date picker, Escape closes it. */
function isFocusBesideWindow(): boolean {
  const focusedElement = document.activeElement?.closest(organisationElement)
  return focusedElement != null && !focusedElement.contains(frontWindow!)
}

/** Whether the user wants to close something. While they compose an accented letter, Escape only cancels the accent. */
export const isEscape = ({ key, defaultPrevented, isComposing }: KeyboardEvent) =>
  key === 'Escape' && !defaultPrevented && !isComposing

/** iPhones before iOS 17 don't know `:popover-open`. Inside `:is`, they ignore it instead of throwing an error. */
export const findOpenPopover = () => [...document.querySelectorAll<HTMLElement>(':is(:popover-open)')].at(-1)

/** Closes the popover or the window that is on top. */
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

/** Does nothing if the window has no close button, or can't be used because it is loading. */
function pressCloseButton(element: HTMLElement): void {
  const closeButton = windowBoxOf(element).querySelector<HTMLElement>(
    ':scope > .closeButton, :scope > .header > .closeButton',
  )
  const isInert = closeButton?.closest('[inert]') != null
  if (!isInert) closeButton?.click()
}

/**
 * Keeps popups above the on-screen keyboard. Many phones show it over the page without making the page smaller, so the
 * style sheet needs to know how much is covered.
 */
function keepPopupsAboveKeyboard({ type }: Event): void {
  const { offsetTop, height, scale } = visualViewport!
  const { style, clientHeight } = document.documentElement
  // If the user has zoomed in, the visible part is smaller for that reason, and the user can move it.
  const isZoomed = scale > 1.01
  style.setProperty('--covered-above', isZoomed ? '0px' : `${offsetTop}px`)
  style.setProperty('--covered-below', isZoomed ? '0px' : `${clientHeight - offsetTop - height}px`)
  if (type === 'resize' && !isZoomed) scrollToFocusedField()
}

/** Scrolls once more, because the browser has scrolled to the field before the popup became smaller. */
function scrollToFocusedField(): void {
  findTopmostWindow()?.querySelector(':focus')?.scrollIntoView({ block: 'nearest' })
}

for (const type of ['resize', 'scroll']) visualViewport?.addEventListener(type, keepPopupsAboveKeyboard)
