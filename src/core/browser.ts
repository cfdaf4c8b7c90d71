/** The fragment of the page's address, and the shape of the screen. */

/** The pairs in an address's fragment, as they stand there; a name without "=" has no value. */
export function getHashParameters(url?: string): Record<string, string | undefined> {
  const [, fragment] = (url || location.href).split(/#(.*)/s)
  if (!fragment) return {}
  return Object.fromEntries(
    fragment.split('&').map(pair => {
      const [name, value] = pair.split('=')
      return [name, value]
    }),
  )
}

/** Drops the fragment from the address, as a new entry in the history. */
export function removeHash(): void {
  history.pushState(null, document.title, location.pathname + location.search)
}

/** True for a screen that is taller than wide: the name says the opposite, and callers know it. */
export function isLandscape(): boolean {
  return screen.height > screen.width
}

/** Whether the user has asked the device for as little movement as possible. */
export function prefersReducedMotion(): boolean {
  return matchMedia('(prefers-reduced-motion: reduce)').matches
}
