/** Reads the fragment of the page's address, the orientation of the screen, and the user's setting for animations. */

/** Parses an address's fragment, such as "#a=1&b=2". The values aren't decoded. Without "=", a value is undefined. */
export function getHashParameters(url?: string): Record<string, string | undefined> {
  const [, fragment] = (url || location.href).split(/#(.*)/s)
  if (!fragment) return {}
  const parameters = fragment.split('&').map(pair => {
    const [name, value] = pair.split('=')
    return [name, value]
  })
  return Object.fromEntries(parameters)
}

/** Removes the fragment from the page's address. This adds an entry to the browser's history. */
export function removeHash(): void {
  history.pushState(null, document.title, location.pathname + location.search)
}

/** Returns true in portrait orientation, in spite of its name: organisations' scripts rely on that. */
export function isLandscape(): boolean {
  return screen.height > screen.width
}

export function prefersReducedMotion(): boolean {
  return matchMedia('(prefers-reduced-motion: reduce)').matches
}
