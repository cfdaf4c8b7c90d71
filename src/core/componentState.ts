/**
 * Stores the private state of components for their elements. A component creates its state when it is set up on an
 * element. The state is deleted when the component is set up again, or when the element is destroyed, emptied or
 * replaced. Its `signal` is aborted then, which removes the component's listeners:
 *
 *     const { initState, stateOf } = componentState<{ count: number }>('counter')
 *
 *     init(element) {
 *       initState(element, signal => {
 *         const state = { count: 0 }
 *         element.addEventListener('click', () => state.count++, { signal })
 *         return state
 *       })
 *     }
 *     getCount: element => stateOf(element).count
 *
 * Requests that save changes continue after the state was deleted. Moving an element, or taking it out of the document
 * for a while, doesn't delete anything.
 */

export interface ComponentState<State> {
  /** Deletes the component's earlier state for the element, if there is one, and stores what `create` returns. */
  initState(element: Element, create: (signal: AbortSignal) => State): State
  getOrInitState(element: Element, create: (signal: AbortSignal) => State): State
  /** Returns the component's state for an element. Throws if the component isn't set up on it. */
  stateOf(element: Element): State
  hasState(element: Element): boolean
  deleteState(element: Element): void
}

interface StoredState {
  /** Aborted when the state is deleted. */
  readonly controller: AbortController
  /** Undefined while the state is being created. */
  state?: unknown
}

/** For each element, the states of its components by their names. */
const statesByElement = new WeakMap<Element, Map<string, StoredState>>()

export function componentState<State>(componentName: string): ComponentState<State> {
  const storedStateOf = (element: Element) => statesByElement.get(element)?.get(componentName)

  function initState(element: Element, create: (signal: AbortSignal) => State): State {
    deleteState(element)
    const storedState: StoredState = { controller: new AbortController() }
    const states = statesByElement.get(element) ?? new Map<string, StoredState>()
    states.set(componentName, storedState)
    statesByElement.set(element, states)
    try {
      const state = create(storedState.controller.signal)
      storedState.state = state
      return state
    } catch (error) {
      deleteState(element)
      throw error
    }
  }

  function deleteState(element: Element): void {
    const storedState = storedStateOf(element)
    statesByElement.get(element)?.delete(componentName)
    storedState?.controller.abort()
  }

  return {
    initState,
    getOrInitState: (element, create) =>
      (storedStateOf(element)?.state as State | undefined) ?? initState(element, create),
    stateOf(element) {
      const storedState = storedStateOf(element)
      if (!storedState) throw new Error(`The component ${componentName} is not set up on this element.`)
      return storedState.state as State
    },
    hasState: element => storedStateOf(element) !== undefined,
    deleteState,
  }
}

/**
 * Deletes the states of all components on the element and inside it. Returns whether a component has had a state on the
 * element itself.
 */
export function deleteStates(element: Element): boolean {
  deleteStatesInside(element)
  return deleteStatesOn(element)
}

/** Deletes the states of all components inside the element, but not those on the element itself. */
export function deleteStatesInside(element: Element): void {
  for (const descendant of element.querySelectorAll('*')) deleteStatesOn(descendant)
}

function deleteStatesOn(element: Element): boolean {
  const states = statesByElement.get(element)
  statesByElement.delete(element)
  for (const { controller } of states?.values() ?? []) controller.abort()
  return states !== undefined
}
