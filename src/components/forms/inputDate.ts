/**
 * A field for a day, a month, or a day with its time, with the browser's own date picker. The component's `value` is
 * the timestamp that was last written. When the user picks a date, `value` doesn't change until the caller has read the
 * date from the field and written it back.
 */
import { registerComponent } from '../../core/component.ts'
import { componentState } from '../../core/componentState.ts'
import { framework } from '../../core/framework.ts'
import { locale } from '../../core/locale.ts'
import { behaviourAt } from '../../core/versions.ts'
import { factoryFor, type Options } from '../elements.ts'
import { type DateDisplay, type Timestamp, toDateFieldValue } from './dateFieldValue.ts'
import { type FieldOptions, setUpField } from './field.ts'

export type InputDateOptions = FieldOptions & Options<{ value: Timestamp; display: DateDisplay }>

interface DateBehaviour {
  /** The supported values of the option `display`. Any other value counts as `date`. */
  supportedDisplays: DateDisplay[]
}

const dateBehaviour = () =>
  behaviourAt<DateBehaviour>(
    {
      '1.22': { supportedDisplays: ['date'] },
      '1.26': { supportedDisplays: ['date', 'month'] },
      '2.4': { supportedDisplays: ['date', 'month', 'datetime-local'] },
    },
    framework,
  )

interface DateState {
  timestamp?: Timestamp | undefined
}

const { getOrInitState } = componentState<DateState>('inputDate')
const dateState = (field: HTMLElement) => getOrInitState(field, () => ({}))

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
      field.setAttribute('type', dateBehaviour().supportedDisplays.includes(display) ? display : 'date')
      const isPlainTextField = field.type === 'text'
      if (isPlainTextField) field.placeholder = locale.msgMobileCommon.monthFormatValue
      field.addEventListener('keydown', openPickerByKey)
      field.addEventListener('click', openPicker)
      field.addEventListener('focus', startDelayingChange)
      field.addEventListener('change', delayChange, { capture: true })
      field.addEventListener('blur', raiseDelayedChange)
      if (options.value) writeTimestamp(field, options.value)
    },
  },
  {},
  { runInit: 'always', destroy: false, values: { value: { read: readTimestamp, write: writeTimestamp } } },
)

export const newInputDate = factoryFor<InputDateOptions>(inputDate, 'input')

/**
 * Whether the browser has a picker for this type of field. Browsers without month fields only have a picker for days.
 */
const hasPicker = ({ type }: HTMLInputElement) => type === 'date' || supportsMonthFields()

function supportsMonthFields(): boolean {
  const field = document.createElement('input')
  field.type = 'month'
  return field.type === 'month'
}

/** If the browser has a picker, users can't type in the field: they open the picker with Enter or Space. */
function openPickerByKey(this: HTMLInputElement, event: KeyboardEvent): void {
  const leavesField = event.key === 'Tab' || event.key === 'Escape'
  if (leavesField || !hasPicker(this)) return
  event.preventDefault()
  if (event.key === 'Enter' || event.key === ' ') openPicker.call(this, event)
}

function openPicker(this: HTMLInputElement, event: Event): void {
  if (!hasPicker(this)) return
  // In Firefox, the default action of a click on the button in the field would close the picker again.
  event.preventDefault()
  try {
    this.showPicker()
  } catch {
    // `showPicker` throws an error if a script has caused the click.
  }
}

/**
 * The fields in which `change` is currently delayed, and whether the user has changed them. In fields without a picker,
 * browsers raise `change` for each typed digit of the year (2, 20, 202, 2027). Callers save the date on `change`, so
 * the event is delayed until the user leaves the field.
 */
const hasDelayedChange = new WeakMap<HTMLElement, boolean>()

function startDelayingChange(this: HTMLInputElement): void {
  if (this.type === 'datetime-local' && !hasPicker(this)) hasDelayedChange.set(this, false)
}

function delayChange(this: HTMLElement, event: Event): void {
  if (!hasDelayedChange.has(this)) return
  event.stopImmediatePropagation()
  hasDelayedChange.set(this, true)
}

function raiseDelayedChange(this: HTMLElement): void {
  const hasChanged = hasDelayedChange.get(this)
  hasDelayedChange.delete(this)
  if (hasChanged) this.dispatchEvent(new Event('change', { bubbles: true }))
}
