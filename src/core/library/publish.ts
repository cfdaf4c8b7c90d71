/**
 * Puts functions on the shared namespace `$`, for organisations' scripts and for the console. The app's own code
 * imports modules instead. It reads `$` only for values that the page has put there.
 */
import { type Hooks, hooks } from '../hooks.ts'

declare global {
  interface Window {
    $?: unknown
  }
}

const publishedNames = new Set<string>()

/**
 * Puts the values on `$` under their names. Other values on the page's `$` stay, and so do those that the page has made
 * read-only.
 *
 * The page's plain scripts have already run. If they have set a hook on `$`, it is passed to the hook's setter. If they
 * have added entries to one of our records, such as the texts of a language, the entries are copied to our record.
 */
export function publish(values: object): void {
  const namespace = window.$ instanceof Object ? window.$ : {}
  Reflect.set(window, '$', namespace)
  for (const [name, property] of Object.entries(Object.getOwnPropertyDescriptors(values))) {
    if (publishedNames.has(name)) console.error(`$.${name} is published twice.`)
    publishedNames.add(name)
    const pageValue: unknown = Reflect.get(namespace, name)
    if (pageValue) property.set?.(pageValue)
    copyMissingEntries(pageValue, Reflect.get(values, name))
    Reflect.defineProperty(namespace, name, property)
  }
}

/** Copies the entries that our record lacks. Entries with the same name stay ours. */
function copyMissingEntries(pageRecord: unknown, ourRecord: unknown): void {
  if (!isRecord(pageRecord) || !isRecord(ourRecord)) return
  for (const [name, pageValue] of Object.entries(pageRecord)) {
    if (Object.hasOwn(ourRecord, name)) copyMissingEntries(pageValue, ourRecord[name])
    else ourRecord[name] = pageValue
  }
}

const isRecord = (value: unknown): value is Record<string, unknown> =>
  (value as object | null | undefined)?.constructor === Object

const hookNames = {
  getDatasourceUri: true,
  setRequestHeaders: true,
  onUnauthorized: true,
  getPageTransition: true,
  selectFloor: true,
  offlineDataHandler: true,
  offlineDataManager: true,
} satisfies Record<keyof Hooks, true>

// Publishes each hook as an accessor, so that a function that a script sets on `$` becomes the framework's hook.
for (const name of Object.keys(hookNames)) {
  publish({
    get [name](): unknown {
      return Reflect.get(hooks, name)
    },
    set [name](hook: unknown) {
      Reflect.set(hooks, name, hook)
    },
  })
}
