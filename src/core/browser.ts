/** Reads the fragment of the page's URL, the orientation of the screen, and the user's setting for animations. */

/** Parses the fragment of a URL, such as "#a=1&b=2". Values aren't decoded. A name without "=" has no value. */
export function getHashParameters(url?: string): Record<string, string | undefined> {
  const [, fragment] = (url || location.href).split(/#(.*)/s)
  if (!fragment) return {}
  const parameters: Record<string, string | undefined> = {}
  for (const pair of fragment.split('&')) {
    const [name = '', value] = pair.split('=')
    parameters[name] = value
  }
  return parameters
}

/** Removes the fragment from the page's URL. This adds an entry to the browser's history. */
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
