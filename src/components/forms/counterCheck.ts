/**
 * A count in a small box. A tap on the box opens a popover with the buttons "-" and "+". When the popover closes, the
 * new count is submitted.
 */
import './counterCheck.css'
import { registerComponent } from '../../core/component.ts'
import { componentState } from '../../core/componentState.ts'
import { format } from '../../core/format/text.ts'
import { formatInteger } from '../../core/format/values.ts'
import { mergeOptions } from '../../core/options.ts'
import { addClasses, div, factoryFor, type Options } from '../elements.ts'
import { makePressable } from '../pressable.ts'
import { appendUntilAborted } from './appendUntilAborted.ts'
import { loadInSequence, type ValueOrProvider } from './providedOptions.ts'
import { isReadonly, setReadonly } from './readonlyAttribute.ts'

export type CounterCheckOptions = Options<{
  id: string
  styleClass: string
  /** The current count. This option is updated when the user or a script changes the count. */
  value: ValueOrProvider<number | null | undefined>
  readonly: ValueOrProvider<boolean>
  /** Whether the box is empty if the count is 0: true by default. */
  hideZeroValue: boolean
  minValue: ValueOrProvider<number | null>
  /** The highest count without a warning. Higher counts are allowed. */
  maxValue: ValueOrProvider<number | null | undefined>
  /** The highest allowed count: 100 by default, unlimited with null. */
  absoluteMaxValue: number | null
  step: number
  /** The text to show, in which "{0}" is replaced by the count. */
  outputFormat: string
  /** Called when the popover closes. */
  onSubmit(this: HTMLElement, count: number): void
}>

/** The elements that show the count and its warning. There is one display in the box, and one in the open popover. */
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
  boxDisplay: CountDisplay
  /** All current displays: `boxDisplay`, and that of the popover while it is open. */
  displays: Set<CountDisplay>
}

const { initState, stateOf, hasState } = componentState<Counter>('counterCheck')

const emptyText = '\u00a0'

function newCountDisplay(): CountDisplay {
  const value = div('value', emptyText)
  const warning = div('warning', '!')
  warning.hidden = true
  return { value, warning }
}

const readCount = (element: HTMLElement) => Number.parseInt(element.getAttribute('data-value') ?? '', 10)

function writeCount(element: HTMLElement, requestedCount: number | null): void {
  const { options, boxDisplay } = stateOf(element)
  const { hideZeroValue = true, outputFormat = '{0}' } = options
  const count = limitCount(requestedCount, stateOf(element))
  options.value = count
  if (count === null) element.removeAttribute('data-value')
  else element.setAttribute('data-value', String(count))
  const isEmpty = count === null || (count === 0 && hideZeroValue)
  boxDisplay.value.textContent = isEmpty ? emptyText : format(outputFormat, formatInteger(count))
}

/** Limits a count to the allowed range. If the count is missing and the minimum is above 0, returns the minimum. */
function limitCount(count: number | null, { min, options }: Counter): number | null {
  const { absoluteMaxValue = 100 } = options
  const isTooLow = min != null && (count ?? 0) < min
  const raisedCount = isTooLow ? min : count
  const isTooHigh = raisedCount !== null && absoluteMaxValue !== null && raisedCount > absoluteMaxValue
  return isTooHigh ? absoluteMaxValue : raisedCount
}

/**
 * Shows counts above the minimum in green, and counts above the maximum in red with a warning. The minimum itself is
 * only green if `hideZeroValue` is false.
 */
function updateColours(element: HTMLElement): void {
  const { options, min, max, displays } = stateOf(element)
  const count = readCount(element)
  const isTooHigh = max != null && count > max
  const isAboveMin = min != null && count > min
  const isMinGreen = options.hideZeroValue === false
  const isGreen = !isTooHigh && (isAboveMin || (isMinGreen && count === min))
  for (const { value, warning } of displays) {
    warning.hidden = !isTooHigh
    value.classList.toggle('redColor', isTooHigh)
    value.classList.toggle('greenColor', isGreen)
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
      initState(element, signal => {
        const boxDisplay = newCountDisplay()
        appendUntilAborted(element, signal, boxDisplay.value, boxDisplay.warning)
        const min = typeof minValue === 'function' ? undefined : minValue
        return { signal, options, min, max: undefined, boxDisplay, displays: new Set([boxDisplay]) }
      })
      if (typeof value === 'number') writeCount(element, value)
      loadOptions(element)
    },
  },
  {},
  {
    runInit: 'always',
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

/** Loads the options that can be functions. The user can change the count as soon as all of them are loaded. */
function loadOptions(element: HTMLElement): void {
  const counter = stateOf(element)
  const { signal, options } = counter
  const { readonly = false, maxValue, minValue = 0, value } = options
  loadInSequence(signal, [
    { valueOrProvider: readonly, onLoaded: loadedReadonly => setReadonly(element, loadedReadonly) },
    {
      valueOrProvider: maxValue,
      onLoaded(loadedMax) {
        counter.max = loadedMax
      },
    },
    {
      valueOrProvider: minValue,
      onLoaded(loadedMin) {
        counter.min = loadedMin
      },
    },
    {
      valueOrProvider: value,
      onLoaded(loadedCount) {
        showLoadedCount(element, loadedCount)
        if (!isReadonly(element)) enableCounting(element, signal)
      },
    },
  ])
}

/** Shows the loaded count, unless the user or a script has set another one while the options were loading. */
function showLoadedCount(element: HTMLElement, loadedCount: number | null | undefined): void {
  const { value } = stateOf(element).options
  const wasCountSet = typeof value !== 'function'
  const count = wasCountSet ? value : loadedCount
  if (count !== undefined) writeCount(element, count)
  updateColours(element)
}

function enableCounting(element: HTMLElement, signal: AbortSignal): void {
  makePressable(element)
  element.addEventListener('click', onClick, { signal })
}

function onClick(this: HTMLElement, event: MouseEvent): void {
  event.preventDefault()
  if (isReadonly(this)) return
  const hasCount = !Number.isNaN(readCount(this))
  if (!hasCount) writeCount(this, stateOf(this).min ?? 0)
  openPopover(this, event)
}

function openPopover(element: HTMLElement, click: MouseEvent): void {
  const counter = stateOf(element)
  const display = newCountDisplay()
  const popover = newPopover(element, display)
  counter.displays.add(display)
  element.after(popover)

  const popoverLifetime = new AbortController()
  const closePopover = () => {
    const isAlreadyClosed = popoverLifetime.signal.aborted
    if (isAlreadyClosed) return
    popoverLifetime.abort()
    counter.displays.delete(display)
    submitCount(element, counter)
    removePopover(popover, element)
  }
  counter.signal.addEventListener('abort', closePopover)
  showPopover(popover, closePopover, popoverLifetime.signal)

  placePopover(popover, element, click)
  showCountInPopover(element, display)
  popover.querySelector<HTMLElement>('.additionButton')!.focus({ preventScroll: true })
}

function submitCount(element: HTMLElement, { options }: Counter): void {
  if (typeof options.onSubmit === 'function') options.onSubmit.call(element, readCount(element))
}

function removePopover(popover: HTMLElement, element: HTMLElement): void {
  const hadFocus = popover.contains(document.activeElement)
  popover.remove()
  if (hadFocus) element.focus({ preventScroll: true })
}

/** Creates the popover: the count between the buttons "-" and "+". */
function newPopover(element: HTMLElement, display: CountDisplay): HTMLElement {
  const { step = 1 } = stateOf(element).options
  const newStepButton = (className: string, label: string, change: number) => {
    const button = div(className, label)
    makePressable(button)
    button.addEventListener('click', () => {
      writeCount(element, readCount(element) + change)
      showCountInPopover(element, display)
    })
    return button
  }
  const subtractButton = newStepButton('subtractButton', '-', -step)
  const additionButton = newStepButton('additionButton', '+', step)
  const content = div('content', subtractButton, display.value, display.warning, additionButton)
  const popover = div('counterCheckModal', content)
  popover.setAttribute('data-role', 'counterCheckModal')
  popover.setAttribute('data-role2', 'counterCheckModal')
  // When the user clicks outside an `auto` popover, browsers close it before they raise the `click` event.
  popover.popover = 'auto'
  return popover
}

/** Unlike the box, the popover also shows the count if it is 0. */
function showCountInPopover(element: HTMLElement, display: CountDisplay): void {
  const { outputFormat = '{0}' } = stateOf(element).options
  display.value.textContent = format(outputFormat, readCount(element))
  updateColours(element)
}

/** Shows the popover, and calls `closePopover` when the user presses Escape or clicks outside the popover. */
function showPopover(popover: HTMLElement, closePopover: () => void, signal: AbortSignal): void {
  if (!popover.showPopover) {
    closeOnPressOutsideOrEscape(popover, closePopover, signal)
    return
  }
  popover.addEventListener('beforetoggle', ({ newState }) => {
    if (newState === 'closed') closePopover()
  })
  popover.showPopover()
}

/**
 * Calls `closePopover` when the user presses Escape or anything outside the popover. This is only needed for iPhones
 * before iOS 17: other browsers close popovers themselves.
 */
function closeOnPressOutsideOrEscape(popover: HTMLElement, closePopover: () => void, signal: AbortSignal): void {
  const onPress = ({ target }: Event) => {
    if (!popover.contains(target as Node)) closePopover()
  }
  document.addEventListener('pointerdown', onPress, { capture: true, signal })
  popover.addEventListener('keydown', event => {
    if (event.key !== 'Escape') return
    event.preventDefault()
    closePopover()
  })
}

/**
 * Places the popover where the user has tapped or, if a key has opened it, below the box. Keeps it inside the window.
 */
function placePopover(popover: HTMLElement, element: HTMLElement, click: MouseEvent): void {
  const isOpenedByKey = click.detail === 0
  const box = element.getBoundingClientRect()
  const x = isOpenedByKey ? box.left : click.clientX
  const y = isOpenedByKey ? box.bottom : click.clientY
  const { offsetWidth: width, offsetHeight: height } = popover
  const { clientWidth: windowWidth, clientHeight: windowHeight } = document.documentElement
  const left = x + width >= windowWidth ? x - width : x
  const top = y + height >= windowHeight ? y - height : y
  popover.style.left = `${Math.max(0, left)}px`
  popover.style.top = `${Math.max(0, top)}px`
}
