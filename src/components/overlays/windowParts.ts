/** Creates the parts that popups and modals have in common, such as the box, and the icon and buttons in its header. */
import './windows.css'
import { locale } from '../../core/locale.ts'
import { type Content, childWithClass, div } from '../elements.ts'
import { setContentMarkup } from '../markup.ts'
import { makePressable } from '../pressable.ts'

/** Creates the box that the user sees as the window. The element around it covers the rest of the page. */
export function newWindowBox(label: string | null | undefined): HTMLElement {
  const box = div('window')
  box.tabIndex = -1
  box.setAttribute('role', 'dialog')
  box.setAttribute('aria-modal', 'true')
  if (label) box.setAttribute('aria-label', label)
  return box
}

export const windowBoxOf = (element: Element) => childWithClass(element, 'window')!

export function newHeaderIcon(url: string): HTMLElement {
  const icon = document.createElement('img')
  icon.className = 'icon'
  icon.src = url
  icon.alt = ''
  return icon
}

const buttonSigns = { close: '\u2716', maximize: '\u{1F5D6}' }

/** Creates a round button for the window's upper right corner. */
export function newWindowButton(kind: keyof typeof buttonSigns, onClick: () => void): HTMLElement {
  const button = div(`${kind}Button windowButton`, buttonSigns[kind])
  button.setAttribute('aria-label', locale.msgMobileCommon.screenReader[kind])
  makePressable(button)
  button.addEventListener('click', onClick)
  return button
}

const contentOf = (element: Element) => childWithClass(windowBoxOf(element), 'content')!

/**
 * The accessor `content` of popups and modals. Reading returns the element that contains the content. Writing keeps
 * that element, and replaces what is in it.
 */
export const content = {
  nullReads: true,
  read: contentOf,
  write: (element: HTMLElement, newContent: Content) => setContentMarkup(contentOf(element), newContent),
}
