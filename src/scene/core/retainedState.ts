import { type ComponentState, componentState } from '../../core/componentState.ts'

/**
 * Like `componentState`, but the state of an element remains available after the component's life has ended: scripts may still
 * query the scene then, or colour a room when a response arrives late.
 */
export function retainedComponentState<State>(
  componentName: string,
): Pick<ComponentState<State>, 'startLife' | 'stateOf'> {
  const lives = componentState<State>(componentName)
  const states = new WeakMap<Element, State>()
  return {
    startLife(element, begin) {
      const state = lives.startLife(element, begin)
      states.set(element, state)
      return state
    },
    stateOf: element => states.get(element) ?? lives.stateOf(element),
  }
}
