/**
 * The layer that holds modals, above everything else on the body. It comes with its first modal and goes with its last;
 * a modal from which another is opened has a container of its own.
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
    /** The modals that whoever opened them has marked as belonging to a record. */
    getRefModals: element =>
      childrenWithRole(element, 'modal').filter(it => it.matches('[data-modalreftype][data-modalrefid]')),
  },
  { setUp: 'always', destroy: false },
)

export const newModalContainer = factoryFor<ModalContainerOptions>(modalContainer)

/** The container on the body; null when there is none and none is asked for. */
export function getDefaultModalContainer(createIfNotExists?: boolean): HTMLElement | null {
  const container = document.getElementById('modalContainer')
  return container ?? (createIfNotExists === true ? newModalContainer(document.body) : null)
}

/** The container inside the modal around the element; the default one when there is no such modal. */
export function getOrCreateClosestModalContainer(element: Elements): HTMLElement {
  const around = elementsOf(element)[0]?.parentElement?.closest('[data-role="modal"]')
  if (!around) return getDefaultModalContainer(true)!
  return childrenWithRole(around, 'modalContainer')[0] ?? newModalContainer(around)
}
