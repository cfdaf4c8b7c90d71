/**
 * A block of a list. It has a header, with which the user can collapse and move the block, and items in one or two
 * columns. Pages usually load the items when the block raises the event `open`. Each call of the method `open` raises
 * that event, even if the block is already open.
 */
import './gridView.css'
import { registerComponent } from '../../core/component.ts'
import { raise } from '../../core/events.ts'
import { locale } from '../../core/locale.ts'
import { isShown, moveDown, moveUp } from '../../core/siblings.ts'
import {
  type Content,
  childrenWithRole,
  childWithClass,
  div,
  emptyElement,
  keepFocus,
  setContent,
  show,
} from '../elements.ts'
import { newSpinner } from '../frame/spinner.ts'
import { makePressable } from '../pressable.ts'
import { gridViewItem, itemsOf, selectedItemsOf } from './gridViewItem.ts'
import { renderRowsInGroups } from './rowGroups.ts'

declare module '../../core/events.ts' {
  interface Events {
    open: null
    collapse: null
  }
}

const isDoubleColumn = (block: Element) => block.getAttribute('data-doubleColumn') === 'true'
const isCollapsible = (block: Element) => block.getAttribute('data-collapsible') === 'true'
const isMoveable = (block: Element) => block.getAttribute('data-moveable') === 'true'
const isCollapsed = (block: Element) => block.classList.contains('collapsed')

const itemsContainerOf = (block: Element) => childWithClass(block, 'items')
const getColumn = (block: Element, columnNumber: 1 | 2) =>
  block.querySelector<HTMLElement>(`:scope > .items > .column${columnNumber}`)

function collapse(block: HTMLElement): void {
  block.classList.add('collapsed')
  updateAriaExpanded(block)
  raise(block, 'collapse')
}

function open(block: HTMLElement): void {
  block.classList.remove('collapsed')
  updateAriaExpanded(block)
  raise(block, 'open')
}

function toggleCollapse(block: HTMLElement): void {
  if (isCollapsed(block)) open(block)
  else collapse(block)
}

function updateAriaExpanded(block: HTMLElement): void {
  const label = block.querySelector(':scope > [data-role="gridViewBlockHeader"] > .label[role="button"]')
  label?.setAttribute('aria-expanded', String(!isCollapsed(block)))
}

/**
 * Moves a block up or down, past the nearest sibling that `isNeighbour` accepts. Siblings that it doesn't accept, such
 * as hidden ones, are skipped.
 */
function moveBlock(
  block: HTMLElement,
  moveInDirection: typeof moveUp | typeof moveDown,
  isNeighbour: (sibling: Element) => boolean,
): void {
  keepFocus(() => moveInDirection(block, isNeighbour))
}

/**
 * Whether the sibling is in the same column as the blocks that the user can move. On wide screens, some pages show a
 * block in a separate column and hide the arrows in its header.
 */
function isInSameColumn(sibling: Element): boolean {
  const arrows = sibling.querySelector(':scope > [data-role="gridViewBlockHeader"] > .mover')
  return isShown(arrows ?? sibling)
}

/**
 * Calls `onTap` when the user taps a part of the block's header. `onTap` can move or collapse the block. If the tapped
 * part is then outside the visible area, the page scrolls to it.
 */
function listenForHeaderTap(block: HTMLElement, partSelector: string, onTap: () => void): void {
  block.addEventListener('click', event => {
    const tappedPart = (event.target as Element).closest(`[data-role="gridViewBlockHeader"] > ${partSelector}`)
    if (!tappedPart) return
    onTap()
    tappedPart.scrollIntoView({ block: 'nearest' })
  })
}

function setUpItemsContainer(block: HTMLElement): HTMLElement {
  const declaredContainer = itemsContainerOf(block)
  if (declaredContainer) {
    const declaredItems = childrenWithRole(declaredContainer, 'gridViewItem')
    gridViewItem(declaredItems, 'init')
    return declaredContainer
  }
  const newContainer = div('items')
  block.append(newContainer)
  return newContainer
}

function appendColumns(itemsContainer: HTMLElement): HTMLElement[] {
  const columns = [div('column column1'), div('column column2')]
  itemsContainer.append(...columns)
  return columns
}

export const gridViewBlock = registerComponent(
  'gridViewBlock',
  {
    init(block) {
      gridViewBlockHeader(childrenWithRole(block, 'gridViewBlockHeader'), 'init')
      updateAriaExpanded(block)
      const itemsContainer = setUpItemsContainer(block)
      const columns = isDoubleColumn(block) ? appendColumns(itemsContainer) : [itemsContainer]
      columns.forEach(renderRowsInGroups)
      block.append(div('loading', newSpinner()))

      if (isCollapsible(block)) listenForHeaderTap(block, '.label', () => toggleCollapse(block))
      if (isMoveable(block)) {
        listenForHeaderTap(block, '.mover > .up', () => moveBlock(block, moveUp, isInSameColumn))
        listenForHeaderTap(block, '.mover > .down', () => moveBlock(block, moveDown, isInSameColumn))
      }
    },
    setHeaderLabel(block, label: Content) {
      gridViewBlockHeader(childrenWithRole(block, 'gridViewBlockHeader'), 'setLabel', label)
    },
    emptyItems(block) {
      const columns = block.querySelectorAll<HTMLElement>(':scope > .items > .column')
      emptyElement(isDoubleColumn(block) ? columns : itemsContainerOf(block))
    },
    collapse,
    open,
    toggleCollapse,
    moveUp: block => moveBlock(block, moveUp, isShown),
    moveDown: block => moveBlock(block, moveDown, isShown),
    /**
     * Shows or hides a spinner in place of the items. A single call with false hides it, even after several with true.
     */
    signalLoading(block, isLoading?: unknown) {
      block.classList.toggle('loading', Boolean(isLoading))
    },
    show,
    hide(block) {
      block.hidden = true
    },
  },
  {
    isDoubleColumn,
    isCollapsible,
    isMoveable,
    isCollapsed,
    isOpen: block => !isCollapsed(block),
    getColumn1: block => getColumn(block, 1),
    getColumn2: block => getColumn(block, 2),
    getItemsContainer: itemsContainerOf,
    getItems: itemsOf,
    hasItems: block => itemsOf(block).length > 0,
    getSelectedItem: selectedItemsOf,
  },
)

export const gridViewBlockHeader = registerComponent(
  'gridViewBlockHeader',
  {
    init(header) {
      const label = div('label', ...header.childNodes)
      header.append(label)
      header.role = 'heading'
      header.ariaLevel = '2'
      // Without this label, screen readers would read the labels of the arrows as a part of the heading.
      header.ariaLabel = label.textContent
      const block = header.parentElement
      if (block && isCollapsible(block)) makePressable(label)
      if (block && isMoveable(block)) header.append(newMoveButtons())
    },
    setLabel(header, label: Content) {
      const labelElement = childWithClass(header, 'label')
      setContent(labelElement, label)
      header.ariaLabel = labelElement?.textContent ?? null
    },
  },
  { getBlock: header => header.parentElement },
)

function newMoveButtons(): HTMLElement {
  const upButton = div('up')
  const downButton = div('down')
  makePressable(upButton, downButton)
  upButton.ariaLabel = locale.msgMobileCommon.screenReader.moveUp
  downButton.ariaLabel = locale.msgMobileCommon.screenReader.moveDown
  return div('mover', upButton, downButton)
}
