import { afterEach, expect, test, vi } from 'vitest'
import { cdp, userEvent } from 'vitest/browser'
import { lackMonths } from '../../../test/olderBrowser.ts'
import { runOn } from '../../../test/runOn.ts'
import { loadLocale } from '../../core/locale.ts'
import '../../core/messages/fi.ts'
import '../../core/messages/no.ts'
import '../../core/messages/sv.ts'
import { inputDate, newInputDate } from './inputDate.ts'
import { inputNumber, newInputNumber } from './inputNumber.ts'

afterEach(() => {
  vi.restoreAllMocks()
  loadLocale('en')
})

test('a number field takes what is written, 0 too, and answers text', () => {
  const field = newInputNumber(document.body, { value: 0, step: 'any' })
  const values = [inputNumber(field, 'value')]
  for (const value of [0, 2.5, null]) {
    inputNumber(field, 'value', value)
    values.push(inputNumber(field, 'value'))
  }
  expect(values).toEqual(['', '0', '2.5', ''])
  expect([field.getAttribute('data-integertype'), field.getAttribute('step')]).toEqual(['false', 'any'])
})

test.each([
  ['en', '12,5', '12.5'],
  ['en', '1,200', '1200'],
  ['en', '0,125', '0.125'],
  ['en', '1,2005', '1.2005'],
  ['en', '1.200', '1.200'],
  ['en', '1,234,567.5', '1234567.5'],
  ['en', '1,{Backspace},5', '1.5'],
  ['en', '1,,5', '1.5'],
  ['en', '1.5,00', '1.500'],
  ['en', '12-3', ''],
  ['de', '1,200', '1200'],
  ['sv', '1,200', '1.200'],
  ['no', '1,200', '1.200'],
  ['fi', '1,250', '1.250'],
  ['fi', '1.234,5', '1234.5'],
  ['sv', '1.234,5', '1234.5'],
  ['sv', '1,234,567', '1234567'],
])('in "%s", whoever types "%s" means %s', async (language, keys, number) => {
  loadLocale(language)
  const field = newInputNumber(document.body, { step: 'any' }) as HTMLInputElement
  const changed = vi.fn()
  field.addEventListener('change', () => changed(field.value))
  field.focus()
  await userEvent.keyboard(keys)
  expect(inputNumber(field, 'value')).toBe(number)
  field.blur()
  expect([field.value, field.validity.badInput]).toEqual([number, number === ''])
  if (number) expect(changed.mock.calls).toEqual([[number]])
})

const longerTexts = {
  '12,5 m2': '12.5',
  '1,200': '1200',
  '1 234,5': '1234.5',
  '1,234.5': '1234.5',
  '1,234,567': '1234567',
  '12, 13': '12',
  '−5': '-5',
  '3–5': '',
}

test('a pasted number is read as a typed one, and nothing but a number gets into the field', async () => {
  const source = document.body.appendChild(document.createElement('textarea'))
  const field = newInputNumber(document.body, { step: 'any' }) as HTMLInputElement
  for (const [text, number] of Object.entries(longerTexts)) {
    source.value = text
    source.select()
    await userEvent.copy()
    field.select()
    await userEvent.paste()
    field.blur()
    expect([text, field.value, field.validity.badInput]).toEqual([text, number, number === ''])
  }
})

test('a number that a phone’s keyboard composes is read as a typed one', async () => {
  const field = newInputNumber(document.body, { step: 'any' }) as HTMLInputElement
  const compose = async (text: string) => {
    const caret = { selectionStart: text.length, selectionEnd: text.length }
    await cdp().send('Input.imeSetComposition', { text, ...caret })
    await cdp().send('Input.insertText', { text })
  }
  for (const [text, number] of Object.entries(longerTexts)) {
    field.value = ''
    field.focus()
    await compose(text)
    field.blur()
    expect([text, field.value]).toEqual([text, number])
  }
  field.value = ''
  field.focus()
  await userEvent.keyboard('3')
  await compose('4,5')
  expect(field.value).toBe('34.5')
})

test('scrolling with the mouse over a number that was typed leaves it alone', async () => {
  const field = newInputNumber(document.body, { id: 'count', value: 12 })
  field.focus()
  await userEvent.wheel(field, { delta: { y: 100 } })
  expect(inputNumber(field, 'value')).toBe('12')
})

test.each([
  ['1.22', null, 'date'],
  ['1.23', '[0-9]*', 'date'],
  ['1.26', '[0-9]*', 'month'],
  ['1.35', '[0-9]+', 'month'],
])('framework %s gives numbers the pattern %j and has a field for a %s', (version, pattern, kind) => {
  runOn(version)
  const number = newInputNumber(document.body, { pattern: '[0-9]+', disabled: true }) as HTMLInputElement
  expect([number.getAttribute('pattern'), number.disabled]).toEqual([pattern, true])
  expect(newInputDate(document.body, { display: 'month' }).getAttribute('type')).toBe(kind)
})

test('a date field answers what was written last, whatever was picked since', () => {
  const field = newInputDate(document.body, { display: undefined }) as HTMLInputElement
  expect(inputDate(field, 'value')).toBeUndefined()
  const time = String(Date.UTC(2027, 4, 5))
  inputDate(field, 'value', time)
  expect([field.value, inputDate(field, 'value')]).toEqual(['2027-05-05', time])
  field.value = '2027-05-06'
  inputDate(field, { label: 'Due' })
  expect(inputDate(field, 'value')).toBe(time)
  inputDate(field, 'value', Number.NaN)
  expect([field.value, inputDate(field, 'value')]).toEqual(['', undefined])
})

test('a field that is disabled later keeps its kind, and with it what it shows', () => {
  const month = newInputDate(document.body, { display: 'month', value: Date.UTC(2027, 4) }) as HTMLInputElement
  const number = newInputNumber(document.body, { step: 'any', pattern: '[0-9,]*' }) as HTMLInputElement
  inputDate(month, { disabled: true })
  inputNumber(number, { disabled: true })
  expect([month.disabled, month.value]).toEqual([true, '2027-05'])
  expect([number.disabled, number.step, number.pattern]).toEqual([true, 'any', '[0-9,]*'])
})

test('keys open the picker and leave a date field, and change nothing in it', async () => {
  const field = newInputDate(document.body, { value: Date.UTC(2027, 4, 5) }) as HTMLInputElement
  const next = newInputNumber(document.body)
  const showPicker = vi.spyOn(field, 'showPicker').mockImplementation(() => {})
  field.focus()
  await userEvent.keyboard('12{Delete}')
  expect([field.value, showPicker.mock.calls.length]).toEqual(['2027-05-05', 0])
  await userEvent.keyboard('{Enter} ')
  expect(showPicker).toHaveBeenCalledTimes(2)
  for (let part = 0; part < 4; part++) await userEvent.keyboard('{Tab}')
  expect(document.activeElement).toBe(next)
})

test('where pickers offer no time, people type it, and its change is told when they leave', async () => {
  lackMonths()
  expect((newInputDate(document.body, { display: 'month' }) as HTMLInputElement).placeholder).toBe('yyyy-MM')
  const field = newInputDate(document.body, { display: 'datetime-local' }) as HTMLInputElement
  const changed = vi.fn()
  field.addEventListener('change', () => changed(field.value))
  field.focus()
  await userEvent.keyboard('03042026{ArrowRight}0915p')
  expect(changed).not.toHaveBeenCalled()
  field.blur()
  expect(changed.mock.calls).toEqual([['2026-03-04T21:15']])
})
