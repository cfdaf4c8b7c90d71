/**
 * Nothing cancels a request when the user moves on, so whatever fills a view numbers its loads and drops late answers.
 */
export interface Latest {
  /** Starts a load; the answer tells, at any later moment, whether that load is still the newest. */
  start(): () => boolean
}

export function latest(): Latest {
  let newest = 0
  return {
    start() {
      const own = ++newest
      return () => own === newest
    },
  }
}
