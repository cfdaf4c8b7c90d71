import { expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { newSearchBox, searchBox } from './searchBox.ts'

test('starts the search with Enter and with a tap on the icon, without leaving the page', async () => {
  const onSubmit = vi.fn()
  const onKeyUp = vi.fn()
  const form = newSearchBox(document.body, { onSubmit, onKeyUp })
  const clickIcon = () => form.querySelector('span')!.click()
  form.querySelector('input')!.focus()
  await userEvent.keyboard('hall{Enter}')
  expect([onSubmit.mock.calls, onKeyUp.mock.calls.length, searchBox(form, 'value')]).toEqual([[[]], 5, 'hall'])
  expect(form.querySelectorAll('.focus')).toHaveLength(2)
  searchBox(form, { placeholder: 'Room' })
  clickIcon()
  expect([onSubmit.mock.calls.length, searchBox(form, 'value')]).toEqual([2, 'hall'])
  searchBox(form, { onSubmit: null as never })
  clickIcon()
  expect(onSubmit).toHaveBeenCalledTimes(2)
})
