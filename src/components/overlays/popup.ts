/**
 * A window over one page: a header in the colour of its kind, a content that scrolls, and a footer with buttons. It stays
 * with its page: while another one is shown it rests, and stands as before when its page comes back. Opened while a modal
 * is open, it stays with that instead, and only what tells of a failure outlives it.
 */
import '../frame/versionClasses.ts'
import './popup.css'
import { registerComponent } from '../../core/component.ts'
import { listen } from '../../core/events.ts'
import { framework } from '../../core/framework.ts'
import { generateElementId } from '../../core/siblings.ts'
import { addClasses, childWithClass, div, newDiv, show } from '../elements.ts'
import {
  activateWindow,
  addWindowBox,
  closeWindow,
  content,
  deactivateWindow,
  findPopupContainer,
  newHeaderIcon,
  newWindowButton,
  removeWindow,
  windowBoxOf,
} from './windows.ts'

export interface PopupOptions {
  /** The element's id is "popup_" and this. */
  id?: string | number
  styleClass?: string
  /** With a label or an icon, an empty label too, the popup has a header. */
  headerLabel?: string
  headerIconUrl?: string
  headerStyleClass?: string
  /** Stands in the header: without one there is none. */
  closeButton?: boolean
  /** Buttons for the footer. Each does what its owner bound to it, and then closes the popup. */
  actionButtons?: Node | Iterable<Node>
  type?: 'INFO' | 'ERROR' | 'WARNING'
  height?: string
  /** A footer also without action buttons. */
  enableFooter?: boolean
}

const typeClass = { INFO: 'info', ERROR: 'error', WARNING: 'warning' }

/** Marks that the styles of later versions know. */
const marksParts = () => framework.atLeast('1.35')

function newHeader(element: HTMLElement, options: PopupOptions): HTMLElement {
  const { headerLabel, headerIconUrl, headerStyleClass, closeButton, type = 'INFO' } = options
  const header = div('header')
  addClasses(header, headerStyleClass)
  header.classList.add(typeClass[type] ?? 'info')
  if (headerIconUrl) {
    header.classList.add('hasIcon')
    header.append(newHeaderIcon(headerIconUrl))
  }
  if (headerLabel != null) newDiv(header, { styleClass: 'label' }).textContent = headerLabel
  if (closeButton) {
    if (marksParts()) header.classList.add('hasCloseButton')
    header.append(newWindowButton('close', () => popup(element, 'close')))
  }
  return header
}

function newFooter(element: HTMLElement, actionButtons: PopupOptions['actionButtons'] = []): HTMLElement {
  const footer = div('footer', ...(actionButtons instanceof Node ? [actionButtons] : actionButtons))
  for (const button of footer.querySelectorAll<HTMLElement>('button, input[type="button"]')) {
    button.addEventListener('click', () => popup(element, 'close'))
  }
  return footer
}

const failures = new WeakSet<Element>()

/** They are told until somebody has read them, also when the modal that showed the progress closes at once. */
listen(document, 'closing', (_event, modal) => {
  const popups = [...modal.querySelectorAll('[data-role="popup"]')]
  ;(findPopupContainer() ?? document.body).append(...popups.filter(it => failures.has(it)))
})

export const popup = registerComponent(
  'popup',
  {
    init(element, options: PopupOptions = {}) {
      const { id, styleClass, headerLabel, headerIconUrl, actionButtons, type, height, enableFooter } = options
      element.id = `popup_${String(id ?? '') || generateElementId()}`
      element.setAttribute('data-role', 'popup')
      element.classList.add('onOpen')
      addClasses(element, styleClass)
      if (type === 'ERROR') failures.add(element)
      const box = addWindowBox(element, headerLabel)
      if (height) box.style.height = height
      if (headerLabel != null || headerIconUrl != null) {
        box.classList.add('hasHeader')
        box.append(newHeader(element, options))
      }
      box.append(div('content'))
      if (enableFooter === true || actionButtons) {
        if (marksParts()) box.classList.add('hasFooter')
        box.append(newFooter(element, actionButtons))
      }
      activateWindow(element)
    },
    close: element => closeWindow(element, () => removeWindow(element)),
    /** Out of sight, with all that it holds. */
    hide(element) {
      deactivateWindow(element, () => {
        element.hidden = true
      })
    },
    show(element) {
      show(element)
      activateWindow(element)
    },
  },
  {
    /** Null without one. */
    footer: element => childWithClass(windowBoxOf(element), 'footer'),
  },
  {
    setUp: 'always',
    destroy: false,
    lacks: () => (marksParts() ? [] : ['hide', 'show']),
    values: { content },
  },
)

/** Opens a popup. Without a page or a modal to stand in, it is made all the same, and stands nowhere. */
export function newPopup(options?: PopupOptions): HTMLElement {
  const element = document.createElement('div')
  const place = findPopupContainer()
  if (place) place.append(element)
  else console.error('A window is not shown: it needs the active page of a pageContainer in the body to stand on.')
  popup(element, options)
  return element
}
