import { type Kept, kept } from '../../core/kept.ts'

/**
 * Like `kept`, but the state of an element remains available after the component's life has ended: scripts may still
 * query the scene then, or colour a room when a response arrives late.
 */
export function lastingState<State>(componentName: string): Pick<Kept<State>, 'start' | 'of'> {
  const lives = kept<State>(componentName)
  const states = new WeakMap<Element, State>()
  return {
    start(element, begin) {
      const state = lives.start(element, begin)
      states.set(element, state)
      return state
    },
    of: element => states.get(element) ?? lives.of(element),
  }
}
