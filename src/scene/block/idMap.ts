import type { Id } from '../../core/ids.ts'

/** A map whose keys are ids. The number 7 and the string "7" are the same id. `keys` returns the ids as strings. */
export class IdMap<Value> extends Map<Id, Value> {
  override get(id: Id): Value | undefined {
    return super.get(String(id))
  }

  override set(id: Id, value: Value): this {
    return super.set(String(id), value)
  }

  override has(id: Id): boolean {
    return super.has(String(id))
  }

  override delete(id: Id): boolean {
    return super.delete(String(id))
  }
}
