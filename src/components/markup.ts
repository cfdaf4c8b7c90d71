/**
 * Converts markup to elements, and removes everything from it that could run. All markup that comes from servers, users
 * or organisations' scripts goes through this file.
 */
import DOMPurify, { type Config, type UponSanitizeAttributeHook, type UponSanitizeAttributeHookEvent } from 'dompurify'
import { trustedTypesPolicy } from '../core/trustedTypes.ts'
import { bridge } from '../platform/bridge.ts'
import { applyDrawingStyles, isSelfContained } from './drawingStyles.ts'
import { type Content, emptyElement, toNodes } from './elements.ts'

type FragmentConfig = Config & { RETURN_DOM_FRAGMENT: true }

const commonConfig = {
  TRUSTED_TYPES_POLICY: trustedTypesPolicy as never,
  RETURN_DOM_FRAGMENT: true,
} satisfies FragmentConfig

/**
 * Allows only formatting, such as a superscript or a highlighted name. Fields, buttons and styles are removed: they
 * could look like a part of the app, or change the page around the text.
 */
const formattedTextConfig = {
  ...commonConfig,
  USE_PROFILES: { html: true },
  ALLOW_DATA_ATTR: false,
  FORBID_TAGS: ['style', 'form', 'input', 'button', 'select', 'textarea', 'dialog'],
  // With `for`, a tap on the text would press one of the app's buttons.
  FORBID_ATTR: ['style', 'id', 'name', 'for'],
} satisfies FragmentConfig

/**
 * Allows everything except for scripts. Organisations fill windows with their own fields and buttons, which their
 * scripts find by id or name. `SANITIZE_DOM` is off because it would remove ids and names that are also properties of
 * the document, such as "title".
 */
const contentConfig = { ...commonConfig, SANITIZE_DOM: false, ADD_ATTR: ['target'] } satisfies FragmentConfig

const drawingConfig = {
  ...commonConfig,
  USE_PROFILES: { svg: true, svgFilters: true },
  ADD_TAGS: ['use'],
  FORBID_TAGS: ['a'],
} satisfies FragmentConfig

/**
 * The classes that the app's own texts use. All others are removed: with them, text could look like a part of the app,
 * or cover the app.
 */
const textClasses = ['superscript', 'requiredClass']

const pictureAttributes = ['src', 'srcset', 'poster', 'background']

const restrictTextAttribute: UponSanitizeAttributeHook = (_element, attribute) => {
  const { attrName, attrValue } = attribute
  if (attrName === 'class') keepTextClasses(attribute)
  // Only pictures inside the markup are kept. The server of any other picture would learn who reads the text.
  if (pictureAttributes.includes(attrName)) attribute.keepAttr = attrValue.startsWith('data:image/')
}

function keepTextClasses(classAttribute: UponSanitizeAttributeHookEvent): void {
  const classNames = classAttribute.attrValue.split(/\s+/)
  const allowedNames = textClasses.filter(name => classNames.includes(name))
  classAttribute.attrValue = allowedNames.join(' ')
  classAttribute.keepAttr = allowedNames.length > 0
}

const restrictDrawingAttribute: UponSanitizeAttributeHook = ({ localName: tagName }, attribute) => {
  if (!isAllowedInDrawing(tagName, attribute.attrName, attribute.attrValue)) attribute.keepAttr = false
}

/**
 * Whether a drawing can have this attribute. A link must lead to a part of the drawing or, in an `image`, contain the
 * picture itself. Other attributes must not make the browser fetch anything.
 */
function isAllowedInDrawing(tagName: string, attributeName: string, value: string): boolean {
  const isLink = /(^|:)href$/.test(attributeName)
  if (!isLink) return isSelfContained(value)
  const isPartOfDrawing = value.startsWith('#')
  const isEmbeddedPicture = tagName === 'image' && value.startsWith('data:image/')
  return isPartOfDrawing || isEmbeddedPicture
}

let textSanitiser: typeof DOMPurify | undefined
let drawingSanitiser: typeof DOMPurify | undefined

function getTextSanitiser(): typeof DOMPurify {
  textSanitiser ??= newSanitiser(restrictTextAttribute)
  return textSanitiser
}

function getDrawingSanitiser(): typeof DOMPurify {
  drawingSanitiser ??= newSanitiser(restrictDrawingAttribute)
  return drawingSanitiser
}

/** Creates a sanitiser that calls the hook for each attribute. Texts and drawings need different hooks. */
function newSanitiser(attributeHook: UponSanitizeAttributeHook): typeof DOMPurify {
  const sanitiser = DOMPurify(window)
  sanitiser.addHook('uponSanitizeAttribute', attributeHook)
  return sanitiser
}

/** Parses text that can contain formatting, such as a label or a comment. Removes all other markup from it. */
export function parseFormattedText(markup: string): Node {
  const text = parseMarkup(markup, formattedTextConfig, getTextSanitiser)
  if (text instanceof DocumentFragment) text.querySelectorAll('a').forEach(openOutsideApp)
  return text
}

/**
 * Makes a link to another site open outside the app. In a phone's web view, that site could otherwise use the bridge, for
 * example to read the remembered password.
 */
export function openOutsideApp(link: HTMLAnchorElement): void {
  const isOtherSite = /^https?:$/.test(link.protocol) && link.origin !== location.origin
  if (!isOtherSite) return
  link.target = '_blank'
  link.rel = 'noopener'
  linksToOtherSites.add(link)
}

const linksToOtherSites = new WeakSet<Element>()

// The listener is on the window, so that it runs last: organisations' scripts may open such a link in their own way.
window.addEventListener('click', event => {
  const device = bridge()
  const link = event.target instanceof Element ? event.target.closest('a') : null
  if (!device || !link || !linksToOtherSites.has(link) || event.defaultPrevented) return
  event.preventDefault()
  device.openInBrowser(link.href)
})

/** Parses the markup with which a script fills a window or a table cell. Only removes what could run as a script. */
export const parseContentMarkup = (markup: string) => parseMarkup(markup, contentConfig, () => DOMPurify)

function parseMarkup(markup: string, config: FragmentConfig, getSanitiser: () => typeof DOMPurify): Node {
  // Most texts are plain, and sanitising them would take a hundred times longer than creating a text node.
  const isPlainText = !/[<&]/.test(markup)
  if (isPlainText) return document.createTextNode(markup)
  return getSanitiser().sanitize(markup, config) ?? document.createTextNode(markup)
}

/** Replaces the content of a window or a table cell. Nodes are inserted as they are, and strings as markup. */
export function setContentMarkup(element: Element, content: Content): void {
  const newNodes = typeof content === 'string' ? [parseContentMarkup(content)] : toNodes(content)
  // `emptyElement` deletes the states of all components in the element. Some of the new nodes may already be in there,
  // so they are moved out first, and their components keep working.
  const fragment = new DocumentFragment()
  fragment.append(...newNodes)
  emptyElement(element)
  element.append(fragment)
}

/**
 * Converts a floor's SVG drawing, which comes from the server. The drawing keeps its ids, symbols and styles, but can't
 * run scripts, fetch anything, or change how the rest of the page looks.
 *
 * `drawingSelector` matches the drawing on the page. `pageRoots` are the document, and parts of the page that are
 * currently detached from the document. If an element in `pageRoots` has the same id as a part of the drawing, that
 * part loses its id, because `getElementById` could otherwise find the wrong element.
 */
export function parseDrawingMarkup(
  markup: string,
  drawingSelector: string,
  pageRoots: readonly ParentNode[] = [document],
): DocumentFragment {
  const drawing = getDrawingSanitiser().sanitize(markup, drawingConfig)
  if (!drawing) return new DocumentFragment()
  applyStyleAttributes(drawing)
  removeIds(drawing, findIdsOutside(drawingSelector, pageRoots))
  const styles = [...drawing.querySelectorAll('style')]
  applyDrawingStyles(drawingSelector, styles)
  for (const style of styles) style.remove()
  return drawing
}

/**
 * Applies each `style` attribute by script, because the page's security policy may make the browser ignore those in
 * markup.
 */
function applyStyleAttributes(drawing: DocumentFragment): void {
  for (const element of drawing.querySelectorAll<SVGElement>('[style]')) {
    element.style.cssText = element.getAttribute('style')!
  }
}

function findIdsOutside(drawingSelector: string, pageRoots: readonly ParentNode[]): Set<string> {
  const elementsWithId = pageRoots.flatMap(root => [...root.querySelectorAll('[id]')])
  const elementsOutside = elementsWithId.filter(element => !element.closest(drawingSelector))
  return new Set(elementsOutside.map(({ id }) => id))
}

function removeIds(drawing: DocumentFragment, ids: Set<string>): void {
  for (const element of drawing.querySelectorAll('[id]')) if (ids.has(element.id)) element.removeAttribute('id')
}
