/** A text field or a button of the page markup. */
import './input.css'
import { registerComponent } from '../../core/component.ts'

export const input = registerComponent('input', {
  init: element => element.classList.add('selectable'),
})
