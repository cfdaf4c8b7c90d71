/** Loads options for which the caller can pass a function that provides the value later. */

type Provider<Value> = (callback: (value: Value) => void) => void

/** An option's value, or a function that passes the value to a callback, immediately or later. */
export type ValueOrProvider<Value> = Value | Provider<Value>

/** Loads one option, handles its value, and then calls `loadNext`. Does nothing more when `signal` is aborted. */
type LoadStep = (signal: AbortSignal, loadNext: () => void) => void

/**
 * Loads options one after another. When `signal` is aborted, no further option is loaded.
 *
 *     loadInSequence(signal, [whenLoaded(minValue, showMin), whenLoaded(maxValue, showMax)])
 */
export function loadInSequence(signal: AbortSignal, steps: readonly LoadStep[]): void {
  const [firstStep, ...laterSteps] = steps
  firstStep?.(signal, () => loadInSequence(signal, laterSteps))
}

/** Creates a step of `loadInSequence`, which loads the option and passes its value to `handleValue`. */
export function whenLoaded<Value>(option: ValueOrProvider<Value>, handleValue: (value: Value) => void): LoadStep {
  return (signal, loadNext) => {
    const onLoaded = (value: Value) => {
      if (signal.aborted) return
      handleValue(value)
      loadNext()
    }
    if (typeof option === 'function') (option as Provider<Value>)(onLoaded)
    else onLoaded(option)
  }
}
