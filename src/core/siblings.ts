/** Ids for new elements, and their places among siblings. */
import { type Elements, elementsOf } from './component.ts'

const givenIds = new Set<string>()

/** Half of all numbers, so that a free one is soon found. By then, what was built outside the document stands in it. */
const longestMemory = 50_000

/** An id that no element of the page carries, nor any that was built outside the document with an id from here. */
export function generateElementId(prefix = '', suffix = ''): string {
  const id = `${prefix}${Math.floor(Math.random() * 100_000)}${suffix}`
  if (givenIds.has(id) || document.getElementById(id)) return generateElementId(prefix, suffix)
  givenIds.add(id)
  const [oldest] = givenIds
  if (givenIds.size > longestMemory) givenIds.delete(oldest!)
  return id
}

export const isShown = (element: Element): boolean => element.getClientRects().length > 0

/** Whether only those siblings count that show, or those for which a function holds. */
type OnlyVisible = boolean | typeof isShown

/** Moves each element before the sibling above it; with `onlyVisible`, before the nearest one that shows. */
export function moveUp(target: Elements, onlyVisible: OnlyVisible = false): HTMLElement[] {
  const elements = elementsOf(target)
  for (const element of elements) neighbour(element, 'previousElementSibling', onlyVisible)?.before(element)
  return elements
}

export function moveDown(target: Elements, onlyVisible: OnlyVisible = false): HTMLElement[] {
  const elements = elementsOf(target)
  for (const element of elements) neighbour(element, 'nextElementSibling', onlyVisible)?.after(element)
  return elements
}

function neighbour(element: Element, side: 'previousElementSibling' | 'nextElementSibling', onlyVisible: OnlyVisible) {
  const counts = typeof onlyVisible === 'function' ? onlyVisible : isShown
  let sibling = element[side]
  while (onlyVisible && sibling && !counts(sibling)) sibling = sibling[side]
  return sibling
}
