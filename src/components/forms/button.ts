/** A push button with a text, and optionally an icon. */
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
  /** A name from the table below: the icon is a character in the button's text. */
  icon: string
  /** The address of an icon's picture. It is ignored if `icon` is given, and before framework 1.32. */
  iconUrl: string
  iconPosition: 'left' | 'right'
  onClick(event: MouseEvent): void
}>

/** "\ufe0e" after a character prevents phones from showing it as a coloured emoji. */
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
      // Not wrapped in another function: browsers add the same listener only once, however often the button is set up.
      if (options.onClick) element.addEventListener('click', options.onClick)
    },
  },
  {},
  {
    setUp: 'always',
    destroy: false,
    values: {
      disabled: { read: element => element.hasAttribute('disabled'), write: setDisabled },
    },
  },
)

export const newButton = factoryFor<ButtonOptions>(button, 'input')
export const newButtonPrepend = factoryFor<ButtonOptions>(button, 'input', 'prepend')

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
