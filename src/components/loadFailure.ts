/** Says that something could not be loaded, where it would have stood, and asks for it again with one tap. */
import './loadFailure.css'
import { locale } from '../core/locale.ts'
import { childWithClass, div } from './elements.ts'
import { newButton } from './forms/button.ts'

/** Stands alone or below what did come, and goes when the user asks again. */
export function newLoadFailure(load: () => void): HTMLElement {
  const failure = div('loadFailure', locale.msgMobileCommon.errand.onSaveErrorHeader)
  failure.setAttribute('role', 'alert')
  const onClick = () => {
    failure.remove()
    load()
  }
  const name = failure.textContent
  newButton(failure, { icon: 'refresh', onClick }).setAttribute('aria-label', name)
  return failure
}

/** Puts one at the end of a place that may have one already. Without a way to load, none is left there. */
export function setLoadFailure(place: Element, load?: (() => void) | null): void {
  childWithClass(place, 'loadFailure')?.remove()
  if (load) place.append(newLoadFailure(load))
}
