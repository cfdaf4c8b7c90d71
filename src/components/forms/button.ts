/** A push button: a text, with a sign from a fixed table or with a picture. */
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
  /** The name of a sign. It wins over a picture. */
  icon: string
  /** The address of a picture, since framework 1.32. */
  iconUrl: string
  iconPosition: 'left' | 'right'
  onClick(event: MouseEvent): void
}>

/** The mark behind some keeps phones from showing them as coloured pictures. */
const signs: Record<string, string> = {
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
const unknownSign = '❚'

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
      const text = textOf(options.label ?? '', options.icon, iconPosition)
      if (text) (element as HTMLInputElement).value = text
      if (options.iconUrl && !options.icon && framework.atLeast('1.32'))
        showPicture(element, options.iconUrl, iconPosition)
      if (options.disabled === true) setDisabled(element, true)
      // The very function that the caller gave: the browser keeps it once, however often the button is set up.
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

function textOf(label: string, icon: string | undefined, position: string): string {
  if (!icon) return label
  const sign = Object.hasOwn(signs, icon) ? signs[icon]! : unknownSign
  const gap = '\u00a0\u00a0'
  return position === 'right' ? label + gap + sign : sign + gap + label
}

function showPicture({ classList, style }: HTMLElement, address: string, position: string): void {
  classList.add('customIcon')
  style.backgroundImage = `url(${JSON.stringify(address)})`
  style.backgroundRepeat = 'no-repeat'
  style.backgroundPosition = `${position === 'right' ? 'right' : 'left'} 0.5em top 0.25em`
}
