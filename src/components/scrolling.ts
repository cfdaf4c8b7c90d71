/** Finds what scrolls, and scrolls it over a given time. */
import { prefersReducedMotion } from '../core/browser.ts'

/** The nearest element around this one that scrolls now. */
export function findScrollableAncestor(element: Element): HTMLElement | null {
  let around = element.parentElement
  while (
    around &&
    (around.scrollHeight <= around.clientHeight || !/auto|scroll/.test(getComputedStyle(around).overflowY))
  ) {
    around = around.parentElement
  }
  return around
}

/** At once for those who want stillness. */
export function scrollSmoothly(element: Element, top: number, milliseconds: number): void {
  if (prefersReducedMotion()) {
    element.scrollTop = top
    return
  }
  const start = element.scrollTop
  const begun = performance.now()
  requestAnimationFrame(function draw(now) {
    const done = Math.min(Math.max((now - begun) / milliseconds, 0), 1)
    element.scrollTop = start + (top - start) * (1 - (1 - done) ** 3)
    if (done < 1) requestAnimationFrame(draw)
  })
}
