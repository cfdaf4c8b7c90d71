/** A number, in the browser's own field. What it holds is read as text. */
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
    /** `any` allows every fraction. */
    step: number | string
    /** Since framework 1.35. */
    pattern: string
  }>

const digits = '[0-9]*'

const patternFrom = (pattern: string) =>
  formAt<{ pattern: string | null }>(
    { '1.22': { pattern: null }, '1.23': { pattern: digits }, '1.35': { pattern } },
    framework,
  ).pattern

export const inputNumber = registerComponent(
  'inputNumber',
  {
    init(field, { step = field.getAttribute('step') ?? 1, ...options }: InputNumberOptions = {}) {
      setUpField(field, 'inputNumber', options)
      field.setAttribute('data-integertype', String(step !== 'any'))
      field.setAttribute('step', String(step))
      field.setAttribute('type', 'number')
      const pattern = patternFrom(options.pattern ?? field.getAttribute('pattern') ?? digits)
      if (pattern !== null) field.setAttribute('pattern', pattern)
      // Whoever scrolls with the mouse over the field means the page, not the number.
      field.addEventListener('wheel', leave, { passive: true })
      field.addEventListener('beforeinput', enterInstead)
      field.addEventListener('input', noteComposed as EventListener)
      field.addEventListener('compositionend', enterComposed)
      // Before anybody saves the number.
      field.addEventListener('change', joinThousands, { capture: true })
      if (options.value) fieldValue.write(field, options.value)
    },
  },
  {},
  {
    setUp: 'always',
    destroy: false,
    values: {
      value: {
        ...fieldValue,
        read: field => (partsThousands(field) ? withoutPoint(field) : fieldValue.read(field)),
      },
    },
  },
)

export const newInputNumber = factoryFor<InputNumberOptions>(inputNumber, 'input')

function leave(this: HTMLElement): void {
  this.blur()
}

/** The first number in a text, such as "1 234,5" in "1 234,5 m2", and what may stand before its first digit is typed. */
const numbers = /^[-.,]+$|-?[.,]?\d+(?:(?:[.,]+|[-'’\p{Zs}])\d+)*[.,]?/u
const edit = (command: 'insertText' | 'delete', text?: string) => document.execCommand(command, false, text)

/** Safari tells also of what is entered from here. */
let isEntering = false

/** Each browser drops something else of what is no number, or nothing. So only digits, signs and one point get there. */
function enter(text: string, field: HTMLElement): void {
  isEntering = true
  const [number] = text.replace(/[−–]/g, '-').match(numbers) ?? ['']
  for (const part of number.match(/[-\d]+|[.,]/g) ?? []) {
    if (part === '.' || part === ',') enterSeparator(part, field)
    else edit('insertText', part)
  }
  isEntering = false
}

const needsNoChange = (text: string | null) => !text || /^\d+$/.test(text)

function enterInstead(this: HTMLElement, event: InputEvent): void {
  const { data, cancelable, isComposing } = event
  if (isEntering || isComposing || !cancelable || needsNoChange(data)) return
  event.preventDefault()
  enter(data!, this)
}

/** What the browser has put into the field of the text that is being composed. */
let composed = ''

function noteComposed({ data, isComposing }: InputEvent): void {
  if (isComposing) composed = data ?? ''
}

/** The keyboards of phones compose numbers like words, which nobody can hold back. */
function enterComposed(this: HTMLElement, { data }: CompositionEvent): void {
  if (needsNoChange(data)) return
  for (const _ of composed) edit('delete')
  enter(data, this)
}

interface Typed {
  separator: string
  /** The digits before it, once it is known to part thousands. */
  thousands?: string
}

/** The last separator as it was typed. The field itself shows a point for each. */
const typed = new WeakMap<HTMLElement, Typed>()

const withoutPoint = (field: HTMLElement) => fieldValue.read(field).replace('.', '')

function enterSeparator(separator: string, field: HTMLElement): void {
  const last = typed.get(field)
  // In "1,234.5", "1.234,5" and "1,234,567" the first one parts thousands.
  if (last && isInThousands(field)) {
    const thousands = withoutPoint(field)
    ;(field as HTMLInputElement).select()
    edit('insertText', thousands)
    if (separator === last.separator) {
      typed.set(field, { separator, thousands })
      return
    }
  }
  if (!fieldValue.read(field).includes('.')) typed.set(field, { separator })
  // The browser alone knows the whole text and the caret's place: with a second point, it reads no number.
  edit('insertText', '.0')
  const isNumber = fieldValue.read(field) !== ''
  edit('delete')
  if (!isNumber) edit('delete')
}

function isInThousands(field: HTMLElement): boolean {
  const value = fieldValue.read(field)
  const thousands = typed.get(field)?.thousands
  return thousands ? value.slice(0, -3) === thousands : /^-?[1-9]\d{0,2}\.\d{3}$/.test(value)
}

/**
 * Whether a comma separates thousands, as in English. The Finnish texts name a comma as the grouping separator too, but
 * Finns write decimals with it.
 */
const commaGroupsThousands = () =>
  locale.frameworkLanguage.startsWith('en') && locale.msgMobileCommon.groupingSeparator === ','

const partsThousands = (field: HTMLElement) =>
  typed.get(field)?.separator === ',' && commaGroupsThousands() && isInThousands(field)

function joinThousands(this: HTMLElement): void {
  if (partsThousands(this)) fieldValue.write(this, withoutPoint(this))
  typed.delete(this)
}
