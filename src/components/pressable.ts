/** Makes elements that aren't HTML buttons usable with the keyboard, and ignores taps on elements that are moving. */

/** Makes clickable elements work as buttons for the keyboard and for screen readers. */
export function makePressable(...elements: HTMLElement[]): void {
  for (const element of elements) {
    element.tabIndex = 0
    element.setAttribute('role', 'button')
    element.addEventListener('keydown', clickOnKey)
  }
}

function clickOnKey(event: KeyboardEvent): void {
  const element = event.currentTarget as HTMLElement
  const isClickKey = event.key === 'Enter' || event.key === ' '
  const isInnerElementFocused = event.target !== element
  if (!isClickKey || isInnerElementFocused) return
  event.preventDefault()
  element.click()
}

/**
 * Ignores taps and mouse clicks on a moving element until the signal aborts: the user would hit something that wasn't
 * under the finger a moment ago. Enter and the space bar still work.
 */
export function ignoreTaps(element: Element, signal: AbortSignal): void {
  element.addEventListener('click', cancelTap, { capture: true, signal })
}

function cancelTap(event: Event): void {
  const isByKeyboard = (event as MouseEvent).detail === 0
  if (isByKeyboard) return
  event.preventDefault()
  event.stopPropagation()
}
