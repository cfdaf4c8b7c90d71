/*
 * Checks how a native number field treats numbers that are typed, pasted or composed in the
 * notation of a language, and which attributes it gets. Most inputs go through `beforeinput` or
 * `compositionend`, where separators become decimal points, and a later `change` removes a point
 * that stood for a thousands separator. The field's own value and the one read through the
 * component can therefore differ until the field loses focus. The loaded language is shared by all
 * tests, so it is set back to English after each one.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { cdp, userEvent } from 'vitest/browser'
import { setFrameworkVersion } from '../../../test/frameworkVersion.ts'
import { loadLocale } from '../../core/locale.ts'
import '../../core/messages/fi.ts'
import '../../core/messages/no.ts'
import '../../core/messages/sv.ts'
import { inputNumber, newInputNumber } from './inputNumber.ts'

afterEach(() => loadLocale('en'))

// The set-up writes the option only if it is truthy, so 0 leaves the field empty, while a later
// write accepts 0, and null empties the field.
test('returns its value as text, and ignores 0 as an option but not as a later value', () => {
  const field = newInputNumber(document.body, { value: 0, step: 'any' })
  const values = [inputNumber(field, 'value')]
  for (const value of [0, 2.5, null]) {
    inputNumber(field, 'value', value)
    values.push(inputNumber(field, 'value'))
  }
  expect(values).toEqual(['', '0', '2.5', ''])
  expect([field.getAttribute('data-integertype'), field.getAttribute('step')]).toEqual(['false', 'any'])
})

// A single comma is dropped only in English, and only with one to three digits before it, no
// leading zero and exactly three digits after it: "1,200" becomes 1200, but "0,125" and "1,2005"
// keep a decimal point. A second separator settles it in any language: in "1.234,5" the comma
// shows that the point separated thousands.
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
  // There are no German texts, so the app is in English.
  ['de', '1,200', '1200'],
  ['sv', '1,200', '1.200'],
  ['no', '1,200', '1.200'],
  ['fi', '1,250', '1.250'],
  ['fi', '1.234,5', '1234.5'],
  ['sv', '1.234,5', '1234.5'],
  ['sv', '1,234,567', '1234567'],
])('in the language "%s", reads the typed text "%s" as %s', async (language, keys, number) => {
  loadLocale(language)
  const field = newInputNumber(document.body, { step: 'any' }) as HTMLInputElement
  const onChange = vi.fn()
  field.addEventListener('change', () => onChange(field.value))
  field.focus()
  await userEvent.keyboard(keys)
  // While the field has focus, it still contains "1.200" for a typed "1,200", and only the read
  // removes the point. The blur raises `change`, whose capturing listener rewrites the field
  // before the listener above reads it.
  expect(inputNumber(field, 'value')).toBe(number)
  field.blur()
  expect([field.value, field.validity.badInput]).toEqual([number, number === ''])
  if (number) expect(onChange.mock.calls).toEqual([[number]])
})

/** Texts that are inserted as a whole, with the number that each contains. */
const numbersInTexts = {
  '12,5 m2': '12.5',
  '1,200': '1200',
  '1 234,5': '1234.5',
  '1,234.5': '1234.5',
  '1,234,567': '1234567',
  '12, 13': '12',
  '−5': '-5',
  '3–5': '',
}

test('inserts only the number from a pasted text', async () => {
  const source = document.body.appendChild(document.createElement('textarea'))
  const field = newInputNumber(document.body, { step: 'any' }) as HTMLInputElement
  for (const [text, number] of Object.entries(numbersInTexts)) {
    source.value = text
    source.select()
    await userEvent.copy()
    // Selecting the previous number makes the paste replace it instead of adding to it.
    field.select()
    await userEvent.paste()
    field.blur()
    expect([text, field.value, field.validity.badInput]).toEqual([text, number, number === ''])
  }
})

test('inserts only the number from a text that a phone’s keyboard composes', async () => {
  const field = newInputNumber(document.body, { step: 'any' }) as HTMLInputElement
  // The first command raises `input` while composing, which stores the text, and the second ends
  // the composition. The caret has to be at the end, because the composed text is deleted
  // backwards from there.
  const compose = async (text: string) => {
    const caret = { selectionStart: text.length, selectionEnd: text.length }
    await cdp().send('Input.imeSetComposition', { text, ...caret })
    await cdp().send('Input.insertText', { text })
  }
  for (const [text, number] of Object.entries(numbersInTexts)) {
    field.value = ''
    field.focus()
    await compose(text)
    field.blur()
    expect([text, field.value]).toEqual([text, number])
  }
  field.value = ''
  field.focus()
  await userEvent.keyboard('3')
  // Three characters were composed, so three are deleted. The "3" typed before them stays, and
  // "4.5" is inserted after it.
  await compose('4,5')
  expect(field.value).toBe('34.5')
})

test('keeps its number when the user scrolls with the mouse wheel', async () => {
  const field = newInputNumber(document.body, { id: 'count', value: 12 })
  // Browsers change a number field by wheel only while it has focus, so without this the test
  // would prove nothing.
  field.focus()
  await userEvent.wheel(field, { delta: { y: 100 } })
  expect(inputNumber(field, 'value')).toBe('12')
})

test.each([
  ['1.22', null],
  ['1.23', '[0-9]*'],
  ['1.26', '[0-9]*'],
  ['1.35', '[0-9]+'],
])('in framework %s, has the pattern %j', (version, pattern) => {
  // The pattern is chosen during the set-up, so the version must be set before the field is
  // created. 1.26 still has the behaviour introduced in 1.23, which ignores the option.
  setFrameworkVersion(version)
  const field = newInputNumber(document.body, { pattern: '[0-9]+', disabled: true }) as HTMLInputElement
  expect([field.getAttribute('pattern'), field.disabled]).toEqual([pattern, true])
})

test('keeps its step and pattern when it is disabled later', () => {
  const field = newInputNumber(document.body, { step: 'any', pattern: '[0-9,]*' }) as HTMLInputElement
  // This runs the whole set-up again without `step` and `pattern`, which then fall back to the
  // field's current attributes.
  inputNumber(field, { disabled: true })
  expect([field.disabled, field.step, field.pattern]).toEqual([true, 'any', '[0-9,]*'])
})
