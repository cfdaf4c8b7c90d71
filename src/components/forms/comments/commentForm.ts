/** How comments changed over the framework's versions. */
import { framework } from '../../../core/framework.ts'
import { formAt } from '../../../core/versions.ts'

interface CommentForm {
  /** On errands too, not on the tasks of operations management alone. */
  ofErrands: boolean
  /** Users are mentioned and see what they haven't read yet; the header leads back to the errand. */
  hasMentions: boolean
  /** Without these, everyone may write, change and delete. */
  hasRights: boolean
  /** The users who can be mentioned are listed over the whole page of comments, not beside the field. */
  listsUsersOnPage: boolean
}

export const commentForm = () =>
  formAt<CommentForm>(
    {
      '1.36': { ofErrands: false, hasMentions: false, hasRights: false, listsUsersOnPage: false },
      '2.3': { ofErrands: true },
      '2.5': { hasMentions: true },
      '2.6': { hasRights: true, listsUsersOnPage: true },
    },
    framework,
  )
