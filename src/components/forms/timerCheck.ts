/**
 * Lets the user set a duration. The buttons "-" and "+" change it by a few minutes, and a tap on the duration opens a
 * list of half hours.
 */
import './timerCheck.css'
import { registerComponent } from '../../core/component.ts'
import { componentState } from '../../core/componentState.ts'
import { formatTimeLength } from '../../core/format/durations.ts'
import { framework } from '../../core/framework.ts'
import { locale } from '../../core/locale.ts'
import { mergeOptions } from '../../core/options.ts'
import { behaviourAt } from '../../core/versions.ts'
import { addClasses, div, factoryFor, type Options } from '../elements.ts'
import { makePressable } from '../pressable.ts'
import { appendUntilAborted } from './appendUntilAborted.ts'

/** The options of a timer. All durations are in milliseconds. */
export type TimerCheckOptions = Options<{
  id: string
  styleClass: string
  /** The duration. This option is updated when the user or a script changes the duration. */
  value: number | null
  /** The shortest duration: 0 by default, unlimited with null. */
  minValue: number | null
  /** The longest duration: 12 or 24 hours by default (see `maxDuration`), unlimited with null. */
  maxValue: number | null
  step: number
  /** Called when the user has changed the duration. Several quick changes cause only one call. */
  onSubmit(duration: number): void
  /** Whether the user can't change the duration. Ignored before framework 2.1. */
  readonly: boolean
}>

const minute = 60_000
const hour = 60 * minute
const halfHour = 30 * minute
/** The milliseconds between the last change and the call of `onSubmit`. */
const submitDelay = 500

interface TimerBehaviour {
  /** The longest duration, unless the option `maxValue` is given. */
  maxDuration: number
  supportsReadonly: boolean
}

const timerBehaviour = () =>
  behaviourAt<TimerBehaviour>(
    {
      '1.36': { maxDuration: 12 * hour, supportsReadonly: false },
      '2.1': { supportsReadonly: true },
      '2.5': { maxDuration: 24 * hour },
    },
    framework,
  )

interface Timer {
  options: TimerCheckOptions & { minValue: number | null; maxValue: number | null }
  valueLabel: HTMLElement
  subtractButton: HTMLElement
  additionButton: HTMLElement
  durationSelect: HTMLSelectElement
}

const { initState, stateOf, hasState } = componentState<Timer>('timerCheck')

const formatDuration = (duration: number) => formatTimeLength(duration) ?? ''

const readDuration = (element: HTMLElement) => Number.parseInt(element.getAttribute('data-value') ?? '', 10) || 0

function writeDuration(element: HTMLElement, requestedDuration: number | null): void {
  const { options, valueLabel, subtractButton, additionButton, durationSelect } = stateOf(element)
  const { minValue, maxValue } = options
  const duration = Math.min(Math.max(requestedDuration ?? 0, minValue ?? -Infinity), maxValue ?? Infinity)
  options.value = duration
  subtractButton.classList.toggle('disabled', duration === minValue)
  additionButton.classList.toggle('disabled', duration === maxValue)
  element.setAttribute('data-value', String(duration))
  valueLabel.textContent = duration === 0 ? '\u00a0' : formatDuration(duration)
  // The list must always show the current duration: browsers raise no `change` if an option is already selected.
  durationSelect.value = String(duration)
}

export const timerCheck = registerComponent(
  'timerCheck',
  {
    init(element, newOptions: TimerCheckOptions = {}) {
      const { maxDuration, supportsReadonly } = timerBehaviour()
      const earlierOptions = hasState(element) ? stateOf(element).options : { minValue: 0, maxValue: maxDuration }
      const options = mergeOptions(earlierOptions, newOptions)
      if (options.id) element.id = options.id
      element.setAttribute('data-role', 'timerCheck')
      addClasses(element, options.styleClass)
      const isReadonly = supportsReadonly && options.readonly === true
      element.classList.toggle('disabled', isReadonly)
      initState(element, signal => buildTimer(element, options, isReadonly, signal))
      if (options.value == null) element.removeAttribute('data-value')
      else writeDuration(element, options.value)
    },
  },
  {},
  {
    runInit: 'always',
    nullableOptions: ['value', 'minValue', 'maxValue', 'readonly', 'onSubmit'],
    destroy: false,
    values: { value: { read: readDuration, write: writeDuration } },
  },
)

export const newTimerCheck = factoryFor<TimerCheckOptions>(timerCheck)

function buildTimer(element: HTMLElement, options: Timer['options'], isReadonly: boolean, signal: AbortSignal): Timer {
  const { step = 5 * minute, onSubmit } = options
  const valueLabel = div('value', '\u00a0')
  const submitSoon = debounce(signal, () => {
    if (typeof onSubmit === 'function') onSubmit(readDuration(element))
  })
  const changeAndSubmit = (change: number) => {
    const hasChanged = changeDuration(element, change)
    if (hasChanged) submitSoon()
  }
  const subtractButton = newStepButton('subtractButton', '-', isReadonly, () => changeAndSubmit(-step))
  const additionButton = newStepButton('additionButton', '+', isReadonly, () => changeAndSubmit(step))
  const durationSelect = newDurationSelect(options)
  durationSelect.disabled = isReadonly
  durationSelect.addEventListener('change', () => {
    writeDuration(element, Number(durationSelect.value))
    submitSoon()
  })
  const valueContainer = div('valueContainer box', valueLabel, durationSelect)
  const container = div('timerCheckContainer', subtractButton, valueContainer, additionButton)
  container.setAttribute('data-role', 'timerCheckModal')
  appendUntilAborted(element, signal, container)
  return { options, valueLabel, subtractButton, additionButton, durationSelect }
}

/** Changes the duration as far as the limits allow. Returns whether the duration has changed. */
function changeDuration(element: HTMLElement, change: number): boolean {
  const durationBefore = readDuration(element)
  writeDuration(element, durationBefore + change)
  const duration = readDuration(element)
  // `writeDuration` shows nothing if the duration is 0. After a tap on a button, the user expects to see the 0.
  stateOf(element).valueLabel.textContent = formatDuration(duration)
  return duration !== durationBefore
}

/**
 * Returns a function that calls `submit` after `submitDelay`. Each call of the function restarts the delay. If `signal`
 * is aborted during the delay, `submit` is called immediately, so that the change isn't lost.
 */
function debounce(signal: AbortSignal, submit: () => void): () => void {
  let pendingTimeout: ReturnType<typeof setTimeout> | undefined
  const submitNow = () => {
    clearTimeout(pendingTimeout)
    pendingTimeout = undefined
    submit()
  }
  signal.addEventListener('abort', () => {
    if (pendingTimeout !== undefined) submitNow()
  })
  return () => {
    clearTimeout(pendingTimeout)
    pendingTimeout = setTimeout(submitNow, submitDelay)
  }
}

function newStepButton(className: string, label: string, isReadonly: boolean, onClick: () => void): HTMLElement {
  const button = div(`${className} box`, label)
  if (isReadonly) return button
  makePressable(button)
  button.addEventListener('click', onClick)
  return button
}

/** Creates a `<select>` with all half hours in the allowed range. At first, nothing is selected. */
function newDurationSelect({ minValue, maxValue }: Timer['options']): HTMLSelectElement {
  const select = document.createElement('select')
  select.className = 'hiddenSelect'
  select.setAttribute('aria-label', locale.msgMobileCommon.screenReader.duration)
  const maxDuration = maxValue ?? timerBehaviour().maxDuration
  for (let duration = (minValue ?? 0) + halfHour; duration <= maxDuration; duration += halfHour) {
    select.append(new Option(formatDuration(duration), String(duration)))
  }
  select.selectedIndex = -1
  return select
}
