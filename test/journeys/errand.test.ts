/** Edits errands on the workbench's example page, which works like the page of an organisation. */
import type { Locator, Page, Response } from 'playwright'
import { expect, test } from 'vitest'
import type { ErrandField } from '../../src/catalogue/records.ts'
import { retryButton } from './appPages.ts'
import { changeResponses, newPage, signIn } from './browser.ts'
import { addFault } from './demoServers.ts'

/** The demo's ids of the errand's fields. */
const fieldId = { title: 10, description: 11, topic: 12, lampType: 13, urgency: 16, orderNumber: 20, actionCode: 22 }

const field = (page: Page, valueTypeId: number) => page.locator(`#errandGrid [data-valuetypeid="${valueTypeId}"]`)

const errandCard = (page: Page) => page.locator('#errandCard')

/**
 * Returns right after the tap, without waiting for the errand. The test of a failed load needs
 * this, because there the table doesn't appear until the user retries.
 */
async function tapErrandInList(page: Page): Promise<void> {
  await page.goto('/workbench.html?example=errands/errandPage&framework=2.6')
  await page.getByText('The lamp on the stairs flickers').click()
}

async function openErrand(page: Page): Promise<void> {
  await tapErrandInList(page)
  await page.locator('.articleTableContainer').waitFor()
}

/** Selects what the errand is about. Some other fields are only shown for certain topics. */
async function selectTopic(page: Page, topic: string): Promise<void> {
  await field(page, fieldId.topic).tap()
  await page.locator('.option', { hasText: topic }).tap()
  await page.locator('[data-role="popup"] .footer input').tap()
}

/**
 * Waits until the server has responded to the request that saves this field with a value that contains the text. If a
 * test left the page earlier, the edit could be lost.
 */
function waitForSave(page: Page, valueTypeId: number, text = ''): Promise<Response> {
  // Call this before the action that saves, because only responses that arrive after the call are
  // seen. The text tells several saves of one field apart: with "two", a save that contains only
  // "one" doesn't count.
  return page.waitForResponse(response => {
    const request = response.request()
    const isSave = request.method() !== 'GET' && request.url().includes(`/valuetype/${valueTypeId}/value`)
    return isSave && request.postData()!.includes(text)
  })
}

test('loads an errand again after a failure, but ignores its late response if another one was opened', async () => {
  const page = await newPage()
  await signIn(page, '2_6@example.org')
  await addFault({ path: '/rest/v1/errand/17/', status: 500, times: 1 })
  await tapErrandInList(page)
  await retryButton(page.locator('#errandGrid')).click()

  // A save of this field loads the errand again, but the user doesn't wait for that.
  await field(page, fieldId.orderNumber).fill('1234')
  // Without `times`, the delay lasts until the test ends. The path names errand 17, so the
  // response for errand 18 isn't held up and can overtake the late one.
  await addFault({ path: '/rest/v1/errand/17/', delay: 300 })
  const save = waitForSave(page, fieldId.orderNumber)
  // This tap takes the focus from the field, which makes the app save it. The wait for the save is
  // therefore set up just before.
  await page.locator('[data-link=errands][data-icon=back]').click()
  await page.getByText('Nothing is filled in yet').click()
  await save
  await field(page, fieldId.title).waitFor()
  expect(await errandCard(page).getAttribute('data-errandid')).toBe('18')
})

test('the navigation bar leads from an errand back to the list of errands', async () => {
  const page = await newPage()
  await signIn(page, '2_6@example.org')
  await openErrand(page)
  // Playwright refuses to click if a locator matches several elements, so this also requires that
  // the bar has exactly one item.
  await page.locator('[data-role=navBarItem]').click()
  await page.getByText('Nothing is filled in yet').click()
  await expect.poll(() => errandCard(page).getAttribute('data-errandid')).toBe('18')
})

test('keeps the comments open while the errand behind them is loaded again', async () => {
  const page = await newPage()
  await signIn(page, '2_6@example.org')
  await openErrand(page)
  // Marks the present card. A card that is created when the errand is loaded again lacks this
  // class, which is how the test recognises it below.
  await errandCard(page).evaluate(card => card.classList.add('former'))
  // Holds back the reloaded errand long enough for the comments to open first.
  await addFault({ path: '/rest/v1/errand/17/', delay: 300 })
  await field(page, fieldId.orderNumber).fill('5678')
  await page.getByRole('button', { name: 'Comments' }).click()
  // The new card lies behind the comments, so the test waits until it exists, not until it is
  // visible.
  await page.locator('#errandCard:not(.former)').waitFor({ state: 'attached' })
  expect(await page.locator('#pageComments').getAttribute('data-active')).toBe('true')
})

test('saves everything that the user types and selects while the server is slow', async () => {
  // Playwright's `tap` works only in a context with touch support.
  const page = await newPage({ hasTouch: true, isMobile: true })
  await signIn(page, '2_6@example.org')
  await openErrand(page)
  await addFault({ path: '/rest/v1/errand', delay: 400 })

  await field(page, fieldId.title).fill('The lamp is dark')
  // Furniture hides the lamp type and Lighting shows it again. The second change makes the app
  // replace that field while the typing below goes on.
  await selectTopic(page, 'Furniture')
  await field(page, fieldId.lampType).waitFor({ state: 'hidden' })
  await selectTopic(page, 'Lighting')
  // The waits start before the typing and are awaited together at the end, so that the edits
  // overlap with slow saves instead of following them one by one.
  const saves = [
    waitForSave(page, fieldId.description, 'two'),
    waitForSave(page, fieldId.lampType, 'small one'),
    waitForSave(page, fieldId.urgency),
  ]
  // The user types into the description while the lamp type below it is replaced, because it depends on the topic.
  await field(page, fieldId.description).tap()
  // Selects the old description, so that the typed text replaces it.
  await page.keyboard.press('Control+a')
  await page.keyboard.type('one')
  await page.keyboard.press('Enter')
  await page.keyboard.type('two')
  await field(page, fieldId.lampType).tap()
  // Moves the cursor behind the existing value "E27". The typed text is appended to it, which
  // gives "E27, the small one".
  await page.keyboard.press('End')
  await page.keyboard.type(', the small one')
  await field(page, fieldId.urgency).locator('label').last().tap()
  await Promise.all(saves)

  // Loads the page anew, so the values below come from the server and not from what was typed.
  await openErrand(page)
  expect(await field(page, fieldId.title).inputValue()).toBe('The lamp is dark')
  expect(await field(page, fieldId.description).textContent()).toBe('one\ntwo')
  expect(await field(page, fieldId.topic).textContent()).toBe('Lighting')
  expect(await field(page, fieldId.lampType).inputValue()).toBe('E27, the small one')
  expect(await field(page, fieldId.urgency).locator('input').last().isChecked()).toBe(true)
})

test('saves an edit that was made offline when the network is back, without any message', async () => {
  const page = await newPage()
  await signIn(page, '2_6@example.org')
  await openErrand(page)
  const failedSave = page.waitForEvent('requestfailed')
  await page.context().setOffline(true)
  await field(page, fieldId.title).fill('The lift has no light')
  await field(page, fieldId.title).blur()
  // Going online before the request has failed could let the first attempt succeed, and nothing
  // would be tested.
  await failedSave
  // The failed attempt had no response, so this wait can only be fulfilled by a later attempt.
  const save = waitForSave(page, fieldId.title)
  await page.context().setOffline(false)
  expect((await save).ok()).toBe(true)
  expect(await page.locator('[data-role="popup"]').count()).toBe(0)
})

/** Returns the errand's fields with a `null` among them, and with numbers and texts in place of each other. */
function mixUpTypes(fields: ErrandField[]): unknown[] {
  // Ids such as 16 become "16", and the dependencies become a number. If their text isn't numeric,
  // that is `NaN`, which JSON turns into null. The urgency is recognised by its original numeric
  // id, and for other fields the spread of `false` adds nothing.
  const changedFields = fields.map(field => ({
    ...field,
    valueTypeId: String(field.valueTypeId),
    valueTypeDependancies: Number(field.valueTypeDependancies),
    ...(field.valueTypeId === fieldId.urgency && { label: 2024, outputValue: [1, 2, 3] }),
  }))
  return [null, ...changedFields]
}

test('shows the whole errand if the server returns null, incomplete records or other types', async () => {
  const page = await newPage({ hasTouch: true })
  await signIn(page, '2_6@example.org')
  // All four changes have to be set up before the errand is opened, or its first requests would
  // get the unchanged responses.
  await changeResponses(page, /errandtypevisiblevaluetypeofphasetype\/datainfo/, mixUpTypes)
  await changeResponses(page, /coderegistry/, () => ({ data: [null, { id: 2, code: 'E2' }] }))
  await changeResponses(page, /erranddocument/, () => [null, { documentFileId: 1 }])
  await changeResponses(page, /errand\/17\/comment/, () => [null, { id: 1 }, { id: 2, body: 'Look' }])
  await openErrand(page)
  await field(page, fieldId.lampType).waitFor()
  // Hiding the lamp type for this topic still has to work, although the ids now arrive as texts.
  await selectTopic(page, 'Heating')
  await field(page, fieldId.lampType).waitFor({ state: 'hidden' })
  await page.getByRole('button', { name: 'Comments' }).click()

  // Returns the polling expectation itself, so that each call below adds its own matcher and is
  // retried until it holds.
  const expectTexts = (texts: Locator) => expect.poll(() => texts.allTextContents())
  await expectTexts(field(page, fieldId.urgency).locator('label')).toEqual(['1', '2', '3'])
  await expectTexts(field(page, fieldId.actionCode).locator('p')).toEqual(['E2'])
  await expectTexts(page.locator('.errandDocumentFile')).toEqual([''])
  // The null entry is skipped, while the comment without a body still gets an empty element: three
  // entries give two texts.
  await expectTexts(page.locator('.comment')).toEqual(['', 'Look'])
})
