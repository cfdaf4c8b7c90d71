import { expect, test } from 'vitest'
import { generations } from '../../src/app/generations.ts'
import { breadcrumb, fillIn, quickPage } from './browser.ts'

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
  },
)
