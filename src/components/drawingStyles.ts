/**
 * The styles that come with a floor's SVG drawing. They are changed so that they apply only to the drawing, and fetch
 * nothing.
 */

/**
 * Whether a style fetches nothing: it has no function that loads a picture, and `url(…)` only for parts of the drawing.
 * Any backslash is refused, because escapes can spell "url" in other ways.
 */
export const isSelfContained = (style: string) =>
  !/\\|\burl\((?!\s*["']?#)|\b(image-set|image|cross-fade|src)\(/i.test(style)

/** The style sheets of the drawing that is on the page, by the drawing's selector. */
const appliedSheets = new Map<string, CSSStyleSheet[]>()

/** Applies the drawing's styles to the page, in place of those of the previous drawing with the same selector. */
export function applyDrawingStyles(drawingSelector: string, styles: readonly HTMLStyleElement[]): void {
  const previousSheets = appliedSheets.get(drawingSelector) ?? []
  const newSheets = styles.map(style => newDrawingSheet(drawingSelector, style))
  appliedSheets.set(drawingSelector, newSheets)
  const otherSheets = document.adoptedStyleSheets.filter(sheet => !previousSheets.includes(sheet))
  document.adoptedStyleSheets = [...otherSheets, ...newSheets]
}

function newDrawingSheet(drawingSelector: string, { media, textContent }: HTMLStyleElement): CSSStyleSheet {
  const sheet = new CSSStyleSheet({ media })
  sheet.replaceSync(textContent)
  limitRules(sheet, drawingSelector)
  return sheet
}

/**
 * Rules without a selector that can stay: groups, whose rules are limited one by one, and declarations between nested
 * rules, which don't begin with "@". Others affect the whole page, such as `@keyframes`, or select elements by
 * themselves, such as `@scope`.
 */
const harmlessRule = /^(@(media|supports|layer|namespace)\b|[^@])/

/** Changes the rules of a sheet or group so that they apply only to the drawing, and fetch nothing. */
function limitRules(group: CSSStyleSheet | CSSGroupingRule, drawingSelector: string): void {
  for (let index = group.cssRules.length - 1; index >= 0; index--) {
    const rule = group.cssRules[index]!
    if (rule instanceof CSSStyleRule) replaceStyleRule(group, index, rule, drawingSelector)
    else if (!harmlessRule.test(rule.cssText)) group.deleteRule(index)
  }
  // Checked only now: the browser may have read other nested rules from the new text than there were before.
  for (const rule of group.cssRules as Iterable<CSSRule & Partial<CSSStyleRule>>) {
    if (rule.style && !isSelfContained(rule.style.cssText)) rule.style.cssText = ''
    if (rule.cssRules) limitRules(rule as CSSGroupingRule, drawingSelector)
  }
}

function replaceStyleRule(
  group: CSSStyleSheet | CSSGroupingRule,
  index: number,
  rule: CSSStyleRule,
  drawingSelector: string,
): void {
  const selectors = limitSelectors(rule.selectorText, drawingSelector)
  // Browsers without nested rules have no `cssRules` here.
  const declarationsAndNestedRules = [rule.style, ...(rule.cssRules ?? [])].map(({ cssText }) => cssText).join(' ')
  try {
    group.insertRule(`${selectors} {${declarationsAndNestedRules}}`, index + 1)
  } catch {
    // Browsers can't always read the text that they have written for a rule themselves. Such a rule is left out.
  }
  group.deleteRule(index)
}

/** Escaped characters and quoted strings are tokens of their own, so that commas and brackets in them don't count. */
const selectorTokens = /\\.|"(?:\\.|[^"\\])*"|:root(?![\w-])|./gs

/**
 * Limits each selector of a list to the drawing: `a, b` becomes `:is(a):where(…), :is(b):where(…)`, which leaves the
 * specificity of `a` and `b` as it was. `:root` becomes the drawing; `:nth-child(n)` gives it the specificity of
 * `:root`.
 */
function limitSelectors(selectors: string, drawingSelector: string): string {
  const onlyInDrawing = `:where(${drawingSelector}, ${drawingSelector} *)`
  let openBrackets = 0
  let limited = ':is('
  for (const [token] of selectors.matchAll(selectorTokens)) {
    if (token === '(' || token === '[') openBrackets++
    if (token === ')' || token === ']') openBrackets--
    if (token === ',' && openBrackets === 0) limited += `)${onlyInDrawing}, :is(`
    else if (token === ':root') limited += `:where(${drawingSelector}):nth-child(n)`
    else limited += token
  }
  return `${limited})${onlyInDrawing}`
}
