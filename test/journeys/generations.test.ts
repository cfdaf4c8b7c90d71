/** Signs in to each generation of the app. */
import { expect, test } from 'vitest'
import { accounts } from '../../demo/vorhold/accounts.ts'
import { generations } from '../../src/app/generations.ts'
import { blockRows, fillInSignInForm, navBarItem, placeRows, waitForStart } from './appPages.ts'
import { newPageWithoutDeviceWait, recordPageErrors } from './browser.ts'

test('the demo has an account for each generation that has a profile, and for no other', () => {
  const accountNames = accounts.map(({ email }) => email.split('@')[0]!)
  const generationNames = accountNames.filter(name => /^\d+_\d+$/.test(name))
  expect(generationNames.sort()).toEqual([...generations].sort())
})

test.each(generations)('signing in opens %s for its users, without an error', async generation => {
  const page = await newPageWithoutDeviceWait()
  const errors = recordPageErrors(page)
  page.on('console', message => message.type() === 'error' && errors.push(message.text()))
  await page.goto('/')
  await fillInSignInForm(page, `${generation}@example.org`)
  await page.keyboard.press('Enter')
  await page.waitForURL(`/v${generation}/index.html`)
  await waitForStart(page)
  await placeRows(page).first().waitFor()
  await navBarItem(page, 'information').click()
  await blockRows(page, 'infoGeneralBlock').first().waitFor()
  expect(errors).toEqual([])
  expect(await page.evaluate(findRolesWithoutFunction)).toEqual([])
})

/** Runs in the page. Scripts must find a function on `$` for each role in the markup. */
function findRolesWithoutFunction(): string[] {
  const { $ } = window as never as { $: Record<string, unknown> }
  const roles = [...document.querySelectorAll<HTMLElement>('[data-role]')].map(element => element.dataset['role']!)
  return roles.filter(role => typeof $[role] !== 'function')
}
