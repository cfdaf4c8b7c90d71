/**
 * Library scripts bring their styles along, so that these stand before a page's own script builds anything. They go ahead
 * of the page's styles, which can overrule them. What the page links already, or another library script has brought, is
 * left out.
 */
export function addStyles(styles: Record<string, string>): void {
  for (const [file, text] of Object.entries(styles)) {
    if (document.querySelector(`link[href$="${file}"], style[data-file="${file}"]`)) continue
    const style = document.createElement('style')
    style.dataset['file'] = file
    style.textContent = text
    const brought = [...document.head.querySelectorAll('style[data-file]')]
    if (brought.length > 0) brought.at(-1)!.after(style)
    else document.head.prepend(style)
  }
}
