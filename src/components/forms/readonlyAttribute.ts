/** Reads and writes `data-readonly`, the attribute of sliders and counters that the user can't change. */

export const isReadonly = (element: HTMLElement) => element.getAttribute('data-readonly') === 'true'

/** Sets the attribute, unless the element already has it: a second set-up doesn't change it. */
export function setReadonly(element: HTMLElement, readonly: boolean | null | undefined): void {
  if (element.getAttribute('data-readonly')) return
  element.setAttribute('data-readonly', String(readonly === true))
  if (readonly === true) element.tabIndex = -1
}
