/** The message that content could not be loaded. It is shown in place of the content, with a button to retry. */
import './loadFailure.css'
import { listen, raise } from '../core/events.ts'
import { locale } from '../core/locale.ts'
import { childWithClass, div } from './elements.ts'
import { newButton } from './forms/button.ts'

declare module '../core/events.ts' {
  interface Events {
    /** A part of the element's content could not be loaded. `again` loads it once more. */
    loadFailed: { again(): void }
    /** The user has pressed the button of a failure message. Other missing content nearby can be loaded again, too. */
    askedAgain: null
  }
}

/** Creates a message with a button that removes the message and calls `retry`. */
export function newLoadFailure(retry: () => void): HTMLElement {
  const texts = locale.msgMobileCommon
  const message = navigator.onLine ? texts.errand.onSaveErrorHeader : texts.networkStatusHeader.offlineTitleMessage
  const failure = div('loadFailure', message)
  failure.setAttribute('role', 'alert')
  const onClick = () => {
    raise(failure, 'askedAgain')
    failure.remove()
    retry()
  }
  // The sign is the label: the `icon` option would add a space for a text beside it.
  const button = newButton(failure, { label: '↺', onClick })
  button.ariaLabel = texts.screenReader.tryAgain
  return failure
}

/** Removes the container's failure message. If `retry` is given, shows a new one at the end of the container. */
export function setLoadFailure(container: Element, retry?: (() => void) | null): void {
  childWithClass(container, 'loadFailure')?.remove()
  if (retry) container.append(newLoadFailure(retry))
}

/** Controls the message that `collectLoadFailures` shows. */
export interface LoadFailures {
  /** Removes the message and loads all missing parts again. */
  retry(): void
  /** Removes the message without loading anything, because the element will get other content. */
  clear(): void
}

/**
 * Collects the failures in an element whose content is loaded in several parts. Shows a single message for all of them,
 * at the end of `messageContainer`. Its button loads all missing parts again.
 */
export function collectLoadFailures(element: Element, messageContainer = element): LoadFailures {
  let retries: (() => void)[] = []

  function clear() {
    retries = []
    setLoadFailure(messageContainer)
  }

  function retry() {
    const pendingRetries = retries
    clear()
    for (const retryPart of pendingRetries) retryPart()
  }

  listen(element, 'loadFailed', event => {
    event.stopPropagation()
    retries.push(event.detail.again)
    if (retries.length === 1) setLoadFailure(messageContainer, retry)
  })
  return { retry, clear }
}
