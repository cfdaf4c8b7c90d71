/**
 * Element records: values on an element that several features read. Values that only one component reads belong in its
 * `componentState`. Declare the type of each record in the file that writes it:
 *
 *     declare module '../core/records.ts' {
 *       interface ElementRecords { errandId: number }
 *     }
 */

// biome-ignore lint/suspicious/noEmptyInterface: features declare their own records
export interface ElementRecords {}

type RecordName = keyof ElementRecords & string

const recordsByElement = new WeakMap<Element, Map<string, unknown>>()

export function putRecord<Name extends RecordName>(element: Element, name: Name, value: ElementRecords[Name]): void {
  const records = recordsByElement.get(element) ?? new Map<string, unknown>()
  recordsByElement.set(element, records.set(name, value))
}

export function getRecord<Name extends RecordName>(element: Element, name: Name): ElementRecords[Name] | undefined {
  return recordsByElement.get(element)?.get(name) as ElementRecords[Name] | undefined
}

export function removeRecord(element: Element, name: RecordName): void {
  recordsByElement.get(element)?.delete(name)
}
