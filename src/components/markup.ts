/** The one place in the house where text becomes elements. Nothing that runs comes through here. */
import DOMPurify, { type Config } from 'dompurify'

/**
 * A superscript or a highlighted name, and nothing that acts, looks like a part of the app, or reaches beyond its own place
 * in the page.
 */
const formattingOnly = {
  RETURN_DOM_FRAGMENT: true,
  ALLOW_DATA_ATTR: false,
  FORBID_TAGS: ['style', 'form', 'input', 'button', 'select', 'textarea', 'dialog'],
  FORBID_ATTR: ['style', 'id', 'name'],
} satisfies Config & { RETURN_DOM_FRAGMENT: true }

/**
 * Callers fill windows with fields and buttons of their own, and find them again by their ids and names, also by one such
 * as "title" that the document has a property for.
 */
const allThatDoesNotRun = {
  RETURN_DOM_FRAGMENT: true,
  SANITIZE_DOM: false,
  ADD_ATTR: ['target'],
} satisfies Config & { RETURN_DOM_FRAGMENT: true }

/** A text of the server or the user, or a label, in which only formatting counts. */
export const fromMarkup = reader(formattingOnly)
/** The content that a caller gives a window or a cell: all of it but what runs. */
export const fromContentMarkup = reader(allThatDoesNotRun)

function reader(profile: Config & { RETURN_DOM_FRAGMENT: true }): (markup: string) => Node {
  return markup => {
    // Most texts are plain, and reading markup costs a hundred times more.
    if (!/[<&]/.test(markup)) return document.createTextNode(markup)
    return DOMPurify.sanitize(markup, profile) ?? document.createTextNode(markup)
  }
}
