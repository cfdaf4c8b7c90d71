/** Opens the examples of the workbench. */
import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { fillInSignInForm } from './appPages.ts'
import { newPage, signIn } from './browser.ts'

/** Returns a list of the page's errors, together with the URL of the example. It grows while the test runs. */
function recordErrors(page: Page): string[] {
  const errors: string[] = []
  page.on('pageerror', error => errors.push(`${page.url()}: ${error}`))
  page.on('console', message => {
    // The demo lacks one 3D model. The browser and the app report that, and the app shows a symbol instead.
    const isAboutMissingModel = /componenttypemodel3d|component type model 3D/.test(
      message.location().url + message.text(),
    )
    if (message.type() === 'error' && !isAboutMissingModel) errors.push(`${page.url()}: ${message.text()}`)
  })
  return errors
}

test('every example opens without an error', async () => {
  const page = await newPage()
  await signIn(page, '2_6@example.org')
  await page.goto('/workbench.html')
  const exampleLinks = page.locator('main > a')
  const exampleUrls = await exampleLinks.evaluateAll(links => links.map(link => (link as HTMLAnchorElement).href))
  expect(exampleUrls.length).toBeGreaterThan(0)

  const openRemainingExamples = async () => {
    const tab = await page.context().newPage()
    const errors = recordErrors(tab)
    for (let url = exampleUrls.pop(); url; url = exampleUrls.pop()) {
      await tab.goto(url)
      // The workbench sets the example's title when the example is shown.
      await tab.waitForFunction(() => document.title !== 'Workbench')
    }
    return errors
  }
  const errorsOfTabs = await Promise.all([openRemainingExamples(), openRemainingExamples(), openRemainingExamples()])
  expect(errorsOfTabs.flat()).toEqual([])
})

test('an example that needs the servers opens the sign-in page, and continues after the sign-in', async () => {
  const page = await newPage()
  await page.goto('/workbench.html?example=catalogue/dataSources')
  const [signInPage] = await Promise.all([
    page.waitForEvent('popup'),
    page.getByRole('button', { name: 'Sign in' }).click(),
  ])
  await fillInSignInForm(signInPage, '2_6@example.org')
  await signInPage.keyboard.press('Enter')
  await page.locator('output').getByText('By town').waitFor()
  expect(signInPage.isClosed()).toBe(true)
})
