/**
 * A day, a month, or a day with its time, chosen in the browser's own picker. The value is a point in time in milliseconds
 * since 1970, and the one that was written last: callers read what was picked from the field, and write it back.
 */
import { registerComponent } from '../../core/component.ts'
import { componentState } from '../../core/componentState.ts'
import { framework } from '../../core/framework.ts'
import { locale } from '../../core/locale.ts'
import { formAt } from '../../core/versions.ts'
import { factoryFor, type Options } from '../elements.ts'
import { type DateDisplay, type Timestamp, toDateFieldValue } from './dateFieldValue.ts'
import { type FieldOptions, setUpField } from './field.ts'

export type InputDateOptions = FieldOptions & Options<{ value: Timestamp; display: DateDisplay }>

const knownDisplays = () =>
  formAt<{ displays: DateDisplay[] }>(
    {
      '1.22': { displays: ['date'] },
      '1.26': { displays: ['date', 'month'] },
      '2.4': { displays: ['date', 'month', 'datetime-local'] },
    },
    framework,
  ).displays

const { startLifeOnce } = componentState<{ time?: Timestamp | undefined }>('inputDate')
const writtenTo = (field: HTMLElement) => startLifeOnce(field, () => ({}))

const dateValue = {
  read: (field: HTMLElement) => writtenTo(field).time,
  write(field: HTMLElement, time: Timestamp | null) {
    const text = toDateFieldValue(time, field.getAttribute('type'))
    writtenTo(field).time = text === '' ? undefined : time!
    ;(field as HTMLInputElement).value = text
  },
}

export const inputDate = registerComponent(
  'inputDate',
  {
    init(element, { display = element.getAttribute('type') as DateDisplay, ...options }: InputDateOptions = {}) {
      const field = element as HTMLInputElement
      setUpField(field, 'inputDate', options)
      field.setAttribute('type', knownDisplays().includes(display) ? display : 'date')
      if (field.type === 'text') field.placeholder = locale.msgMobileCommon.monthFormatValue
      field.addEventListener('keydown', pickByKey)
      field.addEventListener('click', openPicker)
      field.addEventListener('focus', enterField)
      field.addEventListener('change', holdChange, { capture: true })
      field.addEventListener('blur', leaveField)
      if (options.value) dateValue.write(field, options.value)
    },
  },
  {},
  { setUp: 'always', destroy: false, values: { value: dateValue } },
)

export const newInputDate = factoryFor<InputDateOptions>(inputDate, 'input')

/** Browsers without a field for a month have pickers for a plain date alone: people type the rest. */
const isPicked = ({ type }: HTMLInputElement) => type === 'date' || hasFieldForMonth()
const hasFieldForMonth = () => Object.assign(document.createElement('input'), { type: 'month' }).type === 'month'

/** A date is chosen, not typed. Keys lead into the picker and out of the field. */
function pickByKey(this: HTMLInputElement, event: KeyboardEvent): void {
  if (event.key === 'Tab' || event.key === 'Escape' || !isPicked(this)) return
  event.preventDefault()
  if (event.key === 'Enter' || event.key === ' ') openPicker.call(this, event)
}

function openPicker(this: HTMLInputElement, event: Event): void {
  if (!isPicked(this)) return
  // Firefox's own button would close what has just opened.
  event.preventDefault()
  try {
    this.showPicker()
  } catch {
    // Browsers open it for a user's own tap or key alone. What else clicks the field has lost nothing.
  }
}

/**
 * Whether the date has changed that is being typed. Each digit makes another one, in the year 2, 20 and 202: whoever saves
 * it hears of the last one alone.
 */
const hasChanged = new WeakMap<HTMLElement, boolean>()

function enterField(this: HTMLInputElement): void {
  if (this.type === 'datetime-local' && !isPicked(this)) hasChanged.set(this, false)
}

function holdChange(this: HTMLElement, event: Event): void {
  if (!hasChanged.has(this)) return
  event.stopImmediatePropagation()
  hasChanged.set(this, true)
}

function leaveField(this: HTMLElement): void {
  const isNew = hasChanged.get(this)
  hasChanged.delete(this)
  if (isNew) this.dispatchEvent(new Event('change', { bubbles: true }))
}
