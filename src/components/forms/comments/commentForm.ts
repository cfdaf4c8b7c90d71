/** The features of comments in the page's framework version. */
import { framework } from '../../../core/framework.ts'
import { formAt } from '../../../core/versions.ts'

interface CommentForm {
  /** Whether errands can have comments. Tasks of operations management always can. */
  supportsErrands: boolean
  hasMentions: boolean
  /** Whether comments that mention the user are marked until the user has read them. */
  marksUnreadComments: boolean
  /** Whether the option `header` replaces the title of the box. */
  takesHeader: boolean
  /** Whether a tap on the header opens the errand that the comments belong to. */
  headerOpensErrand: boolean
  showsAvatars: boolean
  highlightsOwnComments: boolean
  /**
   * Whether comments are written in the component `inputTextArea`. Otherwise it is a plain field with a placeholder.
   */
  usesInputTextArea: boolean
  /** Whether only users with the right permissions can write, change and delete comments. Otherwise, everyone can. */
  checksPermissions: boolean
  /** Whether the list of users to mention covers the whole page "pageComments". Otherwise, it is beside the field. */
  listsUsersOnPage: boolean
}

export const commentForm = () =>
  formAt<CommentForm>(
    {
      '1.36': {
        supportsErrands: false,
        hasMentions: false,
        marksUnreadComments: false,
        takesHeader: false,
        headerOpensErrand: false,
        showsAvatars: false,
        highlightsOwnComments: true,
        usesInputTextArea: false,
        checksPermissions: false,
        listsUsersOnPage: false,
      },
      '2.3': { supportsErrands: true },
      '2.5': {
        hasMentions: true,
        marksUnreadComments: true,
        takesHeader: true,
        headerOpensErrand: true,
        showsAvatars: true,
        highlightsOwnComments: false,
        usesInputTextArea: true,
      },
      '2.6': { checksPermissions: true, listsUsersOnPage: true },
    },
    framework,
  )
