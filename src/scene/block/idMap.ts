import type { Id } from '../../core/ids.ts'

/** A map from ids to values. 7 and "7" are the same key. `keys` returns the ids as strings. */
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
