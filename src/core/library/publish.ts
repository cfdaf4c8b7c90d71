/**
 * Publishes functions and other values on the global object `$`, for organisations' scripts and for the console. The
 * app's own code imports modules instead.
 */
import { type Hooks, hooks } from '../hooks.ts'

declare global {
  interface Window {
    $?: unknown
  }
}

const publishedNames = new Set<string>()

/**
 * Adds the values to `$` under their names. The page's own scripts have already run and may have set values on `$`:
 * - A function under the name of a hook, such as `onUnauthorized`, becomes the framework's hook.
 * - If a record such as `messagesAll` is already there, its additional entries are copied to the published record.
 * - Values under other names stay, and so do read-only values.
 */
export function publish(values: object): void {
  const namespace = window.$ instanceof Object ? window.$ : {}
  Reflect.set(window, '$', namespace)
  for (const [name, property] of Object.entries(Object.getOwnPropertyDescriptors(values))) {
    if (publishedNames.has(name)) console.error(`$.${name} is published twice.`)
    publishedNames.add(name)
    const valueSetByScript: unknown = Reflect.get(namespace, name)
    if (valueSetByScript) applyValueSetByScript(values, name, valueSetByScript)
    Reflect.defineProperty(namespace, name, property)
  }
}

/**
 * Uses a value that a script has set on `$`. If the published value has a setter, the script's value replaces it.
 * Otherwise, the published value only gets the entries that it lacks.
 */
function applyValueSetByScript(publishedValues: object, name: string, valueSetByScript: unknown): void {
  const hasSetter = Object.getOwnPropertyDescriptor(publishedValues, name)?.set !== undefined
  if (hasSetter) Reflect.set(publishedValues, name, valueSetByScript)
  else copyMissingEntries({ from: valueSetByScript, to: Reflect.get(publishedValues, name) })
}

/** Copies the entries that `to` lacks. If both have a record under the same name, merges these two records as well. */
function copyMissingEntries({ from, to }: { from: unknown; to: unknown }): void {
  if (!isRecord(from) || !isRecord(to)) return
  for (const [name, value] of Object.entries(from)) {
    if (Object.hasOwn(to, name)) copyMissingEntries({ from: value, to: to[name] })
    else to[name] = value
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

// Publishes each hook with a setter: a function that a script assigns to `$.onUnauthorized` becomes the hook.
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
