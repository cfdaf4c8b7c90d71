/**
 * Applies the styles of a floor's SVG drawing to the page. They are changed first, so that they affect only the drawing
 * and can't make the browser fetch anything.
 */

/**
 * Whether a style can't make the browser fetch anything. Functions that load pictures aren't allowed, and `url(…)` must
 * refer to a part of the drawing. Backslashes aren't allowed either, because "url" can also be written with escapes.
 */
export const isSelfContained = (style: string) =>
  !/\\|\burl\((?!\s*["']?#)|\b(image-set|image|cross-fade|src)\(/i.test(style)

/** The style sheets that this file has added to the page, by the selector of their drawing. */
const appliedSheets = new Map<string, CSSStyleSheet[]>()

/** Adds the drawing's styles to the page, and removes those of the previous drawing with the same selector. */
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

/** A style sheet, or a rule that contains other rules, such as `@media`. */
type RuleContainer = CSSStyleSheet | CSSGroupingRule

/** Changes all rules of the container so that they affect only the drawing and can't fetch anything. */
function restrictRules(container: RuleContainer, drawingSelector: string): void {
  restrictDirectRules(container, drawingSelector)
  // The rules are read again, because the browser may have parsed the changed ones into other nested rules than before.
  for (const rule of container.cssRules as Iterable<CSSRule & Partial<CSSStyleRule>>) {
    if (rule.style && !isSelfContained(rule.style.cssText)) rule.style.cssText = ''
    if (rule.cssRules) restrictRules(rule as CSSGroupingRule, drawingSelector)
  }
}

/**
 * Matches rules that have no selector and are kept: containers, whose rules are restricted one by one, and declarations
 * between nested rules, which don't begin with "@". Other rules would affect the whole page, such as `@keyframes`, or
 * select elements outside the drawing, such as `@scope`.
 */
const allowedRule = /^(@(media|supports|layer|namespace)\b|[^@])/

/** Restricts the container's direct rules, but not those nested in them. Deletes rules that aren't allowed. */
function restrictDirectRules(container: RuleContainer, drawingSelector: string): void {
  // From the last rule to the first, so that a deleted rule doesn't change the index of the next one.
  for (let index = container.cssRules.length - 1; index >= 0; index--) {
    const rule = container.cssRules[index]!
    if (rule instanceof CSSStyleRule) replaceRule(container, index, restrictedRuleText(rule, drawingSelector))
    else if (!allowedRule.test(rule.cssText)) container.deleteRule(index)
  }
}

function replaceRule(container: RuleContainer, index: number, newRuleText: string): void {
  container.deleteRule(index)
  try {
    container.insertRule(newRuleText, index)
  } catch {
    // Browsers can't always parse the text that they return for a rule. Such a rule is left out.
  }
}

function restrictedRuleText(rule: CSSStyleRule, drawingSelector: string): string {
  const selectors = restrictSelectors(rule.selectorText, drawingSelector)
  // In browsers without nested CSS rules, `cssRules` is missing.
  const nestedRules = [...(rule.cssRules ?? [])].map(({ cssText }) => cssText)
  return `${selectors} {${[rule.style.cssText, ...nestedRules].join(' ')}}`
}

/**
 * Restricts each selector of a list to the drawing: `a, b` becomes `:is(a):where(…), :is(b):where(…)`. The selectors
 * keep their specificity, because `:where` has none. `:root` becomes the drawing's selector, with the specificity that
 * `:root` has.
 */
function restrictSelectors(selectorList: string, drawingSelector: string): string {
  const specificityOfRoot = ':nth-child(n)'
  const drawingAsRoot = `:where(${drawingSelector})${specificityOfRoot}`
  const insideDrawing = `:where(${drawingSelector}, ${drawingSelector} *)`
  const restrictedSelectors = splitSelectorList(selectorList).map(tokens => {
    const selector = tokens.map(token => (token === ':root' ? drawingAsRoot : token)).join('')
    return `:is(${selector})${insideDrawing}`
  })
  return restrictedSelectors.join(', ')
}

/**
 * Matches a token of a selector: a character, `:root`, an escaped character, or a whole quoted string. Commas, brackets
 * and `:root` inside a string are therefore no tokens.
 */
const selectorToken = /\\.|"(?:\\.|[^"\\])*"|:root(?![\w-])|./gs

/** Splits a selector list at its commas, except for commas inside brackets. Returns the tokens of each selector. */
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
