/** Users who are mentioned in a comment: "@" and their full name. */

export interface CommentTag {
  fullName: string
  email: string
}

/** Nobody else can be mentioned. */
export const usersWithNames = <User extends Pick<CommentTag, 'fullName'>>(
  users: readonly User[] | null | undefined,
): User[] => (users ?? []).filter(user => user?.fullName)

/** The candidates whom the text still names, each once, in the order in which they were chosen. */
export function extractTaggedUsersFromCommentBody(
  body: string,
  candidates: readonly CommentTag[] | null | undefined,
): CommentTag[] {
  const tags = usersWithNames(candidates).filter(({ fullName }) => body.includes(fullName))
  const isSame = (a: CommentTag, b: CommentTag) => a.fullName === b.fullName && a.email === b.email
  return tags
    .filter((tag, index) => tags.findIndex(other => isSame(tag, other)) === index)
    .map(({ fullName, email }) => ({ fullName, email }))
}

/** The comment as markup, with its mentions in spans. The rest stays as it was written, so it must be sanitised. */
export function highlightTaggedUsersFromCommentBody(comment: {
  body?: string | null | undefined
  commentTags?: readonly Pick<CommentTag, 'fullName'>[] | null | undefined
}): string {
  return usersWithNames(comment.commentTags).reduce(
    (markup, { fullName }) => markup.replaceAll(`@${fullName}`, mention => `<span>${mention}</span>`),
    comment.body ?? '',
  )
}
