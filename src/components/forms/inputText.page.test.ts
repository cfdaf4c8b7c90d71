import { afterEach, expect, onTestFinished, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { lackPlainTextEditing, lackPopovers } from '../../../test/olderBrowser.ts'
import { runOn } from '../../../test/runOn.ts'
import { editableDiv, newEditableDiv } from './editableDiv.ts'
import { inputText, newInputText } from './inputText.ts'
import { inputTextArea, newInputTextArea } from './inputTextArea.ts'
import { newMentionMenu } from './mentionMenu.ts'

afterEach(() => void vi.restoreAllMocks())

test('null and the empty text empty a field, and only undefined asks', () => {
  const [text, area, block] = [newInputText, newInputTextArea, newEditableDiv].map(create =>
    create(document.body, { value: 'A & <b>' }),
  )
  for (const empty of [null, '']) {
    const before = [inputText(text, 'value'), inputTextArea(area, 'value', undefined), editableDiv(block, 'value')]
    expect(before).toEqual(['A & <b>', 'A & <b>', 'A & <b>'])
    inputText(text, 'value', empty)
    inputTextArea(area, 'value', empty)
    editableDiv(block, 'value', empty)
    expect([inputText(text, 'value'), inputTextArea(area, 'value'), editableDiv(block, 'value')]).toEqual(['', '', ''])
    for (const field of [text, area]) inputText(field, 'value', 'A & <b>')
    editableDiv(block, 'value', 'A & <b>')
  }
})

test('a field has one label, however often it is set up, and what a set-up leaves out stays', () => {
  document.body.innerHTML = ''
  const field = newInputText(document.body, { label: 'Name', disabled: true }) as HTMLInputElement
  inputText(field, { label: 'Room', forceAppendLabel: undefined })
  expect([...field.labels!].map(label => label.textContent)).toEqual(['Room'])
  expect([document.body.childElementCount, field.disabled]).toEqual([2, true])
})

test('markup makes a new container for a field and its label', () => {
  const field = newInputText('<div class="row">', { label: 'Name' })
  expect([field.parentElement!.outerHTML, field.isConnected]).toEqual([
    `<div class="row"><label for="${field.id}">Name</label>${field.outerHTML}</div>`,
    false,
  ])
})

test.each([
  ['1.26', [null, 'text', null]],
  ['1.28', ['Room', 'text', null]],
  ['1.32', ['Room', 'email', 'to']],
  ['2.6', ['Room', 'text', null]],
])('framework %s has the placeholder, type and name %j', (version, expected) => {
  runOn(version)
  const field = newInputText(document.body, { placeholder: 'Room', type: 'email', name: 'to' })
  expect(['placeholder', 'type', 'name'].map(name => field.getAttribute(name))).toEqual(expected)
})

test('an editable block gives back the lines that people see, whether written, typed or put in at once', async () => {
  const block = newEditableDiv(document.body, { id: 'block', value: 'zero\r\n' })
  expect(editableDiv(block, 'value')).toBe('zero\n')
  await userEvent.clear(block)
  // Phones insert several lines at once when somebody dictates.
  for (const [keys, dictated, seen] of [
    ['1{enter}2{enter}x{backspace}', '', '1\n2\n'],
    ['3', '4\n\n5', '1\n2\n34\n\n5'],
    ['{enter}', '', '1\n2\n34\n\n5\n'],
    ['{backspace}', '\n', '1\n2\n34\n\n5\n'],
    ['6', '', '1\n2\n34\n\n5\n6'],
  ] as const) {
    await userEvent.keyboard(keys)
    if (dictated) document.execCommand('insertText', false, dictated)
    expect(editableDiv(block, 'value')).toBe(seen)
  }
})

test('where Firefox shows only elements as line breaks, a text and what is dictated get them under the caret', async () => {
  const supports = vi.spyOn(CSS, 'supports').mockReturnValue(true)
  onTestFinished(() => supports.mockRestore())
  const block = newEditableDiv(document.body, { id: 'parted' })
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

test('where Firefox edits no plain text yet, an editable block takes nothing but text', async () => {
  lackPlainTextEditing()
  const block = newEditableDiv(document.body, { id: 'older' })
  await userEvent.type(block, 'one{enter}{Control>}b{/Control}two{enter}')
  const dataTransfer = new DataTransfer()
  dataTransfer.setData('text/plain', 'three\nfour')
  dataTransfer.setData('text/html', '<p>three</p><p><b>four</b></p>')
  const paste = { inputType: 'insertFromPaste', dataTransfer, cancelable: true }
  expect(block.dispatchEvent(new InputEvent('beforeinput', paste))).toBe(false)
  expect([editableDiv(block, 'value'), block.querySelector('p, b')]).toEqual(['one\ntwo\nthree\nfour', null])
})

const userOf = (fullName: string) => ({ fullName, value: fullName, email: `${fullName}@example.org` })
const users = ['Ann Berg', 'Ann Bergman', 'Bo Nilsen'].map(userOf)
const tagOf = (fullName: string) => ({ fullName, email: `${fullName}@example.org` })
const offered = () => [...document.querySelectorAll('.mentionMenu [role=option]')].map(row => row.textContent)

test.each([
  ['', () => {}],
  [' on an iPhone before iOS 17', lackPopovers],
])('whoever is chosen while "@" and a name are typed stands in the text and counts%s', async (_where, prepare) => {
  prepare()
  const area = newInputTextArea(document.body, { value: ' behind', mentionMenu: newMentionMenu(users) })
  const field = area as HTMLTextAreaElement
  field.focus()
  field.setSelectionRange(0, 0)
  await userEvent.keyboard('To @ann b')
  expect(offered()).toEqual(['Ann Berg', 'Ann Bergman'])
  await userEvent.keyboard('{ArrowDown}{Enter}')
  expect([field.value, document.activeElement]).toEqual(['To @Ann Bergman behind', field])
  await userEvent.keyboard(' and @')
  await userEvent.click(document.querySelectorAll('.mentionMenu [role=option]')[2]!)
  expect([field.value, document.activeElement]).toEqual(['To @Ann Bergman and @Bo Nilsen behind', field])
  inputTextArea(area, { mentionMenu: newMentionMenu(users) })
  expect(inputTextArea(area, 'taggedUsers')).toEqual([tagOf('Ann Bergman'), tagOf('Bo Nilsen')])
  inputTextArea(area, 'value', 'Only @Bo Nilsen')
  expect(inputTextArea(area, 'taggedUsers')).toEqual([tagOf('Bo Nilsen')])
})

test("a comment's own list stays as it is, and Escape closes the menu alone", async () => {
  const heard = vi.fn()
  document.addEventListener('keydown', heard)
  const saved = [tagOf('Ann Berg')]
  const area = newInputTextArea(document.body, { mentionMenu: newMentionMenu(users) })
  inputTextArea(area, 'taggedUsers', saved)
  area.focus()
  await userEvent.keyboard('@Ann Berg, @b')
  heard.mockClear()
  await userEvent.keyboard('{Escape}')
  expect([offered(), heard.mock.calls.length]).toEqual([[], 0])
  await userEvent.keyboard('o{Enter}')
  expect(inputTextArea(area, 'taggedUsers')).toEqual([tagOf('Ann Berg'), tagOf('Bo Nilsen')])
  expect(saved).toHaveLength(1)
})
