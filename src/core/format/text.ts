/** Fills text patterns, and escapes text for markup. */

/**
 * Replaces the placeholders "{0}", "{1}" … in a pattern with the values. A placeholder without a value stays. Text such
 * as "{0}" in a value isn't replaced.
 */
export function format(pattern: string, ...values: unknown[]): string {
  return pattern.replace(/\{(\d+)\}/g, (placeholder, index) =>
    index in values ? String(values[index] ?? '') : placeholder,
  )
}

const characterReferences: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
}

/** Escapes text that is combined with markup. For text alone, use a text node instead. */
export function escapeMarkup(text: string): string {
  return text.replace(/[&<>"']/g, character => characterReferences[character]!)
}
