/** A message in a small modal, which stays open until the user closes it. */
import type { Elements } from '../../core/component.ts'
import { type Content, div, toNodes } from '../elements.ts'
import { parseFormattedText } from '../markup.ts'
import { modal, newModalInClosestModal } from './modal.ts'

export interface MessageBoxOptions {
  title?: string
  /** The message. A string can contain formatting, such as `<b>`. All other markup is removed from it. */
  value?: Content
}

/** Opens a message above the modal that contains the element `anchor` or, if no modal contains it, above all pages. */
export function newMessageBox(anchor?: Elements, options?: MessageBoxOptions | null): void {
  const { title, value } = options ?? {}
  const messageBox = newModalInClosestModal(anchor, {
    maxWidth: '15em',
    maxHeight: '10em',
    headerLabel: title ?? '',
    maximizeButton: false,
  })
  const message = typeof value === 'string' ? parseFormattedText(value) : value
  modal(messageBox, 'content', div('messageLabel', ...toNodes(message)))
}
