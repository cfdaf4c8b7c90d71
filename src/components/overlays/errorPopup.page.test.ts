import { expect, test } from 'vitest'
import { pageContainer } from '../frame/pageContainer.ts'
import { showErrorPopup } from './errorPopup.ts'

test('a failure is told when nobody types, since the popup would take the letters', async () => {
  document.body.innerHTML = `
    <div data-role="pageContainer"><div data-role="page" data-name="one"><textarea></textarea></div></div>`
  pageContainer(document.body.firstElementChild)
  pageContainer(document.body.firstElementChild, 'activatePage', 'one')
  const told = () => [...document.querySelectorAll('[data-role="popup"] .content')].map(it => it.textContent)
  const field = document.querySelector('textarea')!
  field.focus()
  showErrorPopup('late')
  expect([told(), document.activeElement]).toEqual([[], field])
  // It takes no letters while its text is being stored.
  field.readOnly = true
  showErrorPopup('what waits there')
  expect(told()).toEqual(['what waits there'])
  await expect.poll(told).toEqual(['what waits there', 'late'])
})
