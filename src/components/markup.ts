/** The one place in the house where text becomes elements. Nothing that runs comes through here. */
import DOMPurify, { type Config } from 'dompurify'
import { trustedTypesPolicy } from '../core/trustedTypes.ts'
import { applyDrawingStyles, isSelfContained } from './drawingStyles.ts'
import { type Content, emptyElement, toNodes } from './elements.ts'

/**
 * A superscript or a highlighted name, and nothing that acts, looks like a part of the app, or reaches beyond its own place
 * in the page.
 */
const formattingOnly = {
  USE_PROFILES: { html: true },
  TRUSTED_TYPES_POLICY: trustedTypesPolicy as never,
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
  TRUSTED_TYPES_POLICY: trustedTypesPolicy as never,
  RETURN_DOM_FRAGMENT: true,
  SANITIZE_DOM: false,
  ADD_ATTR: ['target'],
} satisfies Config & { RETURN_DOM_FRAGMENT: true }

/** Those that our own texts have. With any other, a text could look like a part of the app, or cover it. */
const textClasses = ['superscript', 'requiredClass']

/** A text's pictures come with it: one that is fetched would tell its owner who reads the text. */
const textSanitiser = once(() => {
  const sanitiser = DOMPurify(window)
  sanitiser.addHook('uponSanitizeAttribute', (_element, attribute) => {
    const { attrName, attrValue } = attribute
    if (attrName === 'class') {
      attribute.attrValue = textClasses.filter(name => attrValue.split(/\s+/).includes(name)).join(' ')
      attribute.keepAttr = attribute.attrValue !== ''
    }
    if (['src', 'srcset', 'poster', 'background'].includes(attrName)) {
      attribute.keepAttr = attrValue.startsWith('data:image/')
    }
  })
  return sanitiser
})

/** A text of the server or the user, or a label, in which only formatting counts. */
export const parseFormattedText = reader(formattingOnly, textSanitiser)
/** All of a caller's markup but what runs. */
export const parseContentMarkup = reader(allThatDoesNotRun, () => DOMPurify)

/** What a caller puts into a window or a cell, in the place of what is there: nodes as they are, and texts as markup. */
export function setContentMarkup(element: Element, content: Content): void {
  // Taken out first: what is put in again lives on.
  const nodes = new DocumentFragment()
  nodes.append(...(typeof content === 'string' ? [parseContentMarkup(content)] : toNodes(content)))
  emptyElement(element)
  element.append(nodes)
}

function reader(
  profile: Config & { RETURN_DOM_FRAGMENT: true },
  sanitiser: () => typeof DOMPurify,
): (markup: string) => Node {
  return markup => {
    // Most texts are plain, and reading markup costs a hundred times more.
    if (!/[<&]/.test(markup)) return document.createTextNode(markup)
    return sanitiser().sanitize(markup, profile) ?? document.createTextNode(markup)
  }
}

const drawingSanitiser = once(() => {
  const sanitiser = DOMPurify(window)
  sanitiser.addHook('uponSanitizeAttribute', ({ localName }, attribute) => {
    const { attrName, attrValue } = attribute
    const isInside = /(^|:)href$/.test(attrName)
      ? attrValue.startsWith('#') || (localName === 'image' && attrValue.startsWith('data:image/'))
      : isSelfContained(attrValue)
    if (!isInside) attribute.keepAttr = false
  })
  return sanitiser
})

/** Sanitisers with hooks are instances of their own, made when they are first needed: a hook reaches all that one reads. */
function once<Made>(make: () => Made): () => Made {
  let made: Made | undefined
  return () => {
    made ??= make()
    return made
  }
}

/**
 * The server's SVG drawing of a floor, with its ids, its symbols and its own styles. Nothing in it runs, fetches from
 * elsewhere, or changes the look of anything outside the drawing, which the selector finds; nor does it answer to an id by
 * which something else is found in the `places`.
 */
export function parseDrawingMarkup(
  markup: string,
  drawing: string,
  places: readonly ParentNode[] = [document],
): DocumentFragment {
  const profile = {
    TRUSTED_TYPES_POLICY: trustedTypesPolicy as never,
    USE_PROFILES: { svg: true, svgFilters: true },
    ADD_TAGS: ['use'],
    FORBID_TAGS: ['a'],
    RETURN_DOM_FRAGMENT: true,
  }
  const fragment = drawingSanitiser().sanitize(markup, profile as typeof profile & { RETURN_DOM_FRAGMENT: true })
  if (!fragment) return new DocumentFragment()
  // Where a page takes styles from its own files alone, those in markup count only when a script sets them.
  for (const element of fragment.querySelectorAll<SVGElement>('[style]')) {
    element.style.cssText = element.getAttribute('style')!
  }
  const identified = places.flatMap(place => [...place.querySelectorAll('[id]')])
  const taken = new Set(identified.filter(element => !element.closest(drawing)).map(({ id }) => id))
  for (const element of fragment.querySelectorAll('[id]')) if (taken.has(element.id)) element.removeAttribute('id')
  const styles = [...fragment.querySelectorAll('style')]
  applyDrawingStyles(drawing, styles)
  for (const style of styles) style.remove()
  return fragment
}
