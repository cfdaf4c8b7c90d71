/**
 * Choices that take time: whether the place that the user has chosen is still wanted when the server has told of it, and
 * the signal that it is on its way. The newest choice counts.
 */
import './choices.css'
import { div } from '../components/elements.ts'
import { pageContainer } from '../components/frame/pageContainer.ts'
import { newSpinner } from '../components/frame/spinner.ts'
import { newLoadFailure } from '../components/loadFailure.ts'
import type { Result } from '../core/deferred.ts'
import { trackLoads } from '../core/trackLoads.ts'

const choices = trackLoads()
const pageChanges = trackLoads()

/** Starts a choice; the answer tells whether it is still the newest. */
export function startChoice(): () => boolean {
  signalMove(false)
  return choices.start()
}

/** Ends a choice that the user has taken back, and none that they have made since. */
export function endChoice(isAwaited: (() => boolean) | undefined): void {
  if (!isAwaited?.()) return
  signalMove(false)
  choices.ignoreAll()
}

/**
 * Starts a choice that leads to another page once something has been fetched. The answer tells whether it still may: not
 * if the user has chosen anything else since, or gone to another page.
 */
export function startMove(): () => boolean {
  const isNewestChoice = startChoice()
  const isSamePage = pageChanges.start()
  return () => isNewestChoice() && isSamePage()
}

/** The shell tells of each change of page. */
export function endMove(): void {
  signalMove(false)
  pageChanges.ignoreAll()
}

/** Tells that the chosen place is on its way, and leaves the user free to choose another one meanwhile. */
export function signalMove(on: boolean): void {
  showSignal(on && newSpinner())
}

/** Tells that what the user has chosen has failed, until they ask for it again or tap anything else. */
export function signalFailure(again: () => void): void {
  const card = showSignal(newLoadFailure(again))
  document.addEventListener('click', () => card?.remove(), { once: true })
}

function showSignal(sign: HTMLElement | false): HTMLElement | undefined {
  const container = document.getElementById('mainPageContainer')
  container?.querySelector(':scope > .moveSignal')?.remove()
  if (!sign) return undefined
  const card = div('moveSignal', sign)
  container?.append(card)
  return card
}

/**
 * Goes on with a choice when the server has answered, unless the user has chosen anything else by then. Until then a sign
 * tells that it is on its way; a failure is told, and can be tried again.
 */
export function goOnWith<Answer>(
  isAwaited: () => boolean,
  answer: Result<Answer>,
  act: (answer: Answer) => void,
  again: () => void,
): void {
  signalMove(true)
  answer.done(
    found => {
      if (!isAwaited()) return
      signalMove(false)
      act(found)
    },
    () => {
      if (isAwaited()) signalFailure(again)
    },
  )
}

/** Covers the whole app while it must not be used. */
export function signalPageContainerLoading(on = true): void {
  pageContainer(document.getElementById('mainPageContainer'), 'signalLoading', on)
}
