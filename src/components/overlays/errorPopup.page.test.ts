import { expect, test } from 'vitest'
import { pageContainer } from '../frame/pageContainer.ts'
import { showErrorPopup } from './errorPopup.ts'

test('an error popup waits until the user has finished typing', async () => {
  document.body.innerHTML = `
    <div data-role="pageContainer"><div data-role="page" data-name="one"><textarea></textarea></div></div>`
  pageContainer(document.body.firstElementChild)
  pageContainer(document.body.firstElementChild, 'activatePage', 'one')
  const shownMessages = () =>
    [...document.querySelectorAll('[data-role="popup"] .content')].map(({ textContent }) => textContent)
  const field = document.querySelector('textarea')!
  field.focus()
  showErrorPopup('first')
  expect([shownMessages(), document.activeElement]).toEqual([[], field])
  // The field is read-only while its text is being saved: nobody can type in it.
  field.readOnly = true
  showErrorPopup('second')
  expect(shownMessages()).toEqual(['second'])
  await expect.poll(shownMessages).toEqual(['second', 'first'])
})
