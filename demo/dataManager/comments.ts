/** Comments on errands and on the tasks of operations management. They hang on an id, whether or not anything has it. */
import { Refusal } from '../http/answers.ts'
import { type Call, parseJson, type Routes } from '../http/call.ts'
import { Table } from '../tables/table.ts'
import type { Account } from '../vorhold/accounts.ts'
import type { Sessions } from '../vorhold/sessions.ts'

interface Tag {
  fullName: string
  email: string
}

interface Comment {
  id: number
  /** The path of what it is on. */
  entity: string
  body: string
  commentTags: Tag[]
  createdByUsername: string
  createdByFullName: string
  updated: number
  /** The users who have read it. */
  readBy: string[]
}

/** Stands for whoever asks, so that every account finds itself mentioned. */
const reader = '{reader}'

const ann: Tag = { fullName: 'Ann Berg', email: 'ann.berg@example.org' }
const annB: Tag = { fullName: 'Ann Bergman', email: 'ann.bergman@example.org' }
const prankster: Tag = { fullName: '<img src=x onerror="alert(1)">', email: 'prankster@example.org' }

const firstDay = Date.UTC(2026, 2, 2, 8)
const hour = 60 * 60 * 1000

const written = (entity: string, author: Tag, body: string, commentTags: Tag[] = []) => ({
  entity,
  body,
  commentTags,
  createdByUsername: author.email,
  createdByFullName: author.fullName,
})

const firstComments: Comment[] = [
  written('errand/17', ann, 'The lamp in the corridor flickers.'),
  written('errand/17', annB, `@${reader} can you have a look?\n@Ann Berg has the key.`, [
    { fullName: reader, email: reader },
    ann,
  ]),
  written('errand/17', prankster, '<b>Bold</b>\n<img src=x onerror="alert(2)">\n\nand two lines further down.'),
  written('errand/17', { fullName: reader, email: reader }, 'I come by on Monday.'),
  written('operationsmanagementtask/1', ann, 'The filter was changed in March.'),
  ...Array.from({ length: 200 }, (_, index) =>
    written('errand/19', index % 3 ? ann : annB, `Step ${index + 1} of 200 is done.`),
  ),
].map((comment, index) => ({ ...comment, id: index + 1, updated: firstDay + index * hour, readBy: [] }))

export function commentRoutes(sessions: Sessions): { routes: Routes; reset(): void } {
  const comments = new Table(firstComments)

  const accountOf = ({ headers }: Call): Account => {
    const account = sessions.accountOf(headers)
    if (!account) throw new Refusal(401, 'Nobody is signed in.')
    return account
  }
  const nameOf = ({ firstname, lastname }: Account) => `${firstname} ${lastname}`

  /** As the server sends it to one of its users. */
  function shownTo(account: Account, { entity: _entity, readBy, ...comment }: Comment) {
    const [fullName, { email }] = [nameOf(account), account]
    const named = ({ fullName: name, email: address }: Tag) =>
      address === reader ? { fullName, email } : { fullName: name, email: address }
    const author = named({ fullName: comment.createdByFullName, email: comment.createdByUsername })
    return {
      ...comment,
      body: comment.body.replaceAll(reader, fullName),
      commentTags: comment.commentTags.map(named).map(tag => ({ ...tag, isRead: readBy.includes(tag.email) })),
      createdByUsername: author.email,
      createdByFullName: author.fullName,
    }
  }

  const sentIn = (call: Call) => {
    const { body, commentTags } = (parseJson(call) ?? {}) as Partial<Comment>
    if (!body) throw new Refusal(400, 'The comment is empty.')
    return { body, commentTags: commentTags ?? [], updated: Date.now() }
  }

  const routes: Routes = {
    'PUT /rest/v1/comment/:id': call =>
      shownTo(accountOf(call), Object.assign(comments.find(call.params['id']), sentIn(call))),
    'DELETE /rest/v1/comment/:id': ({ params }) => comments.remove(comments.find(params['id'])),
    'PUT /rest/v1/comment/:id/:email/readnow': ({ params }) => {
      const comment = comments.find(params['id'])
      comment.readBy = [...new Set([...comment.readBy, params['email']!])]
    },
  }
  for (const kind of ['errand', 'operationsmanagementtask']) {
    const path = `/rest/v1/${kind}/:id/comment`
    routes[`GET ${path}`] = call =>
      comments
        .all()
        .filter(({ entity }) => entity === `${kind}/${call.params['id']}`)
        .map(comment => shownTo(accountOf(call), comment))
    routes[`POST ${path}/newdefault`] = call => {
      const account = accountOf(call)
      const author = { fullName: nameOf(account), email: account.email }
      const comment = { ...written(`${kind}/${call.params['id']}`, author, ''), ...sentIn(call), readBy: [] }
      return shownTo(account, comments.add(comment))
    }
  }
  return { routes, reset: () => comments.reset() }
}
