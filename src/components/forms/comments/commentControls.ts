/** What comments are written and sent with, in their box and in the popup of each. */
import './commentBox.css'
import '../input.css'
import type { Result } from '../../../core/deferred.ts'
import type { FailedResponse } from '../../../core/failedResponse.ts'
import { locale } from '../../../core/locale.ts'
import type { CommentTag } from '../../../core/mentions.ts'
import { div } from '../../elements.ts'
import { showErrorPopup } from '../../overlays/errorPopup.ts'
import { newPopup, popup } from '../../overlays/popup.ts'
import { makePressable } from '../../pressable.ts'
import { inputTextArea, newInputTextArea } from '../inputTextArea.ts'
import type { MentionMenu } from '../mentionMenu.ts'
import { commentForm } from './commentForm.ts'

export interface WrittenComment {
  body: string
  commentTags?: CommentTag[]
}

export function newCommentField(container: Element, mentionMenu: MentionMenu | undefined): HTMLTextAreaElement {
  const { newCommentPlaceholder } = locale.msgMobileCommon.comments
  const field = commentForm().hasMentions
    ? (newInputTextArea(container, { mentionMenu }) as HTMLTextAreaElement)
    : document.createElement('textarea')
  field.setAttribute('aria-label', newCommentPlaceholder)
  if (!commentForm().hasMentions) {
    field.placeholder = newCommentPlaceholder
    container.append(field)
  }
  return field
}

export function writeComment(field: HTMLElement, { body = '', commentTags = [] }: Partial<WrittenComment>): void {
  inputTextArea(field, 'value', body)
  inputTextArea(field, 'taggedUsers', commentTags)
}

export function writtenIn(field: HTMLElement): WrittenComment {
  const body = inputTextArea(field, 'value')!
  return commentForm().hasMentions ? { body, commentTags: inputTextArea(field, 'taggedUsers')! } : { body }
}

/** What is written in the field. Null for nothing, which the user is told then. */
export function readComment(field: HTMLElement): WrittenComment | null {
  const written = writtenIn(field)
  if (written.body) return written
  const { emptyCommentWarningHeader, emptyCommentWarningMessage } = locale.msgMobileCommon.comments
  const warning = newPopup({ headerLabel: emptyCommentWarningHeader, closeButton: true, height: '20%' })
  popup(warning, 'content', div('', emptyCommentWarningMessage))
  return null
}

export function newControl(
  bar: Element | null,
  label: string,
  onPress: (control: HTMLElement) => void,
  styleClass = '',
): void {
  const control = div(styleClass, label)
  control.setAttribute('data-role', 'input')
  makePressable(control)
  control.addEventListener('click', () => {
    if (control.ariaDisabled !== 'true') onPress(control)
  })
  bar?.append(control)
}

/**
 * Until the change has ended, the control does nothing, and the text stays as it was sent. A failure is told with that
 * text: its window or page may have gone by then.
 */
export function whileChanging<Answer>(
  change: Result<Answer, FailedResponse>,
  control: HTMLElement,
  field?: HTMLTextAreaElement,
): Result<Answer, FailedResponse> {
  const about = field?.value ?? control.textContent
  const wait = (isWaiting: boolean) => {
    control.ariaDisabled = String(isWaiting)
    if (field) field.readOnly = isWaiting
  }
  wait(true)
  return change.done(
    () => wait(false),
    () => {
      // Before the field takes letters again: the popup would wait until nobody types.
      showErrorPopup(about)
      wait(false)
    },
  )
}
