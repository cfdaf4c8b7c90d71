/**
 * Sets up the pages whose markup is in the document's body. References such as `{{$.messages.…}}` in that markup are
 * replaced by texts in the user's language.
 */
import { runIfFunction } from '../../core/callbacks.ts'
import { type Elements, elementsOf, findComponent } from '../../core/component.ts'
import { locale } from '../../core/locale.ts'
import { settings } from '../../core/settings.ts'
import './activatePage.ts'
import { pageContainer } from './pageContainer.ts'

/**
 * Sets up the page container that the document's markup contains, with its pages. Before that, replaces references such
 * as `{{msgMobileCommon.…}}` with texts, and calls `adaptMarkup`, in which the app can change the markup. All of this
 * happens synchronously.
 */
export function loadPageContainer(
  onComplete?: () => void,
  adaptMarkup?: () => void,
  ...unsupportedArguments: never[]
): void {
  if (unsupportedArguments.length > 0) {
    throw new Error('The URL parameter is deprecated: put the markup into the body of the index page.')
  }
  replaceTextReferences(document.body)
  runIfFunction(adaptMarkup)
  const containers = document.querySelectorAll('body > div[data-role="pageContainer"]')
  for (const container of containers) reportUnknownRoles(container)
  pageContainer(containers, 'init')
  hideStartCover()
  runIfFunction(onComplete)
}

function hideStartCover(): void {
  for (const cover of document.querySelectorAll<HTMLElement>('body .bodyLoad')) cover.hidden = true
}

/** The roles that have no component. Only style sheets use them. */
const rolesForStyles = ['pageHeaderLabel', 'pageHeaderTitle', 'badge', 'notificationBadge', 'pageDivider']

/** Logs an error for each role that has no component, because it is probably misspelt. */
function reportUnknownRoles(container: Element): void {
  const roles = [...container.querySelectorAll('[data-role]')].map(element => element.getAttribute('data-role')!)
  for (const role of new Set(roles)) {
    const isKnown = findComponent(role) || rolesForStyles.includes(role)
    if (!isKnown) console.error(`The markup has an unknown role: ${role}`)
  }
}

const textReference = /\{\{([^{]+?)\}\}/g

/**
 * Replaces references to texts, such as `{{$.messages.…}}` or `{{msgMobileCommon.…}}`, in all texts and attributes
 * inside the elements.
 */
export function loadReferencedVariables(containers: Elements): void {
  elementsOf(containers).forEach(replaceTextReferences)
}

function replaceTextReferences(container: Element): void {
  const walker = document.createTreeWalker(container, NodeFilter.SHOW_ELEMENT | NodeFilter.SHOW_TEXT)
  for (let node = walker.nextNode(); node; node = walker.nextNode()) {
    const textsAndAttributes = node instanceof Element ? node.attributes : [node as Text]
    for (const part of textsAndAttributes) {
      if (part.nodeValue?.includes('{{')) part.nodeValue = part.nodeValue.replace(textReference, resolveReference)
    }
  }
}

/** Returns the text for a reference such as `{{path}}`. Reports an unknown reference, and returns it unchanged. */
function resolveReference(reference: string, path: string): string {
  // The app's texts come first: properties that scripts have added to `$` can't replace them.
  const appTexts = { $: { ...locale, settings }, msgMobileCommon: locale.msgMobileCommon }
  const scriptTexts = { $: window.$ }
  const text = findText(appTexts, path) ?? findText(scriptTexts, path)
  if (text !== undefined) return text
  console.error(`The markup refers to an unknown text: ${path}`)
  return reference
}

function findText(source: object, path: string): string | undefined {
  const value = path.trim().split('.').reduce<unknown>(getOwnMember, source)
  const isText = typeof value === 'string' || typeof value === 'number'
  return isText ? String(value) : undefined
}

/**
 * Returns a property of a value, or undefined if the property is inherited or belongs to `window`. These properties
 * must not be read, because the names come from references such as `{{$.messages.…}}`, and other people may have
 * written the texts that contain the references.
 */
function getOwnMember(value: unknown, name: string): unknown {
  const isReadable = value !== window && Object.hasOwn(Object(value), name)
  return isReadable ? (value as Record<string, unknown>)[name] : undefined
}

/**
 * Returns a label from the server in the user's language. The label is either plain text, or JSON with a translation
 * for each language, such as `{"en": "Approve", "sv": "Godkänn"}`. If the user's language is missing, the JSON is
 * returned unchanged.
 */
export function getScriptedLabelValue(label: string | null | undefined): string | undefined {
  const trimmedLabel = label?.trim()
  if (!label || !trimmedLabel) return undefined
  const textsByLanguage = parseTextsByLanguage(trimmedLabel)
  if (!textsByLanguage) return trimmedLabel
  const text = getOwnMember(textsByLanguage, locale.languageCode)
  return typeof text === 'string' && text !== '' ? text : label
}

function parseTextsByLanguage(label: string): object | undefined {
  if (!label.startsWith('{')) return undefined
  try {
    return JSON.parse(label)
  } catch {
    return undefined
  }
}
