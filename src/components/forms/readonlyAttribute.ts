/** Reads and writes the attribute `data-readonly`. If it is "true", the user can't change the slider or counter. */

export const isReadonly = (element: HTMLElement) => element.getAttribute('data-readonly') === 'true'

/** Sets the attribute, unless the element already has it: a second set-up doesn't change it. */
export function setReadonly(element: HTMLElement, readonly: boolean | null | undefined): void {
  if (element.getAttribute('data-readonly')) return
  element.setAttribute('data-readonly', String(readonly === true))
  if (readonly === true) element.tabIndex = -1
}
