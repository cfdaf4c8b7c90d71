/** Tests comments before framework 2.5: they have no mentions, and all users can change them. */
import { expect, test, vi } from 'vitest'
import { startFakeServer } from '../../../../test/fakeServer.ts'
import { vorhold } from '../../../account/vorhold.ts'
import { successfulResult } from '../../../core/deferred.ts'
import { pageContainer } from '../../frame/pageContainer.ts'
import { newCommentBox } from './commentBox.ts'

vi.hoisted(() => {
  document.documentElement.dataset['framework'] = '2.3'
})

test('shows comments as plain texts, and highlights those of the user', async () => {
  const comments = '/errand/7/comment'
  const byAda = { createdByUsername: 'ada', createdByFullName: 'Ada Berg', updated: 0 }
  const commentTags = [{ fullName: 'Ada Berg', email: 'ada' }]
  const storedComments = [
    { id: 1, body: '@Ada Berg', commentTags, createdByUsername: 'bo', updated: 0 },
    { id: 2, body: '<b>mine</b>', ...byAda },
    { id: 3, ...byAda },
  ]
  const server = startFakeServer({ [comments]: storedComments })
  vorhold.currentUser = () => successfulResult({ userEmail: 'ada' }) as never
  document.body.innerHTML = '<div data-role="pageContainer"><div data-role="page" data-name="form"></div></div>'
  pageContainer(document.body.firstElementChild)
  pageContainer(document.body.firstElementChild, 'activatePage', 'form')
  const options = { entityType: 40, entityId: 7, header: 'Errand', taggables: [] }
  const box = newCommentBox(document.querySelector('[data-role="page"]'), options)
  const cards = () => [...box.querySelectorAll<HTMLElement>('[data-role="card"]')]
  await expect
    .poll(() => cards().map(({ className }) => className))
    .toEqual(['hasActionBar', ...Array(2).fill('isOption hasActionBar highlighted')])
  expect(cards().map(card => card.querySelector('.comment')!.innerHTML)).toEqual(['@Ada Berg', '<b>mine</b>', ''])
  expect([box.querySelector('img, .marker'), box.firstElementChild!.textContent]).toEqual([null, 'Comments'])

  const press = (label: string) =>
    [...document.querySelectorAll<HTMLElement>('[role="button"]')].find(button => button.textContent === label)!.click()
  const [field] = box.getElementsByTagName('textarea')
  expect(field!.placeholder).toBe('New comment')
  field!.value = '@Ada Berg'
  press('Send')
  cards()[0]!.querySelector<HTMLElement>('.icon')!.click()
  press('Update')
  expect(server.changes.map(change => JSON.parse(change.slice(change.indexOf('{'))))).toEqual([
    { body: '@Ada Berg' },
    storedComments[0],
  ])
})
