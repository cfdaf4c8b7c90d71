import type { Id } from '../../core/ids.ts'

/** The ids that the functions of a building scene accept: a single one or a list. `toList` converts them to a list. */
export type OneOrMore<SomeId extends Id> = SomeId | readonly SomeId[]
