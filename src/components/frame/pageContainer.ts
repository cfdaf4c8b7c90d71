/**
 * The container of all pages. It lends the shown page the header and the footer that the page names in its attributes.
 * Headers and footers that the shown page doesn't use are removed from the document, and the app relies on that.
 */
import './pageContainer.css'
import { prefersReducedMotion } from '../../core/browser.ts'
import { registerComponent } from '../../core/component.ts'
import { componentState } from '../../core/componentState.ts'
import { raise } from '../../core/events.ts'
import { framework } from '../../core/framework.ts'
import { hooks } from '../../core/hooks.ts'
import { formAt } from '../../core/versions.ts'
import { childrenWithRole, childWithClass, div, keepFocus } from '../elements.ts'
import { ignoreTaps } from '../pressable.ts'
import { page, pageContent } from './page.ts'
import { pageFooter, pageHeader } from './pageHeader.ts'
import { newSpinner } from './spinner.ts'
import { findTransition, type Transition } from './transitions.ts'

declare module '../../core/events.ts' {
  interface Events {
    /** The shown page has changed. The animation of the change may still be running. */
    pageActivated: { pageName: string; oldPageName?: string | undefined }
    /** A page change is complete: its animation has ended, or there was none. */
    afterPageContentActivated: { pageName: string }
  }
}

interface PageContainerForm {
  /** Whether a header with `data-networkstatus` shows the network status. */
  hasNetworkStatus: boolean
  /** Whether each page keeps the name of the page from which it was opened, in its attribute `prevpage`. */
  hasPreviousPage: boolean
  /** Whether the event `pageActivated` also names the old page. */
  reportsOldPage: boolean
}

const pageContainerForm = () =>
  formAt<PageContainerForm>(
    {
      '1.7': { hasNetworkStatus: false, hasPreviousPage: false, reportsOldPage: false },
      '1.22': { hasNetworkStatus: true },
      '1.36': { hasPreviousPage: true },
      '2.5': { reportsOldPage: true },
    },
    framework,
  )

/** The headers or the footers that pages can share, by name. */
type Bars = Record<string, HTMLElement>

interface PageContainerState {
  headers: Bars
  footers: Bars
  /** The shown page, or the new page during a page change. (Both pages have the attribute `data-active` then.) */
  currentPage: HTMLElement | null
  /** For each page, the element in its content that had the focus when the user left the page. */
  readonly savedFocus: WeakMap<Element, HTMLElement>
  /** Ends the running page transition immediately. */
  finishTransition?: (() => void) | undefined
}

const { startLifetime, stateOf } = componentState<PageContainerState>('pageContainer')

const pagesOf = (container: Element) => childrenWithRole(container, 'page')
const isActive = (pageElement: Element) => pageElement.getAttribute('data-active') === 'true'
const findPage = (container: Element, name: string) =>
  pagesOf(container).find(pageElement => pageElement.getAttribute('data-name') === name) ?? null

/** Returns the shown page, or the new page during a page change. Returns null if a script has removed the page. */
function getCurrentPage(container: Element): HTMLElement | null {
  const { currentPage } = stateOf(container)
  return currentPage?.parentElement === container ? currentPage : null
}

function detachBars(bars: HTMLElement[]): Bars {
  for (const bar of bars) bar.remove()
  return Object.fromEntries(bars.map(bar => [bar.getAttribute('data-name') ?? '', bar]))
}

function activatePage(container: HTMLElement, pageName: string, data?: unknown, popFromViewStack?: boolean): void {
  const state = stateOf(container)
  const oldPage = getCurrentPage(container)
  const oldPageName = oldPage?.getAttribute('data-name') ?? undefined
  if (pageName === oldPageName) return
  if (state.finishTransition) {
    state.finishTransition()
    // Finishing raises an event, and its listeners may have changed the page: start again from the current state.
    activatePage(container, pageName, data, popFromViewStack)
    return
  }

  const newPage = findPage(container, pageName)
  if (!newPage) console.error(`There is no page named ${pageName}.`)
  const { hasPreviousPage, reportsOldPage } = pageContainerForm()
  if (oldPageName && !popFromViewStack && hasPreviousPage) newPage?.setAttribute('prevpage', oldPageName)
  const transition = chooseTransition(oldPageName, pageName)
  changePage(container, pageName, oldPage, newPage, transition)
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
  oldPage: HTMLElement | null,
  newPage: HTMLElement | null,
  transition: Transition | undefined,
): void {
  const state = stateOf(container)
  const elementsOfOldPage = childrenOf(oldPage)
  const unusedBars = showPage(state, oldPage, newPage)
  const hideOldPage = () => {
    for (const bar of unusedBars) bar.remove()
    setShown(oldPage, false)
  }
  if (!transition) {
    hideOldPage()
    raise(container, 'afterPageContentActivated', { pageName })
    return
  }

  // Bars that both pages share have moved to the new page already, without an animation.
  const enteringElements = childrenOf(newPage).filter(element => !elementsOfOldPage.includes(element))
  const leavingElements = childrenOf(oldPage)
  playTransition(state, transition, enteringElements, leavingElements, () => {
    hideOldPage()
    if (!newPage) return
    pageContent(page(newPage, 'getContent'), 'refresh')
    raise(container, 'afterPageContentActivated', { pageName })
  })
}

/**
 * Shows the new page with its header and footer. Returns the bars of the old page that the new one doesn't use. They
 * have to be removed together with the old page.
 */
function showPage(state: PageContainerState, oldPage: HTMLElement | null, newPage: HTMLElement | null): HTMLElement[] {
  const hadFocus = saveFocus(state, oldPage)
  state.currentPage = newPage
  setShown(newPage, true)
  const unusedHeader = switchBar(state.headers, 'Header', oldPage, newPage)
  const unusedFooter = switchBar(state.footers, 'Footer', oldPage, newPage)
  pageContent(page(newPage, 'getContent'), 'refresh')
  if (hadFocus && newPage) restoreFocus(state, newPage)
  const unusedBars = [unusedHeader, unusedFooter].filter(bar => bar !== null)
  return unusedBars
}

/**
 * Remembers which element in the page's content has the focus, so that it can be focused again when the user comes
 * back. If the focus is in the header, as after a tap on the back button, the saved element is forgotten. Returns
 * whether the focus was in the content or the header.
 */
function saveFocus({ savedFocus }: PageContainerState, oldPage: HTMLElement | null): boolean {
  if (!oldPage) return false
  const focusedInContent = getFocusedElement(page(oldPage, 'getContent'))
  if (focusedInContent) {
    savedFocus.set(oldPage, focusedInContent)
    return true
  }
  const isInHeader = getFocusedElement(page(oldPage, 'getHeader')) !== undefined
  if (isInHeader) savedFocus.delete(oldPage)
  return isInHeader
}

function getFocusedElement(container: HTMLElement | null): HTMLElement | undefined {
  const focusedElement = document.activeElement as HTMLElement | null
  return focusedElement && container?.contains(focusedElement) ? focusedElement : undefined
}

/**
 * Moves the focus to the element that had it when the user left the page, or else to the page's header: users of a
 * keyboard or a screen reader continue there. If the focus is in a header that both pages share, it stays there.
 */
function restoreFocus({ savedFocus }: PageContainerState, newPage: HTMLElement): void {
  if (getFocusedElement(newPage)) return
  const header = page(newPage, 'getHeader')
  if (header) header.tabIndex = -1
  const savedElement = savedFocus.get(newPage)
  const isStillInPage = savedElement?.isConnected && newPage.contains(savedElement)
  const target = isStillInPage ? savedElement : header
  target?.focus({ preventScroll: true })
}

function setShown(pageElement: HTMLElement | null, isShown: boolean): void {
  for (const attribute of ['data-active', 'data-onTop']) {
    if (isShown) pageElement?.setAttribute(attribute, 'true')
    else pageElement?.removeAttribute(attribute)
  }
}

/** Returns all elements of a page that move when the page changes: content, bars, and others such as an info box. */
const childrenOf = (pageElement: HTMLElement | null) => [...(pageElement?.children ?? [])] as HTMLElement[]

type BarKind = 'Header' | 'Footer'

/**
 * Exchanges the header or the footer during a page change. Returns the old page's bar if it has to be removed, or null
 * if both pages share it.
 */
function switchBar(
  storedBars: Bars,
  kind: BarKind,
  oldPage: HTMLElement | null,
  newPage: HTMLElement | null,
): HTMLElement | null {
  const oldBar = storeBar(storedBars, kind, oldPage)
  const newBar = insertBar(storedBars, kind, newPage)
  return oldBar === newBar ? null : oldBar
}

/** Stores the bar that the page has now. Scripts may have replaced the one that was stored before. */
function storeBar(storedBars: Bars, kind: BarKind, oldPage: HTMLElement | null): HTMLElement | null {
  const name = page(oldPage, `get${kind}Name`)
  const bar = page(oldPage, `get${kind}`)
  if (!name || !bar) return null
  storedBars[name] = bar
  return bar
}

/** Inserts the stored bar that the page names, unless a script has already given the page a bar. */
function insertBar(storedBars: Bars, kind: BarKind, newPage: HTMLElement | null): HTMLElement | null {
  const name = page(newPage, `get${kind}Name`)
  if (!newPage || !name || !Object.hasOwn(storedBars, name)) return null
  const bar = page(newPage, `get${kind}`) ?? storedBars[name]!
  keepFocus(() => {
    if (kind === 'Header') newPage.prepend(bar)
    else newPage.append(bar)
  })
  return bar
}

/** An element that moves during a transition, and the CSS class that plays its animation. */
interface Movement {
  element: HTMLElement
  className: string
}

/**
 * Milliseconds after which a transition ends in any case: `animationend` may never come, for example in a hidden tab.
 */
const transitionTimeout = 1000

function playTransition(
  state: PageContainerState,
  { inClass, outClass }: Transition,
  enteringElements: HTMLElement[],
  leavingElements: HTMLElement[],
  onEnd: () => void,
): void {
  const movements: Movement[] = [
    ...enteringElements.map(element => ({ element, className: inClass })),
    ...leavingElements.map(element => ({ element, className: outClass })),
  ]
  const listenerController = new AbortController()
  const finish = () => {
    state.finishTransition = undefined
    listenerController.abort()
    clearTimeout(timer)
    for (const { element, className } of movements) element.classList.remove(className)
    onEnd()
  }
  const timer = setTimeout(finish, transitionTimeout)
  state.finishTransition = finish

  for (const { element, className } of movements) {
    element.classList.add(className)
    // Elements that only fade in are in their final place, and can be tapped already.
    if (className !== 'fadeIn') ignoreTaps(element, listenerController.signal)
  }
  listenForAnimationEnd(movements, finish, listenerController.signal)
}

/**
 * Calls back when the animation of a page's content ends: all animations take equally long. The other elements may be
 * hidden, and raise no `animationend` then.
 */
function listenForAnimationEnd(movements: Movement[], onEnd: () => void, signal: AbortSignal): void {
  const contentMovement = movements.find(({ element }) => element.matches('[data-role="pageContent"]'))
  if (!contentMovement) return
  const { element: content, className } = contentMovement
  const onAnimationEnd = (event: AnimationEvent) => {
    // Other animations can end on the content or inside it, and `animationend` bubbles.
    const isPageTransition = event.target === content && event.animationName === className
    if (isPageTransition) onEnd()
  }
  content.addEventListener('animationend', onAnimationEnd, { signal })
}

export const pageContainer = registerComponent(
  'pageContainer',
  {
    init(container) {
      const state = startLifetime(container, () => ({
        headers: {},
        footers: {},
        currentPage: null,
        savedFocus: new WeakMap(),
      }))
      const headers = childrenWithRole(container, 'pageHeader')
      for (const header of headers) {
        const showsNetworkStatus = header.getAttribute('data-networkstatus') === 'true'
        pageHeader(header, 'init', showsNetworkStatus && pageContainerForm().hasNetworkStatus)
      }
      state.headers = detachBars(headers)
      const footers = childrenWithRole(container, 'pageFooter')
      pageFooter(footers)
      state.footers = detachBars(footers)
      page(pagesOf(container))
    },
    activatePage,
    /** Covers the container with a spinner. Only false and 0 remove it. */
    signalLoading(container, isLoading: boolean | 0 = true) {
      const cover = childWithClass(container, 'loadSignal')
      if (isLoading === false || isLoading === 0) cover?.remove()
      else if (!cover) container.append(div('loadSignal', newSpinner()))
    },
  },
  {
    getPage: findPage,
    getPages: pagesOf,
    /** Returns a list: usually of one page, of none before the first activation, and of two during a page change. */
    getActivePage: container => pagesOf(container).filter(isActive),
    getIncomingPage: getCurrentPage,
    getActivePageName: container => pagesOf(container).find(isActive)?.getAttribute('data-name') ?? null,
    getInactivePages: container => pagesOf(container).filter(pageElement => !isActive(pageElement)),
    getStoredPageHeaders: container => stateOf(container).headers,
    getStoredPageFooters: container => stateOf(container).footers,
  },
)
