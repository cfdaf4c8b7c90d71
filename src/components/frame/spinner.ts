/**
 * A small spinner in place of content that is loading. Screen readers announce it as a progress indicator. To cover a
 * whole element instead, use `loadingAnimation.ts`.
 */
import './spinner.css'
import { locale } from '../../core/locale.ts'
import { div } from '../elements.ts'

export function newSpinner(): HTMLElement {
  const spinner = div('busySign')
  spinner.role = 'progressbar'
  spinner.ariaLabel = locale.msgMobileCommon.screenReader.loading
  return spinner
}
