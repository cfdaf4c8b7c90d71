/** The styles that a drawing brings along. They change the look of nothing else, and fetch nothing. */

/** Whether a style fetches nothing. No backslash, since with one it could write "url" in other letters. */
export const isSelfContained = (style: string) =>
  !/\\|\burl\((?!\s*["']?#)|\b(image-set|image|cross-fade|src)\(/i.test(style)

/** The styles of the drawing that stands on the page now, by the drawing's selector. */
const adopted = new Map<string, CSSStyleSheet[]>()

export function applyDrawingStyles(drawing: string, styles: readonly HTMLStyleElement[]): void {
  const former = adopted.get(drawing) ?? []
  const sheets = styles.map(({ media, textContent }) => {
    const sheet = new CSSStyleSheet({ media })
    sheet.replaceSync(textContent)
    keepWithin(drawing, sheet)
    return sheet
  })
  adopted.set(drawing, sheets)
  document.adoptedStyleSheets = [...document.adoptedStyleSheets.filter(sheet => !former.includes(sheet)), ...sheets]
}

/**
 * What stays beside rules with a selector: groups of them, and declarations between nested ones. Anything else names
 * something for the whole page, as `@keyframes` does, or reaches elements without a selector to bind, as `@scope`.
 */
const kept = /^(@(media|supports|layer|namespace)\b|[^@])/

function keepWithin(drawing: string, rules: CSSStyleSheet | CSSGroupingRule): void {
  for (let index = rules.cssRules.length - 1; index >= 0; index--) {
    const rule = rules.cssRules[index]!
    if (rule instanceof CSSStyleRule) {
      const content = [rule.style, ...(rule.cssRules ?? [])].map(({ cssText }) => cssText).join(' ')
      try {
        rules.insertRule(`${boundTo(drawing, rule.selectorText)} {${content}}`, index + 1)
      } catch {
        // A browser may not understand what it has written itself. That rule is left out.
      }
    } else if (kept.test(rule.cssText)) continue
    rules.deleteRule(index)
  }
  // Only now: a text that is read anew can hold other rules than before.
  for (const rule of rules.cssRules as Iterable<CSSRule & Partial<CSSStyleRule>>) {
    if (rule.style && !isSelfContained(rule.style.cssText)) rule.style.cssText = ''
    if (rule.cssRules) keepWithin(drawing, rule as CSSGroupingRule)
  }
}

/** Binds each selector by itself, so that it keeps its weight. `:root` is the drawing, and `:nth-child(n)` weighs as much. */
function boundTo(drawing: string, selectors: string): string {
  const end = `):where(${drawing}, ${drawing} *)`
  let depth = 0
  const bound = selectors.replace(/\\.|"(?:\\.|[^"\\])*"|[([,\])]|:root(?![\w-])/gs, part => {
    if (part === '(' || part === '[') depth++
    if (part === ')' || part === ']') depth--
    if (part === ':root') return `:where(${drawing}):nth-child(n)`
    return part === ',' && depth === 0 ? `${end}, :is(` : part
  })
  return `:is(${bound}${end}`
}
