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
  const names = Object.keys(options) as (keyof Values)[]

  function loadFrom(index: number): void {
    const name = names[index]
    if (name === undefined) return
    loadOption<Values[typeof name]>(options[name], value => {
      if (signal.aborted) return
      handlers[name](value)
      loadFrom(index + 1)
    })
  }
  loadFrom(0)
}

function loadOption<Value>(option: ValueOrProvider<Value>, onLoaded: (value: Value) => void): void {
  if (typeof option === 'function') (option as Provider<Value>)(onLoaded)
  else onLoaded(option)
}
