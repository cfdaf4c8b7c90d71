/**
 * A number field. The browser's own field only takes digits with a decimal point, but users may type or paste numbers
 * as they are written in their language, such as "1 234,5". The value is read as text.
 */
import { registerComponent } from '../../core/component.ts'
import { framework } from '../../core/framework.ts'
import { locale } from '../../core/locale.ts'
import { formAt } from '../../core/versions.ts'
import { factoryFor, type Options } from '../elements.ts'
import { type FieldOptions, setUpField } from './field.ts'
import { fieldValue } from './inputText.ts'

export type InputNumberOptions = FieldOptions &
  Options<{
    value: number | string
    /** "any" allows all decimal fractions. */
    step: number | string
    /** The pattern of allowed texts. Ignored before framework 1.35. */
    pattern: string
  }>

const digitsPattern = '[0-9]*'

interface NumberForm {
  pattern: 'none' | 'digits' | 'option'
}

const numberForm = () =>
  formAt<NumberForm>(
    { '1.22': { pattern: 'none' }, '1.23': { pattern: 'digits' }, '1.35': { pattern: 'option' } },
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
    setUp: 'always',
    destroy: false,
    values: { value: { read: readNumber, write: fieldValue.write } },
  },
)

export const newInputNumber = factoryFor<InputNumberOptions>(inputNumber, 'input')

function setPattern(field: HTMLElement, patternOption: string | undefined): void {
  const { pattern } = numberForm()
  if (pattern === 'digits') field.setAttribute('pattern', digitsPattern)
  if (pattern === 'option')
    field.setAttribute('pattern', patternOption ?? field.getAttribute('pattern') ?? digitsPattern)
}

/** Removes the focus when the user scrolls with the mouse wheel, because that would change the number. */
function leaveField(this: HTMLElement): void {
  this.blur()
}

/**
 * Matches the first number in a text, such as "1 234,5" in "1 234,5 m2". It also matches a sign or separator alone: the
 * user may be typing the beginning of a number.
 */
const firstNumber = /^[-.,]+$|-?[.,]?\d+(?:(?:[.,]+|[-'’\p{Zs}])\d+)*[.,]?/u

/** Inserts text at the caret, in place of the selected text. */
const insertText = (text: string) => document.execCommand('insertText', false, text)
const deleteCharacterBeforeCaret = () => document.execCommand('delete')

/** True while `insertNumber` inserts text. Safari raises `beforeinput` for that too, and it must be ignored. */
let isInserting = false

/**
 * Inserts the first number of the text at the caret. Only digits, minus signs and one decimal point get into the field.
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
 * Inserts only the number of an entered text. Browsers differ in which other characters they accept in a number field.
 */
function insertOnlyNumber(this: HTMLElement, event: InputEvent): void {
  const { data: text, cancelable, isComposing } = event
  if (isInserting || isComposing || !cancelable) return
  if (!text || hasOnlyDigits(text)) return
  event.preventDefault()
  insertNumber(text, this)
}

/** The text that the browser has inserted for the current composition. */
let composedText = ''

function rememberComposedText({ data, isComposing }: InputEvent): void {
  if (isComposing) composedText = data ?? ''
}

/**
 * Phone keyboards compose numbers as they compose words, and that input can't be prevented. So the composed text is
 * deleted afterwards, and inserted as a number.
 */
function replaceComposedText(this: HTMLElement, { data: text }: CompositionEvent): void {
  if (!text || hasOnlyDigits(text)) return
  for (const _character of composedText) deleteCharacterBeforeCaret()
  insertNumber(text, this)
}

interface TypedSeparator {
  character: string
  /** The digits before the separator, if it is known to separate thousands. */
  thousands?: string
}

/** The last "." or "," that the user has typed in each field. The field itself contains a point for both. */
const lastSeparators = new WeakMap<HTMLElement, TypedSeparator>()

const valueWithoutPoint = (field: HTMLElement) => fieldValue.read(field).replace('.', '')

/** Inserts a decimal point for a typed "." or ",", unless it separates thousands. */
function insertSeparator(character: string, field: HTMLElement): void {
  const previousSeparator = lastSeparators.get(field)
  // A further separator shows that the one in "1,234" separates thousands, as in "1,234.5" and "1,234,567".
  if (previousSeparator && isSeparatorAtThousands(field)) {
    const thousands = valueWithoutPoint(field)
    replaceWholeText(field, thousands)
    const alsoSeparatesThousands = character === previousSeparator.character
    if (alsoSeparatesThousands) {
      lastSeparators.set(field, { character, thousands })
      return
    }
  }
  const hasDecimalPoint = fieldValue.read(field).includes('.')
  if (!hasDecimalPoint) lastSeparators.set(field, { character })
  insertDecimalPoint(field)
}

function replaceWholeText(field: HTMLElement, text: string): void {
  ;(field as HTMLInputElement).select()
  insertText(text)
}

/**
 * Inserts a decimal point at the caret, unless the text would no longer be a number. To find that out, it inserts ".0"
 * and reads the field's value, which is empty if the text isn't a number. Then it deletes the "0" again.
 */
function insertDecimalPoint(field: HTMLElement): void {
  insertText('.0')
  const isNumber = fieldValue.read(field) !== ''
  deleteCharacterBeforeCaret()
  if (!isNumber) deleteCharacterBeforeCaret()
}

/** Whether the last separator is where thousands are separated, as in "1.234", but not in "0.125" or "12.34". */
function isSeparatorAtThousands(field: HTMLElement): boolean {
  const value = fieldValue.read(field)
  const thousands = lastSeparators.get(field)?.thousands
  if (thousands) return value.slice(0, -3) === thousands
  return /^-?[1-9]\d{0,2}\.\d{3}$/.test(value)
}

/**
 * Whether a comma separates thousands, as in English. The Finnish texts name it as the grouping separator too, but in
 * Finnish it is the decimal separator.
 */
const commaSeparatesThousands = () =>
  locale.frameworkLanguage.startsWith('en') && locale.msgMobileCommon.groupingSeparator === ','

/** Whether the user has typed a number such as "1,200", which the browser's field contains as "1.200". */
const hasThousandsSeparator = (field: HTMLElement) =>
  lastSeparators.get(field)?.character === ',' && commaSeparatesThousands() && isSeparatorAtThousands(field)

function readNumber(field: HTMLElement): string {
  return hasThousandsSeparator(field) ? valueWithoutPoint(field) : fieldValue.read(field)
}

function removeThousandsSeparator(this: HTMLElement): void {
  if (hasThousandsSeparator(this)) fieldValue.write(this, valueWithoutPoint(this))
  lastSeparators.delete(this)
}
