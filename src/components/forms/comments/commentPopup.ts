/** A popup that shows one comment. Users with the necessary permissions can change and delete the comment there. */
import type { getCommentPermissionByUser } from '../../../account/access.ts'
import { dataSources } from '../../../catalogue/dataSources.ts'
import type { Comment } from '../../../catalogue/records.ts'
import { callServer } from '../../../catalogue/serverCalls.ts'
import type { Result } from '../../../core/deferred.ts'
import type { FailedResponse } from '../../../core/failedResponse.ts'
import { locale } from '../../../core/locale.ts'
import { retryIfLost } from '../../../core/lostResponses.ts'
import { trackUnsavedWorkIn } from '../../../core/unsavedWork.ts'
import { div } from '../../elements.ts'
import { newPopup, popup } from '../../overlays/popup.ts'
import type { MentionMenu } from '../mentionMenu.ts'
import {
  addButton,
  disableDuringRequest,
  fillCommentField,
  newCommentField,
  readCommentField,
  readCommentOrWarn,
} from './commentControls.ts'

export type CommentPermissions = Pick<ReturnType<typeof getCommentPermissionByUser>, 'create' | 'update' | 'delete'>

interface CommentPopupOptions {
  permissions: CommentPermissions
  mentionMenu: MentionMenu | undefined
  /**
   * Fetches all comments on the record. After a lost response, this shows whether the server has changed or deleted the
   * comment.
   */
  fetchComments(): Result<Comment[], FailedResponse>
  onUpdated(comment: Comment): void
  onDeleted(): void
}

export function openCommentPopup(comment: Comment, options: CommentPopupOptions): void {
  const { permissions, mentionMenu, fetchComments, onUpdated, onDeleted } = options
  const { updateLabel, deleteLabel } = locale.msgMobileCommon.comments
  const commentPopup = newPopup({
    headerLabel: comment.createdByFullName ?? '',
    closeButton: true,
    enableFooter: true,
    height: '40%',
    styleClass: 'commentPopup',
  })
  const closePopup = () => popup(commentPopup, 'close')
  const field = newCommentField(popup(commentPopup, 'content')!, mentionMenu)
  fillCommentField(field, { body: comment.body ?? '', commentTags: comment.commentTags ?? [] })
  field.readOnly = !permissions.update
  // The field normalises line breaks, so the initial text is read from the field and not taken from the comment.
  const initialText = readCommentField(field).body
  trackUnsavedWorkIn(field, () => readCommentField(field).body !== initialText)

  const footer = popup(commentPopup, 'footer')
  if (permissions.update) {
    const onSaved = (savedComment: Comment) => {
      onUpdated(savedComment)
      closePopup()
    }
    addButton(footer, updateLabel, button => updateComment(comment, field, button, fetchComments, onSaved))
  }
  if (permissions.delete) {
    const onCommentDeleted = () => {
      closePopup()
      onDeleted()
    }
    addButton(footer, deleteLabel, () => confirmDeletion(comment, fetchComments, onCommentDeleted), 'delete')
  }
}

function updateComment(
  comment: Comment,
  field: HTMLTextAreaElement,
  button: HTMLElement,
  fetchComments: CommentPopupOptions['fetchComments'],
  onSaved: (savedComment: Comment) => void,
): void {
  const newContent = readCommentOrWarn(field)
  if (!newContent) return
  const changedComment = { ...comment, ...newContent }
  const sendUpdate = () => callServer(dataSources.comment.update, changedComment)
  const isUpdated = (comments: Comment[]) =>
    comments.some(({ id, body }) => id === comment.id && body === newContent.body)
  const request = retryIfLost(sendUpdate, fetchComments, isUpdated)
  disableDuringRequest(request, button, field).done(response => {
    const savedComment = { ...changedComment, ...response }
    // The server's response may lack the mentioned users.
    if (newContent.commentTags) savedComment.commentTags = newContent.commentTags
    onSaved(savedComment)
  })
}

/** Asks the user to confirm the deletion, and then deletes the comment. */
function confirmDeletion(
  comment: Comment,
  fetchComments: CommentPopupOptions['fetchComments'],
  onDeleted: () => void,
): void {
  const { cancelLabel, confirmDeleteCommentText, deleteLabel } = locale.msgMobileCommon.comments
  const confirmation = newPopup({ enableFooter: true, height: '20%', styleClass: 'commentPopup' })
  popup(confirmation, 'content', div('', confirmDeleteCommentText))
  const closeConfirmation = () => popup(confirmation, 'close')

  const deleteComment = (button: HTMLElement) => {
    const sendDeletion = () => callServer(dataSources.comment.del, comment.id)
    const isDeleted = (comments: Comment[]) => !comments.some(({ id }) => id === comment.id)
    const request = retryIfLost(sendDeletion, fetchComments, isDeleted)
    disableDuringRequest(request, button).done(() => {
      closeConfirmation()
      onDeleted()
    })
  }
  const footer = popup(confirmation, 'footer')
  addButton(footer, cancelLabel, closeConfirmation)
  addButton(footer, deleteLabel, deleteComment, 'delete')
}
