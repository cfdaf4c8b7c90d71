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

/** Moves each element before the sibling above it; with `onlyVisible`, before the nearest one that shows. */
export function moveUp(target: Elements, onlyVisible = false): HTMLElement[] {
  const elements = elementsOf(target)
  for (const element of elements) neighbour(element, 'previousElementSibling', onlyVisible)?.before(element)
  return elements
}

export function moveDown(target: Elements, onlyVisible = false): HTMLElement[] {
  const elements = elementsOf(target)
  for (const element of elements) neighbour(element, 'nextElementSibling', onlyVisible)?.after(element)
  return elements
}

function neighbour(element: Element, side: 'previousElementSibling' | 'nextElementSibling', onlyVisible: boolean) {
  let sibling = element[side]
  while (onlyVisible && sibling?.getClientRects().length === 0) sibling = sibling[side]
  return sibling
}
