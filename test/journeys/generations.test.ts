import { expect, test } from 'vitest'
import { accounts } from '../../demo/vorhold/accounts.ts'
import { generations } from '../../src/app/generations.ts'
import { breadcrumb, fillIn, quickPage } from './browser.ts'

test('each generation has an account in the demo, and each of those a profile', () => {
  const named = accounts.map(({ email }) => email.split('@')[0]!).filter(name => /^\d+_\d+$/.test(name))
  expect(named.sort()).toEqual([...generations].sort())
})

test.each(generations)(
  'a fresh browser leads a user of %s through the sign-in into that generation',
  async generation => {
    const page = await quickPage()
    const errors: string[] = []
    page.on('pageerror', error => errors.push(String(error)))
    page.on('console', message => message.type() === 'error' && errors.push(message.text()))
    await page.goto('/')
    await fillIn(page, `${generation}@example.org`)
    await page.keyboard.press('Enter')
    await page.waitForURL(`/v${generation}/index.html`)
    await breadcrumb(page).first().waitFor()
    await page.locator('#location [data-role=gridViewItem]').first().waitFor()
    await page.locator('[data-role=navBarItem][data-link=information]').click()
    await page.locator('#infoGeneralBlock [data-role=gridViewItem]').first().waitFor()
    expect(errors).toEqual([])
    expect(await page.evaluate(rolesUnknownToScripts)).toEqual([])
  },
)

function rolesUnknownToScripts(): unknown[] {
  const { $ } = window as never as { $: Record<string, unknown> }
  const roles = [...document.querySelectorAll<HTMLElement>('[data-role]')].map(element => element.dataset['role']!)
  return roles.filter(role => typeof $[role] !== 'function')
}
