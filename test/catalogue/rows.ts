/**
 * The request that every operation of the catalogue sends, version by version: the lists in `expected/`, written from what
 * the servers expect. A row says what one call comes to, and holds from `since` until `until`.
 */
import { type FrameworkVersion, frameworkVersions } from '../../src/catalogue/versions.ts'

export interface Row {
  /** The operation's name in `dataSources`, or a node's path builder: "building.floors.get", "building.floors.uri". */
  op: string
  /** What the caller gives before the callbacks. `{ "$absent": true }` is undefined, `{ "$form": {…} }` a multipart form. */
  args: unknown[]
  since?: FrameworkVersion
  until?: FrameworkVersion
  method?: 'GET' | 'POST' | 'PUT' | 'DELETE'
  path?: string
  /** `{ "$encoded": "…" }` is a form of fields. */
  body?: unknown
  /** How the answer is read, if not as JSON. */
  answer?: 'text' | 'blob' | 'base64'
  server?: 'vorhold'
  /** Nobody hears of the outcome. */
  noCallbacks?: true
  /** No request: a path builder answers this. */
  uri?: string
  /** No request: an address is handed over, this behind the server's base. */
  address?: string
  /** The call is refused. */
  sends?: 'nothing'
}

const files = import.meta.glob<Row[]>('./expected/*.json', { eager: true, import: 'default' })
export const rows = Object.values(files).flat()

export function versionsOf({ since = '1.7', until = '2.6' }: Row): readonly FrameworkVersion[] {
  return frameworkVersions.slice(frameworkVersions.indexOf(since), frameworkVersions.indexOf(until) + 1)
}
