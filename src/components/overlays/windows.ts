/**
 * What all windows over the pages share: the topmost one has the focus and the keys, what lies beneath takes neither, and
 * Escape or the phone's back button presses its close button. The topmost window is the last one that is shown in the
 * document; one whose page is not shown rests.
 */
import './windows.css'
import { findComponent } from '../../core/component.ts'
import { componentState } from '../../core/componentState.ts'
import { listen, raise } from '../../core/events.ts'
import { locale } from '../../core/locale.ts'
import { bridge } from '../../platform/bridge.ts'
import { type Content, childWithClass, div, removeElement } from '../elements.ts'
import type { pageContainer } from '../frame/pageContainer.ts'
import { setContentMarkup } from '../markup.ts'
import { makePressable } from '../pressable.ts'

declare module '../../core/events.ts' {
  interface Events {
    /** A window or a dialog is about to leave the document; what it holds can still be read. */
    closed: null
  }
}

interface OpenWindow {
  /** Where the focus was when the window came, and goes back to. */
  opener: Element | null
  onBack?: (element: HTMLElement) => void
  isClosing?: boolean
}

const { startLife, stateOf, hasState } = componentState<OpenWindow>('window')

const allWindows = () =>
  [...document.querySelectorAll<HTMLElement>('[data-role="popup"], [data-role="modal"]')].filter(hasState)

/** The box that the user sees as the window; the element around it covers what lies beneath. */
export const windowBoxOf = (element: Element) => childWithClass(element, 'window')!

/** Makes the box of a window, and a dialog of it for screen readers. */
export function addWindowBox(element: HTMLElement, label: string | null | undefined): HTMLElement {
  const box = div('window')
  box.tabIndex = -1
  box.setAttribute('role', 'dialog')
  box.setAttribute('aria-modal', 'true')
  if (label) box.setAttribute('aria-label', label)
  element.append(box)
  startLife(element, () => ({ opener: null }))
  return box
}

/** The picture at the left of a window's header. */
export function newHeaderIcon(address: string): HTMLElement {
  const icon = document.createElement('img')
  icon.className = 'icon'
  icon.src = address
  icon.alt = ''
  return icon
}

const signs = { close: '\u2716', maximize: '\u{1F5D6}' }

/** A round button at a window's top right, with a sign on it and a name for screen readers. */
export function newWindowButton(kind: keyof typeof signs, onPress: () => void): HTMLElement {
  const button = div(`${kind}Button windowButton`, signs[kind])
  button.setAttribute('aria-label', locale.msgMobileCommon.screenReader[kind])
  makePressable(button)
  button.addEventListener('click', onPress)
  return button
}

const contentOf = (element: Element) => childWithClass(windowBoxOf(element), 'content')!

export const content = {
  nullReads: true,
  read: contentOf,
  write: (element: HTMLElement, content: Content) => setContentMarkup(contentOf(element), content),
}

/** A window has come before the user, new or once more. */
export function activateWindow(element: HTMLElement): void {
  if (!element.contains(document.activeElement)) stateOf(element).opener = document.activeElement
  updateWindows()
}

/** Takes a window out of sight, and brings the focus back to where it was before. */
export function deactivateWindow(element: HTMLElement, takeAway: () => void): void {
  const { opener } = stateOf(element)
  const focused = document.activeElement
  const hadFocus = element.contains(focused) || focused === document.body
  // What was typed counts: a field commits it when it loses the focus.
  if (element.contains(focused)) focus(windowBoxOf(element))
  takeAway()
  // An action button may open a window before it closes its own.
  for (const other of allWindows()) if (element.contains(stateOf(other).opener)) stateOf(other).opener = opener
  updateWindows(hadFocus ? opener : null)
}

/** Closes a window for good, in the way of its kind. One that closes already is left alone: its owner may do both. */
export function closeWindow(element: HTMLElement, takeAway: () => void): void {
  if (!hasState(element) || stateOf(element).isClosing) return
  stateOf(element).isClosing = true
  deactivateWindow(element, takeAway)
}

export function removeWindow(element: HTMLElement): void {
  raise(element, 'closed')
  removeElement(element)
}

/** The owner of the window answers Escape and the back button, whenever it is the topmost. */
export function setBackHandler(element: HTMLElement, answer: () => void): void {
  stateOf(element).onBack = answer
}

function topmostWindow(): HTMLElement | undefined {
  return allWindows().filter(isShown).at(-1)
}

const isShown = (element: HTMLElement) => !element.hidden && element.style.display !== 'none' && isOnShownPage(element)

/** Also for what stands beside the pages, as a modal does. */
export function isOnShownPage(element: Element): boolean {
  const page = element.closest('[data-role="page"]')
  return !page || page === getShownPage()
}

/** Where a popup opens: in the topmost modal, which covers all pages, or on the shown page. */
export function findPopupContainer(): HTMLElement | null {
  const windows = allWindows()
  const closing = windows.filter(element => stateOf(element).isClosing)
  const isOpen = (element: HTMLElement) => isShown(element) && !closing.some(other => other.contains(element))
  return windows.filter(it => it.matches('[data-role="modal"]') && isOpen(it)).at(-1) ?? getShownPage()
}

/** The page that is shown, also while the one before it is still on its way out. */
export function getShownPage(): HTMLElement | null {
  const containers = document.querySelectorAll('body > [data-role="pageContainer"]')
  return findComponent<typeof pageContainer>('pageContainer')?.(containers, 'getIncomingPage') ?? null
}

/** What is inert because a window covers it. */
let covered = new Set<Element>()

/** The window that covers it. */
let front: HTMLElement | undefined

/** A window may go without being closed: by a script's `remove`, or with the page or the window around it. */
const departures = new MutationObserver(() => {
  if (!front?.isConnected) followWindows()
})

/** A script may also hide it by its style, and show it again. */
const looks = new MutationObserver(followWindows)

function followWindows(): void {
  if (topmostWindow() === front) return
  updateWindows()
  raise(document, 'workEnded')
}

/** Brings focus, keys and what lies beneath in line with the windows that stand. */
export function updateWindows(backTo: Element | null = null): void {
  const stillCovered = new Set(elementsBeneath(topmostWindow()))
  for (const element of covered) if (!stillCovered.has(element)) element.removeAttribute('inert')

  if (backTo?.isConnected) focus(backTo)
  const topmost = topmostWindow()
  if (topmost && !topmost.contains(document.activeElement)) focus(windowBoxOf(topmost))

  // A field that lost the focus has saved, and its listeners may have opened or closed a window.
  front = topmostWindow()
  const beneath = elementsBeneath(front)
  covered = new Set(beneath.filter(element => covered.has(element) || !element.hasAttribute('inert')))
  for (const element of covered) element.setAttribute('inert', '')
  if (front) departures.observe(document.body, { childList: true, subtree: true })
  else departures.disconnect()
  looks.disconnect()
  for (const element of allWindows()) looks.observe(element, { attributeFilter: ['style'] })
  listenForBack(front !== undefined)
}

const focus = (element: Element) => (element as HTMLElement).focus({ preventScroll: true })

/** What an organisation has put on the body itself: a menu beside the pages, or the calendar of a field in a window. */
const own = 'body > :not([data-role])'

/** A modal covers also what is an organisation's own. What opens later, as a calendar, lies above it. */
const isOwnAndStaysAwake = (element: Element, topmost: Element) =>
  element.matches(own) && !(topmost.closest('[data-role="modal"]') && (element as HTMLElement).offsetHeight > 0)

/** All that stands beside the window and beside what holds it, but for other pages: those are hidden, or on their way. */
function elementsBeneath(topmost: Element | undefined): Element[] {
  const elements: Element[] = []
  for (let inner = topmost; inner?.parentElement && inner !== document.body; inner = inner.parentElement) {
    const beside = [...inner.parentElement.children].filter(it => it !== inner && !it.matches('[data-role="page"]'))
    elements.push(...beside.filter(it => !isOwnAndStaysAwake(it, topmost!)))
  }
  return elements
}

let stopListening: (() => void) | undefined

function listenForBack(wanted: boolean): void {
  if (wanted) stopListening ??= onBack(goBack)
  else {
    stopListening?.()
    stopListening = undefined
  }
}

/** Whether somebody wants to leave: in the middle of an accented letter, the key takes back the accent alone. */
export const isEscape = ({ key, defaultPrevented, isComposing }: KeyboardEvent) =>
  key === 'Escape' && !defaultPrevented && !isComposing

/** The device's back button, elsewhere the Escape key. Never both: the simulated phone has one for the other. */
function onBack(answer: () => void): () => void {
  const device = bridge()
  if (device) return device.onBackButton(answer)
  const onKey = (event: KeyboardEvent) => {
    // A calendar beside the window closes by itself.
    const place = document.activeElement?.closest(own)
    if (isEscape(event) && (!place || place.contains(front!))) answer()
  }
  document.addEventListener('keydown', onKey)
  return () => document.removeEventListener('keydown', onKey)
}

/** Within ":is" the name does no harm on iPhones before iOS 17, which know no popovers. */
export const findOpenPopover = () => [...document.querySelectorAll<HTMLElement>(':is(:popover-open)')].at(-1)

function goBack(): void {
  const popover = findOpenPopover()
  const topmost = topmostWindow()
  if (popover) popover.hidePopover()
  else if (topmost) (stateOf(topmost).onBack ?? pressCloseButton)(topmost)
}

function pressCloseButton(element: HTMLElement): void {
  const button = windowBoxOf(element).querySelector<HTMLElement>(
    ':scope > .closeButton, :scope > .header > .closeButton',
  )
  // It is out of reach while the window is loading.
  if (!button?.closest('[inert]')) button?.click()
}

listen(document, 'pageActivated', () => updateWindows())

/** Many phones lay their keyboard over the page and leave the page as it is. */
function keepOutOfKeyboard({ type }: Event): void {
  const { offsetTop, height, scale } = visualViewport!
  const { style, clientHeight } = document.documentElement
  // Who has zoomed in sees a part of the page, and moves about in it.
  const isZoomed = scale > 1.01
  style.setProperty('--covered-above', isZoomed ? '0px' : `${offsetTop}px`)
  style.setProperty('--covered-below', isZoomed ? '0px' : `${clientHeight - offsetTop - height}px`)
  // The browser has brought the field into sight before the window became lower.
  if (type === 'resize' && !isZoomed) topmostWindow()?.querySelector(':focus')?.scrollIntoView({ block: 'nearest' })
}

for (const change of ['resize', 'scroll']) visualViewport?.addEventListener(change, keepOutOfKeyboard)
