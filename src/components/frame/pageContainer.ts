/**
 * The root of the page framework: every page is a layer of the container, and the shown one is lent the header and the
 * footer that it names. Those of other pages are outside the document, and the app counts on not finding them there.
 */
import './pageContainer.css'
import { prefersReducedMotion } from '../../core/browser.ts'
import { registerComponent } from '../../core/component.ts'
import { componentState } from '../../core/componentState.ts'
import { raise } from '../../core/events.ts'
import { framework } from '../../core/framework.ts'
import { hooks } from '../../core/hooks.ts'
import { childrenWithRole, childWithClass, div, keepFocus } from '../elements.ts'
import { ignoreTaps } from '../pressable.ts'
import { page, pageContent } from './page.ts'
import { pageFooter, pageHeader } from './pageHeader.ts'
import { newSpinner } from './spinner.ts'
import { findTransition, type Transition } from './transitions.ts'

declare module '../../core/events.ts' {
  interface Events {
    /** The page has changed; its animation may still run. */
    pageActivated: { pageName: string; oldPageName?: string | undefined }
    /** The new page's content stands in its place. */
    afterPageContentActivated: { pageName: string }
  }
}

/** Shared headers or footers by their names. */
type Bars = Record<string, HTMLElement>

interface State {
  headers: Bars
  footers: Bars
  /** The page that is shown, or coming in. Attributes cannot tell: while pages change, two carry them. */
  page: Part
  /** The row from which the user left each page. */
  readonly focusOf: WeakMap<Element, HTMLElement>
  /** Ends the running transition at once. */
  finishTransition?: (() => void) | undefined
}

/** A page, or a part of one, that may be missing. */
type Part = HTMLElement | null

const { startLife, stateOf } = componentState<State>('pageContainer')

const pagesOf = (container: Element) => childrenWithRole(container, 'page')
const isActive = (element: Element) => element.getAttribute('data-active') === 'true'
const pageNamed = (container: Element, name: string) =>
  pagesOf(container).find(it => it.getAttribute('data-name') === name) ?? null

/** The page that is shown or, while pages change, the one that comes in. A script may have taken it away since. */
function incomingPage(container: Element): Part {
  const { page } = stateOf(container)
  return page?.parentElement === container ? page : null
}

/** Takes the declared bars out of the document, and keeps them by name. */
function store(bars: HTMLElement[]): Bars {
  for (const bar of bars) bar.remove()
  return Object.fromEntries(bars.map(bar => [bar.getAttribute('data-name') ?? '', bar]))
}

function activatePage(container: HTMLElement, pageName: string, data?: unknown, popFromViewStack?: boolean): void {
  const state = stateOf(container)
  const oldPage = incomingPage(container)
  const oldPageName = oldPage?.getAttribute('data-name') ?? undefined
  if (pageName === oldPageName) return
  if (state.finishTransition) {
    state.finishTransition()
    // That raised an event, and a listener may have changed the page.
    activatePage(container, pageName, data, popFromViewStack)
    return
  }

  const leftRow = focusWithin(page(oldPage, 'getContent'))
  const leftAt = leftRow ?? focusWithin(page(oldPage, 'getHeader'))
  if (oldPage && leftRow) state.focusOf.set(oldPage, leftRow)
  // Who leaves by the header, as the back button does, begins anew the next time.
  else if (oldPage && leftAt) state.focusOf.delete(oldPage)
  const newPage = pageNamed(container, pageName)
  if (!newPage) console.error(`There is no page named ${pageName}.`)
  if (oldPageName && !popFromViewStack && framework.atLeast('1.36')) newPage?.setAttribute('prevpage', oldPageName)
  const transition = prefersReducedMotion()
    ? undefined
    : findTransition(hooks.getPageTransition?.(oldPageName, pageName))

  state.page = newPage
  setShown(newPage, true)
  const shownBefore = partsOf(oldPage)
  const leavingBars = [
    exchangeBars(state.headers, 'Header', oldPage, newPage),
    exchangeBars(state.footers, 'Footer', oldPage, newPage),
  ]
  const newContent = page(newPage, 'getContent')
  pageContent(newContent, 'refresh')
  // A header that both pages share keeps it.
  if (leftAt && newPage && !focusWithin(newPage)) focusPage(newPage, state.focusOf.get(newPage))

  const leave = () => {
    for (const bar of leavingBars) bar?.remove()
    setShown(oldPage, false)
  }
  if (transition) {
    const entering = partsOf(newPage).filter(part => !shownBefore.includes(part))
    play(state, transition, entering, partsOf(oldPage), () => {
      leave()
      pageContent(newContent, 'refresh')
      if (newPage) raise(container, 'afterPageContentActivated', { pageName })
    })
  } else {
    leave()
    raise(container, 'afterPageContentActivated', { pageName })
  }
  raise(container, 'pageActivated', framework.atLeast('2.5') ? { pageName, oldPageName } : { pageName })
}

function focusWithin(part: Part): HTMLElement | undefined {
  const focused = document.activeElement as HTMLElement | null
  return focused && part?.contains(focused) ? focused : undefined
}

/** Whoever moves by keyboard or hears the pages read begins at the header, or goes on where they left the page. */
function focusPage(newPage: HTMLElement, leftAt: HTMLElement | undefined): void {
  const header = page(newPage, 'getHeader')
  if (header) header.tabIndex = -1
  const isThere = leftAt?.isConnected && newPage.contains(leftAt)
  const target = isThere ? leftAt : header
  target?.focus({ preventScroll: true })
}

function setShown(element: Part, shown: boolean): void {
  for (const attribute of ['data-active', 'data-onTop']) {
    if (shown) element?.setAttribute(attribute, 'true')
    else element?.removeAttribute(attribute)
  }
}

/** All that moves with a page: its content, its bars, and what stands over them, such as an info box. */
const partsOf = (element: Part) => [...(element?.children ?? [])] as HTMLElement[]

/**
 * Lends the new page its header or footer, and answers the one that leaves with the old page. One that both pages name only
 * moves across.
 */
function exchangeBars(bars: Bars, kind: 'Header' | 'Footer', oldPage: Part, newPage: Part): Part {
  // A script may have set another one in the place of the one that was or would be lent.
  const [oldName, newName] = [oldPage, newPage].map(it => page(it, `get${kind}Name`))
  const leaving = oldName ? page(oldPage, `get${kind}`) : null
  if (oldName && leaving) bars[oldName] = leaving
  const stored = newName && Object.hasOwn(bars, newName) ? bars[newName]! : null
  const entering = stored && (page(newPage, `get${kind}`) ?? stored)
  if (entering) keepFocus(() => newPage![kind === 'Header' ? 'prepend' : 'append'](entering))
  return leaving === entering ? null : leaving
}

/** How long the end of an animation is waited for. It may never come, for instance in a hidden tab. */
const patience = 1000

/** Plays the transition on the parts that come and go. Their animations start and end together, so one end tells all. */
function play(
  state: State,
  { inClass, outClass }: Transition,
  entering: HTMLElement[],
  leaving: HTMLElement[],
  onEnd: () => void,
): void {
  const moves = [...entering.map(part => [part, inClass] as const), ...leaving.map(part => [part, outClass] as const)]
  const waiting = new AbortController()
  const finish = () => {
    state.finishTransition = undefined
    waiting.abort()
    clearTimeout(timer)
    for (const [part, className] of moves) part.classList.remove(className)
    onEnd()
  }
  const timer = setTimeout(finish, patience)
  state.finishTransition = finish

  for (const [part, className] of moves) {
    part.classList.add(className)
    // What only fades in stands where it will be.
    if (className !== 'fadeIn') ignoreTaps(part, waiting.signal)
  }
  // What else moves may be hidden, and then tells no end.
  const [lead, leadAnimation] = moves.find(([part]) => part.matches('[data-role="pageContent"]')) ?? []
  lead?.addEventListener(
    'animationend',
    event => {
      // The parts' own animations end here as well.
      if (event.target === lead && event.animationName === leadAnimation) finish()
    },
    { signal: waiting.signal },
  )
}

export const pageContainer = registerComponent(
  'pageContainer',
  {
    init(container) {
      const state = startLife(container, () => ({ headers: {}, footers: {}, page: null, focusOf: new WeakMap() }))
      const headers = childrenWithRole(container, 'pageHeader')
      for (const header of headers) {
        const wantsNetworkStatus = header.getAttribute('data-networkstatus') === 'true'
        pageHeader(header, 'init', wantsNetworkStatus && framework.atLeast('1.22'))
      }
      state.headers = store(headers)
      const footers = childrenWithRole(container, 'pageFooter')
      pageFooter(footers)
      state.footers = store(footers)
      page(pagesOf(container))
    },
    activatePage,
    /** Only false, or 0, takes the signal away. */
    signalLoading(container, on: boolean | 0 = true) {
      const signal = childWithClass(container, 'loadSignal')
      if (on === false || on === 0) signal?.remove()
      else if (!signal) container.append(div('loadSignal', newSpinner()))
    },
  },
  {
    getPage: pageNamed,
    getPages: pagesOf,
    /** One page; none before the first activation; two while pages change. */
    getActivePage: container => pagesOf(container).filter(isActive),
    getIncomingPage: incomingPage,
    getActivePageName: container => pagesOf(container).find(isActive)?.getAttribute('data-name') ?? null,
    getInactivePages: container => pagesOf(container).filter(element => !isActive(element)),
    getStoredPageHeaders: container => stateOf(container).headers,
    getStoredPageFooters: container => stateOf(container).footers,
  },
)
