/**
 * Stores the private state of components for their elements. A component's lifetime on an element begins with
 * `startLifetime`. It ends with the next `startLifetime`, or when the element is destroyed, emptied or replaced. The
 * `signal` is then aborted, which removes the component's listeners:
 *
 *     const { startLifetime, stateOf } = componentState<{ count: number }>('counter')
 *
 *     init(element) {
 *       startLifetime(element, signal => {
 *         const state = { count: 0 }
 *         element.addEventListener('click', () => state.count++, { signal })
 *         return state
 *       })
 *     }
 *     getCount: element => stateOf(element).count
 *
 * Requests that save changes continue after the end of a lifetime. Moving an element, or taking it out of the
 * document for a while, doesn't end its lifetimes.
 */

export interface ComponentState<State> {
  /** Ends the component's earlier lifetime on the element, if there is one, and begins a new one. */
  startLifetime(element: Element, setUp: (signal: AbortSignal) => State): State
  /** Returns the state of the current lifetime. If there is none, begins one. */
  startLifetimeOnce(element: Element, setUp: (signal: AbortSignal) => State): State
  /** Returns the component's state for an element. Throws if the component isn't set up on it. */
  stateOf(element: Element): State
  hasState(element: Element): boolean
  endLifetime(element: Element): void
}

interface Lifetime {
  readonly controller: AbortController
  state?: unknown
}

/** The current lifetimes on each element, by the names of the components. */
const lifetimesByElement = new WeakMap<Element, Map<string, Lifetime>>()

export function componentState<State>(componentName: string): ComponentState<State> {
  const lifetimeOf = (element: Element) => lifetimesByElement.get(element)?.get(componentName)

  function startLifetime(element: Element, setUp: (signal: AbortSignal) => State): State {
    endLifetime(element)
    const lifetime: Lifetime = { controller: new AbortController() }
    const lifetimes = lifetimesByElement.get(element) ?? new Map<string, Lifetime>()
    lifetimes.set(componentName, lifetime)
    lifetimesByElement.set(element, lifetimes)
    try {
      const state = setUp(lifetime.controller.signal)
      lifetime.state = state
      return state
    } catch (error) {
      endLifetime(element)
      throw error
    }
  }

  function endLifetime(element: Element): void {
    const lifetime = lifetimeOf(element)
    lifetimesByElement.get(element)?.delete(componentName)
    lifetime?.controller.abort()
  }

  return {
    startLifetime,
    startLifetimeOnce: (element, setUp) =>
      (lifetimeOf(element)?.state as State | undefined) ?? startLifetime(element, setUp),
    stateOf(element) {
      const lifetime = lifetimeOf(element)
      if (!lifetime) throw new Error(`The component ${componentName} is not set up on this element.`)
      return lifetime.state as State
    },
    hasState: element => lifetimeOf(element) !== undefined,
    endLifetime,
  }
}

/**
 * Ends the lifetimes of all components on the element and inside it. Returns whether a component has had a lifetime on
 * the element itself.
 */
export function endLifetimes(element: Element): boolean {
  endLifetimesInside(element)
  return endLifetimesOn(element)
}

/** Ends the lifetimes of all components inside the element, but not those on the element itself. */
export function endLifetimesInside(element: Element): void {
  for (const descendant of element.querySelectorAll('*')) endLifetimesOn(descendant)
}

function endLifetimesOn(element: Element): boolean {
  const lifetimes = lifetimesByElement.get(element)
  lifetimesByElement.delete(element)
  for (const { controller } of lifetimes?.values() ?? []) controller.abort()
  return lifetimes !== undefined
}
