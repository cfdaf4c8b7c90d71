/** Generates ids for new elements, and moves elements among their siblings. */
import { type Elements, elementsOf } from './component.ts'

const generatedIds = new Set<string>()

/**
 * The number of generated ids that are remembered: half of all possible ones, so that a free one is soon found. When an
 * id is forgotten, its element has been in the document for a long time.
 */
const maxRememberedIds = 50_000

/** Returns an id that no element has, including those that aren't in the document yet but got their id from here. */
export function generateElementId(prefix = '', suffix = ''): string {
  const id = `${prefix}${Math.floor(Math.random() * 100_000)}${suffix}`
  if (generatedIds.has(id) || document.getElementById(id)) return generateElementId(prefix, suffix)
  generatedIds.add(id)
  const [oldestId] = generatedIds
  if (generatedIds.size > maxRememberedIds) generatedIds.delete(oldestId!)
  return id
}

export const isShown = (element: Element): boolean => element.getClientRects().length > 0

/** True to skip siblings that aren't shown, or a function that returns false for the siblings to skip. */
type OnlyVisible = boolean | typeof isShown

/** Moves each element before its previous sibling. With `onlyVisible`, hidden siblings are skipped. */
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
  const isVisible = typeof onlyVisible === 'function' ? onlyVisible : isShown
  let sibling = element[direction]
  while (onlyVisible && sibling && !isVisible(sibling)) sibling = sibling[direction]
  return sibling
}
