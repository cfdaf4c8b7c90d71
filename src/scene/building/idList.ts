import type { Id } from '../../core/ids.ts'

/** One id or a list of ids. */
export type OneOrMore<SomeId extends Id> = SomeId | readonly SomeId[]

export function toIdList<SomeId extends Id>(ids: OneOrMore<SomeId>): readonly SomeId[] {
  return Array.isArray(ids) ? ids : [ids as SomeId]
}
