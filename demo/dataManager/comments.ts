/** The routes of comments on errands and on tasks of operations management. */

import { parseJsonBody, type RouteRequest, type Routes } from '../http/request.ts'
import { HttpError } from '../http/responses.ts'
import { Table } from '../tables/table.ts'
import type { Account } from '../vorhold/accounts.ts'
import type { Sessions } from '../vorhold/sessions.ts'

/** The author of a comment, or a user that the comment mentions. */
interface CommentUser {
  fullName: string
  email: string
}

interface Comment {
  id: number
  /** The entity that the comment belongs to, such as "errand/17". */
  entity: string
  body: string
  /** The users that the comment mentions. */
  commentTags: CommentUser[]
  createdByUsername: string
  createdByFullName: string
  updated: number
  /** The email addresses of the users who have read the comment. */
  readBy: string[]
}

/**
 * The initial comments contain this placeholder instead of a name and an email address. Each response replaces it by
 * the signed-in user, so that all accounts find comments that mention them.
 */
const currentUserPlaceholder = '{reader}'
const currentUser: CommentUser = { fullName: currentUserPlaceholder, email: currentUserPlaceholder }

const annBerg: CommentUser = { fullName: 'Ann Berg', email: 'ann.berg@example.org' }
const annBergman: CommentUser = { fullName: 'Ann Bergman', email: 'ann.bergman@example.org' }
const userWithScript: CommentUser = { fullName: '<img src=x onerror="alert(1)">', email: 'prankster@example.org' }

type NewComment = Omit<Comment, 'id' | 'updated' | 'readBy'>

function createComment(entity: string, author: CommentUser, body: string, commentTags: CommentUser[] = []): NewComment {
  return {
    entity,
    body,
    commentTags,
    createdByUsername: author.email,
    createdByFullName: author.fullName,
  }
}

const initialComments: Comment[] = [
  createComment('errand/17', annBerg, 'The lamp in the corridor flickers.'),
  createComment('errand/17', annBergman, `@${currentUserPlaceholder} can you have a look?\n@Ann Berg has the key.`, [
    currentUser,
    annBerg,
  ]),
  createComment(
    'errand/17',
    userWithScript,
    '<b>Bold</b>\n<img src=x onerror="alert(2)">\n\nand two lines further down.',
  ),
  createComment('errand/17', currentUser, 'I come by on Monday.'),
  createComment('operationsmanagementtask/1', annBerg, 'The filter was changed in March.'),
  ...Array.from({ length: 200 }, (_, index) => {
    const author = index % 3 === 0 ? annBergman : annBerg
    return createComment('errand/19', author, `Step ${index + 1} of 200 is done.`)
  }),
].map((comment, index) => ({ ...comment, id: index + 1, updated: Date.UTC(2026, 2, 2, 8 + index), readBy: [] }))

/** The comments of an entity can be read and written whether or not the entity exists. */
export function commentRoutes(sessions: Sessions): { routes: Routes; reset(): void } {
  const comments = new Table(initialComments)
  const commentOf = ({ params }: RouteRequest) => comments.getOrFail(params['id'])

  function signedInUser({ headers }: RouteRequest): CommentUser {
    const account = sessions.findAccount(headers)
    if (!account) throw new HttpError(401, 'Nobody is signed in.')
    return toCommentUser(account)
  }

  const routes: Routes = {
    'PUT /rest/v1/comment/:id': request => {
      const comment = Object.assign(commentOf(request), parseComment(request))
      return commentInfo(comment, signedInUser(request))
    },
    'DELETE /rest/v1/comment/:id': request => comments.remove(commentOf(request)),
    'PUT /rest/v1/comment/:id/:email/readnow': request => {
      const comment = commentOf(request)
      const emails = new Set([...comment.readBy, request.params['email']!])
      comment.readBy = [...emails]
    },
  }
  for (const resource of ['errand', 'operationsmanagementtask']) {
    const basePath = `/rest/v1/${resource}/:id/comment`
    const entityOf = ({ params }: RouteRequest) => `${resource}/${params['id']}`
    routes[`GET ${basePath}`] = request => {
      const entityComments = comments.all().filter(({ entity }) => entity === entityOf(request))
      return entityComments.map(comment => commentInfo(comment, signedInUser(request)))
    }
    routes[`POST ${basePath}/newdefault`] = request => {
      const author = signedInUser(request)
      const newComment = { ...createComment(entityOf(request), author, ''), ...parseComment(request), readBy: [] }
      return commentInfo(comments.add(newComment), author)
    }
  }
  return { routes, reset: () => comments.reset() }
}

const toCommentUser = ({ firstname, lastname, email }: Account): CommentUser => {
  return { fullName: `${firstname} ${lastname}`, email }
}

/** Returns the new text and the mentioned users from the body of a request. */
function parseComment(request: RouteRequest): Pick<Comment, 'body' | 'commentTags' | 'updated'> {
  const { body, commentTags } = (parseJsonBody(request) ?? {}) as Partial<Comment>
  if (!body) throw new HttpError(400, 'The comment is empty.')
  return { body, commentTags: commentTags ?? [], updated: Date.now() }
}

/** Returns the comment as the reader receives it: with their name instead of the placeholder, and without `readBy`. */
function commentInfo({ entity: _entity, readBy, ...comment }: Comment, reader: CommentUser) {
  const replacePlaceholder = ({ fullName, email }: CommentUser): CommentUser =>
    email === currentUserPlaceholder ? reader : { fullName, email }
  const author = replacePlaceholder({ fullName: comment.createdByFullName, email: comment.createdByUsername })
  const mentionedUsers = comment.commentTags.map(replacePlaceholder)
  return {
    ...comment,
    body: comment.body.replaceAll(currentUserPlaceholder, reader.fullName),
    commentTags: mentionedUsers.map(user => ({ ...user, isRead: readBy.includes(user.email) })),
    createdByUsername: author.email,
    createdByFullName: author.fullName,
  }
}
