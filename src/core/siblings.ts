/** Generates ids for new elements, and moves elements among their siblings. */
import { type Elements, elementsOf } from './component.ts'

const generatedIds = new Set<string>()

/**
 * The number of generated ids that are remembered. This is half of all possible ids, so that a free one is found soon.
 * Older ids needn't be remembered, because their elements have long been added to the document.
 */
const maxRememberedIds = 50_000

/** Returns an id that no element has, not even a new element that isn't in the document yet. */
export function generateElementId(prefix = '', suffix = ''): string {
  const id = `${prefix}${Math.floor(Math.random() * 100_000)}${suffix}`
  if (generatedIds.has(id) || document.getElementById(id)) return generateElementId(prefix, suffix)
  generatedIds.add(id)
  const [oldestId] = generatedIds
  if (generatedIds.size > maxRememberedIds) generatedIds.delete(oldestId!)
  return id
}

export const isShown = (element: Element): boolean => element.getClientRects().length > 0

/** Whether hidden siblings are skipped. Can also be a function that returns whether a sibling is visible. */
type OnlyVisible = boolean | typeof isShown

/** Moves each element before its previous sibling or, with `onlyVisible`, before its previous visible sibling. */
export function moveUp(target: Elements, onlyVisible: OnlyVisible = false): HTMLElement[] {
  const elements = elementsOf(target)
  for (const element of elements) findSibling(element, 'previousElementSibling', onlyVisible)?.before(element)
  return elements
}

export function moveDown(target: Elements, onlyVisible: OnlyVisible = false): HTMLElement[] {
  const elements = elementsOf(target)
  for (const element of elements) findSibling(element, 'nextElementSibling', onlyVisible)?.after(element)
  return elements
}

function findSibling(
  element: Element,
  direction: 'previousElementSibling' | 'nextElementSibling',
  onlyVisible: OnlyVisible,
): Element | null {
  if (!onlyVisible) return element[direction]
  const isVisible = typeof onlyVisible === 'function' ? onlyVisible : isShown
  let sibling = element[direction]
  while (sibling && !isVisible(sibling)) sibling = sibling[direction]
  return sibling
}
