/** Covers an element with an animation while something is loading or being saved. */
import './loadingAnimation.css'
import { registerComponent } from '../../core/component.ts'
import { addClasses, type Content, div, factoryFor, toNodes } from '../elements.ts'

export interface LoadingAnimationOptions {
  id?: string
  styleClass?: string
  /** The default is `normal`. */
  size?: 'x-small' | 'small' | 'normal' | 'large' | 'x-large'
  /** Whether the animation has a background that dims the covered element. The default is true. */
  fillBackground?: boolean
}

const colorTheme = 'themeBlue'

export const loadingAnimation = registerComponent(
  'loadingAnimation',
  {
    init(element, { id, styleClass, size, fillBackground = true }: LoadingAnimationOptions = {}) {
      if (id) element.id = id
      element.setAttribute('data-role', 'loadingAnimation')
      const backgroundClass = fillBackground === true ? 'fillBackground' : ''
      const classNames = `loadingAnimation themeable ${colorTheme} ${backgroundClass} ${size ?? ''} ${styleClass ?? ''}`
      addClasses(element, classNames)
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
  { runInit: 'always', nullableOptions: ['fillBackground'] },
)

export const newLoadingAnimation = factoryFor<LoadingAnimationOptions>(loadingAnimation)
