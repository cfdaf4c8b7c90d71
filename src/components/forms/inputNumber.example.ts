import type { Example } from '../../core/example.ts'
import { newExamplePage } from './examplePage.ts'
import { inputDate, newInputDate } from './inputDate.ts'
import { inputNumber, newInputNumber } from './inputNumber.ts'

export default {
  title: 'Numbers and dates',
  show(body, { print }) {
    const container = newExamplePage(body)
    const count = newInputNumber(container, { label: 'Number of chairs', value: 12 })
    const area = newInputNumber(container, { label: 'Area', step: 'any', pattern: '[0-9]+([,.][0-9]+)?' })
    for (const field of [count, area]) {
      field.addEventListener('change', () => print('number', inputNumber(field, 'value')))
    }
    newInputNumber(container, { label: 'Can’t be changed', value: 1984, disabled: true })

    const time = Date.UTC(2027, 4, 5)
    for (const display of ['date', 'month', 'datetime-local'] as const) {
      const field = newInputDate(container, { label: `Date: ${display}`, display, value: time }) as HTMLInputElement
      field.addEventListener('change', () => {
        inputDate(field, 'value', new Date(field.value).getTime())
        print(display, field.value, inputDate(field, 'value'))
      })
    }
  },
} satisfies Example
