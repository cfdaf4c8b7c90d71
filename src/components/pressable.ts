/** Lets the keyboard press what takes taps and is no button by nature. */
export function makePressable(...elements: HTMLElement[]): void {
  for (const element of elements) {
    element.tabIndex = 0
    element.setAttribute('role', 'button')
    element.addEventListener('keydown', pressOnKey)
  }
}

function pressOnKey(event: KeyboardEvent): void {
  if (event.target !== event.currentTarget || (event.key !== 'Enter' && event.key !== ' ')) return
  event.preventDefault()
  ;(event.currentTarget as HTMLElement).click()
}

/**
 * For what is still moving: a tap would hit what has just come under the finger. Keys, which count no clicks, mean what
 * they press.
 */
export function ignoreTaps(element: Element, signal: AbortSignal): void {
  element.addEventListener('click', ignoreTap, { capture: true, signal })
}

function ignoreTap(event: Event): void {
  if ((event as MouseEvent).detail === 0) return
  event.preventDefault()
  event.stopPropagation()
}
