/** Calls an operation of the catalogue where records are needed one after another. */
import type { RequestEvents } from '../catalogue/requestEvents.ts'

/**
 * Settles when the request has ended and all its callbacks have run: with the record or the list, with null when the
 * server has none, and with undefined after a failure.
 */
export function answerOf<Arguments extends unknown[], Answer>(
  operation: (...args: [...Arguments, onSuccess: (answer: Answer) => void, events: RequestEvents]) => void,
  ...args: Arguments
): Promise<NonNullable<Answer> | null | undefined> {
  return new Promise(resolve => {
    let answer: NonNullable<Answer> | null | undefined
    const onSuccess = (received: Answer) => {
      answer = received || null
    }
    operation(...args, onSuccess, { onComplete: () => resolve(answer) })
  })
}
