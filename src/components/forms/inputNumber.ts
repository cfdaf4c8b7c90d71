/** A number, in the browser's own field. What it holds is read as text. */
import { registerComponent } from '../../core/component.ts'
import { framework } from '../../core/framework.ts'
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
      if (options.value) fieldValue.write(field, options.value)
    },
  },
  {},
  { setUp: 'always', destroy: false, values: { value: fieldValue } },
)

export const newInputNumber = creatorOf<InputNumberOptions>(inputNumber, 'input')

function leave(this: HTMLElement): void {
  this.blur()
}
