/** Loads options for which the caller can pass a function that provides the value later. */

/** An option's value, or a function that passes the value to a callback, immediately or later. */
export type ValueOrProvider<Value> = Value | ((callback: (value: Value) => void) => void)

/**
 * Loads options one after another, in the order of the fields of `options`. Each value is passed to the function of the
 * same name in `handlers`. When the component's lifetime ends, no further option is loaded.
 */
export function loadInSequence<Values extends object>(
  signal: AbortSignal,
  options: { [Name in keyof Values]: ValueOrProvider<Values[Name]> },
  handlers: { [Name in keyof Values]: (loadedValue: Values[Name]) => void },
): void {
  const names = Object.keys(options) as (keyof Values)[]

  function loadOption(index: number): void {
    const name = names[index]
    if (name === undefined) return
    const option = options[name]
    const onLoaded = (value: Values[typeof name]) => {
      if (signal.aborted) return
      handlers[name](value)
      loadOption(index + 1)
    }
    if (typeof option === 'function') option(onLoaded)
    else onLoaded(option as Values[typeof name])
  }
  loadOption(0)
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
