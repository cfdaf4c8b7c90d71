/**
 * A field for a day, a month, or a day with its time, with the browser's own date picker. The component's value is the
 * timestamp that was written last. When the user has picked a date, callers read it from the field and write it back.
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

interface DateForm {
  /** The supported types of field. Any other type becomes `date`. */
  displays: DateDisplay[]
}

const dateForm = () =>
  formAt<DateForm>(
    {
      '1.22': { displays: ['date'] },
      '1.26': { displays: ['date', 'month'] },
      '2.4': { displays: ['date', 'month', 'datetime-local'] },
    },
    framework,
  )

interface DateState {
  timestamp?: Timestamp | undefined
}

const { startLifetimeOnce } = componentState<DateState>('inputDate')
const dateState = (field: HTMLElement) => startLifetimeOnce(field, () => ({}))

const readTimestamp = (field: HTMLElement) => dateState(field).timestamp

function writeTimestamp(field: HTMLElement, timestamp: Timestamp | null): void {
  const text = toDateFieldValue(timestamp, field.getAttribute('type'))
  const isValid = text !== ''
  dateState(field).timestamp = isValid ? timestamp! : undefined
  ;(field as HTMLInputElement).value = text
}

export const inputDate = registerComponent(
  'inputDate',
  {
    init(element, { display = element.getAttribute('type') as DateDisplay, ...options }: InputDateOptions = {}) {
      const field = element as HTMLInputElement
      setUpField(field, 'inputDate', options)
      field.setAttribute('type', dateForm().displays.includes(display) ? display : 'date')
      const isPlainTextField = field.type === 'text'
      if (isPlainTextField) field.placeholder = locale.msgMobileCommon.monthFormatValue
      field.addEventListener('keydown', openPickerByKey)
      field.addEventListener('click', openPicker)
      field.addEventListener('focus', startTyping)
      field.addEventListener('change', delayChange, { capture: true })
      field.addEventListener('blur', reportTypedChange)
      if (options.value) writeTimestamp(field, options.value)
    },
  },
  {},
  { setUp: 'always', destroy: false, values: { value: { read: readTimestamp, write: writeTimestamp } } },
)

export const newInputDate = factoryFor<InputDateOptions>(inputDate, 'input')

/** Whether the browser has a picker for the field. Browsers without month fields only have one for days. */
const hasPicker = ({ type }: HTMLInputElement) => type === 'date' || supportsMonthFields()

function supportsMonthFields(): boolean {
  const field = document.createElement('input')
  field.type = 'month'
  return field.type === 'month'
}

/** Opens the picker with Enter or Space. Tab and Escape leave the field, and all other keys are ignored. */
function openPickerByKey(this: HTMLInputElement, event: KeyboardEvent): void {
  const leavesField = event.key === 'Tab' || event.key === 'Escape'
  if (leavesField || !hasPicker(this)) return
  event.preventDefault()
  if (event.key === 'Enter' || event.key === ' ') openPicker.call(this, event)
}

function openPicker(this: HTMLInputElement, event: Event): void {
  if (!hasPicker(this)) return
  // Otherwise, a click on Firefox's own button in the field would close the picker again.
  event.preventDefault()
  try {
    this.showPicker()
  } catch {
    // Browsers refuse to open the picker for a click that a script has made.
  }
}

/**
 * Whether the user has changed the date in a field without a picker. There, browsers raise `change` for each typed
 * digit of the year (2, 20, 202, 2027). Callers save the date on `change`, so it is delayed until the user leaves the
 * field.
 */
const hasTypedChange = new WeakMap<HTMLElement, boolean>()

function startTyping(this: HTMLInputElement): void {
  if (this.type === 'datetime-local' && !hasPicker(this)) hasTypedChange.set(this, false)
}

function delayChange(this: HTMLElement, event: Event): void {
  if (!hasTypedChange.has(this)) return
  event.stopImmediatePropagation()
  hasTypedChange.set(this, true)
}

function reportTypedChange(this: HTMLElement): void {
  const hasChanged = hasTypedChange.get(this)
  hasTypedChange.delete(this)
  if (hasChanged) this.dispatchEvent(new Event('change', { bubbles: true }))
}
