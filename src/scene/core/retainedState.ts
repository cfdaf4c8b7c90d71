import { type ComponentState, componentState } from '../../core/componentState.ts'

/**
 * Like `componentState`, but the state of an element remains available after the component's lifetime has ended:
 * scripts may still query the scene then, or colour a room when a response arrives late.
 */
export function retainedComponentState<State>(
  componentName: string,
): Pick<ComponentState<State>, 'startLifetime' | 'stateOf'> {
  const lifetimes = componentState<State>(componentName)
  const states = new WeakMap<Element, State>()
  return {
    startLifetime(element, begin) {
      const state = lifetimes.startLifetime(element, begin)
      states.set(element, state)
      return state
    },
    stateOf: element => states.get(element) ?? lifetimes.stateOf(element),
  }
}
