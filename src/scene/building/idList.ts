/** Helps the functions of a building scene that accept either a single id or a list of ids. */

import type { Id } from '../../core/ids.ts'

export type OneOrMore<SomeId extends Id> = SomeId | readonly SomeId[]

export function toIdList<SomeId extends Id>(ids: OneOrMore<SomeId>): readonly SomeId[] {
  return Array.isArray(ids) ? ids : [ids as SomeId]
}
