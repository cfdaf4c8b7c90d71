/**
 * The container of all pages. Pages can share headers and footers: `data-header` and `data-footer` name those of each
 * page. Headers and footers that the current page doesn't use aren't in the document, and the app relies on that.
 */
import './pageContainer.css'
import { prefersReducedMotion } from '../../core/browser.ts'
import { registerComponent } from '../../core/component.ts'
import { componentState } from '../../core/componentState.ts'
import { raise } from '../../core/events.ts'
import { framework } from '../../core/framework.ts'
import { hooks } from '../../core/hooks.ts'
import { behaviourAt } from '../../core/versions.ts'
import { childrenWithRole, childWithClass, div, keepFocus } from '../elements.ts'
import { ignoreTaps } from '../pressable.ts'
import { page, pageContent } from './page.ts'
import { pageFooter, pageHeader } from './pageHeader.ts'
import { newSpinner } from './spinner.ts'
import { findTransition, type Transition } from './transitions.ts'

declare module '../../core/events.ts' {
  interface Events {
    /** Another page was opened. The transition to that page may still be running. */
    pageActivated: { pageName: string; oldPageName?: string | undefined }
    /** A page change is complete: its transition has ended, or there was none. */
    afterPageContentActivated: { pageName: string }
  }
}

interface PageContainerBehaviour {
  /** Whether headers with `data-networkstatus="true"` show the network status. */
  supportsNetworkStatus: boolean
  /** Whether the attribute `prevpage` of a page names the page from which it was opened. */
  remembersPreviousPage: boolean
  /** Whether the event `pageActivated` also names the old page. */
  reportsOldPage: boolean
}

const pageContainerBehaviour = () =>
  behaviourAt<PageContainerBehaviour>(
    {
      '1.7': { supportsNetworkStatus: false, remembersPreviousPage: false, reportsOldPage: false },
      '1.22': { supportsNetworkStatus: true },
      '1.36': { remembersPreviousPage: true },
      '2.5': { reportsOldPage: true },
    },
    framework,
  )

/** The headers or the footers that pages can share, by their names. */
type Bars = Record<string, HTMLElement>

interface PageContainerState {
  headers: Bars
  footers: Bars
  /** The page that was opened last. During a transition, the previous page is still visible and has `data-active`. */
  currentPage: HTMLElement | null
  /** For each page, the element of its content that had the focus when the user left the page. */
  readonly savedFocus: WeakMap<Element, HTMLElement>
  /** Ends the running page transition immediately. */
  finishTransition?: (() => void) | undefined
}

const { initState, stateOf } = componentState<PageContainerState>('pageContainer')

const pagesOf = (container: Element) => childrenWithRole(container, 'page')
const nameOf = (pageElement: Element | null) => pageElement?.getAttribute('data-name') ?? undefined
const isActive = (pageElement: Element) => pageElement.getAttribute('data-active') === 'true'
const findPage = (container: Element, name: string) =>
  pagesOf(container).find(pageElement => pageElement.getAttribute('data-name') === name) ?? null

/** Returns the page that was opened last, or null if a script has removed that page. */
function getCurrentPage(container: Element): HTMLElement | null {
  const { currentPage } = stateOf(container)
  return currentPage?.parentElement === container ? currentPage : null
}

function detachBars(bars: HTMLElement[]): Bars {
  for (const bar of bars) bar.remove()
  return Object.fromEntries(bars.map(bar => [bar.getAttribute('data-name') ?? '', bar]))
}

/** Opens a page, unless it is the current one. `data` isn't used. */
function activatePage(container: HTMLElement, pageName: string, _data?: unknown, popFromViewStack?: boolean): void {
  const isCurrentPage = () => pageName === nameOf(getCurrentPage(container))
  const isTransitionRunning = () => stateOf(container).finishTransition !== undefined
  // The end of a transition raises an event, and its listeners may open another page with another transition.
  while (!isCurrentPage() && isTransitionRunning()) stateOf(container).finishTransition?.()
  if (!isCurrentPage()) openPage(container, pageName, popFromViewStack)
}

function openPage(container: HTMLElement, pageName: string, isGoingBack: boolean | undefined): void {
  const oldPageName = nameOf(getCurrentPage(container))
  const newPage = findPage(container, pageName)
  if (!newPage) console.error(`There is no page named ${pageName}.`)
  const { remembersPreviousPage, reportsOldPage } = pageContainerBehaviour()
  if (oldPageName && !isGoingBack && remembersPreviousPage) newPage?.setAttribute('prevpage', oldPageName)
  changePage(container, pageName, newPage, chooseTransition(oldPageName, pageName))
  raise(container, 'pageActivated', reportsOldPage ? { pageName, oldPageName } : { pageName })
}

function chooseTransition(oldPageName: string | undefined, newPageName: string): Transition | undefined {
  if (prefersReducedMotion()) return undefined
  return findTransition(hooks.getPageTransition?.(oldPageName, newPageName))
}

/** Shows the new page. The old page is hidden when the transition has ended, or immediately if there is none. */
function changePage(
  container: HTMLElement,
  pageName: string,
  newPage: HTMLElement | null,
  transition: Transition | undefined,
): void {
  const state = stateOf(container)
  const oldPage = getCurrentPage(container)
  const oldHeaderAndFooter = storeHeaderAndFooter(state, oldPage)
  showNewPage(state, oldPage, newPage)
  if (!transition) {
    hideOldPage(oldPage, oldHeaderAndFooter)
    raise(container, 'afterPageContentActivated', { pageName })
    return
  }

  const onTransitionEnd = () => {
    hideOldPage(oldPage, oldHeaderAndFooter)
    if (!newPage) return
    pageContent(page(newPage, 'getContent'), 'refresh')
    raise(container, 'afterPageContentActivated', { pageName })
  }
  playTransition(state, findMovements(transition, oldPage, newPage, oldHeaderAndFooter), onTransitionEnd)
}

/** Shows the new page with its header and footer, and moves the focus there if it was in the old page. */
function showNewPage(state: PageContainerState, oldPage: HTMLElement | null, newPage: HTMLElement | null): void {
  const isOldPageFocused = oldPage !== null && isContentOrHeaderFocused(oldPage)
  if (isOldPageFocused) saveFocus(state, oldPage)
  state.currentPage = newPage
  setShown(newPage, true)
  if (newPage) insertHeaderAndFooter(state, newPage)
  pageContent(page(newPage, 'getContent'), 'refresh')
  if (isOldPageFocused && newPage) restoreFocus(state, newPage)
}

/** Hides the old page, and removes its header and footer. If the new page uses them too, they have moved there. */
function hideOldPage(oldPage: HTMLElement | null, oldHeaderAndFooter: HTMLElement[]): void {
  for (const bar of oldHeaderAndFooter) {
    const hasMovedToNewPage = bar.parentElement !== oldPage
    if (!hasMovedToNewPage) bar.remove()
  }
  setShown(oldPage, false)
}

function isContentOrHeaderFocused(pageElement: HTMLElement): boolean {
  const focusedElement =
    getFocusedElement(page(pageElement, 'getContent')) ?? getFocusedElement(page(pageElement, 'getHeader'))
  return focusedElement !== undefined
}

/**
 * Saves which element of the page's content has the focus, so that it gets the focus again when the user comes back. If
 * the focus is in the header instead, as after a tap on the back button, deletes the element that was saved before.
 */
function saveFocus({ savedFocus }: PageContainerState, oldPage: HTMLElement): void {
  const focusedElement = getFocusedElement(page(oldPage, 'getContent'))
  if (focusedElement) savedFocus.set(oldPage, focusedElement)
  else savedFocus.delete(oldPage)
}

function getFocusedElement(container: HTMLElement | null): HTMLElement | undefined {
  const focusedElement = document.activeElement as HTMLElement | null
  return focusedElement && container?.contains(focusedElement) ? focusedElement : undefined
}

/**
 * Focuses the element that had the focus when the user left the page, or else the page's header, so that users of a
 * keyboard or a screen reader continue there. If the focus is already in the page, because both pages use the same
 * header, it isn't moved.
 */
function restoreFocus({ savedFocus }: PageContainerState, newPage: HTMLElement): void {
  if (getFocusedElement(newPage)) return
  const header = page(newPage, 'getHeader')
  if (header) header.tabIndex = -1
  const savedElement = savedFocus.get(newPage)
  const isStillInPage = savedElement?.isConnected && newPage.contains(savedElement)
  const elementToFocus = isStillInPage ? savedElement : header
  elementToFocus?.focus({ preventScroll: true })
}

function setShown(pageElement: HTMLElement | null, isShown: boolean): void {
  for (const attribute of ['data-active', 'data-onTop']) {
    if (isShown) pageElement?.setAttribute(attribute, 'true')
    else pageElement?.removeAttribute(attribute)
  }
}

/** Returns the content and the bars of a page, and everything that scripts have added to it, such as an info box. */
const childrenOf = (pageElement: HTMLElement | null) => [...(pageElement?.children ?? [])] as HTMLElement[]

/** Stores the page's header and footer again, because scripts may have replaced them. Returns both. */
function storeHeaderAndFooter({ headers, footers }: PageContainerState, oldPage: HTMLElement | null): HTMLElement[] {
  const header = storeBar(headers, page(oldPage, 'getHeaderName'), page(oldPage, 'getHeader'))
  const footer = storeBar(footers, page(oldPage, 'getFooterName'), page(oldPage, 'getFooter'))
  return [header, footer].filter(bar => bar !== null)
}

function storeBar(storedBars: Bars, name: string | null, bar: HTMLElement | null): HTMLElement | null {
  if (!name || !bar) return null
  storedBars[name] = bar
  return bar
}

/**
 * Inserts the stored header and footer that the new page uses. If a script has already given the page another header or
 * footer, that one is kept.
 */
function insertHeaderAndFooter({ headers, footers }: PageContainerState, newPage: HTMLElement): void {
  const storedHeader = findStoredBar(headers, page(newPage, 'getHeaderName'))
  const storedFooter = findStoredBar(footers, page(newPage, 'getFooterName'))
  keepFocus(() => {
    if (storedHeader) newPage.prepend(page(newPage, 'getHeader') ?? storedHeader)
    if (storedFooter) newPage.append(page(newPage, 'getFooter') ?? storedFooter)
  })
}

function findStoredBar(storedBars: Bars, name: string | null): HTMLElement | undefined {
  return name && Object.hasOwn(storedBars, name) ? storedBars[name] : undefined
}

/** An element that is animated during a transition, and the CSS class that plays its animation. */
interface Movement {
  element: HTMLElement
  className: string
}

/**
 * Returns the elements that enter with the new page or leave with the old page. A header or footer that both pages use
 * has already moved from the old page to the new one, and isn't animated.
 */
function findMovements(
  { inClass, outClass }: Transition,
  oldPage: HTMLElement | null,
  newPage: HTMLElement | null,
  oldHeaderAndFooter: HTMLElement[],
): Movement[] {
  const isSharedByBothPages = (element: HTMLElement) => oldHeaderAndFooter.includes(element)
  const enteringElements = childrenOf(newPage).filter(element => !isSharedByBothPages(element))
  const leavingElements = childrenOf(oldPage)
  return [
    ...enteringElements.map(element => ({ element, className: inClass })),
    ...leavingElements.map(element => ({ element, className: outClass })),
  ]
}

/**
 * The time after which a transition ends in any case, in milliseconds: `animationend` may never come, for example in a
 * hidden tab.
 */
const transitionTimeout = 1000

function playTransition(state: PageContainerState, movements: Movement[], onEnd: () => void): void {
  const listeners = new AbortController()
  const finish = () => {
    state.finishTransition = undefined
    clearTimeout(timer)
    listeners.abort()
    for (const { element, className } of movements) element.classList.remove(className)
    onEnd()
  }
  const timer = setTimeout(finish, transitionTimeout)
  state.finishTransition = finish

  for (const { element, className } of movements) {
    element.classList.add(className)
    // An element that only fades in doesn't move, and can be tapped immediately.
    if (className !== 'fadeIn') ignoreTaps(element, listeners.signal)
  }
  listenForAnimationEnd(movements, finish, listeners.signal)
}

/**
 * Calls `onEnd` when the animation of a page's content has ended. All animations take equally long, but the other
 * elements may be hidden, and hidden elements raise no `animationend`.
 */
function listenForAnimationEnd(movements: Movement[], onEnd: () => void, signal: AbortSignal): void {
  const contentMovement = movements.find(({ element }) => element.matches('[data-role="pageContent"]'))
  if (!contentMovement) return
  const { element: content, className: animationName } = contentMovement
  const onAnimationEnd = (event: AnimationEvent) => {
    // Other animations can end on the content or inside it, and `animationend` bubbles.
    const isTransition = event.target === content && event.animationName === animationName
    if (isTransition) onEnd()
  }
  content.addEventListener('animationend', onAnimationEnd, { signal })
}

export const pageContainer = registerComponent(
  'pageContainer',
  {
    init(container) {
      const state = initState(container, () => ({
        headers: {},
        footers: {},
        currentPage: null,
        savedFocus: new WeakMap(),
      }))
      const headers = childrenWithRole(container, 'pageHeader')
      for (const header of headers) {
        const showsNetworkStatus = header.getAttribute('data-networkstatus') === 'true'
        pageHeader(header, 'init', showsNetworkStatus && pageContainerBehaviour().supportsNetworkStatus)
      }
      state.headers = detachBars(headers)
      const footers = childrenWithRole(container, 'pageFooter')
      pageFooter(footers, 'init')
      state.footers = detachBars(footers)
      page(pagesOf(container), 'init')
    },
    activatePage,
    /** Covers the container with a spinner. Only false and 0 remove the spinner. */
    signalLoading(container, isLoading: boolean | 0 = true) {
      const cover = childWithClass(container, 'loadSignal')
      if (isLoading === false || isLoading === 0) cover?.remove()
      else if (!cover) container.append(div('loadSignal', newSpinner()))
    },
  },
  {
    getPage: findPage,
    getPages: pagesOf,
    /** Returns a list of the visible pages: none before the first activation, and two during a transition. */
    getActivePage: container => pagesOf(container).filter(isActive),
    getIncomingPage: getCurrentPage,
    getActivePageName: container => pagesOf(container).find(isActive)?.getAttribute('data-name') ?? null,
    getInactivePages: container => pagesOf(container).filter(pageElement => !isActive(pageElement)),
    getStoredPageHeaders: container => stateOf(container).headers,
    getStoredPageFooters: container => stateOf(container).footers,
  },
)
