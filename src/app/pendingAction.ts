/**
 * Keeps track of the user's latest action that needs a response from the server, such as opening a scanned room. Until
 * the response arrives, a spinner is shown over the page, and the user can continue to use the app. The next action
 * cancels the pending one.
 */
import './pendingAction.css'
import { div } from '../components/elements.ts'
import { pageContainer } from '../components/frame/pageContainer.ts'
import { newSpinner } from '../components/frame/spinner.ts'
import { newLoadFailure } from '../components/loadFailure.ts'
import type { Result } from '../core/deferred.ts'

/** Aborting this controller cancels the latest action. */
let actionController = new AbortController()
let isActionCancelledByPageChange = false

/**
 * Starts an action and cancels the previous one. The returned signal is aborted when the action is cancelled. Set
 * `isCancelledByPageChange` if the action will open another page: then it is also cancelled if the user goes to another
 * page before the server has responded.
 */
export function startAction({ isCancelledByPageChange = false } = {}): AbortSignal {
  cancelPendingAction()
  isActionCancelledByPageChange = isCancelledByPageChange
  return actionController.signal
}

/**
 * Cancels the pending action. Call this before you open a place or page without a request. Otherwise, the response to
 * an earlier request could arrive later, and open what the user chose before.
 */
export function cancelPendingAction(): void {
  hideActionStatus()
  actionController.abort()
  actionController = new AbortController()
}

/**
 * Cancels the pending action if it was started with `isCancelledByPageChange`. Called each time another page is shown.
 * The spinner is removed in any case.
 */
export function cancelActionOfPreviousPage(): void {
  if (isActionCancelledByPageChange) cancelPendingAction()
  else hideActionStatus()
}

/**
 * Shows a spinner until the content of an action is loaded, and then calls `onLoaded`. After a failure, shows a message
 * with a button that calls `retry`. If the action has been cancelled meanwhile, does nothing.
 */
export function runWhenLoaded<Content>(
  actionSignal: AbortSignal,
  loading: Result<Content>,
  onLoaded: (content: Content) => void,
  retry: () => void,
): void {
  showActionSpinner()
  const onSuccess = (content: Content) => {
    if (actionSignal.aborted) return
    hideActionStatus()
    onLoaded(content)
  }
  const onFailure = () => {
    if (!actionSignal.aborted) showActionFailure(retry)
  }
  loading.done(onSuccess, onFailure)
}

export function showActionSpinner(): void {
  showActionStatus(newSpinner())
}

/** Shows a message that the action has failed, with a button to retry it. Any click removes the message. */
export function showActionFailure(retry: () => void): void {
  const status = showActionStatus(newLoadFailure(retry))
  document.addEventListener('click', () => status.remove(), { once: true })
}

function showActionStatus(content: HTMLElement): HTMLElement {
  hideActionStatus()
  const status = div('moveSignal', content)
  document.getElementById('mainPageContainer')?.append(status)
  return status
}

/** Removes the spinner or the failure message of the latest action. */
export function hideActionStatus(): void {
  document.querySelector('#mainPageContainer > .moveSignal')?.remove()
}

/** Covers the whole app with a loading screen, or removes that screen. */
export function signalPageContainerLoading(isLoading = true): void {
  pageContainer(document.getElementById('mainPageContainer'), 'signalLoading', isLoading)
}
