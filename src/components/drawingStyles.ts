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
  restrictRules(sheet, drawingSelector)
  return sheet
}

/**
 * Rules without a selector that can stay: groups, whose rules are restricted one by one, and declarations between
 * nested rules, which don't begin with "@". Others affect the whole page, such as `@keyframes`, or select elements by
 * themselves, such as `@scope`.
 */
const harmlessRule = /^(@(media|supports|layer|namespace)\b|[^@])/

/** Changes the rules of a sheet or group so that they apply only to the drawing, and fetch nothing. */
function restrictRules(group: CSSStyleSheet | CSSGroupingRule, drawingSelector: string): void {
  for (let index = group.cssRules.length - 1; index >= 0; index--) {
    const rule = group.cssRules[index]!
    if (rule instanceof CSSStyleRule) replaceStyleRule(group, index, rule, drawingSelector)
    else if (!harmlessRule.test(rule.cssText)) group.deleteRule(index)
  }
  // A second loop, because the browser may read other nested rules from the new text than there were before.
  for (const rule of group.cssRules as Iterable<CSSRule & Partial<CSSStyleRule>>) {
    if (rule.style && !isSelfContained(rule.style.cssText)) rule.style.cssText = ''
    if (rule.cssRules) restrictRules(rule as CSSGroupingRule, drawingSelector)
  }
}

function replaceStyleRule(
  group: CSSStyleSheet | CSSGroupingRule,
  index: number,
  rule: CSSStyleRule,
  drawingSelector: string,
): void {
  const selectors = restrictSelectors(rule.selectorText, drawingSelector)
  // In browsers without nested CSS rules, `cssRules` is missing.
  const declarationsAndNestedRules = [rule.style, ...(rule.cssRules ?? [])].map(({ cssText }) => cssText).join(' ')
  try {
    group.insertRule(`${selectors} {${declarationsAndNestedRules}}`, index + 1)
  } catch {
    // Browsers can't always read the text that they have written for a rule themselves. Such a rule is left out.
  }
  group.deleteRule(index)
}

/**
 * Restricts each selector of a list to the drawing: `a, b` becomes `:is(a):where(…), :is(b):where(…)`. Each keeps its
 * specificity, because `:where` has none. `:root` becomes the drawing; `:nth-child(n)` gives it the specificity of
 * `:root`.
 */
function restrictSelectors(selectorList: string, drawingSelector: string): string {
  const drawingAsRoot = `:where(${drawingSelector}):nth-child(n)`
  const insideDrawing = `:where(${drawingSelector}, ${drawingSelector} *)`
  const restrictedSelectors = splitSelectorList(selectorList).map(tokens => {
    const selector = tokens.map(token => (token === ':root' ? drawingAsRoot : token)).join('')
    return `:is(${selector})${insideDrawing}`
  })
  return restrictedSelectors.join(', ')
}

/** Each escaped character or quoted string is one token, so that commas, brackets and `:root` in it don't count. */
const selectorToken = /\\.|"(?:\\.|[^"\\])*"|:root(?![\w-])|./gs

/** Splits a selector list at its commas, except for those inside brackets. Returns the tokens of each selector. */
function splitSelectorList(selectorList: string): string[][] {
  const selectors: string[][] = [[]]
  let openBrackets = 0
  for (const [token] of selectorList.matchAll(selectorToken)) {
    if (token === '(' || token === '[') openBrackets++
    if (token === ')' || token === ']') openBrackets--
    const isSeparator = token === ',' && openBrackets === 0
    if (isSeparator) selectors.push([])
    else selectors.at(-1)!.push(token)
  }
  return selectors
}
