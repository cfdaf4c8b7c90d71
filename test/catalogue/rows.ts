/**
 * Reads the expected requests of the catalogue from the JSON files in `expected/`. These were written from what the
 * servers expect, not from the catalogue's declarations.
 */
import { type FrameworkVersion, frameworkVersions } from '../../src/catalogue/versions.ts'

/**
 * One call of an operation and its expected result: a request (`method` and `path`), a path (`uri`), a URL (`fullUrl`),
 * or nothing. It applies to the framework versions from `since` to `until`.
 */
export interface Row {
  /** The path of the function in `dataSources`, such as "building.floors.get" or "building.floors.uri". */
  op: string
  /**
   * The arguments without the callbacks. `{ "$absent": true }` means undefined, and `{ "$form": {…} }` a `FormData`.
   */
  args: unknown[]
  since?: FrameworkVersion
  until?: FrameworkVersion
  method?: 'GET' | 'POST' | 'PUT' | 'DELETE'
  path?: string
  /** The body of the request. `{ "$encoded": "…" }` means `URLSearchParams`. */
  body?: unknown
  /** The format in which the response is returned. The default is parsed JSON. */
  responseFormat?: 'text' | 'bytes' | 'dataUrl'
  server?: 'vorhold'
  /** Whether the caller's callbacks are ignored. */
  noCallbacks?: true
  /** The path that the function returns instead of sending a request. */
  uri?: string
  /** The path of the URL that the function passes to its callback, instead of sending a request. */
  fullUrl?: string
  /** Set if the function must report a failure without sending a request. */
  sends?: 'nothing'
}

const files = import.meta.glob<Row[]>('./expected/*.json', { eager: true, import: 'default' })
export const rows = Object.values(files).flat()

/** Returns the framework versions to which a row applies. */
export function versionsOf({ since = '1.7', until = '2.6' }: Row): readonly FrameworkVersion[] {
  return frameworkVersions.slice(frameworkVersions.indexOf(since), frameworkVersions.indexOf(until) + 1)
}
