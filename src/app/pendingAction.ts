/**
 * Keeps track of the user's latest action that needs a response from the server, such as opening a scanned room. Until
 * the response arrives, a busy sign is shown over the page, and the user can continue to use the app. The next action
 * cancels the pending one.
 */
import './pendingAction.css'
import { div } from '../components/elements.ts'
import { pageContainer } from '../components/frame/pageContainer.ts'
import { newSpinner } from '../components/frame/spinner.ts'
import { newLoadFailure } from '../components/loadFailure.ts'
import type { Result } from '../core/deferred.ts'
import { trackLoads } from '../core/trackLoads.ts'

const actions = trackLoads()
const pageVisits = trackLoads()

/**
 * Starts an action and cancels the previous one. Returns a function that checks whether the action is still pending.
 */
export function startAction(): () => boolean {
  hideSign()
  return actions.start()
}

/**
 * Cancels the pending action. Functions that open something immediately call this first. Otherwise, a late response
 * would open what the user chose before.
 */
export function cancelPendingAction(): void {
  hideSign()
  actions.ignoreAll()
}

/**
 * Starts an action that opens another page when the server has responded. Unlike other actions, this one is cancelled
 * if the user goes to another page before that. Returns a function that checks whether the action is still pending.
 */
export function startNavigation(): () => boolean {
  const isLatestAction = startAction()
  const isSamePage = pageVisits.start()
  return () => isLatestAction() && isSamePage()
}

/** Cancels the pending action if it was started with `startNavigation`. Called each time another page is shown. */
export function cancelPendingNavigation(): void {
  hideSign()
  pageVisits.ignoreAll()
}

/**
 * Shows the busy sign until the content of an action is loaded, and then calls `onLoaded`. After a failure, shows a
 * message with a button that calls `retry`. If the action has been cancelled meanwhile, does nothing.
 */
export function runWhenLoaded<Content>(
  isPending: () => boolean,
  loading: Result<Content>,
  onLoaded: (content: Content) => void,
  retry: () => void,
): void {
  showBusySign()
  const onSuccess = (content: Content) => {
    if (!isPending()) return
    hideSign()
    onLoaded(content)
  }
  const onFailure = () => {
    if (isPending()) showFailureSign(retry)
  }
  loading.done(onSuccess, onFailure)
}

export function showBusySign(): void {
  showSign(newSpinner())
}

/** Shows a message that the action has failed, with a button to retry it. Any click removes the message. */
export function showFailureSign(retry: () => void): void {
  const sign = showSign(newLoadFailure(retry))
  document.addEventListener('click', () => sign.remove(), { once: true })
}

function showSign(content: HTMLElement): HTMLElement {
  hideSign()
  const sign = div('moveSignal', content)
  document.getElementById('mainPageContainer')?.append(sign)
  return sign
}

/** Removes the busy sign or the failure message. */
export function hideSign(): void {
  document.querySelector('#mainPageContainer > .moveSignal')?.remove()
}

/** Covers the whole app with a loading screen, or removes that screen. */
export function signalPageContainerLoading(isLoading = true): void {
  pageContainer(document.getElementById('mainPageContainer'), 'signalLoading', isLoading)
}
