/** Sends requests one after another, without letting a slow one block the others. */

/** Sends a request and calls back when it has ended. */
type SendRequest = (onEnd: () => void) => void

/** Milliseconds after which the next request is sent even if the current one hasn't ended. */
const maxWait = 3000

/**
 * Sends each request when the one before has ended or has taken too long. Calls `onEnd` when all requests have ended,
 * including the slow ones.
 */
export function runInSequence(requests: readonly SendRequest[], onEnd: () => void): void {
  let pendingCount = requests.length
  if (pendingCount === 0) onEnd()

  function sendFrom(index: number): void {
    const sendRequest = requests[index]
    if (!sendRequest) return
    let isNextSent = false
    const sendNext = () => {
      if (isNextSent) return
      isNextSent = true
      sendFrom(index + 1)
    }
    const timer = setTimeout(sendNext, maxWait)
    sendRequest(() => {
      clearTimeout(timer)
      sendNext()
      pendingCount--
      if (pendingCount === 0) onEnd()
    })
  }

  sendFrom(0)
}
