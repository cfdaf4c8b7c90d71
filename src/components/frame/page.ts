/**
 * A page of the page container. The page has one content element, which is between a header and a footer. Pages can
 * share their headers and footers. Setting up the content also sets up the components that its markup declares.
 */
import './versionClasses.ts'
import './page.css'
import { isInitialized, registerComponent } from '../../core/component.ts'
import { childrenWithRole, emptyElement, removeElement, setUpComponents } from '../elements.ts'
import { transitions } from './transitions.ts'

/**
 * The components that the markup of a page can declare in `data-role`, in the order in which they are set up. Lists
 * (`gridView`) come last, because their items move their content into another element.
 */
const rolesInStartOrder = [
  'tabBar',
  'paddingBox',
  'descriptionText',
  'labeledText',
  'simpleText',
  'input',
  'location',
  'floorplan',
  'gridView',
]

type BarRole = 'pageHeader' | 'pageFooter'

const childWithRole = (parent: Element, role: string) => childrenWithRole(parent, role)[0] ?? null
const contentOf = (pageElement: Element) => childWithRole(pageElement, 'pageContent')

function getBar(pageElement: Element, role: BarRole, detach = false): HTMLElement | null {
  const bar = childWithRole(pageElement, role)
  if (detach) bar?.remove()
  return bar
}

/** Replaces the page's header or footer. If `bar` is missing, only the position of the page's content is updated. */
function setBar(pageElement: HTMLElement, role: BarRole, bar?: HTMLElement | null): void {
  if (bar) {
    getBar(pageElement, role, true)
    if (role === 'pageHeader') pageElement.prepend(bar)
    else pageElement.append(bar)
  }
  pageContent(contentOf(pageElement), 'refresh')
}

export const page = registerComponent(
  'page',
  {
    init(element) {
      pageContent(contentOf(element), 'init')
    },
    setHeader: (element, header?: HTMLElement | null) => setBar(element, 'pageHeader', header),
    setFooter: (element, footer?: HTMLElement | null) => setBar(element, 'pageFooter', footer),
    emptyContent: element => emptyElement(contentOf(element)),
    /** Removes the page, but first detaches its header and footer: other pages may still use them. */
    destroy(element) {
      getBar(element, 'pageHeader', true)
      getBar(element, 'pageFooter', true)
      removeElement(element)
    },
  },
  {
    getName: element => element.getAttribute('data-name'),
    getHeaderName: element => element.getAttribute('data-header'),
    getFooterName: element => element.getAttribute('data-footer'),
    getHeader: (element, detach?: boolean) => getBar(element, 'pageHeader', detach),
    getFooter: (element, detach?: boolean) => getBar(element, 'pageFooter', detach),
    getContent: contentOf,
    isActive: element => element.getAttribute('data-active') === 'true',
  },
)

function heightWithMargins(element: HTMLElement | null): number {
  if (!element) return 0
  const { marginTop, marginBottom } = getComputedStyle(element)
  return element.offsetHeight + Number.parseFloat(marginTop) + Number.parseFloat(marginBottom)
}

/**
 * Positions the content elements of pages between their headers and footers. All heights are read before the first
 * style is written, so that the browser computes the layout only once.
 */
function placeBetweenBars(contents: HTMLElement[]): void {
  const positions = contents.map(content => ({
    content,
    top: barHeightBeside(content, 'pageHeader'),
    bottom: barHeightBeside(content, 'pageFooter'),
  }))
  for (const { content, top, bottom } of positions) {
    content.style.top = `${top}px`
    content.style.bottom = `${bottom}px`
  }
}

function barHeightBeside({ parentElement: pageElement }: HTMLElement, role: BarRole): number {
  return pageElement ? heightWithMargins(getBar(pageElement, role)) : 0
}

function onBarsResized(resizedBars: ResizeObserverEntry[]): void {
  const contents: HTMLElement[] = []
  for (const { target: bar } of resizedBars) {
    const content = bar.parentElement && contentOf(bar.parentElement)
    if (content) contents.push(content)
  }
  placeBetweenBars(contents)
}

const barObserver = new ResizeObserver(onBarsResized)

/** Moves the page's content when the height of this header or footer changes. */
export const observeBarHeight = (bar: Element) => barObserver.observe(bar)

/** Matches the elements of the old page while a page change moves them out. */
const leavingElement = Object.values(transitions)
  .map(({ outClass }) => `.${outClass}`)
  .join()

/**
 * Adapts the contents of all pages to a new window size, including hidden pages. During a page change, the old page is
 * left out: its header may already have moved to the new page, and without a header, the old content would jump up.
 */
function placeAllContents(): void {
  const contents = document.querySelectorAll<HTMLElement>(`[data-role="pageContent"]:not(${leavingElement})`)
  placeBetweenBars([...contents].filter(content => isInitialized(content)))
}

export const pageContent = registerComponent('pageContent', {
  init(content) {
    content.role ??= 'main'
    placeBetweenBars([content])
    for (const role of rolesInStartOrder) setUpComponentsInside(content, role)
    // Browsers add the same listener only once, even if several pages are set up.
    window.addEventListener('resize', placeAllContents)
  },
  refresh: content => placeBetweenBars([content]),
})

function setUpComponentsInside(content: HTMLElement, role: string): void {
  const elements = [...content.querySelectorAll(`[data-role="${role}"]`)]
  // Some elements are already set up, because another component has created them, such as the grid of `location`.
  const newElements = elements.filter(element => !isInitialized(element))
  if (newElements.length > 0) setUpComponents(role, newElements)
}
