/** A length of time, set in steps of some minutes or chosen from a list of half hours. */
import './timerCheck.css'
import { registerComponent } from '../../core/component.ts'
import { componentState } from '../../core/componentState.ts'
import { formatTimeLength } from '../../core/format/durations.ts'
import { framework } from '../../core/framework.ts'
import { locale } from '../../core/locale.ts'
import { mergeOptions } from '../../core/options.ts'
import { formAt } from '../../core/versions.ts'
import { addClasses, div, factoryFor, type Options } from '../elements.ts'
import { makePressable } from '../pressable.ts'
import { appendUntilLifeEnds } from './appendUntilLifeEnds.ts'

/** Lengths are in milliseconds. */
export type TimerCheckOptions = Options<{
  id: string
  styleClass: string
  /** Follows what the user sets. */
  value: number | null
  /** With null this end is open. */
  minValue: number | null
  maxValue: number | null
  step: number
  /** Hears of the length that the user has set, once for several quick changes. */
  onSubmit(length: number): void
  /** Since framework 2.1. */
  readonly: boolean
}>

const minute = 60_000
const hour = 60 * minute
/** So long the user has for the next change. */
const patience = 500

const formNow = () =>
  formAt<{ longest: number; knowsReadonly: boolean }>(
    {
      '1.36': { longest: 12 * hour, knowsReadonly: false },
      '2.1': { knowsReadonly: true },
      '2.5': { longest: 24 * hour },
    },
    framework,
  )

interface Timer {
  options: TimerCheckOptions & { minValue: number | null; maxValue: number | null }
  shown: HTMLElement
  subtract: HTMLElement
  add: HTMLElement
  list: HTMLSelectElement
}

const { startLife, stateOf, hasState } = componentState<Timer>('timerCheck')

const lengthText = (length: number) => formatTimeLength(length) ?? ''

const timerValue = {
  read: (element: HTMLElement) => Number.parseInt(element.getAttribute('data-value') ?? '', 10) || 0,
  write(element: HTMLElement, length: number | null) {
    const { options, shown, subtract, add, list } = stateOf(element)
    const { minValue, maxValue } = options
    const clamped = Math.min(Math.max(length ?? 0, minValue ?? -Infinity), maxValue ?? Infinity)
    options.value = clamped
    subtract.classList.toggle('disabled', clamped === minValue)
    add.classList.toggle('disabled', clamped === maxValue)
    element.setAttribute('data-value', String(clamped))
    shown.textContent = clamped === 0 ? '\u00a0' : lengthText(clamped)
    // The list tells of no choice that it shows already.
    list.value = String(clamped)
  },
}

export const timerCheck = registerComponent(
  'timerCheck',
  {
    init(element, given: TimerCheckOptions = {}) {
      const { longest, knowsReadonly } = formNow()
      const former = hasState(element) ? stateOf(element).options : { minValue: 0, maxValue: longest }
      const options = mergeOptions(former, given)
      if (options.id) element.id = options.id
      element.setAttribute('data-role', 'timerCheck')
      addClasses(element, options.styleClass)
      const isReadonly = knowsReadonly && options.readonly === true
      element.classList.toggle('disabled', isReadonly)
      startLife(element, life => build(element, options, isReadonly, life))
      if (options.value == null) element.removeAttribute('data-value')
      else timerValue.write(element, options.value)
    },
  },
  {},
  {
    setUp: 'always',
    takesNull: ['value', 'minValue', 'maxValue', 'readonly', 'onSubmit'],
    destroy: false,
    values: { value: timerValue },
  },
)

export const newTimerCheck = factoryFor<TimerCheckOptions>(timerCheck)

function build(element: HTMLElement, options: Timer['options'], isReadonly: boolean, life: AbortSignal): Timer {
  const { step = 5 * minute, minValue, maxValue, onSubmit } = options
  const shown = div('value', '\u00a0')
  const list = document.createElement('select')
  list.className = 'hiddenSelect'
  list.setAttribute('aria-label', locale.msgMobileCommon.screenReader.duration)
  list.disabled = isReadonly
  const longest = maxValue ?? formNow().longest
  for (let length = (minValue ?? 0) + hour / 2; length <= longest; length += hour / 2) {
    list.append(new Option(lengthText(length), String(length)))
  }
  list.selectedIndex = -1

  let waiting: ReturnType<typeof setTimeout> | undefined
  const report = () => {
    waiting = undefined
    if (typeof onSubmit === 'function') onSubmit(timerValue.read(element))
  }
  const reportSoon = () => {
    clearTimeout(waiting)
    waiting = setTimeout(report, patience)
  }
  // Whoever takes the widget away gets what was set in it.
  life.addEventListener('abort', () => {
    if (waiting === undefined) return
    clearTimeout(waiting)
    report()
  })

  const newStep = (className: string, sign: string, change: number) => {
    const box = div(`${className} box`, sign)
    if (isReadonly) return box
    makePressable(box)
    box.addEventListener('click', () => {
      const before = timerValue.read(element)
      timerValue.write(element, before + change)
      const after = timerValue.read(element)
      shown.textContent = lengthText(after)
      if (after !== before) reportSoon()
    })
    return box
  }
  list.addEventListener('change', () => {
    timerValue.write(element, Number(list.value))
    reportSoon()
  })
  const subtract = newStep('subtractButton', '-', -step)
  const add = newStep('additionButton', '+', step)
  const container = div('timerCheckContainer', subtract, div('valueContainer box', shown, list), add)
  container.setAttribute('data-role', 'timerCheckModal')
  appendUntilLifeEnds(element, life, container)
  return { options, shown, subtract, add, list }
}
