/**
 * Detects outdated responses. Requests aren't cancelled when the user opens something else, so a view must ignore the
 * responses of all loads but the latest.
 */

export interface Load {
  /** Becomes true when a newer load starts, `ignoreAll` is called or the signal is aborted. */
  readonly isOutdated: boolean
}

export interface LoadTracker {
  /** Starts a load. All earlier loads become outdated. */
  start(): Load
  /** Makes all earlier loads outdated without starting a new one. */
  ignoreAll(): void
}

/** When the `signal` is aborted, all loads become outdated. */
export function trackLoads(signal?: AbortSignal): LoadTracker {
  let latestLoadNumber = 0
  return {
    start() {
      latestLoadNumber++
      const loadNumber = latestLoadNumber
      return {
        get isOutdated() {
          return loadNumber !== latestLoadNumber || signal?.aborted === true
        },
      }
    },
    ignoreAll() {
      latestLoadNumber++
    },
  }
}
