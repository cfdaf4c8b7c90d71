/** A count in a small box. A tap opens buttons that change it. When they close, the new count is submitted. */
import './counterCheck.css'
import { registerComponent } from '../../core/component.ts'
import { componentState } from '../../core/componentState.ts'
import { format } from '../../core/format/text.ts'
import { formatInteger } from '../../core/format/values.ts'
import { mergeOptions } from '../../core/options.ts'
import { addClasses, div, factoryFor, type Options } from '../elements.ts'
import { makePressable } from '../pressable.ts'
import { appendUntilLifetimeEnds } from './appendUntilLifetimeEnds.ts'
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
  /** The count. This option is updated when the user or a script changes the count. */
  value: ValueOrProvider<number | null | undefined>
  readonly: ValueOrProvider<boolean>
  /** Whether the box is empty at 0: true by default. */
  hideZeroValue: boolean
  minValue: ValueOrProvider<number | null>
  /** Higher counts are allowed, but shown with a warning. */
  maxValue: ValueOrProvider<number | null | undefined>
  /** The highest count that can be set: 100 by default, unlimited with null. */
  absoluteMaxValue: number | null
  step: number
  /** The text to show, in which "{0}" is replaced by the count. */
  outputFormat: string
  /** Called when the buttons close. */
  onSubmit(this: HTMLElement, count: number): void
}>

/** An element that shows the count, with its warning. The box has one, and so do the buttons while they are open. */
interface CountDisplay {
  value: HTMLElement
  warning: HTMLElement
}

interface Counter {
  signal: AbortSignal
  options: CounterCheckOptions
  /** Undefined until `minValue` is loaded. */
  min: number | null | undefined
  /** Undefined until `maxValue` is loaded. */
  max: number | null | undefined
  /** The display in the box, followed by the one between the buttons while they are open. */
  displays: CountDisplay[]
}

const { startLifetime, stateOf, hasState } = componentState<Counter>('counterCheck')

const emptyText = '\u00a0'

function newCountDisplay(): CountDisplay {
  const value = div('value', emptyText)
  const warning = div('warning', '!')
  warning.hidden = true
  return { value, warning }
}

const readCount = (element: HTMLElement) => Number.parseInt(element.getAttribute('data-value') ?? '', 10)

function writeCount(element: HTMLElement, requestedCount: number | null): void {
  const { options, displays } = stateOf(element)
  const { hideZeroValue = true, outputFormat = '{0}' } = options
  const count = limitCount(requestedCount, stateOf(element))
  options.value = count
  if (count === null) element.removeAttribute('data-value')
  else element.setAttribute('data-value', String(count))
  const isEmpty = count === null || (count === 0 && hideZeroValue)
  displays[0]!.value.textContent = isEmpty ? emptyText : format(outputFormat, formatInteger(count))
}

/** Limits a count to the allowed range. A missing count becomes the minimum if that is above 0. */
function limitCount(count: number | null, { min, options }: Counter): number | null {
  const { absoluteMaxValue = 100 } = options
  const isTooLow = min != null && (count ?? 0) < min
  const raisedCount = isTooLow ? min : count
  const isTooHigh = raisedCount !== null && absoluteMaxValue !== null && raisedCount > absoluteMaxValue
  return isTooHigh ? absoluteMaxValue : raisedCount
}

/** Shows counts above the minimum in green, and those above the maximum in red with a warning. */
function updateColours(element: HTMLElement): void {
  const { options, min, max, displays } = stateOf(element)
  const count = readCount(element)
  const isTooHigh = max != null && count > max
  const isVisibleMinimum = count === min && options.hideZeroValue === false
  const isCounted = min != null && (count > min || isVisibleMinimum)
  for (const { value, warning } of displays) {
    warning.hidden = !isTooHigh
    value.classList.toggle('redColor', isTooHigh)
    value.classList.toggle('greenColor', !isTooHigh && isCounted)
  }
}

export const counterCheck = registerComponent(
  'counterCheck',
  {
    init(element, newOptions: CounterCheckOptions = {}) {
      const options = mergeOptions(hasState(element) ? stateOf(element).options : {}, newOptions)
      const { id, styleClass, value, minValue = 0 } = options
      if (id) element.id = id
      element.setAttribute('data-role', 'counterCheck')
      addClasses(element, styleClass)
      startLifetime(element, signal => {
        const display = newCountDisplay()
        appendUntilLifetimeEnds(element, signal, display.value, display.warning)
        const min = typeof minValue === 'function' ? undefined : minValue
        return { signal, options, min, max: undefined, displays: [display] }
      })
      if (typeof value === 'number') writeCount(element, value)
      loadOptions(element)
    },
  },
  {},
  {
    setUp: 'always',
    nullableOptions: ['value', 'hideZeroValue', 'minValue', 'maxValue', 'absoluteMaxValue', 'onSubmit'],
    destroy: false,
    values: {
      value: {
        read: readCount,
        write(element, count: number | null) {
          writeCount(element, count)
          updateColours(element)
        },
      },
    },
  },
)

export const newCounterCheck = factoryFor<CounterCheckOptions>(counterCheck)

/** Loads the options that can be functions. When all of them are loaded, the user can change the count. */
function loadOptions(element: HTMLElement): void {
  const counter = stateOf(element)
  const { signal, options } = counter
  const { value, readonly = false, minValue = 0, maxValue } = options
  loadInSequence([
    optionLoader(signal, readonly, loadedReadonly => setReadonly(element, loadedReadonly)),
    optionLoader(signal, maxValue, loadedMax => {
      counter.max = loadedMax
    }),
    optionLoader(signal, minValue, loadedMin => {
      counter.min = loadedMin
    }),
    optionLoader(signal, value, loadedCount => {
      const count = valueAfterLoading(options, value, loadedCount)
      if (count !== undefined) writeCount(element, count)
      updateColours(element)
      if (!isReadonly(element)) enableButtons(element, signal)
    }),
  ])
}

function enableButtons(element: HTMLElement, signal: AbortSignal): void {
  makePressable(element)
  element.addEventListener('click', openButtons, { signal })
}

function openButtons(this: HTMLElement, event: MouseEvent): void {
  event.preventDefault()
  if (isReadonly(this)) return
  const { signal, options, min, displays } = stateOf(this)
  const hasNoCount = Number.isNaN(readCount(this))
  if (hasNoCount) writeCount(this, min ?? 0)

  const display = newCountDisplay()
  displays.push(display)
  const { buttons, additionButton } = newButtons(this, display)
  this.after(buttons)
  openPopover(buttons, signal, () => {
    displays.splice(displays.indexOf(display), 1)
    if (typeof options.onSubmit === 'function') options.onSubmit.call(this, readCount(this))
    const hadFocus = buttons.contains(document.activeElement)
    buttons.remove()
    if (hadFocus) this.focus({ preventScroll: true })
  })
  placeButtons(buttons, this, event)
  showCount(this, display)
  additionButton.focus({ preventScroll: true })
}

function newButtons(counter: HTMLElement, display: CountDisplay) {
  const { step = 1 } = stateOf(counter).options
  const newStepButton = (className: string, sign: string, change: number) => {
    const button = div(className, sign)
    makePressable(button)
    button.addEventListener('click', () => {
      writeCount(counter, readCount(counter) + change)
      showCount(counter, display)
    })
    return button
  }
  const subtractButton = newStepButton('subtractButton', '-', -step)
  const additionButton = newStepButton('additionButton', '+', step)
  const content = div('content', subtractButton, display.value, display.warning, additionButton)
  const buttons = div('counterCheckModal', content)
  buttons.setAttribute('data-role', 'counterCheckModal')
  buttons.setAttribute('data-role2', 'counterCheckModal')
  // Browsers close popovers of this kind on a press outside them, before that press clicks anything else.
  buttons.popover = 'auto'
  return { buttons, additionButton }
}

/** Shows the count between the buttons, also if it is 0. */
function showCount(counter: HTMLElement, display: CountDisplay): void {
  const { outputFormat = '{0}' } = stateOf(counter).options
  display.value.textContent = format(outputFormat, readCount(counter))
  updateColours(counter)
}

/** Opens an element as a popover. `onClose` is called once, when the user closes the popover or the lifetime ends. */
function openPopover(popover: HTMLElement, signal: AbortSignal, onClose: () => void): void {
  const whileOpen = new AbortController()
  const close = () => {
    if (whileOpen.signal.aborted) return
    whileOpen.abort()
    onClose()
  }
  signal.addEventListener('abort', close)
  popover.addEventListener('beforetoggle', ({ newState }) => {
    if (newState === 'closed') close()
  })
  if (popover.showPopover) popover.showPopover()
  else closeOnPressOutsideOrEscape(popover, close, whileOpen.signal)
}

/** Does what browsers do for popovers, on iPhones before iOS 17: they don't support popovers. */
function closeOnPressOutsideOrEscape(popover: HTMLElement, close: () => void, whileOpen: AbortSignal): void {
  const onPress = ({ target }: Event) => {
    if (!popover.contains(target as Node)) close()
  }
  document.addEventListener('pointerdown', onPress, { capture: true, signal: whileOpen })
  popover.addEventListener('keydown', event => {
    if (event.key !== 'Escape') return
    event.preventDefault()
    close()
  })
}

/** Places the buttons where the user has tapped, or below the counter if a key opened them, inside the window. */
function placeButtons(buttons: HTMLElement, counter: HTMLElement, { clientX, clientY, detail }: MouseEvent): void {
  const isOpenedByKey = detail === 0
  const { left, bottom } = counter.getBoundingClientRect()
  const x = isOpenedByKey ? left : clientX
  const y = isOpenedByKey ? bottom : clientY
  const { offsetWidth: width, offsetHeight: height } = buttons
  const { clientWidth: windowWidth, clientHeight: windowHeight } = document.documentElement
  const buttonsLeft = x + width >= windowWidth ? x - width : x
  const buttonsTop = y + height >= windowHeight ? y - height : y
  buttons.style.left = `${Math.max(0, buttonsLeft)}px`
  buttons.style.top = `${Math.max(0, buttonsTop)}px`
}
