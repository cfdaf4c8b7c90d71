/** Calls an operation of the catalogue where records are needed one after another. */
import { expectList } from '../catalogue/expect.ts'
import type { RequestEvents } from '../catalogue/requestEvents.ts'

/**
 * Settles when the request has ended and all its callbacks have run: with the record or the list, with null when the
 * server has none, and with undefined after a failure.
 */
export function answerOf<Arguments extends unknown[], Answer>(
  operation: (...args: [...Arguments, onSuccess: (answer: Answer | undefined) => void, events: RequestEvents]) => void,
  ...args: Arguments
): Promise<NonNullable<Answer> | null | undefined> {
  return new Promise(resolve => {
    let answer: NonNullable<Answer> | null | undefined
    const onSuccess = (received: Answer | undefined) => {
      answer = received || null
    }
    operation(...args, onSuccess, { onComplete: () => resolve(answer) })
  })
}

/** The same for a list: empty when the server has none, and undefined after a failure. */
export function listOf<Arguments extends unknown[], Entity>(
  operation: (
    ...args: [...Arguments, onSuccess: (answer: Entity[] | undefined) => void, events: RequestEvents]
  ) => void,
  ...args: Arguments
): Promise<Entity[] | undefined> {
  return new Promise(resolve => {
    let list: Entity[] | undefined
    const onList = (received: Entity[]) => {
      list = received
    }
    operation(...args, ...expectList(onList, { onComplete: () => resolve(list) }))
  })
}
