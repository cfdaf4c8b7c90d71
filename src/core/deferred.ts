/**
 * A result that settles once, and whose late callbacks run at once. Callers count on that order: a native promise puts
 * a turn in between. Organisations' scripts find a promise in it all the same; the house keeps to `done`.
 */
export interface Result<Value, Reason = unknown> extends Pick<Promise<Value>, 'then' | 'catch' | 'finally'> {
  /** Adds callbacks. They run in the order in which they were added, and at once when the result has settled. */
  done(onSuccess?: (value: Value) => void, onFailure?: (reason: Reason) => void): Result<Value, Reason>
  fail(onFailure: (reason: Reason) => void): Result<Value, Reason>
}

/** Who makes a result settles it, and hands out the half that listens. */
export interface Deferred<Value, Reason = unknown> {
  readonly result: Result<Value, Reason>
  succeed(value: Value): void
  fail(reason: Reason): void
}

export function deferred<Value = void, Reason = unknown>(): Deferred<Value, Reason> {
  type Outcome = { value: Value } | { reason: Reason }
  let outcome: Outcome | undefined
  let waiting: ((outcome: Outcome) => void)[] = []

  function settle(settled: Outcome) {
    if (outcome) return
    outcome = settled
    const callbacks = waiting
    waiting = []
    for (const callback of callbacks) callback(settled)
  }

  const promise = () => new Promise<Value>(result.done)
  const result: Result<Value, Reason> = {
    done(onSuccess, onFailure) {
      const callback = (settled: Outcome) => {
        if ('value' in settled) onSuccess?.(settled.value)
        else onFailure?.(settled.reason)
      }
      if (outcome) callback(outcome)
      else waiting.push(callback)
      return result
    },
    fail: onFailure => result.done(undefined, onFailure),
    // biome-ignore lint/suspicious/noThenProperty: for scripts that await it
    then: (onSuccess, onFailure) => promise().then(onSuccess, onFailure),
    catch: onFailure => promise().catch(onFailure),
    finally: onEnd => promise().finally(onEnd),
  }
  return { result, succeed: value => settle({ value }), fail: reason => settle({ reason }) }
}

/** A result that has succeeded already. */
export function successfulResult<Value>(value: Value): Result<Value, never> {
  const success = deferred<Value, never>()
  success.succeed(value)
  return success.result
}

/** A result that has failed already. */
export function failedResult<Reason>(reason: Reason): Result<never, Reason> {
  const failure = deferred<never, Reason>()
  failure.fail(reason)
  return failure.result
}

/** The same result with a value made from its own. */
export function mapResult<Value, Converted, Reason>(
  result: Result<Value, Reason>,
  convert: (value: Value) => Converted,
): Result<Converted, Reason> {
  const conversion = deferred<Converted, Reason>()
  result.done(value => conversion.succeed(convert(value)), conversion.fail)
  return conversion.result
}

/** The result of what is begun with the first one's value; a failure of either is its own. */
export function chainResult<First, Value, Reason>(
  first: Result<First, Reason>,
  next: (value: First) => Result<Value, Reason>,
): Result<Value, Reason> {
  const second = deferred<Value, Reason>()
  first.done(value => next(value).done(second.succeed, second.fail), second.fail)
  return second.result
}

/** Waits for a result. Resolves to its value, or to undefined if the result fails. */
export function valueOrUndefined<Value extends NonNullable<unknown> | null>(
  result: Result<Value>,
): Promise<Value | undefined> {
  return new Promise(resolve => {
    result.done(resolve, () => resolve(undefined))
  })
}

type ValueOf<Some> = Some extends Result<infer Value, infer _> ? Value : never
type ReasonOf<Some> = Some extends Result<infer _, infer Reason> ? Reason : never

/** The values of all results, when the last has succeeded; the first failure is its own. */
// biome-ignore lint/suspicious/noExplicitAny: results of every kind
export function allResults<const Results extends readonly Result<any, any>[]>(
  results: Results,
): Result<{ -readonly [Index in keyof Results]: ValueOf<Results[Index]> }, ReasonOf<Results[number]>> {
  const values: unknown[] = []
  const together = deferred<unknown[], ReasonOf<Results[number]>>()
  let waiting = results.length
  if (waiting === 0) together.succeed(values)
  results.forEach((result, index) => {
    result.done(value => {
      values[index] = value
      if (--waiting === 0) together.succeed(values)
    }, together.fail)
  })
  return together.result as never
}
