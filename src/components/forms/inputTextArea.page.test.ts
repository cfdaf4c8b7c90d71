/*
 * Checks the text area's value: null and the empty text clear it, while passing `undefined` only
 * reads it, in both rounds of the loop.
 */
import { expect, test } from 'vitest'
import { inputTextArea, newInputTextArea } from './inputTextArea.ts'

test('is cleared by null and the empty text, but not by undefined', () => {
  const area = newInputTextArea(document.body, { value: 'A & <b>' })
  for (const emptyValue of [null, '']) {
    expect(inputTextArea(area, 'value', undefined)).toBe('A & <b>')
    inputTextArea(area, 'value', emptyValue)
    expect(inputTextArea(area, 'value')).toBe('')
    inputTextArea(area, 'value', 'A & <b>')
  }
})
