/** One comment in a window of its own, to be read, changed or deleted. */
import { dataSources } from '../../../catalogue/dataSources.ts'
import type { Comment } from '../../../catalogue/records.ts'
import type { getCommentPermissionByUser } from '../../../core/access.ts'
import { locale } from '../../../core/locale.ts'
import { div } from '../../elements.ts'
import { newPopup, popup } from '../../overlays/popup.ts'
import type { MentionMenu } from '../mentionMenu.ts'
import { newCommentField, newControl, readComment, untilAnswered, writeComment } from './commentControls.ts'

export type CommentRights = Pick<ReturnType<typeof getCommentPermissionByUser>, 'create' | 'update' | 'delete'>

interface CommentEditing {
  rights: CommentRights
  mentionMenu: MentionMenu | undefined
  onUpdated(comment: Comment): void
  onDeleted(): void
}

export function openComment(comment: Comment, { rights, mentionMenu, onUpdated, onDeleted }: CommentEditing): void {
  const { updateLabel, deleteLabel } = locale.msgMobileCommon.comments
  const window = newPopup({
    headerLabel: comment.createdByFullName ?? '',
    closeButton: true,
    enableFooter: true,
    height: '40%',
    styleClass: 'commentPopup',
  })
  const field = newCommentField(popup(window, 'content')!, mentionMenu)
  writeComment(field, { body: comment.body, commentTags: comment.commentTags ?? [] })
  field.readOnly = !rights.update

  const update = (control: HTMLElement) => {
    const written = readComment(field)
    if (!written) return
    const changed = { ...comment, ...written }
    const onSuccess = (saved?: Comment) => {
      onUpdated({ ...changed, ...saved, ...(written.commentTags && { commentTags: written.commentTags }) })
      popup(window, 'close')
    }
    dataSources.comment.update(changed, onSuccess, untilAnswered(control, field))
  }
  const confirmDeletion = () =>
    askForDeletion(comment, () => {
      popup(window, 'close')
      onDeleted()
    })
  const footer = popup(window, 'footer')
  if (rights.update) newControl(footer, updateLabel, update)
  if (rights.delete) newControl(footer, deleteLabel, confirmDeletion, 'delete')
}

function askForDeletion({ id }: Comment, onDeleted: () => void): void {
  const { cancelLabel, confirmDeleteCommentText, deleteLabel } = locale.msgMobileCommon.comments
  const question = newPopup({ enableFooter: true, height: '20%', styleClass: 'commentPopup' })
  popup(question, 'content', div('', confirmDeleteCommentText))
  const close = () => popup(question, 'close')
  const del = (control: HTMLElement) => {
    const onSuccess = () => {
      close()
      onDeleted()
    }
    dataSources.comment.del(id, onSuccess, untilAnswered(control))
  }
  newControl(popup(question, 'footer'), cancelLabel, close)
  newControl(popup(question, 'footer'), deleteLabel, del, 'delete')
}
