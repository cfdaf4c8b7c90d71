/** A push button with a label, and optionally an icon. */
import './input.css'
import './forms.css'
import { registerComponent } from '../../core/component.ts'
import { framework } from '../../core/framework.ts'
import { addClasses, factoryFor, type Options } from '../elements.ts'
import { setDisabled } from './field.ts'

export type ButtonOptions = Options<{
  id: string
  name: string
  type: string
  styleClass: string
  label: string
  disabled: boolean
  size: 'smaller' | 'x-small' | 'xx-small'
  /** The name of an icon, such as "save". These icons are characters in the button's text. */
  icon: string
  /** The URL of a picture that is used as the icon. Ignored if `icon` is given, and before framework 1.32. */
  iconUrl: string
  iconPosition: 'left' | 'right'
  onClick(event: MouseEvent): void
}>

/** The character for each icon name. The "\ufe0e" prevents phones from showing some of them as coloured emojis. */
const iconCharacters: Record<string, string> = {
  add: '✚',
  delete: '✖\ufe0e',
  modify: '✎',
  update: '⇪',
  save: '✔\ufe0e',
  reset: '☰',
  leftArrow1: '<',
  rightArrow1: '>',
  search: '❂',
  cancel: '✘',
  print: '▒',
  refresh: '↺',
  report: '☷',
  download: '⬇\ufe0e',
  star: '✸',
  wizard: '⛇',
  copy: '▚',
  gear: '⚙\ufe0e',
}
const unknownIcon = '❚'

export const button = registerComponent(
  'button',
  {
    init(element, { type = 'button', iconPosition = 'left', ...options }: ButtonOptions = {}) {
      if (options.id) element.id = options.id
      element.setAttribute('type', type)
      element.setAttribute('data-role', 'input')
      addClasses(element, options.size)
      addClasses(element, options.styleClass)
      if (options.name) element.setAttribute('name', options.name)
      const text = buttonText(options.label ?? '', options.icon, iconPosition)
      if (text) (element as HTMLInputElement).value = text
      if (options.iconUrl && !options.icon && framework.atLeast('1.32')) {
        setBackgroundIcon(element, options.iconUrl, iconPosition)
      }
      if (options.disabled === true) setDisabled(element, true)
      // A second set-up with the same `onClick` has no effect here: browsers don't add a listener twice.
      if (options.onClick) element.addEventListener('click', options.onClick)
    },
  },
  {},
  {
    runInit: 'always',
    destroy: false,
    values: {
      disabled: { read: element => element.hasAttribute('disabled'), write: setDisabled },
    },
  },
)

export const newButton = factoryFor<ButtonOptions>(button, 'input')
export const newButtonPrepend = factoryFor<ButtonOptions>(button, 'input', 'afterbegin')

function buttonText(label: string, icon: string | undefined, iconPosition: string): string {
  if (!icon) return label
  const iconCharacter = Object.hasOwn(iconCharacters, icon) ? iconCharacters[icon]! : unknownIcon
  const gap = '\u00a0\u00a0'
  return iconPosition === 'right' ? label + gap + iconCharacter : iconCharacter + gap + label
}

function setBackgroundIcon(button: HTMLElement, iconUrl: string, iconPosition: string): void {
  const side = iconPosition === 'right' ? 'right' : 'left'
  button.classList.add('customIcon')
  button.style.backgroundImage = `url(${JSON.stringify(iconUrl)})`
  button.style.backgroundRepeat = 'no-repeat'
  button.style.backgroundPosition = `${side} 0.5em top 0.25em`
}
