/**
 * Touches the page of a test at exact times. The tests pass the time of each touch to the browser, so the duration of
 * taps and the time between them don't depend on how busy the machine is.
 */
import { cdp } from 'vitest/browser'

interface DevToolsSession {
  send(command: string, parameters: object): Promise<unknown>
}

const startTime = Date.now()

/** Touches an element near its upper left corner. `time` is in milliseconds. Only the time between touches matters. */
export async function sendTouchEvent(
  type: 'touchStart' | 'touchMove' | 'touchEnd',
  element: Element,
  time: number,
): Promise<void> {
  const { x, y } = element.getBoundingClientRect()
  // Vitest shows the page of a test in a frame, which can be scaled.
  const scale = frameElement!.getBoundingClientRect().width / innerWidth
  const touchPoints = type === 'touchEnd' ? [] : [{ x: (x + 10) * scale, y: (y + 10) * scale }]
  const timestamp = (startTime + time) / 1000
  await (cdp() as DevToolsSession).send('Input.dispatchTouchEvent', { type, touchPoints, timestamp })
}

export async function tap(element: Element, time: number): Promise<void> {
  await sendTouchEvent('touchStart', element, time)
  await sendTouchEvent('touchEnd', element, time + 50)
}
