/** Component state that remains available after the component's lifetime has ended. */

import { type ComponentState, componentState } from '../../core/componentState.ts'

/**
 * Like `componentState`, but keeps the last state of an element: after a scene was destroyed, scripts may still query
 * it, or colour a room when a response arrives late.
 */
export function retainedComponentState<State>(
  componentName: string,
): Pick<ComponentState<State>, 'startLifetime' | 'stateOf'> {
  const currentStates = componentState<State>(componentName)
  const lastStates = new WeakMap<Element, State>()
  return {
    startLifetime(element, setUp) {
      const state = currentStates.startLifetime(element, setUp)
      lastStates.set(element, state)
      return state
    },
    stateOf: element => lastStates.get(element) ?? currentStates.stateOf(element),
  }
}
