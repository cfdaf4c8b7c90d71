/** The turning ring that stands wherever something is being fetched. */
import './spinner.css'
import { locale } from '../../core/locale.ts'
import { div } from '../elements.ts'

export function newSpinner(): HTMLElement {
  const sign = div('busySign')
  sign.role = 'progressbar'
  sign.ariaLabel = locale.msgMobileCommon.screenReader.loading
  return sign
}
