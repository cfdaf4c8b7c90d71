/** Loads options for which the caller can pass a function that provides the value later. */

type Provider<Value> = (callback: (value: Value) => void) => void

/** An option's value, or a function that passes the value to a callback, immediately or later. */
export type ValueOrProvider<Value> = Value | Provider<Value>

/** An option to load, and the callback that receives its value. */
interface LoadStep<Value> {
  valueOrProvider: ValueOrProvider<Value>
  onLoaded(value: Value): void
}

/** A list of steps. The tuple `Values` contains the type of each step's value. */
type LoadSteps<Values extends unknown[]> = { [Index in keyof Values]: LoadStep<Values[Index]> }

/** Loads options one after another. When `signal` is aborted, no further option is loaded. */
export function loadInSequence<Values extends unknown[]>(signal: AbortSignal, steps: LoadSteps<Values>): void {
  const [step, ...laterSteps] = steps as LoadStep<unknown>[]
  if (!step) return
  const { valueOrProvider, onLoaded } = step
  const handleValue = (value: unknown) => {
    if (signal.aborted) return
    onLoaded(value)
    loadInSequence(signal, laterSteps)
  }
  if (typeof valueOrProvider === 'function') valueOrProvider(handleValue)
  else handleValue(valueOrProvider)
}
