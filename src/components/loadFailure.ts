/** Says that something could not be loaded, where it would have stood, and asks for it again with one tap. */
import './loadFailure.css'
import { listen, raise } from '../core/events.ts'
import { locale } from '../core/locale.ts'
import { childWithClass, div } from './elements.ts'
import { newButton } from './forms/button.ts'

declare module '../core/events.ts' {
  interface Events {
    /** Something that belongs into the element could not be loaded, and can be asked for again. */
    loadFailed: { again(): void }
    /** The user has asked again for what a failure tells of. Whatever else is missing around it can come with it. */
    askedAgain: null
  }
}

/** Stands alone or below what did come, and goes when the user asks again. */
export function newLoadFailure(load: () => void): HTMLElement {
  const { errand, networkStatusHeader } = locale.msgMobileCommon
  const cause = navigator.onLine ? errand.onSaveErrorHeader : networkStatusHeader.offlineTitleMessage
  const failure = div('loadFailure', cause)
  failure.setAttribute('role', 'alert')
  const onClick = () => {
    raise(failure, 'askedAgain')
    failure.remove()
    load()
  }
  // An icon would leave room for a label beside it.
  const button = newButton(failure, { label: '↺', onClick })
  button.ariaLabel = locale.msgMobileCommon.screenReader.tryAgain
  return failure
}

/** Puts one at the end of a place that may have one already. Without a way to load, none is left there. */
export function setLoadFailure(place: Element, load?: (() => void) | null): void {
  childWithClass(place, 'loadFailure')?.remove()
  if (load) place.append(newLoadFailure(load))
}

/** What could not be loaded within an element. */
export interface LoadFailures {
  retry(): void
  /** Something else is to stand there. */
  clear(): void
}

/**
 * Gathers the failures within an element, however many parts it is loaded in, and says so once, at the end of a place in
 * it. One tap asks for all of them again.
 */
export function collectLoadFailures(element: Element, place = element): LoadFailures {
  let parts: (() => void)[] = []
  function clear() {
    parts = []
    setLoadFailure(place)
  }
  function retry() {
    const wanted = parts
    clear()
    for (const again of wanted) again()
  }
  listen(element, 'loadFailed', event => {
    event.stopPropagation()
    parts.push(event.detail.again)
    if (parts.length === 1) setLoadFailure(place, retry)
  })
  return { retry, clear }
}
