/** The text field and the buttons for writing comments, which the comment box and the popup of a comment share. */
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
import { commentBehaviour } from './commentBehaviour.ts'

/** The part of a comment that users edit. */
export interface CommentContent {
  body: string
  /** The mentioned users. */
  commentTags?: CommentTag[]
}

export function newCommentField(container: Element, mentionMenu: MentionMenu | undefined): HTMLTextAreaElement {
  const { newCommentPlaceholder } = locale.msgMobileCommon.comments
  const field = commentBehaviour().usesInputTextArea
    ? (newInputTextArea(container, { mentionMenu }) as HTMLTextAreaElement)
    : newPlainField(container, newCommentPlaceholder)
  field.setAttribute('aria-label', newCommentPlaceholder)
  return field
}

function newPlainField(container: Element, placeholder: string): HTMLTextAreaElement {
  const field = document.createElement('textarea')
  field.placeholder = placeholder
  container.append(field)
  return field
}

export function fillCommentField(field: HTMLElement, { body = '', commentTags = [] }: Partial<CommentContent>): void {
  inputTextArea(field, 'value', body)
  inputTextArea(field, 'taggedUsers', commentTags)
}

export function readCommentField(field: HTMLElement): CommentContent {
  const body = inputTextArea(field, 'value')!
  if (!commentBehaviour().supportsMentions) return { body }
  return { body, commentTags: inputTextArea(field, 'taggedUsers')! }
}

/** Returns the comment in the field. If the field is empty, shows a warning and returns null. */
export function readCommentOrWarn(field: HTMLElement): CommentContent | null {
  const comment = readCommentField(field)
  if (comment.body) return comment
  const { emptyCommentWarningHeader, emptyCommentWarningMessage } = locale.msgMobileCommon.comments
  const warning = newPopup({ headerLabel: emptyCommentWarningHeader, closeButton: true, height: '20%' })
  popup(warning, 'content', div('', emptyCommentWarningMessage))
  return null
}

/** Adds a button that ignores taps while it is disabled (`aria-disabled`). */
export function addButton(
  bar: Element | null,
  label: string,
  onTap: (button: HTMLElement) => void,
  styleClass = '',
): void {
  const button = div(styleClass, label)
  button.setAttribute('data-role', 'input')
  makePressable(button)
  button.addEventListener('click', () => {
    if (button.ariaDisabled !== 'true') onTap(button)
  })
  bar?.append(button)
}

/**
 * Disables the button and the field until the request has ended. If the request fails, an error popup shows the text
 * from the field, because the field itself may no longer be visible by then.
 */
export function disableDuringRequest<Response>(
  request: Result<Response, FailedResponse>,
  button: HTMLElement,
  field?: HTMLTextAreaElement,
): Result<Response, FailedResponse> {
  const textForErrorPopup = field?.value ?? button.textContent
  const setDisabled = (isDisabled: boolean) => {
    button.ariaDisabled = String(isDisabled)
    if (field) field.readOnly = isDisabled
  }
  const onSuccess = () => setDisabled(false)
  const onFailure = () => {
    // Error popups wait while the focus is in a field that the user can edit. This field is still read-only here, so
    // the popup opens immediately.
    showErrorPopup(textForErrorPopup)
    setDisabled(false)
  }
  setDisabled(true)
  return request.done(onSuccess, onFailure)
}
