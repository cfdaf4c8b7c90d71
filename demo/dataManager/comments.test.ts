import { expect, test } from 'vitest'
import type { Call, Route } from '../http/call.ts'
import type { Account } from '../vorhold/accounts.ts'
import { Sessions } from '../vorhold/sessions.ts'
import { commentRoutes } from './comments.ts'

const sessions = new Sessions()
const { routes, reset } = commentRoutes(sessions)
const [ada, bo] = ['ada', 'bo'].map(firstname =>
  sessions.open({ firstname, lastname: 'Berg', email: `${firstname}@example.org` } as Account),
)

function ask(token: string, name: string, params: Record<string, string>, body?: object) {
  const bytes = Buffer.from(body ? JSON.stringify(body) : '')
  return (routes[name] as Route)({ params, headers: { tdtokenid: token }, bytes } as unknown as Call)
}

const list = (token: string) =>
  ask(token, 'GET /rest/v1/errand/:id/comment', { id: '17' }) as {
    id: number
    body: string
    createdByUsername: string
    commentTags: { email: string; isRead: boolean }[]
  }[]

test('everybody finds a comment that mentions them, new to each until they have read it', () => {
  const unreadBy = (token: string, email: string) =>
    list(token).filter(({ commentTags }) => commentTags.some(tag => tag.email === email && !tag.isRead))
  const [mention] = unreadBy(ada!, 'ada@example.org')
  expect(mention!.body).toContain('@ada Berg')
  ask(ada!, 'PUT /rest/v1/comment/:id/:email/readnow', { id: String(mention!.id), email: 'ada@example.org' })
  expect([unreadBy(ada!, 'ada@example.org').length, unreadBy(bo!, 'bo@example.org').length]).toEqual([0, 1])
})

test('a comment comes back as it was written, under the name of its author', () => {
  const before = list(bo!).length
  ask(bo!, 'POST /rest/v1/errand/:id/comment/newdefault', { id: '17' }, { body: 'Done', commentTags: [] })
  expect(list(ada!).at(-1)).toMatchObject({ body: 'Done', createdByUsername: 'bo@example.org' })
  reset()
  expect(list(ada!)).toHaveLength(before)
})
