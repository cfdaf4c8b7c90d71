/** What the navigation bar and the tab bar have in common: items of equal width, of which at most one is active. */
import { childrenWithRole } from '../elements.ts'

export const isActivated = (item: Element) => item.classList.contains('activated')

export const activatedItems = (bar: Element, role: string) => childrenWithRole(bar, role).filter(isActivated)

/** The key that the active item stands for; null when no item is active. */
export const activeLink = (bar: Element, role: string) =>
  activatedItems(bar, role)[0]?.getAttribute('data-link') ?? null

export function spreadEvenly(items: HTMLElement[]): void {
  for (const item of items) item.style.width = `${100 / items.length}%`
}

/** Moves the bar's mark to the item; false when it had it already. */
export function moveActivation(item: HTMLElement): boolean {
  if (isActivated(item)) return false
  const siblings = item.parentElement ? activatedItems(item.parentElement, item.getAttribute('data-role') ?? '') : []
  item.classList.add('activated')
  item.setAttribute('aria-current', 'true')
  for (const sibling of siblings) {
    sibling.classList.remove('activated')
    sibling.removeAttribute('aria-current')
  }
  return true
}
