/** Component state that remains available after the component was destroyed. */

import { type ComponentState, componentState } from '../../core/componentState.ts'

/**
 * Like `componentState`, but keeps the last state of an element: after a scene was destroyed, scripts may still query
 * it, or colour a room when a response arrives late.
 */
export function retainedComponentState<State>(
  componentName: string,
): Pick<ComponentState<State>, 'initState' | 'stateOf'> {
  const currentStates = componentState<State>(componentName)
  const retainedStates = new WeakMap<Element, State>()
  return {
    initState(element, setUp) {
      const state = currentStates.initState(element, setUp)
      retainedStates.set(element, state)
      return state
    },
    stateOf: element => retainedStates.get(element) ?? currentStates.stateOf(element),
  }
}
