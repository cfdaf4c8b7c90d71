/**
 * A popup: a small window over one page, with a coloured header, scrollable content, and a footer with buttons. The
 * popup is hidden while the user is on another page. If a modal is open, the popup opens in that modal instead. It then
 * closes with the modal, unless it is an error message.
 */
import '../frame/versionClasses.ts'
// `popup.css` overrides some of these rules, so they must come first.
import './windows.css'
import './popup.css'
import { registerComponent } from '../../core/component.ts'
import { listen } from '../../core/events.ts'
import { framework } from '../../core/framework.ts'
import { generateElementId } from '../../core/siblings.ts'
import { behaviourAt } from '../../core/versions.ts'
import { addClasses, childWithClass, div, newDiv, show } from '../elements.ts'
import { content, newHeaderIcon, newWindowBox, newWindowButton, windowBoxOf } from './windowParts.ts'
import { activateWindow, closeWindow, findPopupContainer, hideWindow, openWindow, removeWindow } from './windows.ts'

export interface PopupOptions {
  /** The end of the element's id, after "popup_". By default, it is generated. */
  id?: string | number
  styleClass?: string
  /** The title in the header. Without `headerLabel` and `headerIconUrl`, the popup has no header. */
  headerLabel?: string
  headerIconUrl?: string
  headerStyleClass?: string
  /** Whether the header has a close button. A popup without a header never has one. */
  closeButton?: boolean
  /** Buttons for the footer. A click runs the listeners that the button already has, and then closes the popup. */
  actionButtons?: Node | Iterable<Node>
  type?: 'INFO' | 'ERROR' | 'WARNING'
  height?: string
  /** Adds a footer even if there are no action buttons. */
  enableFooter?: boolean
}

interface PopupBehaviour {
  /** Whether the popup has the classes `hasCloseButton` and `hasFooter`, if it has these parts. */
  setsPartClasses: boolean
  canBeHidden: boolean
}

const popupBehaviour = () =>
  behaviourAt<PopupBehaviour>(
    {
      '1.34': { setsPartClasses: false, canBeHidden: false },
      '1.35': { setsPartClasses: true, canBeHidden: true },
    },
    framework,
  )

const headerClasses = { INFO: 'info', ERROR: 'error', WARNING: 'warning' }

function newHeader(element: HTMLElement, options: PopupOptions): HTMLElement {
  const { headerLabel, headerIconUrl, headerStyleClass, closeButton, type = 'INFO' } = options
  const header = div('header')
  addClasses(header, headerStyleClass)
  header.classList.add(headerClasses[type] ?? 'info')
  if (headerIconUrl) {
    header.classList.add('hasIcon')
    header.append(newHeaderIcon(headerIconUrl))
  }
  if (headerLabel != null) newDiv(header, { styleClass: 'label' }).textContent = headerLabel
  if (closeButton) {
    if (popupBehaviour().setsPartClasses) header.classList.add('hasCloseButton')
    header.append(newWindowButton('close', () => popup(element, 'close')))
  }
  return header
}

function newFooter(element: HTMLElement, actionButtons: PopupOptions['actionButtons'] = []): HTMLElement {
  const nodes = actionButtons instanceof Node ? [actionButtons] : actionButtons
  const footer = div('footer', ...nodes)
  for (const button of footer.querySelectorAll('button, input[type="button"]')) {
    button.addEventListener('click', () => popup(element, 'close'))
  }
  return footer
}

const errorPopups = new WeakSet<Element>()

/**
 * Moves error messages out of a modal that is closing, so that the user can still read them. For example, a modal that
 * shows progress closes immediately after a failure.
 */
function keepErrorPopups(closingModal: Element): void {
  const popupsInModal = [...closingModal.querySelectorAll('[data-role="popup"]')]
  const errorMessages = popupsInModal.filter(element => errorPopups.has(element))
  const newContainer = findPopupContainer() ?? document.body
  newContainer.append(...errorMessages)
}

listen(document, 'closing', (_event, closingModal) => keepErrorPopups(closingModal))

export const popup = registerComponent(
  'popup',
  {
    init(element, options: PopupOptions = {}) {
      const { id, styleClass, headerLabel, headerIconUrl, actionButtons, type, height, enableFooter } = options
      element.id = `popup_${String(id ?? '') || generateElementId()}`
      element.setAttribute('data-role', 'popup')
      element.classList.add('onOpen')
      addClasses(element, styleClass)
      if (type === 'ERROR') errorPopups.add(element)

      const box = newWindowBox(headerLabel)
      element.append(box)
      if (height) box.style.height = height
      if (headerLabel != null || headerIconUrl != null) {
        box.classList.add('hasHeader')
        box.append(newHeader(element, options))
      }
      box.append(div('content'))
      if (enableFooter === true || actionButtons) {
        if (popupBehaviour().setsPartClasses) box.classList.add('hasFooter')
        box.append(newFooter(element, actionButtons))
      }
      openWindow(element)
    },
    close: element => closeWindow(element, () => removeWindow(element)),
    /** Hides the popup and keeps its content. */
    hide(element) {
      hideWindow(element, () => {
        element.hidden = true
      })
    },
    show(element) {
      show(element)
      activateWindow(element)
    },
  },
  {
    footer: element => childWithClass(windowBoxOf(element), 'footer'),
  },
  {
    runInit: 'always',
    destroy: false,
    missingMethods: () => (popupBehaviour().canBeHidden ? [] : ['hide', 'show']),
    values: { content },
  },
)

/** Opens a popup in the topmost modal or on the current page. If there is neither, the popup isn't shown. */
export function newPopup(options?: PopupOptions): HTMLElement {
  const element = document.createElement('div')
  const container = findPopupContainer()
  if (container) container.append(element)
  else console.error('The popup is not shown: the body has no `pageContainer` with an active page.')
  popup(element, 'init', options)
  return element
}
