/** The paths in which sections name their identifiers; `declare.ts` tells how they are written. */
import { percentEncode } from './query.ts'

// One identifier, with the brackets around it: `{id}`, `(/{id})` or `[/{id}]`.
const slots = /\((?<ifGiven>[^{]*)\{\w+\??\}\)|\[(?<ifFilled>[^{]*)\{\w+\??\}\]|\{\w+\??\}/g

export function joinPath(parent: string, own: string): string {
  return own.startsWith('/rest/') ? own : parent + own
}

export function countIds(path: string): number {
  return path.split('{').length - 1
}

export function fillPath(path: string, ids: readonly unknown[], encode: (id: string) => string): string {
  let next = 0
  return path.replace(slots, (_slot, ifGiven: string | undefined, ifFilled: string | undefined) => {
    const id = ids[next++]
    if (ifGiven !== undefined && id === undefined) return ''
    if (ifFilled !== undefined && !id) return ''
    return (ifGiven ?? ifFilled ?? '') + encode(String(id))
  })
}

/** Writes an identifier as one segment: nothing in it can add a segment, a query or a fragment. */
export function encodeSegment(id: string): string {
  return percentEncode(id).replace(/[!'()*]/g, sign => `%${sign.charCodeAt(0).toString(16).toUpperCase()}`)
}

/** The same with every sign that a segment may hold left as it is: an e-mail address stands letter for letter. */
export function encodeReadableSegment(id: string): string {
  return percentEncode(id).replace(/%(?:24|26|2B|2C|3A|3B|3D|40)/g, decodeURIComponent)
}

/** A browser folds these two away, encoded or not, so that a scanned ".." would ask for the whole collection. */
export function isFoldedAway(id: unknown): boolean {
  return ['.', '..'].includes(String(id))
}

/** Whether the path ends in an entity's own id and lacks it: a deletion would then reach the whole collection. */
export function lacksOwnId(path: string, ids: readonly unknown[]): boolean {
  const id = ids.at(-1)
  return /\}[)\]]?$/.test(path) && (String(id ?? '') === '' || (path.endsWith(']') && !id))
}
