/** Finds the scrollable element around another one, and scrolls elements smoothly. */
import { prefersReducedMotion } from '../core/browser.ts'

/** Returns the nearest ancestor that can be scrolled and has more content than fits. */
export function findScrollableAncestor(element: Element): HTMLElement | null {
  let ancestor = element.parentElement
  while (ancestor && !canScroll(ancestor)) ancestor = ancestor.parentElement
  return ancestor
}

const canScroll = (element: Element) =>
  element.scrollHeight > element.clientHeight && /auto|scroll/.test(getComputedStyle(element).overflowY)

export function scrollSmoothly(element: Element, targetTop: number, milliseconds: number): void {
  if (prefersReducedMotion()) {
    element.scrollTop = targetTop
    return
  }
  const startTop = element.scrollTop
  const startTime = performance.now()

  function scrollNextStep(time: number): void {
    const progress = Math.min(Math.max((time - startTime) / milliseconds, 0), 1)
    element.scrollTop = startTop + (targetTop - startTop) * easeOut(progress)
    if (progress < 1) requestAnimationFrame(scrollNextStep)
  }
  requestAnimationFrame(scrollNextStep)
}

/** Converts steady progress, from 0 to 1, to progress that is fast at first and then slower. */
const easeOut = (progress: number) => 1 - (1 - progress) ** 3
