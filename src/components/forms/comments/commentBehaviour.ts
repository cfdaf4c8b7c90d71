/** The features that comments have in each framework version. */
import { framework } from '../../../core/framework.ts'
import { behaviourAt } from '../../../core/versions.ts'

interface CommentBehaviour {
  /** Whether errands can have comments. Tasks of operations management always can. */
  supportsErrands: boolean
  supportsMentions: boolean
  /** Whether comments that mention the user are marked as unread until the user has seen them. */
  marksUnreadComments: boolean
  /** Whether the option `header` replaces the title of the box. */
  acceptsHeader: boolean
  /** Whether a tap on the header opens the errand that the comments belong to. */
  headerOpensErrand: boolean
  showsAvatars: boolean
  highlightsOwnComments: boolean
  /** Whether the field for comments is the component `inputTextArea`. Otherwise, it is a plain `<textarea>`. */
  usesInputTextArea: boolean
  /** Whether users need permissions to write, change and delete comments. Otherwise, all users can. */
  checksPermissions: boolean
  /** Whether the menu for mentions is appended to the page "pageComments". Otherwise, it is beside the field. */
  appendsMentionMenuToPage: boolean
}

export const commentBehaviour = () =>
  behaviourAt<CommentBehaviour>(
    {
      '1.36': {
        supportsErrands: false,
        supportsMentions: false,
        marksUnreadComments: false,
        acceptsHeader: false,
        headerOpensErrand: false,
        showsAvatars: false,
        highlightsOwnComments: true,
        usesInputTextArea: false,
        checksPermissions: false,
        appendsMentionMenuToPage: false,
      },
      '2.3': { supportsErrands: true },
      '2.5': {
        supportsMentions: true,
        marksUnreadComments: true,
        acceptsHeader: true,
        headerOpensErrand: true,
        showsAvatars: true,
        highlightsOwnComments: false,
        usesInputTextArea: true,
      },
      '2.6': { checksPermissions: true, appendsMentionMenuToPage: true },
    },
    framework,
  )
