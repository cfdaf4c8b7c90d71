/** Uses the examples of organisations' own pages in `demo/ownPages/`. */
import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { fetchFromDataServer } from './appPages.ts'
import { newPage, recordPageErrors, signIn } from './browser.ts'
import { addFault, demo } from './demoServers.ts'

async function openExample(name: string): Promise<Page> {
  const page = await newPage()
  await signIn(page, '2_6@example.org')
  await page.goto(`/${name}`)
  return page
}

test('users can edit the locked fields of an errand until it is in its next phase', async () => {
  const page = await openExample('errands.html')
  const errors = recordPageErrors(page)
  await page.getByText('The lamp on the stairs flickers').click()
  const lockedField = page.locator('[data-valuetypeid="23"]:disabled')
  await lockedField.waitFor()
  await page.getByRole('button', { name: 'Edit locked fields' }).click()
  await page.locator('[data-valuetypeid="23"]:enabled').fill('Unlocked')
  await page.getByRole('button', { name: 'Start work' }).click()
  await page.getByRole('button', { name: 'Finish' }).waitFor()
  expect(await lockedField.inputValue()).toBe('Unlocked')
  expect(errors).toEqual([])
})

test('changes that are made without a network are sent later, and the user learns which ones are refused', async () => {
  const page = await openExample('cleaning.html')
  const rooms = page.getByRole('radiogroup')
  const selectedStatuses = () => page.locator('[role=radiogroup] input:checked + label').allTextContents()
  await rooms.first().waitFor()
  await page.route(`${demo.dataUrl}/**`, route => route.abort())
  await rooms.nth(0).getByText('Cleaned').click()
  await rooms.nth(1).getByText('Not possible').click()
  await page.reload()
  await rooms.first().waitFor()
  expect((await selectedStatuses()).slice(0, 3)).toEqual(['Cleaned', 'Not possible', 'To do'])

  await addFault({ path: '/rest/v1/cleaningactivity/2/', method: 'PUT', status: 400, body: 'The room is closed.' })
  const refusal = page.waitForEvent('dialog')
  await page.unroute(`${demo.dataUrl}/**`)
  expect((await refusal).message()).toMatch(/Not possible\nThe room is closed\.$/)
  await (await refusal).accept()
  await expect.poll(async () => (await selectedStatuses()).slice(0, 3)).toEqual(['Cleaned', 'To do', 'To do'])
  const activities = await fetchFromDataServer(page, 'cleaningworkshiftinstance/1/activity/info')
  expect(activities.slice(0, 2)).toMatchObject([{ statusId: 2 }, { statusId: 1 }])
})
