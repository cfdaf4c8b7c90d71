/** A slider for a whole number between two limits. */
import './slider.css'
import { registerComponent } from '../../core/component.ts'
import { componentState } from '../../core/componentState.ts'
import { format } from '../../core/format/text.ts'
import { mergeOptions } from '../../core/options.ts'
import { addClasses, div, factoryFor, type Options } from '../elements.ts'
import { appendUntilAborted } from './appendUntilAborted.ts'
import { loadInSequence, type ValueOrProvider } from './providedOptions.ts'
import { isReadonly, setReadonly } from './readonlyAttribute.ts'

export type SliderOptions = Options<{
  id: string
  styleClass: string
  /** The text to show, in which "{0}" is replaced by the number. */
  label: string
  /** The current number. This option is updated when the user or a script changes the number. */
  value: ValueOrProvider<number | null | undefined>
  readonly: ValueOrProvider<boolean>
  /**
   * The lowest number: 0 by default, unlimited with null. If this is a function, there is no limit until the function
   * has provided it. The same applies to `maxValue`.
   */
  minValue: ValueOrProvider<number | null>
  /** The highest number: 100 by default, unlimited with null. */
  maxValue: ValueOrProvider<number | null>
  /** Called when the user releases the slider. */
  onSubmit(this: HTMLElement, value: number): void
}>

interface Slider {
  signal: AbortSignal
  options: SliderOptions
  label: HTMLElement
  rangeInput: HTMLInputElement
  /** The texts that show the limits. If a limit is missing, its text is empty. */
  limitLabels: { min: HTMLElement; max: HTMLElement }
}

const { initState, stateOf, hasState } = componentState<Slider>('slider')

const readValue = (element: HTMLElement) => Number.parseInt(element.getAttribute('data-value') ?? '', 10)

function writeValue(element: HTMLElement, value: number | null): void {
  const { label, rangeInput, options } = stateOf(element)
  if (value === null) {
    options.value = null
    element.removeAttribute('data-value')
    label.textContent = ''
  } else {
    extendUnlimitedRange(stateOf(element), value)
    rangeInput.value = String(value)
    // `rangeInput.value` can differ from the given value: the browser has rounded it, and limited it to the range.
    const acceptedValue = rangeInput.value
    options.value = Number(acceptedValue)
    element.setAttribute('data-value', acceptedValue)
    label.textContent = format(options.label ?? 'UNSET LABEL: {0}', acceptedValue)
  }
  rangeInput.setAttribute('aria-valuetext', label.textContent)
}

/**
 * Extends the range of the native input so that it contains the value, except where the slider has a limit. The native
 * input always has a minimum and a maximum, even if the slider has none.
 */
function extendUnlimitedRange({ rangeInput, limitLabels }: Slider, value: number): void {
  const hasMinLimit = limitLabels.min.textContent !== ''
  const hasMaxLimit = limitLabels.max.textContent !== ''
  if (!hasMinLimit) rangeInput.min = String(Math.min(Number(rangeInput.min), Math.floor(value)))
  if (!hasMaxLimit) rangeInput.max = String(Math.max(Number(rangeInput.max), Math.ceil(value)))
}

function setLimit(element: HTMLElement, end: 'min' | 'max', limit: number | null): void {
  if (limit == null) return
  const { rangeInput, limitLabels } = stateOf(element)
  rangeInput[end] = String(limit)
  limitLabels[end].textContent = String(limit)
}

export const slider = registerComponent(
  'slider',
  {
    init(element, newOptions: SliderOptions = {}) {
      const options = mergeOptions(hasState(element) ? stateOf(element).options : {}, newOptions)
      const { id, styleClass, value, minValue = 0, maxValue = 100 } = options
      if (id) element.id = id
      element.setAttribute('data-role', 'slider')
      addClasses(element, styleClass)
      initState(element, signal => buildSlider(element, options, signal))
      if (typeof minValue === 'number') setLimit(element, 'min', minValue)
      if (typeof maxValue === 'number') setLimit(element, 'max', maxValue)
      if (typeof value === 'number') writeValue(element, value)
      loadOptions(element)
    },
  },
  {},
  {
    runInit: 'always',
    nullableOptions: ['value', 'minValue', 'maxValue', 'onSubmit'],
    destroy: false,
    values: { value: { read: readValue, write: writeValue } },
  },
)

export const newSlider = factoryFor<SliderOptions>(slider)

function buildSlider(element: HTMLElement, options: SliderOptions, signal: AbortSignal): Slider {
  const rangeInput = document.createElement('input')
  rangeInput.type = 'range'
  rangeInput.className = 'sliderLine'
  rangeInput.min = '0'
  rangeInput.max = '100'
  rangeInput.setAttribute('aria-label', format(options.label ?? '', '').trim())
  rangeInput.addEventListener('input', () => writeValue(element, Number(rangeInput.value)))
  rangeInput.addEventListener('change', () => {
    if (typeof options.onSubmit === 'function') options.onSubmit.call(element, readValue(element))
  })
  const label = div('label')
  const limitLabels = { min: div('minValueLabel'), max: div('maxValueLabel') }
  const container = div('sliderContainer', rangeInput)
  appendUntilAborted(element, signal, label, container, limitLabels.min, limitLabels.max)
  return { signal, options, label, rangeInput, limitLabels }
}

/** Loads the options that can be functions, and applies each as soon as it is loaded. */
function loadOptions(element: HTMLElement): void {
  const { signal, options, rangeInput } = stateOf(element)
  const { readonly = false, maxValue = 100, minValue = 0, value } = options
  loadInSequence(signal, [
    {
      valueOrProvider: readonly,
      onLoaded(loadedReadonly) {
        setReadonly(element, loadedReadonly)
        rangeInput.disabled = isReadonly(element)
      },
    },
    { valueOrProvider: maxValue, onLoaded: loadedMax => setLimit(element, 'max', loadedMax) },
    { valueOrProvider: minValue, onLoaded: loadedMin => setLimit(element, 'min', loadedMin) },
    { valueOrProvider: value, onLoaded: loadedValue => showLoadedValue(element, loadedValue) },
  ])
}

/** Shows the loaded number, unless the user or a script has set another one while the options were loading. */
function showLoadedValue(element: HTMLElement, loadedValue: number | null | undefined): void {
  const { value: currentValue } = stateOf(element).options
  const wasValueSet = typeof currentValue !== 'function'
  const value = wasValueSet ? currentValue : loadedValue
  if (value !== undefined) writeValue(element, value)
}
