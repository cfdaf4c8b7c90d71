/**
 * Records that travel on elements under text keys, where one capability writes what another reads. Whatever only one
 * component reads belongs to `componentState`. Each key is declared with its type where it is written:
 *
 *     declare module '../core/records.ts' {
 *       interface ElementRecords { errandId: number }
 *     }
 */
// biome-ignore lint/suspicious/noEmptyInterface: every capability adds its own keys
export interface ElementRecords {}

type Key = keyof ElementRecords & string

const recordsOf = new WeakMap<Element, Map<string, unknown>>()

export function putRecord<Name extends Key>(element: Element, key: Name, value: ElementRecords[Name]): void {
  recordsOf.set(element, (recordsOf.get(element) ?? new Map()).set(key, value))
}

export function getRecord<Name extends Key>(element: Element, key: Name): ElementRecords[Name] | undefined {
  return recordsOf.get(element)?.get(key) as ElementRecords[Name] | undefined
}

export function removeRecord(element: Element, key: Key): void {
  recordsOf.get(element)?.delete(key)
}
