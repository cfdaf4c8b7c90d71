/**
 * The named ways from one page to another: the style classes for the parts that come in and for those that leave. Each
 * class plays the animation of its own name (`pageContainer.css`).
 */
export type TransitionName = 'fromBottom' | 'fromTop' | 'fromRight' | 'fromLeft' | 'fade'

export interface Transition {
  inClass: string
  outClass: string
  getReverseName(): TransitionName
}

export const transitions: Record<TransitionName, Transition> = {
  fromBottom: { inClass: 'moveFromBottom', outClass: 'moveToTop', getReverseName: () => 'fromTop' },
  fromTop: { inClass: 'moveFromTop', outClass: 'moveToBottom', getReverseName: () => 'fromBottom' },
  fromRight: { inClass: 'moveFromRight', outClass: 'moveToLeft', getReverseName: () => 'fromLeft' },
  fromLeft: { inClass: 'moveFromLeft', outClass: 'moveToRight', getReverseName: () => 'fromRight' },
  fade: { inClass: 'fadeIn', outClass: 'fadeOut', getReverseName: () => 'fade' },
}

export function findTransition(name: string | undefined): Transition | undefined {
  return name !== undefined && Object.hasOwn(transitions, name) ? transitions[name as TransitionName] : undefined
}
