import { type Kept, kept } from '../../core/kept.ts'

/**
 * What a scene keeps on its element, also when its life is over: whoever still asks it, or colours a room in a late answer,
 * finds what it knew.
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
