/**
 * The container of modals, which is above everything else on the body. It is created for the first modal, and removed
 * with the last one. Modals that are opened from another modal have a container inside that modal.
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
    /** Returns the modals that scripts have marked as belonging to a record. */
    getRefModals: element =>
      childrenWithRole(element, 'modal').filter(modal => modal.matches('[data-modalreftype][data-modalrefid]')),
  },
  { setUp: 'always', destroy: false },
)

export const newModalContainer = factoryFor<ModalContainerOptions>(modalContainer)

/** Returns the container on the body. If there is none, creates it if asked to, or else returns null. */
export function getDefaultModalContainer(createIfNotExists?: boolean): HTMLElement | null {
  const container = document.getElementById('modalContainer')
  return container ?? (createIfNotExists === true ? newModalContainer(document.body) : null)
}

/** Returns the container inside the modal around the element or, outside of modals, the one on the body. */
export function getOrCreateClosestModalContainer(element: Elements): HTMLElement {
  const modal = elementsOf(element)[0]?.parentElement?.closest('[data-role="modal"]')
  if (!modal) return getDefaultModalContainer(true)!
  return childrenWithRole(modal, 'modalContainer')[0] ?? newModalContainer(modal)
}
