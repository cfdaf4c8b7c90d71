/**
 * One entry of a block: a value, an icon that tells what a tap does, colour stripes, and a mark when it is selected.
 * Within a selection group one item of a block is selected at a time.
 */
import './gridView.css'
import { registerComponent } from '../../core/component.ts'
import { raise } from '../../core/events.ts'
import { type Content, childWithClass, div, setContent, show, toNodes } from '../elements.ts'
import { makePressable } from '../pressable.ts'

declare module '../../core/events.ts' {
  interface Events {
    select: null
    unselect: null
  }
}

const isSelected = (item: Element) => item.classList.contains('selected')
const groupOf = (item: Element) => item.getAttribute('data-selectionGroup') || null
const isSelectable = (item: Element) => item.getAttribute('data-selectable') === 'true'

/** A block's items: in two columns the first column's come first, and what stands beside the columns is none. */
export function itemsOf(block: Element): HTMLElement[] {
  const within = block.getAttribute('data-doubleColumn') === 'true' ? '.items > .column' : '.items'
  return [...block.querySelectorAll<HTMLElement>(`:scope > ${within} > [data-role="gridViewItem"]`)]
}

export function selectedItemsOf(block: Element, selectionGroup?: string): HTMLElement[] {
  return itemsOf(block).filter(item => isSelected(item) && (!selectionGroup || groupOf(item) === selectionGroup))
}

/** What a tap selects tells screen readers whether it is. */
function mark(item: Element, selected: boolean): void {
  item.classList.toggle('selected', selected)
  if (isSelectable(item)) item.setAttribute('aria-pressed', String(selected))
}

function select(item: HTMLElement): void {
  if (isSelected(item)) return
  const group = groupOf(item)
  const block = group && item.closest('[data-role="gridViewBlock"]')
  if (block) for (const other of selectedItemsOf(block, group)) unselect(other)
  mark(item, true)
  raise(item, 'select')
}

function unselect(item: HTMLElement): void {
  if (!isSelected(item)) return
  mark(item, false)
  raise(item, 'unselect')
}

function toggleSelect(item: HTMLElement): void {
  if (isSelected(item)) unselect(item)
  else select(item)
}

function selectOnTap(this: HTMLElement): void {
  if (groupOf(this)) select(this)
  else toggleSelect(this)
}

export const gridViewItem = registerComponent(
  'gridViewItem',
  {
    init(item) {
      item.append(div('value', ...item.childNodes))
      const displayType = item.getAttribute('data-displayType')
      if (displayType) item.append(div('icon'))
      if (displayType || isSelectable(item)) makePressable(item)
      mark(item, isSelected(item))
      // Bound before any listener of the item's owner, which counts on finding the selection changed.
      if (isSelectable(item)) item.addEventListener('click', selectOnTap)
    },
    setValue(item, value?: Content) {
      setContent(childWithClass(item, 'value'), value)
    },
    appendValue(item, value: Content) {
      childWithClass(item, 'value')?.append(...toNodes(value))
    },
    /** Adds a stripe at the item's left edge; the one added last is the one seen. */
    setColor(item, color: string) {
      const stripe = div('color')
      stripe.style.backgroundColor = color
      item.classList.add('colored')
      item.append(stripe)
    },
    select,
    unselect,
    toggleSelect,
    show,
    hide(item) {
      item.hidden = true
    },
  },
  { isSelectable, isSelected, getSelectionGroup: groupOf },
)
