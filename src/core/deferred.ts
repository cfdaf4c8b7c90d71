/**
 * Results of requests and other asynchronous work. A `Result` is like a promise, but its callbacks run synchronously
 * when it settles. Native promises run them later, and callers rely on the order.
 */

export interface Result<Value, Reason = unknown> extends Pick<Promise<Value>, 'then' | 'catch' | 'finally'> {
  /**
   * Adds callbacks. They run in the order in which they were added, or immediately if the result has already settled.
   */
  done(onSuccess?: (value: Value) => void, onFailure?: (reason: Reason) => void): Result<Value, Reason>
  fail(onFailure: (reason: Reason) => void): Result<Value, Reason>
}

/** A result together with the functions that settle it. Only the first call of `succeed` or `fail` has an effect. */
export interface Deferred<Value, Reason = unknown> {
  readonly result: Result<Value, Reason>
  succeed(value: Value): void
  fail(reason: Reason): void
}

export function deferred<Value = void, Reason = unknown>(): Deferred<Value, Reason> {
  type Outcome = { value: Value } | { reason: Reason }
  let outcome: Outcome | undefined
  let pendingCallbacks: ((outcome: Outcome) => void)[] = []

  function settle(newOutcome: Outcome) {
    if (outcome) return
    outcome = newOutcome
    const callbacks = pendingCallbacks
    pendingCallbacks = []
    for (const callback of callbacks) callback(newOutcome)
  }

  const toPromise = () => new Promise<Value>(result.done)
  const result: Result<Value, Reason> = {
    done(onSuccess, onFailure) {
      const callback = (settled: Outcome) => {
        if ('value' in settled) onSuccess?.(settled.value)
        else onFailure?.(settled.reason)
      }
      if (outcome) callback(outcome)
      else pendingCallbacks.push(callback)
      return result
    },
    fail: onFailure => result.done(undefined, onFailure),
    // biome-ignore lint/suspicious/noThenProperty: organisations' scripts use results as promises
    then: (onSuccess, onFailure) => toPromise().then(onSuccess, onFailure),
    catch: onFailure => toPromise().catch(onFailure),
    finally: onSettled => toPromise().finally(onSettled),
  }
  return { result, succeed: value => settle({ value }), fail: reason => settle({ reason }) }
}

export function successfulResult<Value>(value: Value): Result<Value, never> {
  const { result, succeed } = deferred<Value, never>()
  succeed(value)
  return result
}

export function failedResult<Reason>(reason: Reason): Result<never, Reason> {
  const { result, fail } = deferred<never, Reason>()
  fail(reason)
  return result
}

/** Returns a result with the converted value. If the original result fails, the new one fails for the same reason. */
export function mapResult<Value, Converted, Reason>(
  original: Result<Value, Reason>,
  convert: (value: Value) => Converted,
): Result<Converted, Reason> {
  const { result, succeed, fail } = deferred<Converted, Reason>()
  original.done(value => succeed(convert(value)), fail)
  return result
}

/** When `first` succeeds, starts the next task with its value. The returned result fails if either of them fails. */
export function chainResult<First, Value, Reason>(
  first: Result<First, Reason>,
  startNext: (value: First) => Result<Value, Reason>,
): Result<Value, Reason> {
  const { result, succeed, fail } = deferred<Value, Reason>()
  first.done(value => startNext(value).done(succeed, fail), fail)
  return result
}

/** Waits for a result. Resolves to its value, or to undefined if the result fails. */
export function valueOrUndefined<Value extends NonNullable<unknown> | null>(
  result: Result<Value>,
): Promise<Value | undefined> {
  return new Promise(resolve => {
    result.done(resolve, () => resolve(undefined))
  })
}

type ValueOf<SomeResult> = SomeResult extends Result<infer Value, infer _> ? Value : never
type ReasonOf<SomeResult> = SomeResult extends Result<infer _, infer Reason> ? Reason : never

/** Returns a result that succeeds with all values when all results have succeeded, and fails as soon as one fails. */
// biome-ignore lint/suspicious/noExplicitAny: results of every kind
export function allResults<const Results extends readonly Result<any, any>[]>(
  results: Results,
): Result<{ -readonly [Index in keyof Results]: ValueOf<Results[Index]> }, ReasonOf<Results[number]>> {
  const { result: combined, succeed, fail } = deferred<unknown[], ReasonOf<Results[number]>>()
  const values: unknown[] = []
  let pendingCount = results.length
  if (pendingCount === 0) succeed(values)
  results.forEach((result, index) => {
    result.done(value => {
      values[index] = value
      pendingCount--
      if (pendingCount === 0) succeed(values)
    }, fail)
  })
  return combined as never
}
