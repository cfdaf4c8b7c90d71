/** A whole number between two ends, chosen by dragging along a line. */
import './slider.css'
import { registerComponent } from '../../core/component.ts'
import { componentState } from '../../core/componentState.ts'
import { format } from '../../core/format/text.ts'
import { mergeOptions } from '../../core/options.ts'
import { addClasses, div, factoryFor, type Options } from '../elements.ts'
import { appendUntilLifeEnds } from './appendUntilLifeEnds.ts'
import {
  isReadonly,
  loadInSequence,
  optionLoader,
  setReadonly,
  type ValueOrProvider,
  valueAfterLoading,
} from './optionProviders.ts'

export type SliderOptions = Options<{
  id: string
  styleClass: string
  /** "{0}" stands for the number. */
  label: string
  /** Follows what the user chooses. */
  value: ValueOrProvider<number | null | undefined>
  readonly: ValueOrProvider<boolean>
  /** With null this end is open, as either is until its answer comes. */
  minValue: ValueOrProvider<number | null>
  maxValue: ValueOrProvider<number | null>
  /** Hears of the number when the user lets go. */
  onSubmit(this: HTMLElement, value: number): void
}>

interface Slider {
  life: AbortSignal
  options: SliderOptions
  label: HTMLElement
  line: HTMLInputElement
  ends: { min: HTMLElement; max: HTMLElement }
}

const { startLife, stateOf, hasState } = componentState<Slider>('slider')

const sliderValue = {
  read: (element: HTMLElement) => Number.parseInt(element.getAttribute('data-value') ?? '', 10),
  write(element: HTMLElement, value: number | null) {
    const { label, line, ends, options } = stateOf(element)
    if (value !== null) {
      // An open end has no label. The browser's line has one there all the same, which gives way.
      if (!ends.min.textContent) line.min = String(Math.min(Number(line.min), Math.floor(value)))
      if (!ends.max.textContent) line.max = String(Math.max(Number(line.max), Math.ceil(value)))
      line.value = String(value)
    }
    // The line keeps to its ends, and to whole numbers.
    const shown = value === null ? '' : line.value
    options.value = value === null ? null : Number(shown)
    if (value === null) element.removeAttribute('data-value')
    else element.setAttribute('data-value', shown)
    label.textContent = shown && format(options.label ?? 'UNSET LABEL: {0}', shown)
    line.setAttribute('aria-valuetext', label.textContent)
  },
}

export const slider = registerComponent(
  'slider',
  {
    init(element, given: SliderOptions = {}) {
      const options = mergeOptions(hasState(element) ? stateOf(element).options : {}, given)
      const { id, styleClass, value, readonly = false, minValue = 0, maxValue = 100 } = options
      if (id) element.id = id
      element.setAttribute('data-role', 'slider')
      addClasses(element, styleClass)
      const { life } = startLife(element, life => build(element, options, life))
      const limit = (end: 'min' | 'max') => (value: number | null) => {
        if (value == null) return
        const { line, ends } = stateOf(element)
        line[end] = String(value)
        ends[end].textContent = String(value)
      }
      if (typeof minValue === 'number') limit('min')(minValue)
      if (typeof maxValue === 'number') limit('max')(maxValue)
      if (typeof value === 'number') sliderValue.write(element, value)
      loadInSequence([
        optionLoader(life, readonly, answer => {
          setReadonly(element, answer)
          stateOf(element).line.disabled = isReadonly(element)
        }),
        optionLoader(life, maxValue, limit('max')),
        optionLoader(life, minValue, limit('min')),
        optionLoader(life, value, answer => {
          const newest = valueAfterLoading(options, value, answer)
          if (newest !== undefined) sliderValue.write(element, newest)
        }),
      ])
    },
  },
  {},
  {
    setUp: 'always',
    takesNull: ['value', 'minValue', 'maxValue', 'onSubmit'],
    destroy: false,
    values: { value: sliderValue },
  },
)

export const newSlider = factoryFor<SliderOptions>(slider)

function build(element: HTMLElement, options: SliderOptions, life: AbortSignal): Slider {
  const line = document.createElement('input')
  line.type = 'range'
  line.className = 'sliderLine'
  line.min = '0'
  line.max = '100'
  line.addEventListener('input', () => sliderValue.write(element, Number(line.value)))
  line.addEventListener('change', () => {
    if (typeof options.onSubmit === 'function') options.onSubmit.call(element, sliderValue.read(element))
  })
  line.setAttribute('aria-label', format(options.label ?? '', '').trim())
  const label = div('label')
  const ends = { min: div('minValueLabel'), max: div('maxValueLabel') }
  appendUntilLifeEnds(element, life, label, div('sliderContainer', line), ends.min, ends.max)
  return { life, options, label, line, ends }
}
