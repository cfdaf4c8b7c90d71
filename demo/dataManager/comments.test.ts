import { expect, test } from 'vitest'
import { callRoute } from '../http/callRoute.ts'
import type { Account } from '../vorhold/accounts.ts'
import { Sessions } from '../vorhold/sessions.ts'
import { commentRoutes } from './comments.ts'

interface CommentInfo {
  id: number
  body: string
  createdByUsername: string
  commentTags: { email: string; isRead: boolean }[]
}

const sessions = new Sessions()
const { routes, reset } = commentRoutes(sessions)

function signIn(firstname: string) {
  const email = `${firstname}@example.org`
  const token = sessions.open({ firstname, lastname: 'Berg', email } as Account)
  return { email, headers: { tdtokenid: token } }
}

type User = ReturnType<typeof signIn>
const ada = signIn('ada')
const bo = signIn('bo')

const getComments = ({ headers }: User) =>
  callRoute<CommentInfo[]>(routes, 'GET /rest/v1/errand/:id/comment', { headers, params: { id: 17 } })

/** Returns the comments that mention the user and that the user hasn't read. */
const getUnreadMentions = (user: User) =>
  getComments(user).filter(({ commentTags }) => commentTags.some(tag => tag.email === user.email && !tag.isRead))

test('mentions every user in a comment, which stays unread until that user has read it', () => {
  const [mention] = getUnreadMentions(ada)
  expect(mention!.body).toContain('@ada Berg')
  callRoute(routes, 'PUT /rest/v1/comment/:id/:email/readnow', { params: { id: mention!.id, email: ada.email } })
  expect(getUnreadMentions(ada)).toHaveLength(0)
  expect(getUnreadMentions(bo)).toHaveLength(1)
})

test('stores a comment under the name of its author until the data is reset', () => {
  const initialCount = getComments(bo).length
  callRoute(routes, 'POST /rest/v1/errand/:id/comment/newdefault', {
    headers: bo.headers,
    params: { id: 17 },
    body: { body: 'Done', commentTags: [] },
  })
  expect(getComments(ada).at(-1)).toMatchObject({ body: 'Done', createdByUsername: 'bo@example.org' })
  reset()
  expect(getComments(ada)).toHaveLength(initialCount)
})
