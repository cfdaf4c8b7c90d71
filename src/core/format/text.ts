/** Texts with numbered places, and texts on their way into markup. */

/**
 * Fills the places "{0}", "{1}" … of a pattern with the values, all in one pass: a value that holds such a place itself
 * stays as it is. A place without a value stays too.
 */
export function format(pattern: string, ...values: unknown[]): string {
  return pattern.replace(/\{(\d+)\}/g, (place, index) => (index in values ? String(values[index] ?? '') : place))
}

const references: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;', "'": '&#39;' }

/** For a text that is joined with markup. A text that stands alone goes into the page as a text node instead. */
export function escapeMarkup(text: string): string {
  return text.replace(/[&<>"']/g, character => references[character]!)
}
