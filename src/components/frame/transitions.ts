/**
 * The animated transitions between pages. Each transition has a CSS class for the elements of the new page, and another
 * one for those of the old page. `pageContainer.css` defines these classes. Each class plays the animation of the same
 * name.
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
  const isKnown = name !== undefined && Object.hasOwn(transitions, name)
  return isKnown ? transitions[name as TransitionName] : undefined
}
