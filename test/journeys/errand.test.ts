import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import type { ErrandField } from '../../src/catalogue/records.ts'
import { addFault, changeAnswers, newPage, signIn } from './browser.ts'

async function openErrand(page: Page): Promise<void> {
  await page.goto('/workbench.html?example=errands/errandPage&framework=2.6')
  await page.getByText('The lamp on the stairs flickers').click()
  await page.locator('.articleTableContainer').waitFor()
}

test('an errand that fails to load is asked for again, and one that was left stays away', async () => {
  const page = await newPage()
  await signIn(page, '2_6@example.org')
  await addFault({ path: '/rest/v1/errand/17/', status: 500, times: 1 })
  await page.goto('/workbench.html?example=errands/errandPage&framework=2.6')
  await page.getByText('The lamp on the stairs flickers').click()
  await page.locator('#errandGrid .loadFailure input').click()
  // Its save loads the errand anew.
  await field(page, 20).fill('1234')
  await addFault({ path: '/rest/v1/errand/17/', delay: 300 })
  const save = savedField(page, 20)
  await page.locator('[data-link=errands][data-icon=back]').click()
  await page.getByText('Nothing is filled in yet').click()
  await save
  await field(page, 10).waitFor()
  expect(await page.locator('#errandCard').getAttribute('data-errandid')).toBe('18')
})

test('the item of the bar leads from an errand to the list', async () => {
  const page = await newPage()
  await signIn(page, '2_6@example.org')
  await openErrand(page)
  await page.locator('[data-role=navBarItem]').click()
  await page.getByText('Nothing is filled in yet').click()
  await expect.poll(() => page.locator('#errandCard').getAttribute('data-errandid')).toBe('18')
})

test('an errand loads anew while its comments are open', async () => {
  const page = await newPage()
  await signIn(page, '2_6@example.org')
  await openErrand(page)
  await page.locator('#errandCard').evaluate(card => card.classList.add('former'))
  await addFault({ path: '/rest/v1/errand/17/', delay: 300 })
  await field(page, 20).fill('5678')
  await page.getByRole('button', { name: 'Comments' }).click()
  await page.locator('#errandCard:not(.former)').waitFor({ state: 'attached' })
  expect(await page.locator('#pageComments').getAttribute('data-active')).toBe('true')
})

/**
 * The server has taken an edit of the field, the one with the text where there may be several. A page that is left takes
 * along what it hasn't sent yet.
 */
const savedField = (page: Page, valueTypeId: number, text = '') =>
  page.waitForResponse(response => {
    const request = response.request()
    const isSave = request.method() !== 'GET' && request.url().includes(`/valuetype/${valueTypeId}/value`)
    return isSave && request.postData()!.includes(text)
  })

const field = (page: Page, valueTypeId: number) => page.locator(`#errandGrid [data-valuetypeid="${valueTypeId}"]`)

/** What the errand is about: other fields follow it. */
async function chooseKind(page: Page, name: string) {
  await field(page, 12).tap()
  await page.locator('.option', { hasText: name }).tap()
  await page.locator('[data-role="popup"] .footer input').tap()
}

test('what is typed and chosen while the server is slow is there after a reload', async () => {
  const page = await newPage({ hasTouch: true, isMobile: true })
  await signIn(page, '2_6@example.org')
  await openErrand(page)
  await addFault({ path: '/rest/v1/errand', delay: 400 })

  await field(page, 10).fill('The lamp is dark')
  await chooseKind(page, 'Furniture')
  await field(page, 13).waitFor({ state: 'hidden' })
  await chooseKind(page, 'Lighting')
  const saves = [savedField(page, 11, 'two'), savedField(page, 13, 'small one'), savedField(page, 16)]
  // The next field is being renewed, since it depends on the kind, while somebody types into the one above it.
  await field(page, 11).tap()
  await page.keyboard.press('Control+a')
  await page.keyboard.type('one')
  await page.keyboard.press('Enter')
  await page.keyboard.type('two')
  await field(page, 13).tap()
  await page.keyboard.press('End')
  await page.keyboard.type(', the small one')
  await field(page, 16).locator('label').last().tap()
  await Promise.all(saves)

  await openErrand(page)
  expect(await field(page, 10).inputValue()).toBe('The lamp is dark')
  expect(await field(page, 11).textContent()).toBe('one\ntwo')
  expect(await field(page, 12).textContent()).toBe('Lighting')
  expect(await field(page, 13).inputValue()).toBe('E27, the small one')
  expect(await field(page, 16).locator('input').last().isChecked()).toBe(true)
})

test('an edit that is made in a lift is stored when the network is back, and nobody hears of the lift', async () => {
  const page = await newPage()
  await signIn(page, '2_6@example.org')
  await openErrand(page)
  const isLost = page.waitForEvent('requestfailed')
  await page.context().setOffline(true)
  await field(page, 10).fill('The lift has no light')
  await field(page, 10).blur()
  await isLost
  const save = savedField(page, 10)
  await page.context().setOffline(false)
  expect((await save).ok()).toBe(true)
  expect(await page.locator('[data-role="popup"]').count()).toBe(0)
})

/** What servers leave out or send in another way, and what people see of it: each of these once took the errand down. */
const oddAnswers: [address: RegExp, change: (answer: ErrandField[]) => unknown, part: string, shown: string[]][] = [
  [
    /errandtypevisiblevaluetypeofphasetype\/datainfo/,
    fields => [
      null,
      ...fields.map(({ valueTypeId, valueTypeDependancies, ...field }) => ({
        ...field,
        valueTypeId: String(valueTypeId),
        valueTypeDependancies: Number(valueTypeDependancies),
        ...(valueTypeId === 16 && { label: 2024, outputValue: [1, 2, 3] }),
      })),
    ],
    '[data-valuetypeid="16"] label',
    ['1', '2', '3'],
  ],
  [/coderegistry/, () => ({ data: [null, { id: 2, code: 'E2' }] }), '[data-valuetypeid="22"] p', ['E2']],
  [/erranddocument/, () => [null, { documentFileId: 1 }], '.errandDocumentFile', ['']],
  [/errand\/17\/comment/, () => [null, { id: 1 }, { id: 2, body: 'Look' }], '.comment', ['', 'Look']],
]

test('an errand stands there whole, and its fields follow one another, whatever its server leaves out', async () => {
  const page = await newPage({ hasTouch: true })
  await signIn(page, '2_6@example.org')
  for (const [address, change] of oddAnswers) await changeAnswers(page, address, change)
  await openErrand(page)
  await field(page, 13).waitFor()
  await chooseKind(page, 'Heating')
  await field(page, 13).waitFor({ state: 'hidden' })
  await page.getByRole('button', { name: 'Comments' }).click()
  for (const [, , part, shown] of oddAnswers) {
    await expect.poll(() => page.locator(part).allTextContents()).toEqual(shown)
  }
})
