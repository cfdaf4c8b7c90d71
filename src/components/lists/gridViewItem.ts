/**
 * An item of a list. It shows a value and, optionally, a colour stripe and an icon that shows what a tap does. If items
 * of a block have the same `data-selectionGroup`, only one of them can be selected.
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
const isSelectable = (item: Element) => item.getAttribute('data-selectable') === 'true'
const selectionGroupOf = (item: Element) => item.getAttribute('data-selectionGroup') || null

/** Returns the items of a block. If the block has two columns, the items of the first column come first. */
export function itemsOf(block: Element): HTMLElement[] {
  const hasColumns = block.getAttribute('data-doubleColumn') === 'true'
  const itemParents = hasColumns ? '.items > .column' : '.items'
  return [...block.querySelectorAll<HTMLElement>(`:scope > ${itemParents} > [data-role="gridViewItem"]`)]
}

export function selectedItemsOf(block: Element, selectionGroup?: string): HTMLElement[] {
  const selectedItems = itemsOf(block).filter(isSelected)
  if (!selectionGroup) return selectedItems
  return selectedItems.filter(item => selectionGroupOf(item) === selectionGroup)
}

/** Updates the class for the style sheet and, if a tap can select the item, the state for screen readers. */
function setSelected(item: Element, selected: boolean): void {
  item.classList.toggle('selected', selected)
  if (isSelectable(item)) item.setAttribute('aria-pressed', String(selected))
}

function select(item: HTMLElement): void {
  if (isSelected(item)) return
  const selectionGroup = selectionGroupOf(item)
  const block = item.closest('[data-role="gridViewBlock"]')
  if (selectionGroup && block) {
    for (const previousItem of selectedItemsOf(block, selectionGroup)) unselect(previousItem)
  }
  setSelected(item, true)
  raise(item, 'select')
}

function unselect(item: HTMLElement): void {
  if (!isSelected(item)) return
  setSelected(item, false)
  raise(item, 'unselect')
}

function toggleSelect(item: HTMLElement): void {
  if (isSelected(item)) unselect(item)
  else select(item)
}

/** In a selection group, users can't unselect an item by tapping it, only by selecting another item of the group. */
function onTap(event: Event): void {
  const item = event.currentTarget as HTMLElement
  if (selectionGroupOf(item)) select(item)
  else toggleSelect(item)
}

export const gridViewItem = registerComponent(
  'gridViewItem',
  {
    init(item) {
      item.append(div('value', ...item.childNodes))
      const displayType = item.getAttribute('data-displayType')
      if (displayType) item.append(div('icon'))
      if (displayType || isSelectable(item)) makePressable(item)
      setSelected(item, isSelected(item))
      // This listener is added before those of the page, which rely on the new selection.
      if (isSelectable(item)) item.addEventListener('click', onTap)
    },
    setValue(item, value?: Content) {
      setContent(childWithClass(item, 'value'), value)
    },
    appendValue(item, value: Content) {
      childWithClass(item, 'value')?.append(...toNodes(value))
    },
    /** Adds a colour stripe at the left edge of the item. The stripe covers those that were added before. */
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
  { isSelectable, isSelected, getSelectionGroup: selectionGroupOf },
)
