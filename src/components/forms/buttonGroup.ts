/** A row of buttons. */
import './forms.css'
import { registerComponent } from '../../core/component.ts'
import { addClasses, factoryFor, type Options } from '../elements.ts'

export type ButtonGroupOptions = Options<{
  id: string
  buttonsAlignment: 'left' | 'center' | 'right'
  noPadding: boolean
  noPaddingBottom: boolean
  noPaddingTop: boolean
  styleClass: string
}>

export const buttonGroup = registerComponent(
  'buttonGroup',
  {
    init(element, options: ButtonGroupOptions = {}) {
      const { id, buttonsAlignment, noPadding, noPaddingBottom, noPaddingTop, styleClass } = options
      if (id) element.id = id
      element.setAttribute('data-role', 'buttonGroup')
      if (buttonsAlignment === 'right' || buttonsAlignment === 'center') element.classList.add(buttonsAlignment)
      if (noPadding || noPaddingBottom) element.classList.add('noPaddingBottom')
      if (noPadding || noPaddingTop) element.classList.add('noPaddingTop')
      addClasses(element, styleClass)
    },
  },
  {},
  { runInit: 'always', destroy: false },
)

export const newButtonGroup = factoryFor<ButtonGroupOptions>(buttonGroup)
