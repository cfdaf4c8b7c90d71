/**
 * A page of the page container. It has one content element, between a header and a footer that it can share with other
 * pages. When the content is initialised, so are the components that its markup declares.
 */
import './versionClasses.ts'
import './page.css'
import { isInitialized, registerComponent } from '../../core/component.ts'
import { childrenWithRole, emptyElement, removeElement, setUpComponents } from '../elements.ts'
import { transitions } from './transitions.ts'

/**
 * The roles in a page's content, in the order of their initialisation. Lists (`gridView`) come last, because they move
 * the texts into their items.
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

/** Returns the page's header or footer. If `detach` is true, the bar is also taken out of the page. */
function getBar(pageElement: Element, role: BarRole, detach = false): HTMLElement | null {
  const bar = childWithRole(pageElement, role)
  if (detach) bar?.remove()
  return bar
}

/** Replaces the page's header or footer. Without a new bar, only the position of the content is updated. */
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
      pageContent(contentOf(element))
    },
    setHeader: (element, header?: HTMLElement | null) => setBar(element, 'pageHeader', header),
    setFooter: (element, footer?: HTMLElement | null) => setBar(element, 'pageFooter', footer),
    emptyContent: element => emptyElement(contentOf(element)),
    /** Keeps the header and the footer, because other pages use them too. */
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
 * Positions each content between the header and the footer of its page. All heights are read before the first style is
 * written, so that the browser computes the layout only once.
 */
function fitBetweenBars(contents: HTMLElement[]): void {
  const barHeights = contents.map(({ parentElement: pageElement }) => ({
    header: pageElement ? heightWithMargins(getBar(pageElement, 'pageHeader')) : 0,
    footer: pageElement ? heightWithMargins(getBar(pageElement, 'pageFooter')) : 0,
  }))
  contents.forEach((content, index) => {
    const { header, footer } = barHeights[index]!
    content.style.top = `${header}px`
    content.style.bottom = `${footer}px`
  })
}

const barObserver = new ResizeObserver(resizedBars => {
  const pageElements = resizedBars.map(({ target: bar }) => bar.parentElement).filter(parent => parent !== null)
  fitBetweenBars(pageElements.map(contentOf).filter(content => content !== null))
})

/** Keeps a page's content clear of its header or footer when the height of that bar changes. */
export const observeBarHeight = (bar: Element) => barObserver.observe(bar)

const selectorOfLeavingElements = Object.values(transitions)
  .map(({ outClass }) => `.${outClass}`)
  .join()

/**
 * Adapts the contents of all pages to a new window size. Hidden pages are included, because they keep their layout. The
 * content that is leaving during a page change is left alone: if the new page has taken over its header, it would jump
 * up.
 */
function fitAllContents(): void {
  const contents = document.querySelectorAll<HTMLElement>(`[data-role="pageContent"]:not(${selectorOfLeavingElements})`)
  fitBetweenBars([...contents].filter(content => isInitialized(content)))
}

export const pageContent = registerComponent('pageContent', {
  init(content) {
    content.role ??= 'main'
    fitBetweenBars([content])
    for (const role of rolesInStartOrder) setUpComponentsInside(content, role)
    // `addEventListener` ignores a listener that is already registered, so that all pages share this one.
    window.addEventListener('resize', fitAllContents)
  },
  refresh: content => fitBetweenBars([content]),
})

function setUpComponentsInside(content: HTMLElement, role: string): void {
  const elements = [...content.querySelectorAll(`[data-role="${role}"]`)]
  // Some components initialise the elements that they create, such as the grid in the list of locations.
  const newElements = elements.filter(element => !isInitialized(element))
  if (newElements.length > 0) setUpComponents(role, newElements)
}
