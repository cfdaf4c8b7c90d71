/**
 * Detects outdated responses. Requests aren't cancelled when the user opens something else, so a view must ignore the
 * responses of all loads but the latest.
 */

export interface LoadTracker {
  /** Starts a load. Returns a function that checks whether this is still the latest load. */
  start(): () => boolean
  /** Makes all earlier loads outdated without starting a new one. */
  ignoreAll(): void
}

/** When the `signal` is aborted, all loads become outdated. */
export function trackLoads(signal?: AbortSignal): LoadTracker {
  let latestLoad = 0
  return {
    start() {
      latestLoad++
      const thisLoad = latestLoad
      return () => thisLoad === latestLoad && !signal?.aborted
    },
    ignoreAll() {
      latestLoad++
    },
  }
}
