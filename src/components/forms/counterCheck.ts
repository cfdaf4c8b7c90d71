/** A count in a small box. A tap opens the buttons that change it, and a press outside them closes and reports it. */
import './counterCheck.css'
import { registerComponent } from '../../core/component.ts'
import { componentState } from '../../core/componentState.ts'
import { format } from '../../core/format/text.ts'
import { formatInteger } from '../../core/format/values.ts'
import { mergeOptions } from '../../core/options.ts'
import { addClasses, div, factoryFor, type Options } from '../elements.ts'
import { makePressable } from '../pressable.ts'
import { appendUntilLifeEnds } from './appendUntilLifeEnds.ts'
import {
  isReadonly,
  loadInSequence,
  optionLoader,
  setReadonly,
  type ValueOrProvider,
  valueAfterLoading,
} from './optionProviders.ts'

export type CounterCheckOptions = Options<{
  id: string
  styleClass: string
  /** Follows what the user sets. */
  value: ValueOrProvider<number | null | undefined>
  readonly: ValueOrProvider<boolean>
  /** The box is empty at 0, unless false. */
  hideZeroValue: boolean
  minValue: ValueOrProvider<number | null>
  /** A count above it is marked, and allowed. */
  maxValue: ValueOrProvider<number | null | undefined>
  /** The highest count that can be set: 100 without it, none with null. */
  absoluteMaxValue: number | null
  step: number
  /** "{0}" stands for the count. */
  outputFormat: string
  onSubmit(this: HTMLElement, count: number): void
}>

/** What shows the count: in the box, and in the window of the buttons. */
interface Display {
  value: HTMLElement
  warning: HTMLElement
}

interface Counter {
  life: AbortSignal
  options: CounterCheckOptions
  min: number | null | undefined
  max: number | null | undefined
  displays: Display[]
}

const { startLife, stateOf, hasState } = componentState<Counter>('counterCheck')

const newDisplay = (): Display => {
  const display = { value: div('value', '\u00a0'), warning: div('warning', '!') }
  display.warning.hidden = true
  return display
}

const count = {
  read: (element: HTMLElement) => Number.parseInt(element.getAttribute('data-value') ?? '', 10),
  write(element: HTMLElement, given: number | null) {
    const { options, min, displays } = stateOf(element)
    const { absoluteMaxValue = 100, hideZeroValue = true, outputFormat = '{0}' } = options
    let count = given
    // An absent count counts as 0 here.
    if (min != null && (count ?? 0) < min) count = min
    if (count !== null && absoluteMaxValue !== null && count > absoluteMaxValue) count = absoluteMaxValue
    options.value = count
    if (count === null) element.removeAttribute('data-value')
    else element.setAttribute('data-value', String(count))
    const isEmpty = count === null || (count === 0 && hideZeroValue)
    displays[0]!.value.textContent = isEmpty ? '\u00a0' : format(outputFormat, formatInteger(count))
  },
}

function colour(element: HTMLElement): void {
  const { options, min, max, displays } = stateOf(element)
  const value = count.read(element)
  const isTooHigh = max != null && value > max
  const isCounted = min != null && (value > min || (value === min && options.hideZeroValue === false))
  for (const display of displays) {
    display.warning.hidden = !isTooHigh
    display.value.classList.toggle('redColor', isTooHigh)
    display.value.classList.toggle('greenColor', !isTooHigh && isCounted)
  }
}

export const counterCheck = registerComponent(
  'counterCheck',
  {
    init(element, given: CounterCheckOptions = {}) {
      const options = mergeOptions(hasState(element) ? stateOf(element).options : {}, given)
      const { id, styleClass, value, readonly = false, minValue = 0, maxValue } = options
      if (id) element.id = id
      element.setAttribute('data-role', 'counterCheck')
      addClasses(element, styleClass)
      const { life } = startLife(element, life => {
        const display = newDisplay()
        appendUntilLifeEnds(element, life, display.value, display.warning)
        const min = typeof minValue === 'function' ? undefined : minValue
        return { life, options, min, max: undefined, displays: [display] }
      })
      if (typeof value === 'number') count.write(element, value)
      loadInSequence([
        optionLoader(life, readonly, answer => setReadonly(element, answer)),
        optionLoader(life, maxValue, answer => {
          stateOf(element).max = answer
        }),
        optionLoader(life, minValue, answer => {
          stateOf(element).min = answer
        }),
        optionLoader(life, value, answer => {
          const newest = valueAfterLoading(options, value, answer)
          if (newest !== undefined) count.write(element, newest)
          colour(element)
          if (isReadonly(element)) return
          makePressable(element)
          element.addEventListener('click', openButtons, { signal: life })
        }),
      ])
    },
  },
  {},
  {
    setUp: 'always',
    takesNull: ['value', 'hideZeroValue', 'minValue', 'maxValue', 'absoluteMaxValue', 'onSubmit'],
    destroy: false,
    values: {
      value: {
        read: count.read,
        write(element, value: number | null) {
          count.write(element, value)
          colour(element)
        },
      },
    },
  },
)

export const newCounterCheck = factoryFor<CounterCheckOptions>(counterCheck)

function openButtons(this: HTMLElement, event: MouseEvent): void {
  event.preventDefault()
  if (isReadonly(this)) return
  const { life, options, min, displays } = stateOf(this)
  const { step = 1, outputFormat = '{0}', onSubmit } = options
  if (Number.isNaN(count.read(this))) count.write(this, min ?? 0)

  const display = newDisplay()
  displays.push(display)
  const show = () => {
    display.value.textContent = format(outputFormat, count.read(this))
    colour(this)
  }
  const newButton = (className: string, sign: string, change: number) => {
    const button = div(className, sign)
    makePressable(button)
    button.addEventListener('click', () => {
      count.write(this, count.read(this) + change)
      show()
    })
    return button
  }
  const subtract = newButton('subtractButton', '-', -step)
  const add = newButton('additionButton', '+', step)
  const buttons = div('counterCheckModal', div('content', subtract, display.value, display.warning, add))
  buttons.setAttribute('data-role', 'counterCheckModal')
  buttons.setAttribute('data-role2', 'counterCheckModal')
  // The browser closes it at a press outside, before that press is a click on anything.
  buttons.popover = 'auto'
  const closing = new AbortController()
  const close = () => {
    if (!displays.includes(display)) return
    closing.abort()
    displays.splice(displays.indexOf(display), 1)
    if (typeof onSubmit === 'function') onSubmit.call(this, count.read(this))
    const hadFocus = buttons.contains(document.activeElement)
    buttons.remove()
    if (hadFocus) this.focus({ preventScroll: true })
  }
  buttons.addEventListener('beforetoggle', ({ newState }) => {
    if (newState === 'closed') close()
  })
  life.addEventListener('abort', close)

  this.after(buttons)
  if (buttons.showPopover) buttons.showPopover()
  else closeByHand(buttons, close, closing.signal)
  place(buttons, this, event)
  show()
  add.focus({ preventScroll: true })
}

/** What browsers do with a popover. iPhones before iOS 17 know none, and leave it to the page. */
function closeByHand(buttons: HTMLElement, close: () => void, signal: AbortSignal): void {
  const onPress = ({ target }: Event) => {
    if (!buttons.contains(target as Node)) close()
  }
  document.addEventListener('pointerdown', onPress, { capture: true, signal })
  buttons.addEventListener('keydown', event => {
    if (event.key !== 'Escape') return
    event.preventDefault()
    close()
  })
}

/** Where the finger is: to its left and above it where there is no more room. A key opens it at the box. */
function place(buttons: HTMLElement, box: HTMLElement, { clientX, clientY, detail }: MouseEvent): void {
  const { left, bottom } = box.getBoundingClientRect()
  const [x, y] = detail === 0 ? [left, bottom] : [clientX, clientY]
  const { offsetWidth: width, offsetHeight: height } = buttons
  const { clientWidth, clientHeight } = document.documentElement
  buttons.style.left = `${Math.max(0, x + width >= clientWidth ? x - width : x)}px`
  buttons.style.top = `${Math.max(0, y + height >= clientHeight ? y - height : y)}px`
}
