import type { Id } from '../../core/ids.ts'

/** Finds what belongs to an id, as a number or as the same number as text. */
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
