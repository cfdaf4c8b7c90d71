/** A cover with a busy sign over its container while work is under way. */
import './loadingAnimation.css'
import { registerComponent } from '../../core/component.ts'
import { addClasses, type Content, div, factoryFor, toNodes } from '../elements.ts'

export interface LoadingAnimationOptions {
  id?: string
  styleClass?: string
  /** `normal` without one. */
  size?: 'x-small' | 'small' | 'normal' | 'large' | 'x-large'
  /** Veils what lies beneath: the default. */
  fillBackground?: boolean
}

const colorTheme = 'themeBlue'

export const loadingAnimation = registerComponent(
  'loadingAnimation',
  {
    init(element, { id, styleClass, size, fillBackground = true }: LoadingAnimationOptions = {}) {
      if (id) element.id = id
      element.setAttribute('data-role', 'loadingAnimation')
      const veil = fillBackground === true ? 'fillBackground' : ''
      addClasses(element, `loadingAnimation themeable ${colorTheme} ${veil} ${size ?? ''} ${styleClass ?? ''}`)
      element.append(div('content', div('animation')))
    },
    addMessage(element, message: Content) {
      element.append(div(`loadingMessage themeable themeableBackground ${colorTheme}`, ...toNodes(message)))
    },
    removeMessage(element) {
      for (const message of element.querySelectorAll(':scope > .loadingMessage')) message.remove()
    },
  },
  {},
  { setUp: 'always', takesNull: ['fillBackground'] },
)

export const newLoadingAnimation = factoryFor<LoadingAnimationOptions>(loadingAnimation)
