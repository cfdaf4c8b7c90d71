/** A number, in the browser's own field. What it holds is read as text. */
import { registerComponent } from '../../core/component.ts'
import { framework } from '../../core/framework.ts'
import { locale } from '../../core/locale.ts'
import { formAt } from '../../core/versions.ts'
import { creatorOf, type Options } from '../elements.ts'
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
      field.addEventListener('beforeinput', readComma)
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

export const newInputNumber = creatorOf<InputNumberOptions>(inputNumber, 'input')

function leave(this: HTMLElement): void {
  this.blur()
}

/** The separators as they were typed. The field itself shows one point, and takes no second. */
const typed = new WeakMap<HTMLElement, string>()

const withoutPoint = (field: HTMLElement) => fieldValue.read(field).replace('.', '')
const typedIn = (field: HTMLElement) => (fieldValue.read(field).includes('.') ? (typed.get(field) ?? '') : '')

/** The browser drops commas, which would make 125 of "12,5". */
function readComma(this: HTMLElement, event: InputEvent): void {
  const { data, cancelable } = event
  const separators = data?.replace(/[^.,]/g, '')
  if (!data || !separators || !cancelable) return
  let before = typedIn(this)
  const point = separators.at(-1)!
  // In "1,234.5" and "1.234,5" the first one parts thousands.
  if (before && !before.endsWith(point) && isInThousands(this, before)) {
    fieldValue.write(this, withoutPoint(this))
    before = ''
  }
  typed.set(this, before + separators.replaceAll(point === ',' ? '.' : ',', ''))
  if (point === '.') return
  event.preventDefault()
  document.execCommand('insertText', false, data.replaceAll('.', '').replaceAll(',', '.'))
}

/** Where the app parts thousands with a comma, people do so too. Several separators can't mean anything else. */
function partsThousands(field: HTMLElement): boolean {
  const separators = typedIn(field)
  const isKnown = separators === ',' && locale.msgMobileCommon.groupingSeparator === ','
  return (isKnown || separators.length > 1) && isInThousands(field, separators)
}

function isInThousands(field: HTMLElement, { length }: string): boolean {
  const [whole = '', decimals = ''] = fieldValue.read(field).split('.')
  return /^-?[1-9]\d{0,2}$/.test(whole) && decimals.length === 3 * length
}

function joinThousands(this: HTMLElement): void {
  if (partsThousands(this)) fieldValue.write(this, withoutPoint(this))
  typed.delete(this)
}
