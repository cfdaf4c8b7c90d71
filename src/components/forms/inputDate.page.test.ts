import { afterEach, expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { setFrameworkVersion } from '../../../test/frameworkVersion.ts'
import { disableMonthInputs } from '../../../test/olderBrowser.ts'
import { inputDate, newInputDate } from './inputDate.ts'

afterEach(() => void vi.restoreAllMocks())

test.each([
  ['1.22', 'date'],
  ['1.23', 'date'],
  ['1.26', 'month'],
  ['1.35', 'month'],
])('in framework %s, a field for a month has the type %s', (version, type) => {
  setFrameworkVersion(version)
  expect(newInputDate(document.body, { display: 'month' }).getAttribute('type')).toBe(type)
})

test('returns the date that was written last, whatever the user has picked since', () => {
  const field = newInputDate(document.body, { display: undefined }) as HTMLInputElement
  expect(inputDate(field, 'value')).toBeUndefined()
  const timestamp = String(Date.UTC(2027, 4, 5))
  inputDate(field, 'value', timestamp)
  expect([field.value, inputDate(field, 'value')]).toEqual(['2027-05-05', timestamp])
  field.value = '2027-05-06'
  inputDate(field, { label: 'Due' })
  expect(inputDate(field, 'value')).toBe(timestamp)
  inputDate(field, 'value', Number.NaN)
  expect([field.value, inputDate(field, 'value')]).toEqual(['', undefined])
})

test('keeps its type and date when it is disabled later', () => {
  const field = newInputDate(document.body, { display: 'month', value: Date.UTC(2027, 4) }) as HTMLInputElement
  inputDate(field, { disabled: true })
  expect([field.disabled, field.value]).toEqual([true, '2027-05'])
})

test('opens the picker with Enter and Space, and ignores other keys except Tab', async () => {
  const field = newInputDate(document.body, { value: Date.UTC(2027, 4, 5) }) as HTMLInputElement
  const nextField = document.body.appendChild(document.createElement('input'))
  const showPicker = vi.spyOn(field, 'showPicker').mockImplementation(() => {})
  field.focus()
  await userEvent.keyboard('12{Delete}')
  expect([field.value, showPicker.mock.calls.length]).toEqual(['2027-05-05', 0])
  await userEvent.keyboard('{Enter} ')
  expect(showPicker).toHaveBeenCalledTimes(2)
  // Tab moves through the day, the month, the year and the picker's button.
  for (let part = 0; part < 4; part++) await userEvent.keyboard('{Tab}')
  expect(document.activeElement).toBe(nextField)
})

test('raises `change` once for a typed date, when the user leaves the field', async () => {
  disableMonthInputs()
  expect((newInputDate(document.body, { display: 'month' }) as HTMLInputElement).placeholder).toBe('yyyy-MM')
  const field = newInputDate(document.body, { display: 'datetime-local' }) as HTMLInputElement
  const onChange = vi.fn()
  field.addEventListener('change', () => onChange(field.value))
  field.focus()
  await userEvent.keyboard('03042026{ArrowRight}0915p')
  expect(onChange).not.toHaveBeenCalled()
  field.blur()
  expect(onChange.mock.calls).toEqual([['2026-03-04T21:15']])
})
