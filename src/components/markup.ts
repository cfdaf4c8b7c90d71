/**
 * The one place in the house where text becomes elements. What comes through here may carry formatting (a superscript, a
 * highlighted name), and nothing that acts, looks like a part of the app, or reaches beyond its own place in the page.
 */
import DOMPurify, { type Config } from 'dompurify'

const formattingOnly = {
  RETURN_DOM_FRAGMENT: true,
  ALLOW_DATA_ATTR: false,
  FORBID_TAGS: ['style', 'form', 'input', 'button', 'select', 'textarea', 'dialog'],
  FORBID_ATTR: ['style', 'id', 'name'],
} satisfies Config & { RETURN_DOM_FRAGMENT: true }

export function fromMarkup(markup: string): Node {
  // Most texts are plain, and reading markup costs a hundred times more.
  if (!/[<&]/.test(markup)) return document.createTextNode(markup)
  return DOMPurify.sanitize(markup, formattingOnly) ?? document.createTextNode(markup)
}
