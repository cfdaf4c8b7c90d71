/**
 * Library scripts bring their styles along: whoever imports one has them when it is there. They stand ahead of the page's
 * own, which can overrule them. What the page has linked already is left out.
 */
const arrivals = new Map<string, Promise<unknown>>()

export async function linkStyles(files: string[], script: string): Promise<void> {
  await Promise.all(files.map(file => arrivalOf(new URL(file, script).href)))
}

function arrivalOf(address: string): Promise<unknown> | undefined {
  const linked = [...document.querySelectorAll<HTMLLinkElement>('link[rel="stylesheet"]')]
  if (linked.some(link => link.href === address)) return arrivals.get(address)
  const link = document.createElement('link')
  link.rel = 'stylesheet'
  link.href = address
  const arrival = new Promise(resolve => {
    link.addEventListener('load', resolve)
    link.addEventListener('error', resolve)
  })
  const lastOfOurs = linked.filter(other => arrivals.has(other.href)).at(-1)
  if (lastOfOurs) lastOfOurs.after(link)
  else document.head.prepend(link)
  arrivals.set(address, arrival)
  return arrival
}
