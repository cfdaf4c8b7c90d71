/**
 * Nothing cancels a request when the user moves on, so whatever fills a view numbers its loads and drops late answers.
 */
export interface LoadTracker {
  /** Starts a load; the answer tells, at any later moment, whether that load is still the newest. */
  start(): () => boolean
  /** None counts any more until the next start. */
  ignoreAll(): void
}

/** With a life, none counts any more when it has ended. */
export function trackLoads(life?: AbortSignal): LoadTracker {
  let newest = 0
  return {
    start() {
      const own = ++newest
      return () => own === newest && !life?.aborted
    },
    ignoreAll() {
      newest++
    },
  }
}
