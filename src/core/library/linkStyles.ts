/** Adds the style sheets of library scripts to an organisation's page. */

/** The style sheets that were added here, by their URLs. Each promise resolves when the file has loaded or failed. */
const addedStyleSheets = new Map<string, Promise<unknown>>()

/**
 * Adds links for the style sheets, unless the page already has them, and waits until all have loaded. Relative URLs are
 * resolved against the URL of the script.
 */
export async function linkStyles(styleSheets: string[], scriptUrl: string): Promise<void> {
  await Promise.all(styleSheets.map(styleSheet => linkStyleSheet(new URL(styleSheet, scriptUrl).href)))
}

function linkStyleSheet(url: string): Promise<unknown> | undefined {
  const existingLinks = [...document.querySelectorAll<HTMLLinkElement>('link[rel="stylesheet"]')]
  const isLinked = existingLinks.some(link => link.href === url)
  if (isLinked) return addedStyleSheets.get(url)

  const link = document.createElement('link')
  link.rel = 'stylesheet'
  link.href = url
  const loaded = new Promise(resolve => {
    link.addEventListener('load', resolve)
    link.addEventListener('error', resolve)
  })
  // The library's style sheets come before those of the page, so that the page can override their rules.
  const lastAddedLink = existingLinks.findLast(({ href }) => addedStyleSheets.has(href))
  if (lastAddedLink) lastAddedLink.after(link)
  else document.head.prepend(link)
  addedStyleSheets.set(url, loaded)
  return loaded
}
