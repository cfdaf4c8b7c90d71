/**
 * Functions that organisations' scripts find on `$`: for double clicks, and for the classes and coordinates of SVG
 * elements.
 */
import { type Elements, elementsOf } from '../component.ts'

type ClickHandler = (this: HTMLElement, event: MouseEvent) => void

/** Milliseconds within which two clicks count as a double click. */
const doubleClickTime = 300

/** Calls `onDoubleClick` if a second click follows within 300 ms, and otherwise `onSingleClick`. */
export function addClickListeners(
  target: Elements,
  onSingleClick?: ClickHandler,
  onDoubleClick?: ClickHandler,
): HTMLElement[] {
  const elements = elementsOf(target)
  for (const element of elements) listenForClicks(element, onSingleClick, onDoubleClick)
  return elements
}

function listenForClicks(element: HTMLElement, onSingleClick?: ClickHandler, onDoubleClick?: ClickHandler): void {
  let timer: ReturnType<typeof setTimeout> | undefined
  element.addEventListener('click', event => {
    const isSecondClick = timer !== undefined
    if (isSecondClick) {
      clearTimeout(timer)
      timer = undefined
      if (typeof onDoubleClick === 'function') onDoubleClick.call(element, event)
      return
    }
    timer = setTimeout(() => {
      timer = undefined
      if (typeof onSingleClick === 'function') onSingleClick.call(element, event)
    }, doubleClickTime)
  })
}

/** Splits a list of classes such as "selected wide". */
const splitClassNames = (className: string) => String(className).match(/\S+/g) ?? []

export function hasSVGClass(target: Elements, className: string): boolean {
  return elementsOf(target)[0]?.classList.contains(className) ?? false
}

export function addSVGClass(target: Elements, className: string): HTMLElement[] {
  const elements = elementsOf(target)
  for (const element of elements) element.classList.add(...splitClassNames(className))
  return elements
}

export function removeSVGClass(target: Elements, className: string): HTMLElement[] {
  const elements = elementsOf(target)
  for (const element of elements) element.classList.remove(...splitClassNames(className))
  return elements
}

/** Returns the matrix that converts coordinates of `element` to those of `toElement`. Both must be in the document. */
export function getTransformToElement(element: SVGGraphicsElement, toElement: SVGGraphicsElement): DOMMatrix {
  return toElement.getScreenCTM()!.inverse().multiply(element.getScreenCTM()!)
}
