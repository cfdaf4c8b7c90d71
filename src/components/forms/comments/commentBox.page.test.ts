import { beforeEach, expect, test } from 'vitest'
import { userEvent } from 'vitest/browser'
import { type FakeServer, startFakeServer } from '../../../../test/fakeServer.ts'
import { type TokenUser, vorhold } from '../../../account/vorhold.ts'
import { successfulResult } from '../../../core/deferred.ts'
import { refTypes } from '../../../core/enums.ts'
import { listen } from '../../../core/events.ts'
import { getRecord } from '../../../core/records.ts'
import { hasUnsavedWork } from '../../../core/unsavedWork.ts'
import { removeElement } from '../../elements.ts'
import { pageContainer } from '../../frame/pageContainer.ts'
import { type CommentBoxOptions, commentBox, newCommentBox } from './commentBox.ts'

const tagOf = (fullName: string) => ({ fullName, email: `${fullName[0]}@example.org` })
const [ada, bo] = [tagOf('Ada Berg'), tagOf('Bo Nilsen')]
const taggables = [{ email: 'nameless@example.org' } as typeof ada, ada, bo].map(tag => ({
  ...tag,
  value: tag.fullName,
}))
const byAda = { createdByUsername: ada.email, createdByFullName: ada.fullName, updated: 0 }
const byBo = { createdByUsername: bo.email, createdByFullName: bo.fullName, updated: 0 }

const comments = '/errand/7/comment'
let server: FakeServer
let page: HTMLElement

beforeEach(() => {
  server = startFakeServer()
  signIn({ userOrganisationAdmin: true })
  document.body.innerHTML = `
    <div data-role="pageContainer">
      <div id="pageErrand" data-role="page" data-name="pageErrand"></div>
      <div id="pageComments" data-role="page" data-name="pageComments"></div>
    </div>`
  pageContainer(document.body.firstElementChild)
  pageContainer(document.body.firstElementChild, 'activatePage', 'pageComments')
  page = document.getElementById('pageComments')!
})

function signIn(userFields: Partial<TokenUser>): void {
  vorhold.currentUser = () => successfulResult({ userEmail: ada.email, ...userFields } as TokenUser) as never
}

function newBox(storedComments: object[], options: CommentBoxOptions = {}): HTMLElement {
  server.responses[comments] = storedComments
  return newCommentBox(page, { entityType: refTypes.ERRAND, entityId: 7, taggables, ...options })
}

const cards = () => [...document.querySelectorAll<HTMLElement>('[data-role="card"]:not([hidden])')]
const texts = () => cards().map(card => card.querySelector('.comment')!.textContent)
const unreadStates = () => cards().map(card => card.classList.contains('unread'))
const field = () => [...document.querySelectorAll('textarea')].at(-1)!
const type = (text: string) => {
  field().focus()
  field().setSelectionRange(-1, -1)
  return userEvent.keyboard(text)
}
const buttons = () => [...document.querySelectorAll<HTMLElement>('div[data-role="input"]')]
const press = (label: string) =>
  buttons()
    .filter(({ textContent }) => textContent === label)
    .at(-1)!
    .click()
const popups = () => [...document.querySelectorAll('[data-role="popup"]')].map(({ textContent }) => textContent)
const closeErrorPopup = async (text: string) => {
  await expect.poll(() => popups().at(-1)).toBe(`An error occured✖${text}`)
  ;[...document.querySelectorAll<HTMLElement>('.closeButton')].at(-1)!.click()
}
const sentRecords = () => server.changes.map(change => JSON.parse(change.split(' ').slice(2).join(' ')))

test('stores a comment with its mentions only once, and keeps it in the field until then', async () => {
  newBox([])
  await expect.poll(() => document.querySelector('.noCommentsMessageBox')?.textContent).toContain('No comments')
  await type('@bo{Enter} and Ada Berg')
  press('Send')
  press('Send')
  expect([sentRecords(), field().readOnly]).toEqual([[{ body: '@Bo Nilsen and Ada Berg', commentTags: [bo] }], true])

  server.respond(`${comments}/newdefault`, 500)
  await closeErrorPopup('@Bo Nilsen and Ada Berg')
  expect([field().value, field().readOnly]).toEqual(['@Bo Nilsen and Ada Berg', false])
  press('Send')
  expect(sentRecords()[1]).toEqual(sentRecords()[0])

  server.responses[comments] = [{ id: 1, body: '@Bo Nilsen', commentTags: [bo], ...byAda }]
  // The second tap of a double tap comes right after the comment was stored.
  listen(document, 'commentStored', () => press('Send'), { once: true })
  server.respond(`${comments}/newdefault`, {})
  await expect.poll(texts).toEqual(['@Bo Nilsen'])
  expect([field().value, field().readOnly]).toEqual(['', false])
  expect(popups()).toEqual([])
  await type('Bo Nilsen')
  press('Send')
  expect(sentRecords()[2]).toEqual({ body: 'Bo Nilsen', commentTags: [] })
  server.respond(`${comments}/newdefault`, {})
})

test('shows a comment that is stored late in the new box of its record, and keeps the draft there', async () => {
  const box = newBox([])
  await type('first')
  press('Send')
  removeElement(box)
  newBox([])
  await type('second')
  server.responses[comments] = [{ id: 1, body: 'first', ...byAda }]
  server.respond(`${comments}/newdefault`, {})
  await expect.poll(texts).toEqual(['first'])
  expect(field().value).toBe('second')
  await userEvent.clear(field())
})

test('keeps an unsent comment as a draft, which counts as unsaved work, like changes in the popup', async () => {
  const box = newBox([{ id: 1, body: 'Look', ...byAda }])
  await expect.poll(cards).toHaveLength(1)
  await type('@bo{Enter} said')
  removeElement(box)
  newBox([{ id: 1, body: 'Look', ...byAda }], { entityId: 8 })
  expect(field().value).toBe('')
  newBox([{ id: 1, body: 'Look\r\nup', ...byAda }])
  expect([field().value, hasUnsavedWork()]).toEqual(['@Bo Nilsen said', true])
  press('Send')
  expect(sentRecords()).toEqual([{ body: '@Bo Nilsen said', commentTags: [bo] }])
  expect(hasUnsavedWork()).toBe(true)
  server.respond(`${comments}/newdefault`, {})
  await expect.poll(() => field().value).toBe('')
  expect(hasUnsavedWork()).toBe(false)

  await expect.poll(() => document.querySelector('.icon[role="button"]')).not.toBeNull()
  document.querySelector<HTMLElement>('.icon[role="button"]')!.click()
  expect(hasUnsavedWork()).toBe(false)
  await type(' here')
  expect(hasUnsavedWork()).toBe(true)
  document.querySelector<HTMLElement>('.closeButton')!.click()
  await expect.poll(hasUnsavedWork).toBe(false)
})

test('shows a comment without a text as empty, in the list and in its popup', async () => {
  newBox([
    { id: 1, body: null, commentTags: [bo], ...byAda },
    { id: 2, body: 'Look', ...byBo },
  ])
  await expect.poll(texts).toEqual(['', 'Look'])
  document.querySelector<HTMLElement>('.icon[role="button"]')!.click()
  expect(field().value).toBe('')
})

test('loads the comments again with one tap if loading has failed', async () => {
  const box = newBox([])
  server.responses[comments] = 500
  commentBox(box, 'load')
  const retryButton = () => box.querySelector<HTMLElement>('.loadFailure input')
  await expect.poll(retryButton).not.toBeNull()
  server.responses[comments] = [{ id: 1, body: 'Look', ...byBo }]
  retryButton()!.click()
  await expect.poll(texts).toEqual(['Look'])
  expect(retryButton()).toBeNull()
})

test('a changed comment keeps its mentions even after a failure, and opens with the saved text', async () => {
  newBox([{ id: 1, body: '@Bo Nilsen, look', commentTags: [{ ...bo, isRead: true }], further: 1, ...byAda }])
  await expect.poll(cards).toHaveLength(1)
  const open = () => document.querySelector<HTMLElement>('.icon[role="button"]')!.click()
  open()
  await type(' here')
  for (const status of [500, 0]) {
    press('Update')
    press('Update')
    const record = { id: 1, further: 1, body: '@Bo Nilsen, look here', commentTags: [bo] }
    expect(sentRecords().at(-1)).toMatchObject(record)
    server.respond('/comment/1', status || { ...record, commentTags: [], ...byAda })
    if (status) await closeErrorPopup(record.body)
    await expect.poll(popups).toHaveLength(status ? 1 : 0)
  }
  expect(server.changes).toHaveLength(2)
  expect(cards()[0]!.querySelector('.comment')!.innerHTML).toBe('<span>@Bo Nilsen</span>, look here')
  open()
  expect(field().value).toBe('@Bo Nilsen, look here')
})

test('reports no error for a new, changed or deleted comment if only the response was lost', async () => {
  newBox([{ id: 1, body: 'Look', ...byAda }])
  await expect.poll(texts).toEqual(['Look'])
  const loseResponse = (url: string, storedComments: object[]) => {
    server.responses[comments] = storedComments
    server.respond(url, 0)
  }
  await type('Look')
  press('Send')
  loseResponse(
    `${comments}/newdefault`,
    [1, 2].map(id => ({ id, body: 'Look', ...byAda })),
  )
  await expect.poll(texts).toEqual(['Look', 'Look'])
  expect(field().value).toBe('')

  document.querySelector<HTMLElement>('.icon[role="button"]')!.click()
  await type(' here')
  press('Update')
  loseResponse('/comment/1', [{ id: 1, body: 'Look here', ...byAda }])
  await expect.poll(texts).toEqual(['Look here', 'Look'])
  document.querySelector<HTMLElement>('.icon[role="button"]')!.click()
  press('Delete')
  press('Delete')
  loseResponse('/comment/1', [])
  await expect.poll(texts).toEqual(['Look'])
  expect(popups()).toEqual([])
})

test('marks unread comments that mention the user until the user writes, and reports them as read once', async () => {
  const tags = [[], [{ ...ada, isRead: true }], [{ ...ada, isRead: false }, bo], [null, ada]]
  const box = newBox(tags.map((commentTags, id) => ({ id, body: 'x', commentTags, ...byBo })))
  // The second load makes the first one outdated.
  commentBox(box, 'load')
  await expect.poll(unreadStates).toEqual([false, false, true, true])
  const readReports = [2, 3].map(id => `PUT /comment/${id}/${ada.email}/readnow null`)
  expect(server.changes).toEqual(readReports)
  field().focus()
  expect([unreadStates(), server.changes.length]).toEqual([[false, false, false, false], 2])
})

test('runs no scripts in comments, names and headers', async () => {
  const maliciousMarkup = '<img src=x onerror="window.wasRun = true">'
  newBox(
    [
      {
        id: 1,
        body: `<b>A</b>\n@Bo Nilsen${maliciousMarkup}`,
        commentTags: [bo],
        ...byBo,
        createdByFullName: maliciousMarkup,
      },
    ],
    {
      header: `R&amp;D${maliciousMarkup}`,
    },
  )
  await expect.poll(cards).toHaveLength(1)
  const [comment, name] = ['.comment', '.commentator'].map(selector => cards()[0]!.querySelector(selector)!)
  expect([comment!.innerHTML, name!.textContent]).toEqual([
    expect.stringContaining('<b>A</b>\n<span>@Bo Nilsen</span>'),
    maliciousMarkup,
  ])
  expect([...document.querySelectorAll('[onerror]')]).toEqual([])
})

test('shows a message when the last comment has been deleted', async () => {
  newBox([{ id: 1, body: 'x', ...byAda }])
  await expect.poll(cards).toHaveLength(1)
  document.querySelector<HTMLElement>('.icon')!.click()
  press('Delete')
  press('Delete')
  expect(popups()[1]).toContain('Are you sure')
  server.respond('/comment/1', undefined)
  await expect.poll(() => document.querySelector('.noCommentsMessageBox')).not.toBeNull()
  expect([popups(), cards()]).toEqual([[], []])
})

test.each([
  [['comment.view'], [], []],
  [['comment.create', 'comment.update'], ['Send'], ['Send', 'Update']],
])(
  'with the permissions %j, shows the buttons %j, and %j when a comment is open',
  async (permissions, labelsInBox, labelsWithPopup) => {
    signIn({ userGroupApplicationFunctionalities: { 'org.example.tandrelweb': permissions } })
    newBox([{ id: 1, body: 'x', ...byAda }])
    const buttonLabels = () => buttons().map(({ textContent }) => textContent)
    expect(buttonLabels()).toEqual(labelsInBox)
    await expect.poll(cards).toHaveLength(1)
    document.querySelector<HTMLElement>('.icon')!.click()
    expect(buttonLabels()).toEqual(labelsWithPopup)
  },
)

test("the header opens the errand, empty comments aren't sent, and unknown types of records are ignored", async () => {
  newBox([])
  press('Send')
  expect([popups()[0], server.changes]).toEqual([expect.stringContaining('Empty comment cannot be submitted'), []])
  document.querySelector<HTMLElement>('[data-role="headerBar"]')!.click()
  expect(getRecord(document.getElementById('pageErrand')!, 'errandId')).toBe(7)
  const requestCount = server.requests.length
  newBox([], { entityType: 1 })
  expect(server.requests).toHaveLength(requestCount)
})
