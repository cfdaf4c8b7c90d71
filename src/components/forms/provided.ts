/** Options that a caller gives as they are, or as a function that answers them, at once or later. */
export type Provided<Value> = Value | ((answer: (value: Value) => void) => void)

type Step = (next: () => void) => void

/** Asks for an option and takes the answer; one that comes after the widget's life counts for nothing. */
export const asked =
  <Value>(life: AbortSignal, provided: Provided<Value>, take: (value: Value) => void): Step =>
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
export const newestOf = <Value extends number | null | undefined>(
  options: { value?: Provided<Value> },
  provided: Provided<Value>,
  answer: Value,
): Value => (options.value === provided ? answer : (options.value as Value))

/** Each step begins when the one before has its answer. */
export function askInTurn([step, ...later]: readonly Step[]): void {
  step?.(() => askInTurn(later))
}

/** An element that says already whether it can be changed is not asked. */
export function setReadonly(element: HTMLElement, readonly: boolean | null | undefined): void {
  if (!element.getAttribute('data-readonly')) {
    element.setAttribute('data-readonly', String(readonly === true))
    if (readonly === true) element.tabIndex = -1
  }
}

export const isReadonly = (element: HTMLElement) => element.getAttribute('data-readonly') === 'true'
