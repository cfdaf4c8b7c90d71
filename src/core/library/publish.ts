/**
 * Puts names on the shared namespace `$`, for scripts that organisations add to their pages and for the console. The
 * code of the house imports modules, and reads `$` only for what pages have there: members that their markup names, and
 * their answer to the back button.
 */
import { type Hooks, hooks } from '../hooks.ts'

declare global {
  interface Window {
    $?: unknown
  }
}

const published = new Set<string>()

/**
 * Publishes one capability's list. What the page's own scripts have on their `$` stays there, unless it has the same name;
 * what they have locked stays as it is. Plain scripts run before ours, wherever the page names them: what they have
 * registered in a record of ours, such as a language, stays in it, and a value that can be set is set.
 */
export function publish(names: object): void {
  const namespace = window.$ instanceof Object ? window.$ : {}
  Reflect.set(window, '$', namespace)
  for (const [name, property] of Object.entries(Object.getOwnPropertyDescriptors(names))) {
    if (published.has(name)) console.error(`Two lists publish $.${name}.`)
    published.add(name)
    const theirs: unknown = Reflect.get(namespace, name)
    if (theirs) property.set?.(theirs)
    keepAmong(Reflect.get(names, name), theirs)
    Reflect.defineProperty(namespace, name, property)
  }
}

/** Where names are equal, ours win. */
function keepAmong(ours: unknown, theirs: unknown): void {
  if (!isRecord(ours) || !isRecord(theirs)) return
  for (const [name, value] of Object.entries(theirs)) {
    if (Object.hasOwn(ours, name)) keepAmong(ours[name], value)
    else ours[name] = value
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

// A hook that a script sets on `$` is set for the framework.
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
