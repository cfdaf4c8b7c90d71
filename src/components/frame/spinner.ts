/** The spinner that is shown where something is loading. */
import './spinner.css'
import { locale } from '../../core/locale.ts'
import { div } from '../elements.ts'

export function newSpinner(): HTMLElement {
  const spinner = div('busySign')
  spinner.role = 'progressbar'
  spinner.ariaLabel = locale.msgMobileCommon.screenReader.loading
  return spinner
}
