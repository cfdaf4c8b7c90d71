/** Brings the markup in the page's body to life, and fills in the texts that it refers to. */
import { runIfFunction } from '../../core/callbacks.ts'
import { type Elements, elementsOf, findComponent } from '../../core/component.ts'
import { locale } from '../../core/locale.ts'
import { settings } from '../../core/settings.ts'
import './activatePage.ts'
import { pageContainer } from './pageContainer.ts'

/**
 * Fills the markup's texts, lets the app adjust it (`onAfterLoad`), sets up the page container, takes away the start-up
 * cover and hands over (`onComplete`), all before it returns.
 */
export function loadPageContainer(onComplete?: () => void, onAfterLoad?: () => void, ...more: never[]): void {
  if (more.length > 0) {
    throw new Error('The address parameter is deprecated: what it named belongs into the body of the index page.')
  }
  loadReferencedVariables(document.body)
  runIfFunction(onAfterLoad)
  const containers = document.querySelectorAll('body > div[data-role="pageContainer"]')
  for (const container of containers) reportUnknownRoles(container)
  pageContainer(containers)
  for (const cover of document.querySelectorAll<HTMLElement>('body .bodyLoad')) cover.hidden = true
  runIfFunction(onComplete)
}

/** Roles that no component has: styles know them. */
const plainRoles = ['pageHeaderLabel', 'pageHeaderTitle', 'badge', 'notificationBadge', 'pageDivider']

/** A misspelt role would leave its element dead without a word. */
function reportUnknownRoles(container: Element): void {
  const roles = [...container.querySelectorAll('[data-role]')].map(element => element.getAttribute('data-role')!)
  for (const role of new Set(roles)) {
    if (!findComponent(role) && !plainRoles.includes(role)) console.error(`The markup has an unknown role: ${role}`)
  }
}

const reference = /\{\{([^{]+?)\}\}/g

/**
 * Replaces every `{{$.…}}` and `{{msgMobileCommon.…}}` in the texts and attribute values below the elements by the text
 * that it names.
 */
export function loadReferencedVariables(containers: Elements): void {
  elementsOf(containers).forEach(fillTexts)
}

function fillTexts(container: Element): void {
  const walker = document.createTreeWalker(container, NodeFilter.SHOW_ELEMENT | NodeFilter.SHOW_TEXT)
  for (let node = walker.nextNode(); node; node = walker.nextNode()) {
    const texts = node instanceof Element ? node.attributes : [node as Text]
    for (const text of texts) {
      if (text.nodeValue?.includes('{{')) text.nodeValue = text.nodeValue.replace(reference, referencedText)
    }
  }
}

function referencedText(whole: string, path: string): string {
  // The app's own texts are there whatever a page's scripts have made of `$`.
  const ours = { $: { ...locale, settings }, msgMobileCommon: locale.msgMobileCommon }
  for (const names of [ours, { $: window.$ }]) {
    const value = path.trim().split('.').reduce(memberOf, names)
    if (typeof value === 'string' || typeof value === 'number') return String(value)
  }
  console.error(`The markup names a text that isn't there: ${path}`)
  return whole
}

/** What other people wrote may hold references too: none leads to what a value inherits, or through the window. */
function memberOf(value: unknown, name: string): unknown {
  return value !== window && Object.hasOwn(Object(value), name) ? (value as never)[name] : undefined
}

/**
 * The user's language of a label that the server stores in several: a record of texts by language code. A plain label
 * comes back trimmed; a record without the language as it is.
 */
export function getScriptedLabelValue(label: string | null | undefined): string | undefined {
  const plain = label?.trim() || undefined
  if (!plain?.startsWith('{')) return plain
  let texts: Record<string, unknown>
  try {
    texts = JSON.parse(plain)
  } catch {
    return plain
  }
  const text = Object.hasOwn(texts, locale.languageCode) && texts[locale.languageCode]
  return typeof text === 'string' && text ? text : label!
}
