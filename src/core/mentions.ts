/** Mentions of users in comments. A mention is "@" and the user's full name. */

export interface CommentTag {
  fullName: string
  email: string
}

/** Returns the users who can be mentioned, which are those with a full name. */
export const usersWithNames = <User extends Pick<CommentTag, 'fullName'>>(
  users: readonly User[] | null | undefined,
): User[] => (users ?? []).filter(user => user?.fullName)

/** Returns the candidates whose names are in the comment's text, without duplicates. */
export function extractTaggedUsersFromCommentBody(
  body: string,
  candidates: readonly CommentTag[] | null | undefined,
): CommentTag[] {
  const mentionedUsers: CommentTag[] = []
  for (const { fullName, email } of usersWithNames(candidates)) {
    const isDuplicate = mentionedUsers.some(user => user.fullName === fullName && user.email === email)
    if (body.includes(fullName) && !isDuplicate) mentionedUsers.push({ fullName, email })
  }
  return mentionedUsers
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
