/**
 * Puts names on the shared namespace `$`, for scripts that organisations add to their pages and for the console. The
 * code of the house imports modules, and reads `$` only for markup that names a member of it.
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
 * what they have locked stays as it is.
 */
export function publish(names: object): void {
  const namespace = window.$ instanceof Object ? window.$ : {}
  Reflect.set(window, '$', namespace)
  for (const [name, property] of Object.entries(Object.getOwnPropertyDescriptors(names))) {
    if (published.has(name)) console.error(`Two lists publish $.${name}.`)
    published.add(name)
    Reflect.defineProperty(namespace, name, property)
  }
}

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
