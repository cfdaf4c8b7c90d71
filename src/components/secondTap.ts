/** The second tap of a double tap, where the first one has changed what lies under the finger. */

/** Within this time a tap at the same place still belongs to the one before, in milliseconds. */
const doubleTapTime = 500

/** Where the last tap began. None once a key is pressed: nobody taps twice with keys. */
let lastTap: PointerEvent | undefined

addEventListener('pointerdown', event => (lastTap = event), { capture: true, passive: true })
addEventListener('keydown', () => (lastTap = undefined), { capture: true, passive: true })

let guard: HTMLElement | undefined

/**
 * For whoever has just opened, closed or exchanged something: a second tap would hit what nobody has seen yet, and does
 * nothing. Taps elsewhere count, and so do keys. What lies over the whole page, as a popover does, is named.
 */
export function ignoreSecondTap(popover?: Element): void {
  guard?.remove()
  if (!lastTap) return
  const element = document.createElement('div')
  element.style.cssText = `
    position: fixed; left: ${lastTap.clientX}px; top: ${lastTap.clientY}px; translate: -50% -50%;
    width: var(--touch); height: var(--touch); z-index: var(--layer-top)`
  // The focus stays where it is.
  element.addEventListener('mousedown', event => event.preventDefault())
  // Beside the body: a window makes all inert that stands beside it there.
  ;(popover ?? document.documentElement).append(element)
  setTimeout(() => element.remove(), doubleTapTime)
  guard = element
}
