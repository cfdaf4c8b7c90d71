import { expect, test } from 'vitest'
import { fillIn, newPage, signIn } from './browser.ts'

test('every example opens without an error', async () => {
  const page = await newPage()
  await signIn(page, '2_6@example.org')
  await page.goto('/workbench.html')
  const examples = await page
    .locator('main > a')
    .evaluateAll(links => links.map(link => (link as HTMLAnchorElement).href))
  expect(examples.length).toBeGreaterThan(0)
  const errors: string[] = []
  const openRest = async () => {
    const tab = await page.context().newPage()
    tab.on('pageerror', error => errors.push(`${tab.url()}: ${error}`))
    tab.on('console', message => {
      // One of the demo's model files is missing: the browser says so, and the app, which draws a symbol in its place.
      const isExpected = /componenttypemodel3d|component type model 3D/.test(message.location().url + message.text())
      if (message.type() === 'error' && !isExpected) errors.push(`${tab.url()}: ${message.text()}`)
    })
    for (let example = examples.pop(); example; example = examples.pop()) {
      await tab.goto(example)
      // Its title, when it is shown.
      await tab.waitForFunction(() => document.title !== 'Workbench')
    }
  }
  await Promise.all([openRest(), openRest(), openRest()])
  expect(errors).toEqual([])
})

test('an example that asks the servers leads through the sign-in, and on', async () => {
  const page = await newPage()
  await page.goto('/workbench.html?example=catalogue/dataSources')
  const [signInPage] = await Promise.all([
    page.waitForEvent('popup'),
    page.getByRole('button', { name: 'Sign in' }).click(),
  ])
  await fillIn(signInPage, '2_6@example.org')
  await signInPage.keyboard.press('Enter')
  await page.locator('output').getByText('By town').waitFor()
  expect(signInPage.isClosed()).toBe(true)
})
