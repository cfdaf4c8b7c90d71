/**
 * A finger on the page of a test. When it touches and leaves the glass, in milliseconds, is part of what the browser hears:
 * taps are as quick as the test says, however busy the machine is.
 */
import { cdp } from 'vitest/browser'

interface Devtools {
  send(command: string, parameters: object): Promise<unknown>
}

const start = Date.now()

/** The place is near the element's upper left corner. */
export function touch(type: 'touchStart' | 'touchMove' | 'touchEnd', element: Element, time: number): Promise<unknown> {
  const { x, y } = element.getBoundingClientRect()
  const scale = frameElement!.getBoundingClientRect().width / innerWidth
  const touchPoints = type === 'touchEnd' ? [] : [{ x: (x + 10) * scale, y: (y + 10) * scale }]
  const timestamp = (start + time) / 1000
  return (cdp() as Devtools).send('Input.dispatchTouchEvent', { type, touchPoints, timestamp })
}

export async function tap(element: Element, time: number): Promise<void> {
  await touch('touchStart', element, time)
  await touch('touchEnd', element, time + 50)
}
