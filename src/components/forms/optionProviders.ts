/** Options that a caller gives as they are, or as a function that answers them, at once or later. */
export type ValueOrProvider<Value> = Value | ((answer: (value: Value) => void) => void)

type OptionLoader = (next: () => void) => void

/** Asks for an option and takes the answer; one that comes after the widget's life counts for nothing. */
export const optionLoader =
  <Value>(life: AbortSignal, provided: ValueOrProvider<Value>, take: (value: Value) => void): OptionLoader =>
  next => {
    const answer = (value: Value) => {
      if (life.aborted) return
      take(value)
      next()
    }
    if (typeof provided === 'function') (provided as (answer: (value: Value) => void) => void)(answer)
    else answer(provided)
  }

/** The answer for the option `value`, unless a number was set or chosen before it came: the option has followed that. */
export const valueAfterLoading = <Value extends number | null | undefined>(
  options: { value?: ValueOrProvider<Value> },
  provided: ValueOrProvider<Value>,
  answer: Value,
): Value => (options.value === provided ? answer : (options.value as Value))

/** Each step begins when the one before has its answer. */
export function loadInSequence([step, ...later]: readonly OptionLoader[]): void {
  step?.(() => loadInSequence(later))
}

/** An element that says already whether it can be changed is not asked. */
export function setReadonly(element: HTMLElement, readonly: boolean | null | undefined): void {
  if (!element.getAttribute('data-readonly')) {
    element.setAttribute('data-readonly', String(readonly === true))
    if (readonly === true) element.tabIndex = -1
  }
}

export const isReadonly = (element: HTMLElement) => element.getAttribute('data-readonly') === 'true'
