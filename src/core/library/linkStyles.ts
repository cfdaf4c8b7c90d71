/** Adds the style sheets of library scripts to an organisation's page. */

/** For each style sheet that was added here, a promise that resolves when it has loaded or failed. */
const loadedStyles = new Map<string, Promise<unknown>>()

/**
 * Links the style sheets and waits until they have loaded. Those that the page already links are left out. The
 * addresses are relative to the script.
 */
export async function linkStyles(styleSheets: string[], scriptUrl: string): Promise<void> {
  await Promise.all(styleSheets.map(styleSheet => linkStyleSheet(new URL(styleSheet, scriptUrl).href)))
}

function linkStyleSheet(address: string): Promise<unknown> | undefined {
  const existingLinks = [...document.querySelectorAll<HTMLLinkElement>('link[rel="stylesheet"]')]
  const isLinked = existingLinks.some(link => link.href === address)
  if (isLinked) return loadedStyles.get(address)

  const link = document.createElement('link')
  link.rel = 'stylesheet'
  link.href = address
  const loaded = new Promise(resolve => {
    link.addEventListener('load', resolve)
    link.addEventListener('error', resolve)
  })
  // Our style sheets come before the page's own, so that those can override them.
  const lastLibraryLink = existingLinks.filter(({ href }) => loadedStyles.has(href)).at(-1)
  if (lastLibraryLink) lastLibraryLink.after(link)
  else document.head.prepend(link)
  loadedStyles.set(address, loaded)
  return loaded
}
