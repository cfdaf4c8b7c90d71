/**
 * Joins the paths of the declarations and replaces their placeholders with ids. The comment at the top of `declare.ts`
 * describes the placeholders.
 */
import { percentEncode } from './query.ts'

/** Matches a placeholder with the brackets around it, such as `{id}`, `(/{id})` or `[/{id}]`. */
const placeholderPattern =
  /\((?<prefixIfDefined>[^{]*)\{\w+\??\}\)|\[(?<prefixIfNotEmpty>[^{]*)\{\w+\??\}\]|\{\w+\??\}/g

export function joinPath(parentPath: string, path: string): string {
  return path.startsWith('/rest/') ? path : parentPath + path
}

export function countIds(pathTemplate: string): number {
  return pathTemplate.split('{').length - 1
}

/**
 * Replaces each placeholder with an id. Braces in ids don't create new placeholders, because `encodeId` encodes them.
 */
export function fillPath(pathTemplate: string, ids: readonly unknown[], encodeId: (id: string) => string): string {
  let path = pathTemplate
  for (const [index, placeholder] of [...pathTemplate.matchAll(placeholderPattern)].entries()) {
    const segment = createSegment(placeholder, ids[index], encodeId)
    path = path.replace(placeholder[0], () => segment)
  }
  return path
}

function createSegment(placeholder: RegExpMatchArray, id: unknown, encodeId: (id: string) => string): string {
  const { prefixIfDefined, prefixIfNotEmpty } = placeholder.groups!
  if (prefixIfDefined !== undefined && id === undefined) return ''
  if (prefixIfNotEmpty !== undefined && !id) return ''
  return (prefixIfDefined ?? prefixIfNotEmpty ?? '') + encodeId(String(id))
}

/** Encodes an id so that it is always a single segment of the path, without a query or a fragment. */
export function encodeSegment(id: string): string {
  return percentEncode(id).replace(/[!'()*]/g, character => `%${character.charCodeAt(0).toString(16).toUpperCase()}`)
}

/** Like `encodeSegment`, but keeps all characters that are valid in a path, such as the "@" of an e-mail address. */
export function encodeReadableSegment(id: string): string {
  return percentEncode(id).replace(/%(?:24|26|2B|2C|3A|3B|3D|40)/g, decodeURIComponent)
}

/**
 * Whether an id is "." or "..". Browsers resolve these segments even if they are encoded. A request for the building
 * ".." would therefore get the list of all buildings.
 */
export function isDotSegment(id: unknown): boolean {
  return ['.', '..'].includes(String(id))
}

/** Whether a path that must end with an id has none. A DELETE request with such a path would delete all records. */
export function isFinalIdMissing(pathTemplate: string, ids: readonly unknown[]): boolean {
  const endsWithPlaceholder = /\}[)\]]?$/.test(pathTemplate)
  const id = ids.at(-1)
  const isEmpty = String(id ?? '') === ''
  const isLeftOut = pathTemplate.endsWith(']') && !id
  return endsWithPlaceholder && (isEmpty || isLeftOut)
}
