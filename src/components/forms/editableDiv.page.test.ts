import { expect, onTestFinished, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { disablePlainTextEditing } from '../../../test/olderBrowser.ts'
import { editableDiv, newEditableDiv } from './editableDiv.ts'

test('is cleared by null and the empty text, but not by undefined', () => {
  const block = newEditableDiv(document.body, { value: 'A & <b>' })
  for (const emptyValue of [null, '']) {
    expect(editableDiv(block, 'value', undefined)).toBe('A & <b>')
    editableDiv(block, 'value', emptyValue)
    expect(editableDiv(block, 'value')).toBe('')
    editableDiv(block, 'value', 'A & <b>')
  }
})

test('returns the lines that the user sees, whether they were written, typed or dictated', async () => {
  const block = newEditableDiv(document.body, { id: 'block', value: 'zero\r\n' })
  expect(editableDiv(block, 'value')).toBe('zero\n')
  await userEvent.clear(block)
  // Phones insert several lines together when the user dictates.
  for (const [keys, dictatedText, visibleText] of [
    ['1{enter}2{enter}x{backspace}', '', '1\n2\n'],
    ['3', '4\n\n5', '1\n2\n34\n\n5'],
    ['{enter}', '', '1\n2\n34\n\n5\n'],
    ['{backspace}', '\n', '1\n2\n34\n\n5\n'],
    ['6', '', '1\n2\n34\n\n5\n6'],
  ] as const) {
    await userEvent.keyboard(keys)
    if (dictatedText) document.execCommand('insertText', false, dictatedText)
    expect(editableDiv(block, 'value')).toBe(visibleText)
  }
})

test('replaces line break characters by elements in Firefox, and keeps the caret in its place', async () => {
  const supports = vi.spyOn(CSS, 'supports').mockReturnValue(true)
  onTestFinished(() => supports.mockRestore())
  const block = newEditableDiv(document.body, { id: 'firefox' })
  block.textContent = 'one\ntwo'
  block.focus()
  expect(block.innerHTML).toBe('one<br>two')
  const text = block.lastChild as Text
  text.appendData('3\n4')
  getSelection()!.collapse(text, text.length)
  block.dispatchEvent(new InputEvent('input'))
  await userEvent.keyboard('5')
  expect(block.innerHTML).toBe('one<br>two3<br>45')
})

test('inserts only text even if the browser can’t edit plain text, like Firefox before 136', async () => {
  disablePlainTextEditing()
  const block = newEditableDiv(document.body, { id: 'older' })
  await userEvent.type(block, 'one{enter}{Control>}b{/Control}two{enter}')
  const dataTransfer = new DataTransfer()
  dataTransfer.setData('text/plain', 'three\nfour')
  dataTransfer.setData('text/html', '<p>three</p><p><b>four</b></p>')
  const paste = { inputType: 'insertFromPaste', dataTransfer, cancelable: true }
  expect(block.dispatchEvent(new InputEvent('beforeinput', paste))).toBe(false)
  expect([editableDiv(block, 'value'), block.querySelector('p, b')]).toEqual(['one\ntwo\nthree\nfour', null])
})
