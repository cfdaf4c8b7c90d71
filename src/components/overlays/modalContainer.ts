/**
 * The element that contains the open modals. It is in the body, above all pages. It is created when the first modal
 * opens, and removed when the last modal closes. A modal that is opened from another modal is in a separate container,
 * which is inside that other modal.
 */
import './modal.css'
import { type Elements, elementsOf, registerComponent } from '../../core/component.ts'
import { childrenWithRole, factoryFor } from '../elements.ts'

export interface ModalContainerOptions {
  id?: string
}

export const modalContainer = registerComponent(
  'modalContainer',
  {
    init(element, { id = 'modalContainer' }: ModalContainerOptions = {}) {
      element.id = id
      element.setAttribute('data-role', 'modalContainer')
      element.classList.add('modalContainer')
    },
  },
  {
    getModals: element => childrenWithRole(element, 'modal'),
    /** Returns the modals that show a record. In these modals, scripts set two attributes: the record's type and id. */
    getRefModals: element =>
      childrenWithRole(element, 'modal').filter(modal => modal.matches('[data-modalreftype][data-modalrefid]')),
  },
  { runInit: 'always', destroy: false },
)

export const newModalContainer = factoryFor<ModalContainerOptions>(modalContainer)

/** Returns the container for modals that don't belong to another modal. */
export function getDefaultModalContainer(createIfNotExists?: boolean): HTMLElement | null {
  const container = document.getElementById('modalContainer')
  if (container || createIfNotExists !== true) return container
  return newModalContainer(document.body)
}

/**
 * Returns the container for a modal that is opened from this element. If the element is in a modal, the container is
 * inside that modal. Otherwise, it is in the body.
 */
export function getOrCreateClosestModalContainer(element: Elements): HTMLElement {
  const modal = elementsOf(element)[0]?.parentElement?.closest('[data-role="modal"]')
  if (!modal) return getDefaultModalContainer(true)!
  return childrenWithRole(modal, 'modalContainer')[0] ?? newModalContainer(modal)
}
