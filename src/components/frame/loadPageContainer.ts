/** Initialises the pages from the markup in the document's body, and fills in the texts that the markup refers to. */
import { runIfFunction } from '../../core/callbacks.ts'
import { type Elements, elementsOf, findComponent } from '../../core/component.ts'
import { locale } from '../../core/locale.ts'
import { settings } from '../../core/settings.ts'
import './activatePage.ts'
import { pageContainer } from './pageContainer.ts'

/**
 * Fills in the markup's texts, calls `onAfterLoad` so that the app can change the markup, initialises the page
 * container, hides the start-up cover and calls `onComplete`. All of this happens synchronously.
 */
export function loadPageContainer(
  onComplete?: () => void,
  onAfterLoad?: () => void,
  ...unsupportedArguments: never[]
): void {
  if (unsupportedArguments.length > 0) {
    throw new Error('The address parameter is deprecated: put the markup into the body of the index page.')
  }
  loadReferencedVariables(document.body)
  runIfFunction(onAfterLoad)
  const containers = document.querySelectorAll('body > div[data-role="pageContainer"]')
  for (const container of containers) reportUnknownRoles(container)
  pageContainer(containers)
  for (const cover of document.querySelectorAll<HTMLElement>('body .bodyLoad')) cover.hidden = true
  runIfFunction(onComplete)
}

/** Roles without a component. Only the style sheets use them. */
const rolesForStyles = ['pageHeaderLabel', 'pageHeaderTitle', 'badge', 'notificationBadge', 'pageDivider']

/** Reports misspelt roles in the console: no component initialises their elements. */
function reportUnknownRoles(container: Element): void {
  const roles = [...container.querySelectorAll('[data-role]')].map(element => element.getAttribute('data-role')!)
  for (const role of new Set(roles)) {
    const isKnown = findComponent(role) || rolesForStyles.includes(role)
    if (!isKnown) console.error(`The markup has an unknown role: ${role}`)
  }
}

const textReference = /\{\{([^{]+?)\}\}/g

/**
 * Replaces references to texts, such as `{{$.messages.…}}` or `{{msgMobileCommon.…}}`, in all texts and attribute
 * values inside the elements.
 */
export function loadReferencedVariables(containers: Elements): void {
  elementsOf(containers).forEach(replaceReferences)
}

function replaceReferences(container: Element): void {
  const walker = document.createTreeWalker(container, NodeFilter.SHOW_ELEMENT | NodeFilter.SHOW_TEXT)
  for (let node = walker.nextNode(); node; node = walker.nextNode()) {
    const texts = node instanceof Element ? node.attributes : [node as Text]
    for (const text of texts) {
      if (text.nodeValue?.includes('{{')) text.nodeValue = text.nodeValue.replace(textReference, resolveReference)
    }
  }
}

/** Returns the text that a reference names. An unknown reference is reported and returned unchanged. */
function resolveReference(reference: string, path: string): string {
  // The app's texts are read first, so that properties which scripts have added to `$` can't replace them.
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
 * Reads a property of a value, but neither inherited ones nor those of `window`: the markup can contain references that
 * other people have written.
 */
function getOwnMember(value: unknown, name: string): unknown {
  const isReadable = value !== window && Object.hasOwn(Object(value), name)
  return isReadable ? (value as Record<string, unknown>)[name] : undefined
}

/**
 * Returns a server's label in the user's language. A label is either a plain text or a JSON record of texts by language
 * code. If the record has no text in the user's language, the label is returned as it is.
 */
export function getScriptedLabelValue(label: string | null | undefined): string | undefined {
  const trimmedLabel = label?.trim()
  if (!label || !trimmedLabel) return undefined
  if (!trimmedLabel.startsWith('{')) return trimmedLabel
  let textsByLanguage: Record<string, unknown>
  try {
    textsByLanguage = JSON.parse(trimmedLabel)
  } catch {
    return trimmedLabel
  }
  const text = getOwnMember(textsByLanguage, locale.languageCode)
  return typeof text === 'string' && text !== '' ? text : label
}
