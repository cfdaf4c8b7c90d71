/**
 * What a component keeps on its elements, and for how long. A component's life on an element begins with its set-up and
 * ends when it is set up again, or when the element is destroyed, emptied or replaced; whatever it listens to, waits for
 * and has opened ends then too:
 *
 *     const { start, of } = kept<TimerState>('timerCheck')
 *
 *     init(element, options) {
 *       start(element, life => {
 *         button.addEventListener('click', …, { signal: life })
 *         return { … }
 *       })
 *     },
 *     addTime: (element, minutes) => of(element).…
 *
 * The end of a life stops listening and reading, never saving: an upload or a report on its way is finished. Leaving the
 * document ends nothing: headers are lent to other pages, and fields are built outside and moved in.
 */
export interface ComponentState<State> {
  /** Begins a life, after the former one of the same component on the element has ended. */
  startLife(element: Element, begin: (life: AbortSignal) => State): State
  /** Goes on with the life that the element has, and begins one where it has none. */
  startLifeOnce(element: Element, begin: (life: AbortSignal) => State): State
  /** The state of an element that has been set up; any other is a programmer's mistake. */
  stateOf(element: Element): State
  hasState(element: Element): boolean
  endLife(element: Element): void
}

interface Life {
  readonly ending: AbortController
  state?: unknown
}

const livesOf = new WeakMap<Element, Map<string, Life>>()

export function componentState<State>(componentName: string): ComponentState<State> {
  const lifeOf = (element: Element) => livesOf.get(element)?.get(componentName)

  function startLife(element: Element, begin: (life: AbortSignal) => State): State {
    end(element)
    const life: Life = { ending: new AbortController() }
    const lives = livesOf.get(element) ?? new Map<string, Life>()
    livesOf.set(element, lives.set(componentName, life))
    try {
      const state = begin(life.ending.signal)
      life.state = state
      return state
    } catch (failure) {
      end(element)
      throw failure
    }
  }

  function end(element: Element): void {
    const life = lifeOf(element)
    livesOf.get(element)?.delete(componentName)
    life?.ending.abort()
  }

  return {
    startLife,
    startLifeOnce: (element, begin) => (lifeOf(element)?.state as State | undefined) ?? startLife(element, begin),
    stateOf(element) {
      const life = lifeOf(element)
      if (!life) throw new Error(`The component ${componentName} is not set up on this element.`)
      return life.state as State
    },
    hasState: element => lifeOf(element) !== undefined,
    endLife: end,
  }
}

/** Ends every component on the element and inside it, and tells whether one lived on the element itself. */
export function endLives(element: Element): boolean {
  endLivesWithin(element)
  return endOwnLives(element)
}

/** Ends every component inside the element, which itself lives on. */
export function endLivesWithin(element: Element): void {
  for (const inner of element.querySelectorAll('*')) endOwnLives(inner)
}

function endOwnLives(element: Element): boolean {
  const lives = livesOf.get(element)
  livesOf.delete(element)
  for (const { ending } of lives?.values() ?? []) ending.abort()
  return lives !== undefined
}
