/** A short message in a small window, which stays until the user closes it. */
import type { Elements } from '../../core/component.ts'
import { type Content, div, toNodes } from '../elements.ts'
import { parseFormattedText } from '../markup.ts'
import { modal, newModalInClosestModal } from './modal.ts'

export interface MessageBoxOptions {
  title?: string
  /** Markup, of which the formatting counts, or elements. */
  value?: Content
}

/** Opens above the modal that the anchor is in, or above everything. */
export function newMessageBox(anchor?: Elements, options?: MessageBoxOptions | null): void {
  const { title, value } = options ?? {}
  const box = newModalInClosestModal(anchor, {
    maxWidth: '15em',
    maxHeight: '10em',
    headerLabel: title ?? '',
    maximizeButton: false,
  })
  modal(box, 'content', div('messageLabel', ...toNodes(typeof value === 'string' ? parseFormattedText(value) : value)))
}
