/**
 * A page is one layer of the page container, with one content between the header and the footer that the container
 * lends it. The content sets up the components that its markup declares.
 */
import './versionClasses.ts'
import './page.css'
import { isInitialized, registerComponent } from '../../core/component.ts'
import { childrenWithRole, emptyElement, removeElement, setUpComponents } from '../elements.ts'
import { transitions } from './transitions.ts'

/** The order is fixed: texts start before the grid views that move them into their items. */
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

const childWithRole = (parent: Element, role: string) => childrenWithRole(parent, role)[0] ?? null
const contentOf = (element: Element) => childWithRole(element, 'pageContent')

function barOf(element: Element, role: 'pageHeader' | 'pageFooter', detach = false): HTMLElement | null {
  const bar = childWithRole(element, role)
  if (detach) bar?.remove()
  return bar
}

/** Also in the place of another one: two would lie over each other. */
function setBar(element: HTMLElement, role: 'pageHeader' | 'pageFooter', bar?: HTMLElement | null): void {
  if (bar) {
    barOf(element, role, true)
    element[role === 'pageHeader' ? 'prepend' : 'append'](bar)
  }
  pageContent(contentOf(element), 'refresh')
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
    /** Without its bars: they are lent, and other pages show them. */
    destroy(element) {
      barOf(element, 'pageHeader', true)
      barOf(element, 'pageFooter', true)
      removeElement(element)
    },
  },
  {
    getName: element => element.getAttribute('data-name'),
    getHeaderName: element => element.getAttribute('data-header'),
    getFooterName: element => element.getAttribute('data-footer'),
    getHeader: (element, detach?: boolean) => barOf(element, 'pageHeader', detach),
    getFooter: (element, detach?: boolean) => barOf(element, 'pageFooter', detach),
    getContent: contentOf,
    isActive: element => element.getAttribute('data-active') === 'true',
  },
)

/** An element's height with its margins. */
function outerHeight(element: HTMLElement | null): number {
  if (!element) return 0
  const { marginTop, marginBottom } = getComputedStyle(element)
  return element.offsetHeight + Number.parseFloat(marginTop) + Number.parseFloat(marginBottom)
}

/** Keeps contents between their headers and footers. Every height is read before the first is written. */
function refresh(contents: HTMLElement[]): void {
  const edges = contents.map(({ parentElement }) => ({
    top: parentElement ? outerHeight(barOf(parentElement, 'pageHeader')) : 0,
    bottom: parentElement ? outerHeight(barOf(parentElement, 'pageFooter')) : 0,
  }))
  contents.forEach((content, index) => {
    content.style.top = `${edges[index]!.top}px`
    content.style.bottom = `${edges[index]!.bottom}px`
  })
}

/** A bar may grow with what it holds: the content of the page that has it makes room. */
const barSizes = new ResizeObserver(bars => {
  refresh(bars.flatMap(({ target }) => (target.parentElement && contentOf(target.parentElement)) ?? []))
})

export const followSize = (bar: Element) => barSizes.observe(bar)

const leavingParts = Object.values(transitions)
  .map(({ outClass }) => `.${outClass}`)
  .join()

/**
 * Pages that are not shown keep their layout, so they follow the window too. A content on its way out stays as it is: its
 * header has gone ahead to the next page, and it would jump into the gap.
 */
function refreshAll(): void {
  const contents = document.querySelectorAll<HTMLElement>(`[data-role="pageContent"]:not(${leavingParts})`)
  refresh([...contents].filter(it => isInitialized(it)))
}

export const pageContent = registerComponent('pageContent', {
  init(content) {
    content.role ??= 'main'
    refresh([content])
    for (const role of rolesInStartOrder) {
      // A component may have set up what it brought along, as the location list does with its grid.
      const elements = [...content.querySelectorAll(`[data-role="${role}"]`)].filter(it => !isInitialized(it))
      if (elements.length > 0) setUpComponents(role, elements)
    }
    // The same function each time: the window keeps it once.
    window.addEventListener('resize', refreshAll)
  },
  refresh: content => refresh([content]),
})
