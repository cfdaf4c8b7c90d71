/**
 * Adds the styles of a floor's SVG drawing to the page. Before that, it changes them so that they affect only the
 * drawing and can't make the browser fetch anything.
 */

/**
 * Whether the browser can apply a style without fetching anything. Functions that load pictures aren't allowed, and
 * `url(…)` must refer to a part of the drawing. Backslashes aren't allowed either, because they could hide the word
 * "url": browsers read `\75rl` as `url`.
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
  // `restrictDirectRules` has replaced rules, and the new rules can contain different nested rules. This loop must
  // therefore run after that call.
  for (const rule of container.cssRules as Iterable<CSSRule & Partial<CSSStyleRule>>) {
    if (rule.style && !isSelfContained(rule.style.cssText)) rule.style.cssText = ''
    if (rule.cssRules) restrictRules(rule as CSSGroupingRule, drawingSelector)
  }
}

/**
 * Matches the rules without a selector that a drawing may contain: these four "@" rules, and plain declarations between
 * nested rules. All other "@" rules are deleted. For example, `@keyframes` affects the whole page, and `@scope` can
 * select elements outside the drawing.
 */
const allowedRule = /^(@(media|supports|layer|namespace)\b|[^@])/

/**
 * Restricts the container's own rules to the drawing, and deletes forbidden rules. Rules nested in them aren't checked.
 */
function restrictDirectRules(container: RuleContainer, drawingSelector: string): void {
  // The loop runs backwards, because deleting a rule changes the indices of all rules after it.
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
 * Changes a list of selectors so that they only match the drawing and the elements in it: `a, b` becomes
 * `:is(a):where(…), :is(b):where(…)`. The selectors keep their specificity, because `:where` has none. `:root` becomes
 * the drawing's selector.
 */
function restrictSelectors(selectorList: string, drawingSelector: string): string {
  // `:nth-child(n)` matches all elements. It is only there because it has the same specificity as `:root`.
  const drawingAsRoot = `:where(${drawingSelector}):nth-child(n)`
  const drawingOrInside = `:where(${drawingSelector}, ${drawingSelector} *)`
  const selectors = splitSelectorList(replaceRoot(selectorList, drawingAsRoot))
  return selectors.map(selector => `:is(${selector})${drawingOrInside}`).join(', ')
}

/**
 * Matches a token of a selector: a character, `:root`, an escaped character, or a whole quoted string. A comma, a
 * bracket or `:root` inside a string is therefore not a separate token.
 */
const selectorToken = /\\.|"(?:\\.|[^"\\])*"|:root(?![\w-])|./gs

function replaceRoot(selectorList: string, replacement: string): string {
  return selectorList.replace(selectorToken, token => (token === ':root' ? replacement : token))
}

/** Splits a selector list at its commas, except for commas inside brackets. */
function splitSelectorList(selectorList: string): string[] {
  const selectors = ['']
  let openBrackets = 0
  for (const [token] of selectorList.matchAll(selectorToken)) {
    if (token === '(' || token === '[') openBrackets++
    if (token === ')' || token === ']') openBrackets--
    const isSeparator = token === ',' && openBrackets === 0
    if (isSeparator) selectors.push('')
    else selectors[selectors.length - 1] += token
  }
  return selectors
}
