/** Whether somebody types into the element that has the focus. While its text is being stored it may take none. */
export function isTypedInto(focused: Element | null): boolean {
  const fields = 'input:not([type="radio"], [type="button"], [readonly]), textarea:not([readonly]), [contenteditable]'
  return focused?.matches(fields) ?? false
}

/** Some phones leave the focus in a text field when a button is tapped, and its last edit unsaved. */
export function endTyping(): void {
  const focused = document.activeElement
  if (isTypedInto(focused)) (focused as HTMLElement).blur()
}

/** Acts when nobody types: what comes over the page takes the letters that follow. */
export function afterTyping(action: () => void): void {
  if (!isTypedInto(document.activeElement)) action()
  else document.addEventListener('focusout', () => setTimeout(() => afterTyping(action)), { once: true })
}
