import { beforeEach, expect, test } from 'vitest'
import { userEvent } from 'vitest/browser'
import { type FakeServer, fakeServer } from '../../../../test/fakeServer.ts'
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
  server = fakeServer()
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

function signIn(rights: Partial<TokenUser>): void {
  vorhold.currentUser = () => successfulResult({ userEmail: ada.email, ...rights } as TokenUser) as never
}

function newBox(listed: object[], options: CommentBoxOptions = {}): HTMLElement {
  server.answers[comments] = listed
  return newCommentBox(page, { entityType: refTypes.ERRAND, entityId: 7, taggables, ...options })
}

const cards = () => [...document.querySelectorAll<HTMLElement>('[data-role="card"]:not([hidden])')]
const texts = () => cards().map(card => card.querySelector('.comment')!.textContent)
const unread = () => cards().map(card => card.classList.contains('unread'))
const field = () => [...document.querySelectorAll('textarea')].at(-1)!
const type = (text: string) => {
  field().focus()
  field().setSelectionRange(-1, -1)
  return userEvent.keyboard(text)
}
const controls = () => [...document.querySelectorAll<HTMLElement>('div[data-role="input"]')]
const press = (label: string) =>
  controls()
    .filter(({ textContent }) => textContent === label)
    .at(-1)!
    .click()
const popups = () => [...document.querySelectorAll('[data-role="popup"]')].map(({ textContent }) => textContent)
const closeFailure = async (text: string) => {
  await expect.poll(() => popups().at(-1)).toBe(`An error occured✖${text}`)
  ;[...document.querySelectorAll<HTMLElement>('.closeButton')].at(-1)!.click()
}
const sent = () => server.changes.map(change => JSON.parse(change.split(' ').slice(2).join(' ')))

test('a comment is stored once, with its mentions, and waits in its field until then', async () => {
  newBox([])
  await expect.poll(() => document.querySelector('.noCommentsMessageBox')?.textContent).toContain('No comments')
  await type('@bo{Enter} and Ada Berg')
  press('Send')
  press('Send')
  expect([sent(), field().readOnly]).toEqual([[{ body: '@Bo Nilsen and Ada Berg', commentTags: [bo] }], true])

  server.answer(`${comments}/newdefault`, 500)
  await closeFailure('@Bo Nilsen and Ada Berg')
  expect([field().value, field().readOnly]).toEqual(['@Bo Nilsen and Ada Berg', false])
  press('Send')
  expect(sent()[1]).toEqual(sent()[0])

  server.answers[comments] = [{ id: 1, body: '@Bo Nilsen', commentTags: [bo], ...byAda }]
  // The second tap of a double tap comes just then.
  listen(document, 'commentStored', () => press('Send'), { once: true })
  server.answer(`${comments}/newdefault`, {})
  await expect.poll(texts).toEqual(['@Bo Nilsen'])
  expect([field().value, field().readOnly]).toEqual(['', false])
  expect(popups()).toEqual([])
  await type('Bo Nilsen')
  press('Send')
  expect(sent()[2]).toEqual({ body: 'Bo Nilsen', commentTags: [] })
  server.answer(`${comments}/newdefault`, {})
})

test('a comment that is stored late shows in the box that its record has by then, beside a newer one', async () => {
  const box = newBox([])
  await type('first')
  press('Send')
  removeElement(box)
  newBox([])
  await type('second')
  server.answers[comments] = [{ id: 1, body: 'first', ...byAda }]
  server.answer(`${comments}/newdefault`, {})
  await expect.poll(texts).toEqual(['first'])
  expect(field().value).toBe('second')
  await userEvent.clear(field())
})

test('a comment that is not sent stays for its record and holds the page, also one that is being changed', async () => {
  const box = newBox([{ id: 1, body: 'Look', ...byAda }])
  await expect.poll(cards).toHaveLength(1)
  await type('@bo{Enter} said')
  removeElement(box)
  newBox([{ id: 1, body: 'Look', ...byAda }], { entityId: 8 })
  expect(field().value).toBe('')
  newBox([{ id: 1, body: 'Look\r\nup', ...byAda }])
  expect([field().value, hasUnsavedWork()]).toEqual(['@Bo Nilsen said', true])
  press('Send')
  expect(sent()).toEqual([{ body: '@Bo Nilsen said', commentTags: [bo] }])
  expect(hasUnsavedWork()).toBe(true)
  server.answer(`${comments}/newdefault`, {})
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

test('a comment without a text is an empty one, also where people open it', async () => {
  newBox([
    { id: 1, body: null, commentTags: [bo], ...byAda },
    { id: 2, body: 'Look', ...byBo },
  ])
  await expect.poll(texts).toEqual(['', 'Look'])
  document.querySelector<HTMLElement>('.icon[role="button"]')!.click()
  expect(field().value).toBe('')
})

test('comments that could not be loaded are asked for again with one tap', async () => {
  const box = newBox([])
  server.answers[comments] = 500
  commentBox(box, 'load')
  const again = () => box.querySelector<HTMLElement>('.loadFailure input')
  await expect.poll(again).not.toBeNull()
  server.answers[comments] = [{ id: 1, body: 'Look', ...byBo }]
  again()!.click()
  await expect.poll(texts).toEqual(['Look'])
  expect(again()).toBeNull()
})

test('a changed comment keeps its mentions, after a failure too, and opens with what was saved', async () => {
  newBox([{ id: 1, body: '@Bo Nilsen, look', commentTags: [{ ...bo, isRead: true }], further: 1, ...byAda }])
  await expect.poll(cards).toHaveLength(1)
  const open = () => document.querySelector<HTMLElement>('.icon[role="button"]')!.click()
  open()
  await type(' here')
  for (const status of [500, 0]) {
    press('Update')
    press('Update')
    const record = { id: 1, further: 1, body: '@Bo Nilsen, look here', commentTags: [bo] }
    expect(sent().at(-1)).toMatchObject(record)
    server.answer('/comment/1', status || { ...record, commentTags: [], ...byAda })
    if (status) await closeFailure(record.body)
    await expect.poll(popups).toHaveLength(status ? 1 : 0)
  }
  expect(server.changes).toHaveLength(2)
  expect(cards()[0]!.querySelector('.comment')!.innerHTML).toBe('<span>@Bo Nilsen</span>, look here')
  open()
  expect(field().value).toBe('@Bo Nilsen, look here')
})

test('what is sent, changed or deleted counts when only its answer was lost, and nothing is told', async () => {
  newBox([{ id: 1, body: 'Look', ...byAda }])
  await expect.poll(texts).toEqual(['Look'])
  const lose = (address: string, stored: object[]) => {
    server.answers[comments] = stored
    server.answer(address, 0)
  }
  await type('Look')
  press('Send')
  lose(
    `${comments}/newdefault`,
    [1, 2].map(id => ({ id, body: 'Look', ...byAda })),
  )
  await expect.poll(texts).toEqual(['Look', 'Look'])
  expect(field().value).toBe('')

  document.querySelector<HTMLElement>('.icon[role="button"]')!.click()
  await type(' here')
  press('Update')
  lose('/comment/1', [{ id: 1, body: 'Look here', ...byAda }])
  await expect.poll(texts).toEqual(['Look here', 'Look'])
  document.querySelector<HTMLElement>('.icon[role="button"]')!.click()
  press('Delete')
  press('Delete')
  lose('/comment/1', [])
  await expect.poll(texts).toEqual(['Look'])
  expect(popups()).toEqual([])
})

test('what mentions the user and is new to them is marked until they write, and reported as read once', async () => {
  const tags = [[], [{ ...ada, isRead: true }], [{ ...ada, isRead: false }, bo], [null, ada]]
  const box = newBox(tags.map((commentTags, id) => ({ id, body: 'x', commentTags, ...byBo })))
  // A second load overtakes the first.
  commentBox(box, 'load')
  await expect.poll(unread).toEqual([false, false, true, true])
  const reported = [2, 3].map(id => `PUT /comment/${id}/${ada.email}/readnow null`)
  expect(server.changes).toEqual(reported)
  field().focus()
  expect([unread(), server.changes.length]).toEqual([[false, false, false, false], 2])
})

test('comments and names are texts: nothing in them runs', async () => {
  const evil = '<img src=x onerror="window.wasRun = true">'
  newBox([{ id: 1, body: `<b>A</b>\n@Bo Nilsen${evil}`, commentTags: [bo], ...byBo, createdByFullName: evil }], {
    header: `R&amp;D${evil}`,
  })
  await expect.poll(cards).toHaveLength(1)
  const [comment, name] = ['.comment', '.commentator'].map(it => cards()[0]!.querySelector(it)!)
  expect([comment!.innerHTML, name!.textContent]).toEqual([
    expect.stringContaining('<b>A</b>\n<span>@Bo Nilsen</span>'),
    evil,
  ])
  expect([...document.querySelectorAll('[onerror]')]).toEqual([])
})

test('the last comment makes room for the note that there is none', async () => {
  newBox([{ id: 1, body: 'x', ...byAda }])
  await expect.poll(cards).toHaveLength(1)
  document.querySelector<HTMLElement>('.icon')!.click()
  press('Delete')
  press('Delete')
  expect(popups()[1]).toContain('Are you sure')
  server.answer('/comment/1', undefined)
  await expect.poll(() => document.querySelector('.noCommentsMessageBox')).not.toBeNull()
  expect([popups(), cards()]).toEqual([[], []])
})

test.each([
  [['comment.view'], [], []],
  [['comment.create', 'comment.update'], ['Send'], ['Send', 'Update']],
])('with the rights %j the controls are %j and %j', async (rights, inBox, withPopup) => {
  signIn({ userGroupApplicationFunctionalities: { 'org.example.tandrelweb': rights } })
  newBox([{ id: 1, body: 'x', ...byAda }])
  const labels = () => controls().map(({ textContent }) => textContent)
  expect(labels()).toEqual(inBox)
  await expect.poll(cards).toHaveLength(1)
  document.querySelector<HTMLElement>('.icon')!.click()
  expect(labels()).toEqual(withPopup)
})

test('the header leads to the errand, an empty text is not sent, and an unknown kind of record asks nothing', async () => {
  newBox([])
  press('Send')
  expect([popups()[0], server.changes]).toEqual([expect.stringContaining('Empty comment cannot be submitted'), []])
  document.querySelector<HTMLElement>('[data-role="headerBar"]')!.click()
  expect(getRecord(document.getElementById('pageErrand')!, 'errandId')).toBe(7)
  const asked = server.asked.length
  newBox([], { entityType: 1 })
  expect(server.asked).toHaveLength(asked)
})
