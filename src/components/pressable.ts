/** Clicks on elements that aren't buttons by themselves: enabled for the keyboard, or ignored for a while. */

/** Makes clickable elements work as buttons for the keyboard and for screen readers. */
export function makePressable(...elements: HTMLElement[]): void {
  for (const element of elements) {
    element.tabIndex = 0
    element.setAttribute('role', 'button')
    element.addEventListener('keydown', clickOnKey)
  }
}

function clickOnKey(event: KeyboardEvent): void {
  const isPressKey = event.key === 'Enter' || event.key === ' '
  const isOnElementItself = event.target === event.currentTarget
  if (!isPressKey || !isOnElementItself) return
  event.preventDefault()
  ;(event.currentTarget as HTMLElement).click()
}

/**
 * Ignores taps and mouse clicks in the element until the signal aborts. For elements that are moving: the user would
 * hit something that has only just come under the finger. Clicks by keyboard still count.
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
