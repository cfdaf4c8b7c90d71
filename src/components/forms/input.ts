/** A text field or button in the markup of a page. */
import './input.css'
import { registerComponent } from '../../core/component.ts'

export const input = registerComponent('input', {
  init: element => element.classList.add('selectable'),
})
