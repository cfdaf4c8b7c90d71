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
