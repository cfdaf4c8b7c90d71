/** Mentions of users in comments. A mention is "@" and the user's full name. */

export interface CommentTag {
  fullName: string
  email: string
}

/** Leaves out users without a full name, who can't be mentioned. */
export const usersWithNames = <User extends Pick<CommentTag, 'fullName'>>(
  users: readonly User[] | null | undefined,
): User[] => (users ?? []).filter(user => user?.fullName)

/** Returns the candidates whose names are in the text, without duplicates. */
export function extractTaggedUsersFromCommentBody(
  body: string,
  candidates: readonly CommentTag[] | null | undefined,
): CommentTag[] {
  const mentioned = usersWithNames(candidates).filter(({ fullName }) => body.includes(fullName))
  const isSameUser = (a: CommentTag, b: CommentTag) => a.fullName === b.fullName && a.email === b.email
  return mentioned
    .filter((user, index) => mentioned.findIndex(other => isSameUser(user, other)) === index)
    .map(({ fullName, email }) => ({ fullName, email }))
}

/** Returns the comment as markup, with each mention in a `span`. The comment's own text must still be sanitised. */
export function highlightTaggedUsersFromCommentBody(comment: {
  body?: string | null | undefined
  commentTags?: readonly Pick<CommentTag, 'fullName'>[] | null | undefined
}): string {
  let markup = comment.body ?? ''
  for (const { fullName } of usersWithNames(comment.commentTags)) {
    markup = markup.replaceAll(`@${fullName}`, mention => `<span>${mention}</span>`)
  }
  return markup
}
