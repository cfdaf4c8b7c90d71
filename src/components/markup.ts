/**
 * Converts markup to elements, and removes everything from it that could run. All markup that comes from servers, users
 * or organisations' scripts goes through this file.
 */
import DOMPurify, { type Config } from 'dompurify'
import { trustedTypesPolicy } from '../core/trustedTypes.ts'
import { applyDrawingStyles, isSelfContained } from './drawingStyles.ts'
import { type Content, emptyElement, toNodes } from './elements.ts'

type FragmentConfig = Config & { RETURN_DOM_FRAGMENT: true }

const commonConfig = {
  TRUSTED_TYPES_POLICY: trustedTypesPolicy as never,
  RETURN_DOM_FRAGMENT: true,
} satisfies FragmentConfig

/**
 * Allows formatting, such as a superscript or a highlighted name. Removes fields, buttons, and everything that could
 * look like a part of the app or change the page around the text.
 */
const formattedTextConfig = {
  ...commonConfig,
  USE_PROFILES: { html: true },
  ALLOW_DATA_ATTR: false,
  FORBID_TAGS: ['style', 'form', 'input', 'button', 'select', 'textarea', 'dialog'],
  FORBID_ATTR: ['style', 'id', 'name'],
} satisfies FragmentConfig

/**
 * Allows everything that doesn't run. Scripts fill windows with their own fields and buttons, and find them by their
 * ids and names. `SANITIZE_DOM` is off because it would remove ids and names that are also properties of the document,
 * such as "title".
 */
const contentConfig = { ...commonConfig, SANITIZE_DOM: false, ADD_ATTR: ['target'] } satisfies FragmentConfig

const drawingConfig = {
  ...commonConfig,
  USE_PROFILES: { svg: true, svgFilters: true },
  ADD_TAGS: ['use'],
  FORBID_TAGS: ['a'],
} satisfies FragmentConfig

/**
 * The classes that the app's own texts use. With other classes, a text could look like a part of the app, or cover it.
 */
const textClasses = ['superscript', 'requiredClass']

const pictureAttributes = ['src', 'srcset', 'poster', 'background']

const getTextSanitiser = createOnFirstUse(() => {
  const sanitiser = DOMPurify(window)
  sanitiser.addHook('uponSanitizeAttribute', (_element, attribute) => {
    const { attrName, attrValue } = attribute
    if (attrName === 'class') {
      const classNames = attrValue.split(/\s+/)
      attribute.attrValue = textClasses.filter(name => classNames.includes(name)).join(' ')
      attribute.keepAttr = attribute.attrValue !== ''
    }
    // The server of a picture that the browser fetches would learn who reads the text.
    if (pictureAttributes.includes(attrName)) attribute.keepAttr = attrValue.startsWith('data:image/')
  })
  return sanitiser
})

const getDrawingSanitiser = createOnFirstUse(() => {
  const sanitiser = DOMPurify(window)
  sanitiser.addHook('uponSanitizeAttribute', ({ localName }, attribute) => {
    if (!isAllowedInDrawing(localName, attribute.attrName, attribute.attrValue)) attribute.keepAttr = false
  })
  return sanitiser
})

/**
 * Links must lead to a part of the drawing or, for pictures, hold the picture itself. Other attributes must fetch
 * nothing.
 */
function isAllowedInDrawing(tagName: string, attributeName: string, value: string): boolean {
  const isLink = /(^|:)href$/.test(attributeName)
  if (!isLink) return isSelfContained(value)
  return value.startsWith('#') || (tagName === 'image' && value.startsWith('data:image/'))
}

/** A hook applies to everything that its sanitiser reads. Different hooks therefore need a sanitiser each. */
function createOnFirstUse<Sanitiser>(create: () => Sanitiser): () => Sanitiser {
  let sanitiser: Sanitiser | undefined
  return () => {
    sanitiser ??= create()
    return sanitiser
  }
}

/** Converts a label, or a text of the server or the user. Only formatting is kept. */
export const parseFormattedText = markupParser(formattedTextConfig, getTextSanitiser)

/** Converts the markup with which a script fills a window or a cell. Everything is kept that doesn't run. */
export const parseContentMarkup = markupParser(contentConfig, () => DOMPurify)

function markupParser(config: FragmentConfig, getSanitiser: () => typeof DOMPurify): (markup: string) => Node {
  return markup => {
    // Most texts are plain. Sanitising them would take a hundred times longer.
    const isPlainText = !/[<&]/.test(markup)
    if (isPlainText) return document.createTextNode(markup)
    return getSanitiser().sanitize(markup, config) ?? document.createTextNode(markup)
  }
}

/** Replaces the content of a window or a cell. Nodes are inserted as they are, and strings as markup. */
export function setContentMarkup(element: Element, content: Content): void {
  // The new nodes may already be in the element. They are taken out first, so that their components live on.
  const nodes = new DocumentFragment()
  nodes.append(...(typeof content === 'string' ? [parseContentMarkup(content)] : toNodes(content)))
  emptyElement(element)
  element.append(nodes)
}

/**
 * Converts a floor's SVG drawing, which the server makes. It keeps its ids, symbols and styles, but can't run scripts,
 * fetch anything, or change how the rest of the page looks.
 *
 * `drawingSelector` finds the drawing on the page. Ids that other elements have, anywhere in `searchedRoots`, are
 * removed from the drawing, because `getElementById` could otherwise find the wrong element.
 */
export function parseDrawingMarkup(
  markup: string,
  drawingSelector: string,
  searchedRoots: readonly ParentNode[] = [document],
): DocumentFragment {
  const drawing = getDrawingSanitiser().sanitize(markup, drawingConfig)
  if (!drawing) return new DocumentFragment()
  applyStyleAttributes(drawing)
  removeUsedIds(drawing, drawingSelector, searchedRoots)
  const styles = [...drawing.querySelectorAll('style')]
  applyDrawingStyles(drawingSelector, styles)
  for (const style of styles) style.remove()
  return drawing
}

/**
 * Sets each inline style by script: a page's security policy may make the browser ignore `style` attributes in markup.
 */
function applyStyleAttributes(drawing: DocumentFragment): void {
  for (const element of drawing.querySelectorAll<SVGElement>('[style]')) {
    element.style.cssText = element.getAttribute('style')!
  }
}

function removeUsedIds(drawing: DocumentFragment, drawingSelector: string, searchedRoots: readonly ParentNode[]): void {
  const elementsWithId = searchedRoots.flatMap(root => [...root.querySelectorAll('[id]')])
  const elementsOutside = elementsWithId.filter(element => !element.closest(drawingSelector))
  const usedIds = new Set(elementsOutside.map(({ id }) => id))
  for (const element of drawing.querySelectorAll('[id]')) if (usedIds.has(element.id)) element.removeAttribute('id')
}
