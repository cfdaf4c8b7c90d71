/** The turning ring that stands wherever something is being fetched. */
import './busySign.css'
import { div } from '../elements.ts'

export function busySign(): HTMLElement {
  const sign = div('busySign')
  sign.setAttribute('role', 'progressbar')
  return sign
}
