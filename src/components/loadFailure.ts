/** Shows that content could not be loaded: a message in place of that content, with a button to retry. */
import './loadFailure.css'
import { listen, raise } from '../core/events.ts'
import { locale } from '../core/locale.ts'
import { childWithClass, div } from './elements.ts'
import { newButton } from './forms/button.ts'

declare module '../core/events.ts' {
  interface Events {
    /** A part of the element's content could not be loaded. `again` repeats the request. */
    loadFailed: { again(): void }
    /** The user has pressed the button of a failure message. The page then also loads its other missing parts again. */
    askedAgain: null
  }
}

/** Creates a message with a button that removes the message and calls `retry`. */
export function newLoadFailure(retry: () => void): HTMLElement {
  const texts = locale.msgMobileCommon
  const generalErrorText = texts.errand.onSaveErrorHeader
  const offlineText = texts.networkStatusHeader.offlineTitleMessage
  const message = div('loadFailure', navigator.onLine ? generalErrorText : offlineText)
  message.setAttribute('role', 'alert')
  const retryOtherFailedParts = () => raise(message, 'askedAgain')
  const onClick = () => {
    retryOtherFailedParts()
    message.remove()
    retry()
  }
  // The arrow is passed as the label, because with `icon` the button's text would also contain a space.
  const button = newButton(message, { label: '↺', onClick })
  button.ariaLabel = texts.screenReader.tryAgain
  return message
}

/** Call this without `retry` to remove the message, for example before the content is loaded again. */
export function setLoadFailure(container: Element, retry?: (() => void) | null): void {
  removeLoadFailure(container)
  if (retry) container.append(newLoadFailure(retry))
}

export function removeLoadFailure(container: Element): void {
  childWithClass(container, 'loadFailure')?.remove()
}

/** Controls the message that `collectLoadFailures` shows. */
export interface LoadFailures {
  /** Removes the message and loads all missing parts again. */
  retry(): void
  /** Removes the message without loading anything. Call this before the element gets other content. */
  clear(): void
}

/**
 * Collects the failures in an element whose content is loaded in several parts. Shows a single message for all of them,
 * at the end of `messageContainer`. Its button loads all missing parts again.
 */
export function collectLoadFailures(element: Element, messageContainer = element): LoadFailures {
  /** The functions that load the missing parts again. */
  let retryFunctions: (() => void)[] = []

  function clear() {
    retryFunctions = []
    removeLoadFailure(messageContainer)
  }

  function retryAll() {
    const functionsToCall = retryFunctions
    clear()
    for (const retryLoad of functionsToCall) retryLoad()
  }

  listen(element, 'loadFailed', event => {
    event.stopPropagation()
    retryFunctions.push(event.detail.again)
    const isFirstFailure = retryFunctions.length === 1
    if (isFirstFailure) setLoadFailure(messageContainer, retryAll)
  })
  return { retry: retryAll, clear }
}
