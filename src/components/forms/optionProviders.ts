/**
 * What the slider and the counter share: options whose values callers can provide later, and the read-only state.
 */

/** A function that passes an option's value to the callback, at once or later. */
type Provider<Value> = (callback: (value: Value) => void) => void

export type ValueOrProvider<Value> = Value | Provider<Value>

/** Loads one option, and then calls `onLoaded`. */
type OptionLoader = (onLoaded: () => void) => void

/**
 * Creates the loader of an option. `onValue` gets the option's value, unless the component's lifetime has ended by
 * then.
 */
export function optionLoader<Value>(
  signal: AbortSignal,
  option: ValueOrProvider<Value>,
  onValue: (value: Value) => void,
): OptionLoader {
  return onLoaded => {
    const handleValue = (value: Value) => {
      if (signal.aborted) return
      onValue(value)
      onLoaded()
    }
    if (typeof option === 'function') (option as Provider<Value>)(handleValue)
    else handleValue(option)
  }
}

/** Loads options one after another: each loader starts when the previous option has its value. */
export function loadInSequence([loadFirst, ...remainingLoaders]: readonly OptionLoader[]): void {
  loadFirst?.(() => loadInSequence(remainingLoaders))
}

/**
 * Returns the value to show when the option `value` is loaded. If the user or a script has set another value meanwhile,
 * it has replaced the initial option in `options.value`, and it is returned instead of the loaded one.
 */
export function valueAfterLoading<Value extends number | null | undefined>(
  options: { value?: ValueOrProvider<Value> },
  initialOption: ValueOrProvider<Value>,
  loadedValue: Value,
): Value {
  const wasSetMeanwhile = options.value !== initialOption
  return wasSetMeanwhile ? (options.value as Value) : loadedValue
}

/** Sets whether the user can change the element. A `data-readonly` that the element already has is kept. */
export function setReadonly(element: HTMLElement, readonly: boolean | null | undefined): void {
  if (element.getAttribute('data-readonly')) return
  element.setAttribute('data-readonly', String(readonly === true))
  if (readonly === true) element.tabIndex = -1
}

export const isReadonly = (element: HTMLElement) => element.getAttribute('data-readonly') === 'true'
