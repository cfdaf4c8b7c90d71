/** Helpers for the items of the navigation bar and the tab bar. At most one item of a bar is active. */
import { childrenWithRole } from '../elements.ts'

export const isActiveItem = (item: Element) => item.classList.contains('activated')

export const activeItemsOf = (bar: Element, itemRole: string) => childrenWithRole(bar, itemRole).filter(isActiveItem)

export const activeLinkOf = (bar: Element, itemRole: string) =>
  activeItemsOf(bar, itemRole)[0]?.getAttribute('data-link') ?? null

export function setEqualWidths(items: HTMLElement[]): void {
  for (const item of items) item.style.width = `${100 / items.length}%`
}

/** Makes the item the only active one of its bar. */
export function setActiveItem(item: HTMLElement): void {
  if (isActiveItem(item)) return
  const bar = item.parentElement
  const itemRole = item.getAttribute('data-role') ?? ''
  const previousItems = bar ? activeItemsOf(bar, itemRole) : []
  for (const previousItem of previousItems) {
    previousItem.classList.remove('activated')
    previousItem.removeAttribute('aria-current')
  }
  item.classList.add('activated')
  item.setAttribute('aria-current', 'true')
}
