/** Helpers for the page's elements: clicks, and what SVG elements need. */
import { type Elements, elementsOf } from '../component.ts'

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
      const tell = (handler?: ClickHandler) => {
        if (typeof handler === 'function') handler.call(element, event)
      }
      if (waiting !== undefined) {
        clearTimeout(waiting)
        waiting = undefined
        tell(onDoubleClick)
        return
      }
      waiting = setTimeout(() => {
        waiting = undefined
        tell(onSingleClick)
      }, doubleClickTime)
    })
  }
  return elements
}

/** Scripts name several classes at once, as the attribute does. */
const namesIn = (className: string) => String(className).match(/\S+/g) ?? []

export function hasSVGClass(target: Elements, className: string): boolean {
  return elementsOf(target)[0]?.classList.contains(className) ?? false
}

export function addSVGClass(target: Elements, className: string): HTMLElement[] {
  const elements = elementsOf(target)
  for (const element of elements) element.classList.add(...namesIn(className))
  return elements
}

export function removeSVGClass(target: Elements, className: string): HTMLElement[] {
  const elements = elementsOf(target)
  for (const element of elements) element.classList.remove(...namesIn(className))
  return elements
}

/** Carries a point from one element's coordinates into another's. Both must be in the page. */
export function getTransformToElement(element: SVGGraphicsElement, toElement: SVGGraphicsElement): DOMMatrix {
  return toElement.getScreenCTM()!.inverse().multiply(element.getScreenCTM()!)
}
