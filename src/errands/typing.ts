/** Whether somebody types into the element that has the focus. */
export function isTypedInto(focused: Element | null): boolean {
  return focused?.matches('input:not([type="radio"], [type="button"]), textarea, [contenteditable]') ?? false
}

/** Acts when nobody types: what comes over the page takes the letters that follow. */
export function afterTyping(action: () => void): void {
  if (!isTypedInto(document.activeElement)) action()
  else document.addEventListener('focusout', () => setTimeout(() => afterTyping(action)), { once: true })
}
