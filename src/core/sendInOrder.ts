/** Sends requests one after another. A slow request doesn't block the others. */

/** Sends a request. Must call `onEnd` when the request has succeeded or failed. */
type SendRequest = (onEnd: () => void) => void

/** Milliseconds after which the next request is sent even if the current one hasn't ended. */
const slowRequestTime = 3000

/**
 * Sends each request when the one before has ended or has taken too long. Calls `onAllEnded` when all requests have
 * ended, including the slow ones.
 */
export function sendInOrder(requests: readonly SendRequest[], onAllEnded: () => void): void {
  let sentCount = 0
  let endedCount = 0
  if (requests.length === 0) onAllEnded()

  function sendNext(): void {
    const sendRequest = requests[sentCount]
    if (!sendRequest) return
    sentCount++
    let isNextSent = false
    const timer = setTimeout(() => {
      isNextSent = true
      sendNext()
    }, slowRequestTime)
    sendRequest(() => {
      clearTimeout(timer)
      if (!isNextSent) sendNext()
      endedCount++
      if (endedCount === requests.length) onAllEnded()
    })
  }

  sendNext()
}
