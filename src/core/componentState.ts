/**
 * Stores the private state of components for their elements. A component's life on an element begins when `startLife`
 * sets it up, and ends when it is set up again or when the element is destroyed, emptied or replaced. The signal `life`
 * is aborted then, which removes the component's listeners:
 *
 *     const { startLife, stateOf } = componentState<{ count: number }>('counter')
 *
 *     init(element) {
 *       startLife(element, life => {
 *         const state = { count: 0 }
 *         element.addEventListener('click', () => state.count++, { signal: life })
 *         return state
 *       })
 *     }
 *     getCount: element => stateOf(element).count
 *
 * Changes that are being saved continue after the end of a life. Moving an element, or taking it out of the document
 * for a while, doesn't end its lives.
 */

export interface ComponentState<State> {
  /** Ends the component's earlier life on the element, if there is one, and begins a new one. */
  startLife(element: Element, setUp: (life: AbortSignal) => State): State
  /** Returns the state of the current life. If there is none, begins one. */
  startLifeOnce(element: Element, setUp: (life: AbortSignal) => State): State
  /** Returns the component's state for an element. Throws if the component isn't set up on it. */
  stateOf(element: Element): State
  hasState(element: Element): boolean
  endLife(element: Element): void
}

interface Life {
  readonly controller: AbortController
  state?: unknown
}

/** For each element, the lives of its components by their names. */
const livesByElement = new WeakMap<Element, Map<string, Life>>()

export function componentState<State>(componentName: string): ComponentState<State> {
  const lifeOf = (element: Element) => livesByElement.get(element)?.get(componentName)

  function startLife(element: Element, setUp: (life: AbortSignal) => State): State {
    endLife(element)
    const life: Life = { controller: new AbortController() }
    const lives = livesByElement.get(element) ?? new Map<string, Life>()
    livesByElement.set(element, lives.set(componentName, life))
    try {
      const state = setUp(life.controller.signal)
      life.state = state
      return state
    } catch (error) {
      endLife(element)
      throw error
    }
  }

  function endLife(element: Element): void {
    const life = lifeOf(element)
    livesByElement.get(element)?.delete(componentName)
    life?.controller.abort()
  }

  return {
    startLife,
    startLifeOnce: (element, setUp) => (lifeOf(element)?.state as State | undefined) ?? startLife(element, setUp),
    stateOf(element) {
      const life = lifeOf(element)
      if (!life) throw new Error(`The component ${componentName} is not set up on this element.`)
      return life.state as State
    },
    hasState: element => lifeOf(element) !== undefined,
    endLife,
  }
}

/**
 * Ends the lives of all components on the element and inside it. Returns whether there was one on the element itself.
 */
export function endLives(element: Element): boolean {
  endLivesInside(element)
  return endLivesOn(element)
}

/** Ends the lives of all components inside the element, but not those on the element itself. */
export function endLivesInside(element: Element): void {
  for (const descendant of element.querySelectorAll('*')) endLivesOn(descendant)
}

function endLivesOn(element: Element): boolean {
  const lives = livesByElement.get(element)
  livesByElement.delete(element)
  for (const { controller } of lives?.values() ?? []) controller.abort()
  return lives !== undefined
}
