/** One comment in a window of its own, to be read, changed or deleted. */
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
import { newCommentField, newControl, readComment, whileChanging, writeComment, writtenIn } from './commentControls.ts'

export type CommentRights = Pick<ReturnType<typeof getCommentPermissionByUser>, 'create' | 'update' | 'delete'>

interface CommentEditing {
  rights: CommentRights
  mentionMenu: MentionMenu | undefined
  /** All comments as the server has them now. */
  list(): Result<Comment[], FailedResponse>
  onUpdated(comment: Comment): void
  onDeleted(): void
}

export function openComment(comment: Comment, editing: CommentEditing): void {
  const { rights, mentionMenu, list, onUpdated, onDeleted } = editing
  const { updateLabel, deleteLabel } = locale.msgMobileCommon.comments
  const window = newPopup({
    headerLabel: comment.createdByFullName ?? '',
    closeButton: true,
    enableFooter: true,
    height: '40%',
    styleClass: 'commentPopup',
  })
  const field = newCommentField(popup(window, 'content')!, mentionMenu)
  writeComment(field, { body: comment.body ?? '', commentTags: comment.commentTags ?? [] })
  field.readOnly = !rights.update
  // The field reads line breaks in its own way.
  const { body: shown } = writtenIn(field)
  trackUnsavedWorkIn(field, () => writtenIn(field).body !== shown)

  const update = (control: HTMLElement) => {
    const written = readComment(field)
    if (!written) return
    const changed = { ...comment, ...written }
    const isUpdated = (now: Comment[]) => now.some(({ id, body }) => id === comment.id && body === written.body)
    const update = retryIfLost(() => callServer(dataSources.comment.update, changed), list, isUpdated)
    whileChanging(update, control, field).done(saved => {
      onUpdated({ ...changed, ...saved, ...(written.commentTags && { commentTags: written.commentTags }) })
      popup(window, 'close')
    })
  }
  const confirmDeletion = () =>
    askForDeletion(comment, list, () => {
      popup(window, 'close')
      onDeleted()
    })
  const footer = popup(window, 'footer')
  if (rights.update) newControl(footer, updateLabel, update)
  if (rights.delete) newControl(footer, deleteLabel, confirmDeletion, 'delete')
}

function askForDeletion({ id }: Comment, list: CommentEditing['list'], onDeleted: () => void): void {
  const { cancelLabel, confirmDeleteCommentText, deleteLabel } = locale.msgMobileCommon.comments
  const question = newPopup({ enableFooter: true, height: '20%', styleClass: 'commentPopup' })
  popup(question, 'content', div('', confirmDeleteCommentText))
  const close = () => popup(question, 'close')
  const del = (control: HTMLElement) => {
    const isGone = (now: Comment[]) => !now.some(other => other.id === id)
    const deletion = () => callServer(dataSources.comment.del, id)
    whileChanging(retryIfLost(deletion, list, isGone), control).done(() => {
      close()
      onDeleted()
    })
  }
  newControl(popup(question, 'footer'), cancelLabel, close)
  newControl(popup(question, 'footer'), deleteLabel, del, 'delete')
}
