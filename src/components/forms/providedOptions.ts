/** Loads options for which the caller can pass a function that provides the value later. */

type Provider<Value> = (callback: (value: Value) => void) => void

/** An option's value, or a function that passes the value to a callback, immediately or later. */
export type ValueOrProvider<Value> = Value | Provider<Value>

type ProvidedOptions<Values> = { [Name in keyof Values]: ValueOrProvider<Values[Name]> }
type OptionHandlers<Values> = { [Name in keyof Values]: (loadedValue: Values[Name]) => void }

/**
 * Loads options one after another, in the order of the fields of `options`. Each value is passed to the function of the
 * same name in `handlers`. When `signal` is aborted, no further option is loaded.
 */
export function loadInSequence<Values extends object>(
  signal: AbortSignal,
  options: ProvidedOptions<Values>,
  handlers: OptionHandlers<Values>,
): void {
  function loadNext([name, ...remainingNames]: (keyof Values)[]): void {
    if (name === undefined) return
    loadOption<Values[typeof name]>(options[name], value => {
      if (signal.aborted) return
      handlers[name](value)
      loadNext(remainingNames)
    })
  }
  loadNext(Object.keys(options) as (keyof Values)[])
}

function loadOption<Value>(option: ValueOrProvider<Value>, onLoaded: (value: Value) => void): void {
  if (typeof option === 'function') (option as Provider<Value>)(onLoaded)
  else onLoaded(option)
}

/** Returns the loaded value, unless the user or a script has set a newer one during loading: then `options.value`. */
export function newestValue<Value extends number | null | undefined>(
  options: { value?: ValueOrProvider<Value> },
  initialOption: ValueOrProvider<Value>,
  loadedValue: Value,
): Value {
  const wasSetDuringLoading = options.value !== initialOption
  return wasSetDuringLoading ? (options.value as Value) : loadedValue
}
