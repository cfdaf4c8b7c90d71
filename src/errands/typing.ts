/** Whether somebody types into the element that has the focus. */
export function isTypedInto(focused: Element | null): boolean {
  return focused?.matches('input:not([type="radio"], [type="button"]), textarea, [contenteditable]') ?? false
}
