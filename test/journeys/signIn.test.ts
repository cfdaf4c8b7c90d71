import { expect, test } from 'vitest'
import { newPage, signIn } from './browser.ts'

test('signs in by hand', async () => {
  const page = await newPage()
  await signIn(page, '1_26@example.org')
  expect(page.url()).toMatch(/v1_26/)
})
test('signs in by form', async () => {
  const page = await newPage()
  await signIn(page, '1_30@example.org', { throughForm: true })
  expect(page.url()).toMatch(/v1_30/)
})
