/**
 * The user's latest action that needs a response from the server, such as opening a scanned room. While the response is
 * pending, a busy sign is shown over the page and the user can go on. Any newer action cancels the pending one.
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

/** Starts an action and cancels the previous one. The returned function tells whether the new one is still pending. */
export function startAction(): () => boolean {
  hideSign()
  return actions.start()
}

/**
 * Cancels the pending action. Actions that take effect immediately call this first, so that a late response for an
 * earlier action doesn't undo them.
 */
export function cancelPendingAction(): void {
  hideSign()
  actions.ignoreAll()
}

/**
 * Starts an action that opens another page when the server has responded. In contrast to other actions, it is also
 * cancelled if the user goes to another page meanwhile.
 */
export function startNavigation(): () => boolean {
  const isLatestAction = startAction()
  const isSamePage = pageVisits.start()
  return () => isLatestAction() && isSamePage()
}

/** Cancels the action if it was started with `startNavigation`. The shell calls this after each change of page. */
export function cancelPendingNavigation(): void {
  hideSign()
  pageVisits.ignoreAll()
}

/**
 * Shows the busy sign until the content is loaded, and then calls `onLoaded`. If loading fails, the user can `retry`
 * it. Nothing happens any more once the action is cancelled.
 */
export function runWhenLoaded<Content>(
  isPending: () => boolean,
  loading: Result<Content>,
  onLoaded: (content: Content) => void,
  retry: () => void,
): void {
  showBusySign()
  loading.done(
    content => {
      if (!isPending()) return
      hideSign()
      onLoaded(content)
    },
    () => {
      if (isPending()) showFailureSign(retry)
    },
  )
}

export function showBusySign(): void {
  showSign(newSpinner())
}

/** Shows that the action has failed, with a button to retry it. The next click anywhere removes the message. */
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

/** Covers the whole app with a loading screen, or uncovers it. */
export function signalPageContainerLoading(isLoading = true): void {
  pageContainer(document.getElementById('mainPageContainer'), 'signalLoading', isLoading)
}
