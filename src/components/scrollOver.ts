/** Scrolls over a given time, at once for those who want stillness. */
import { wantsStillness } from '../core/browser.ts'

export function scrollOver(element: Element, top: number, milliseconds: number): void {
  if (wantsStillness()) {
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
