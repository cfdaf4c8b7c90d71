import { expect, test } from 'vitest'
import { newPage, signIn } from './browser.ts'

test('every example opens without an error', async () => {
  const page = await newPage()
  await signIn(page, '2_6@example.org')
  await page.goto('/workbench.html')
  const examples = await page
    .locator('main > a')
    .evaluateAll(links => links.map(link => (link as HTMLAnchorElement).href))
  expect(examples.length).toBeGreaterThan(0)
  const errors: string[] = []
  page.on('pageerror', error => errors.push(`${page.url()}: ${error}`))
  page.on('console', message => message.type() === 'error' && errors.push(`${page.url()}: ${message.text()}`))
  for (const example of examples) {
    await page.goto(example, { waitUntil: 'networkidle' })
    expect(await page.title(), example).not.toBe('Workbench')
  }
  expect(errors).toEqual([])
})
