import { expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { disablePopovers } from '../../../test/olderBrowser.ts'
import { inputTextArea, newInputTextArea } from './inputTextArea.ts'
import { newMentionMenu } from './mentionMenu.ts'

const tagOf = (fullName: string) => ({ fullName, email: `${fullName}@example.org` })
const users = ['Ann Berg', 'Ann Bergman', 'Bo Nilsen'].map(fullName => ({ ...tagOf(fullName), value: fullName }))
const optionsInMenu = () => [...document.querySelectorAll('.mentionMenu [role=option]')]
const suggestedNames = () => optionsInMenu().map(option => option.textContent)

test.each([
  ['', () => {}],
  [' on an iPhone before iOS 17', disablePopovers],
])('inserts the user who is selected after typing "@" and a name%s', async (_browser, prepareBrowser) => {
  prepareBrowser()
  const area = newInputTextArea(document.body, { value: ' behind', mentionMenu: newMentionMenu(users) })
  const field = area as HTMLTextAreaElement
  field.focus()
  field.setSelectionRange(0, 0)
  await userEvent.keyboard('To @ann b')
  expect(suggestedNames()).toEqual(['Ann Berg', 'Ann Bergman'])
  await userEvent.keyboard('{ArrowDown}{Enter}')
  expect([field.value, document.activeElement]).toEqual(['To @Ann Bergman behind', field])
  await userEvent.keyboard(' and @')
  await userEvent.click(optionsInMenu()[2]!)
  expect([field.value, document.activeElement]).toEqual(['To @Ann Bergman and @Bo Nilsen behind', field])
  inputTextArea(area, { mentionMenu: newMentionMenu(users) })
  expect(inputTextArea(area, 'taggedUsers')).toEqual([tagOf('Ann Bergman'), tagOf('Bo Nilsen')])
  inputTextArea(area, 'value', 'Only @Bo Nilsen')
  expect(inputTextArea(area, 'taggedUsers')).toEqual([tagOf('Bo Nilsen')])
})

test('closes only itself with Escape, and leaves the caller’s list of tagged users unchanged', async () => {
  const onKeyDown = vi.fn()
  document.addEventListener('keydown', onKeyDown)
  const savedTags = [tagOf('Ann Berg')]
  const area = newInputTextArea(document.body, { mentionMenu: newMentionMenu(users) })
  inputTextArea(area, 'taggedUsers', savedTags)
  area.focus()
  await userEvent.keyboard('@Ann Berg, @b')
  onKeyDown.mockClear()
  await userEvent.keyboard('{Escape}')
  expect([suggestedNames(), onKeyDown.mock.calls.length]).toEqual([[], 0])
  await userEvent.keyboard('o{Enter}')
  expect(inputTextArea(area, 'taggedUsers')).toEqual([tagOf('Ann Berg'), tagOf('Bo Nilsen')])
  expect(savedTags).toHaveLength(1)
})
