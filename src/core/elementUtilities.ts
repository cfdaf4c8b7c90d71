/** Helpers for the page's elements: ids, places among siblings, clicks, and what SVG elements need. */
import { type Elements, elementsOf } from './component.ts'

/** An id that no element of the page carries at this moment. */
export function generateElementId(prefix = '', suffix = ''): string {
  const id = `${prefix}${Math.floor(Math.random() * 100_000)}${suffix}`
  return document.getElementById(id) ? generateElementId(prefix, suffix) : id
}

/** Moves each element before the sibling above it; with `onlyVisible`, before the nearest one that shows. */
export function moveUp(target: Elements, onlyVisible = false): HTMLElement[] {
  const elements = elementsOf(target)
  for (const element of elements) neighbour(element, 'previousElementSibling', onlyVisible)?.before(element)
  return elements
}

export function moveDown(target: Elements, onlyVisible = false): HTMLElement[] {
  const elements = elementsOf(target)
  for (const element of elements) neighbour(element, 'nextElementSibling', onlyVisible)?.after(element)
  return elements
}

function neighbour(element: Element, side: 'previousElementSibling' | 'nextElementSibling', onlyVisible: boolean) {
  let sibling = element[side]
  while (onlyVisible && sibling?.getClientRects().length === 0) sibling = sibling[side]
  return sibling
}

type ClickHandler = (this: HTMLElement, event: MouseEvent) => void

/** How long a click waits for a second one. */
const doubleClickTime = 300

/** Tells a click from a double click: the first is reported late, the second at once. */
export function clickDblClick(
  target: Elements,
  onSingleClick?: ClickHandler,
  onDoubleClick?: ClickHandler,
): HTMLElement[] {
  const elements = elementsOf(target)
  for (const element of elements) {
    let waiting: ReturnType<typeof setTimeout> | undefined
    element.addEventListener('click', event => {
      if (waiting !== undefined) {
        clearTimeout(waiting)
        waiting = undefined
        onDoubleClick?.call(element, event)
        return
      }
      waiting = setTimeout(() => {
        waiting = undefined
        onSingleClick?.call(element, event)
      }, doubleClickTime)
    })
  }
  return elements
}

export function hasSVGClass(target: Elements, className: string): boolean {
  return elementsOf(target)[0]?.classList.contains(className) ?? false
}

export function addSVGClass(target: Elements, className: string): HTMLElement[] {
  const elements = elementsOf(target)
  for (const element of elements) element.classList.add(className)
  return elements
}

export function removeSVGClass(target: Elements, className: string): HTMLElement[] {
  const elements = elementsOf(target)
  for (const element of elements) element.classList.remove(className)
  return elements
}

/** Carries a point from one element's coordinates into another's. Both must be in the page. */
export function getTransformToElement(element: SVGGraphicsElement, toElement: SVGGraphicsElement): DOMMatrix {
  return toElement.getScreenCTM()!.inverse().multiply(element.getScreenCTM()!)
}
