/**
 * A number field. Native number fields only accept digits with a decimal point. This component also accepts numbers
 * that the user types or pastes in the notation of a language, such as "1 234,5". Its value is a string.
 */
import { registerComponent } from '../../core/component.ts'
import { framework } from '../../core/framework.ts'
import { locale } from '../../core/locale.ts'
import { behaviourAt } from '../../core/versions.ts'
import { factoryFor, type Options } from '../elements.ts'
import { type FieldOptions, setUpField } from './field.ts'
import { fieldValue } from './inputText.ts'

export type InputNumberOptions = FieldOptions &
  Options<{
    value: number | string
    /** The interval between the allowed numbers, or "any" to allow all decimal fractions. */
    step: number | string
    /** The attribute `pattern` of the field. Ignored before framework 1.35. */
    pattern: string
  }>

const digitsPattern = '[0-9]*'

interface NumberBehaviour {
  /** The attribute `pattern` of the field: none, one that allows only digits, or the one in the option `pattern`. */
  patternSource: 'none' | 'digits' | 'option'
}

const numberBehaviour = () =>
  behaviourAt<NumberBehaviour>(
    { '1.22': { patternSource: 'none' }, '1.23': { patternSource: 'digits' }, '1.35': { patternSource: 'option' } },
    framework,
  )

export const inputNumber = registerComponent(
  'inputNumber',
  {
    init(field, { step = field.getAttribute('step') ?? 1, ...options }: InputNumberOptions = {}) {
      setUpField(field, 'inputNumber', options)
      field.setAttribute('data-integertype', String(step !== 'any'))
      field.setAttribute('step', String(step))
      field.setAttribute('type', 'number')
      setPattern(field, options.pattern)
      field.addEventListener('wheel', leaveField, { passive: true })
      field.addEventListener('beforeinput', insertOnlyNumber)
      field.addEventListener('input', rememberComposedText as EventListener)
      field.addEventListener('compositionend', replaceComposedText)
      // Runs before other listeners of `change`, which may save the number.
      field.addEventListener('change', removeThousandsSeparator, { capture: true })
      if (options.value) fieldValue.write(field, options.value)
    },
  },
  {},
  {
    runInit: 'always',
    destroy: false,
    values: { value: { read: readNumber, write: fieldValue.write } },
  },
)

export const newInputNumber = factoryFor<InputNumberOptions>(inputNumber, 'input')

function setPattern(field: HTMLElement, patternOption: string | undefined): void {
  const { patternSource } = numberBehaviour()
  if (patternSource === 'digits') field.setAttribute('pattern', digitsPattern)
  if (patternSource === 'option') {
    field.setAttribute('pattern', patternOption ?? field.getAttribute('pattern') ?? digitsPattern)
  }
}

/** Takes the focus out of the field when the user turns the mouse wheel, because browsers would change the number. */
function leaveField(this: HTMLElement): void {
  this.blur()
}

/**
 * Matches the first number in a text, such as "1 234,5" in "1 234,5 m2". A sign or separator alone also matches,
 * because the user may be typing the beginning of a number.
 */
const firstNumber = /^[-.,]+$|-?[.,]?\d+(?:(?:[.,]+|[-'’\p{Zs}])\d+)*[.,]?/u

/** Replaces the selected text, or inserts text at the caret if nothing is selected. */
const insertText = (text: string) => document.execCommand('insertText', false, text)
const deleteCharacterBeforeCaret = () => document.execCommand('delete')

/**
 * Whether `insertNumber` is inserting text. Safari also raises `beforeinput` for text that a script inserts, and these
 * events must be ignored.
 */
let isInserting = false

/**
 * Finds the first number in `text` and inserts it at the caret. Converts it to the notation of native number fields:
 * "1 234,5" becomes "1234.5".
 */
function insertNumber(text: string, field: HTMLElement): void {
  isInserting = true
  const textWithMinusSigns = text.replace(/[−–]/g, '-')
  const [number] = textWithMinusSigns.match(firstNumber) ?? ['']
  const parts = number.match(/[-\d]+|[.,]/g) ?? []
  for (const part of parts) {
    const isSeparator = part === '.' || part === ','
    if (isSeparator) insertSeparator(part, field)
    else insertText(part)
  }
  isInserting = false
}

const hasOnlyDigits = (text: string) => /^\d*$/.test(text)

/**
 * Inserts only the number from a typed or pasted text. Without this, some browsers would also accept other characters.
 */
function insertOnlyNumber(this: HTMLElement, event: InputEvent): void {
  const { data: text, cancelable, isComposing } = event
  if (isInserting || isComposing || !cancelable) return
  if (!text || hasOnlyDigits(text)) return
  event.preventDefault()
  insertNumber(text, this)
}

/** The text that a phone's keyboard is composing. Browsers insert it into the field while the user is still typing. */
let composedText = ''

function rememberComposedText({ data, isComposing }: InputEvent): void {
  if (isComposing) composedText = data ?? ''
}

/**
 * When a phone's keyboard has composed a text such as "12 m", replaces it with its number, "12". Browsers don't let
 * scripts prevent composed input, so the text is deleted after it was inserted.
 */
function replaceComposedText(this: HTMLElement, { data: text }: CompositionEvent): void {
  if (!text || hasOnlyDigits(text)) return
  for (const _character of composedText) deleteCharacterBeforeCaret()
  insertNumber(text, this)
}

interface TypedSeparator {
  character: string
  /** If the separator is known to separate thousands: all digits before it, such as "1234" for "1,234,". */
  thousands?: string
}

/** The last "." or "," that the user has typed in each field. In the field's value, both appear as ".". */
const lastSeparators = new WeakMap<HTMLElement, TypedSeparator>()

const valueWithoutPoint = (field: HTMLElement) => fieldValue.read(field).replace('.', '')

/** Inserts a decimal point for a typed "." or ",", unless the character separates thousands. */
function insertSeparator(character: string, field: HTMLElement): void {
  const previousSeparator = lastSeparators.get(field)
  const hasPreviousSeparatedThousands = previousSeparator !== undefined && canSeparateThousands(field)
  if (!hasPreviousSeparatedThousands) {
    insertDecimalSeparator(character, field)
    return
  }
  // In "1,234.5" and "1,234,567", the second separator shows that the first one separates thousands.
  removeDecimalPoint(field)
  const isSameCharacter = character === previousSeparator.character
  if (isSameCharacter) lastSeparators.set(field, { character, thousands: fieldValue.read(field) })
  else insertDecimalSeparator(character, field)
}

/**
 * Inserts a decimal point, and remembers whether the user has typed "." or ",". The next characters can show that the
 * typed one separates thousands, as in "1,234.5".
 */
function insertDecimalSeparator(character: string, field: HTMLElement): void {
  const hasDecimalPoint = fieldValue.read(field).includes('.')
  if (!hasDecimalPoint) lastSeparators.set(field, { character })
  insertPointIfValid(field)
}

function removeDecimalPoint(field: HTMLElement): void {
  const text = valueWithoutPoint(field)
  ;(field as HTMLInputElement).select()
  insertText(text)
}

/**
 * Inserts a decimal point at the caret, unless the text would no longer be a number. To find that out, it inserts ".0"
 * and reads the field's value, which is empty if the text isn't a number. Then it deletes the "0" again.
 */
function insertPointIfValid(field: HTMLElement): void {
  insertText('.0')
  const isNumber = fieldValue.read(field) !== ''
  deleteCharacterBeforeCaret()
  if (!isNumber) deleteCharacterBeforeCaret()
}

/** Whether the last separator may separate thousands, as in "1.234", but not in "0.125" or "12.34". */
function canSeparateThousands(field: HTMLElement): boolean {
  const value = fieldValue.read(field)
  const thousands = lastSeparators.get(field)?.thousands
  if (thousands) return value.slice(0, -3) === thousands
  return /^-?[1-9]\d{0,2}\.\d{3}$/.test(value)
}

/**
 * Whether a comma separates thousands in the user's language. `groupingSeparator` alone isn't enough: the Finnish texts
 * wrongly contain a comma there.
 */
const commaSeparatesThousands = () =>
  locale.frameworkLanguage.startsWith('en') && locale.msgMobileCommon.groupingSeparator === ','

/**
 * Whether the user has typed a number such as "1,200" and means 1200, although the native input contains "1.200".
 */
const hasThousandsSeparator = (field: HTMLElement) =>
  lastSeparators.get(field)?.character === ',' && commaSeparatesThousands() && canSeparateThousands(field)

function readNumber(field: HTMLElement): string {
  return hasThousandsSeparator(field) ? valueWithoutPoint(field) : fieldValue.read(field)
}

function removeThousandsSeparator(this: HTMLElement): void {
  if (hasThousandsSeparator(this)) fieldValue.write(this, valueWithoutPoint(this))
  lastSeparators.delete(this)
}
