/**
 * A section of a list: a header that folds and moves it, and items in one column or two. Its owner fills it, as a rule
 * when it is first opened: `open` is raised on every call, also on an open block.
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

const isOn = (attribute: string) => (block: Element) => block.getAttribute(attribute) === 'true'
const isDoubleColumn = isOn('data-doubleColumn')
const isCollapsible = isOn('data-collapsible')
const isMoveable = isOn('data-moveable')
const isCollapsed = (block: Element) => block.classList.contains('collapsed')

const itemsContainer = (block: Element) => childWithClass(block, 'items')
const column = (block: Element, number: 1 | 2) => block.querySelector<HTMLElement>(`:scope > .items > .column${number}`)

function collapse(block: HTMLElement): void {
  block.classList.add('collapsed')
  tellState(block)
  raise(block, 'collapse')
}

function open(block: HTMLElement): void {
  block.classList.remove('collapsed')
  tellState(block)
  raise(block, 'open')
}

/** For screen readers, on what the user presses. */
function tellState(block: HTMLElement): void {
  const label = block.querySelector(':scope > [data-role="gridViewBlockHeader"] > .label[role="button"]')
  label?.setAttribute('aria-expanded', String(!isCollapsed(block)))
}

function toggleCollapse(block: HTMLElement): void {
  if (isCollapsed(block)) open(block)
  else collapse(block)
}

/** Whether a sibling stands in line with the others: a page that sets a block apart hides its arrows. */
const isInLine = (sibling: Element) =>
  isShown(sibling.querySelector(':scope > [data-role="gridViewBlockHeader"] > .mover') ?? sibling)

// Past hidden siblings, to the place where the user expects the block.
const moving = (move: typeof moveUp, past: typeof isShown) => (block: HTMLElement) => keepFocus(() => move(block, past))

/** Taps on a part of the block's header, anywhere within it. What was tapped stays in sight, wherever the block goes. */
function onHeaderTap(block: HTMLElement, part: string, act: (block: HTMLElement) => void): void {
  block.addEventListener('click', event => {
    const tapped = (event.target as Element).closest(`[data-role="gridViewBlockHeader"] > ${part}`)
    if (!tapped) return
    act(block)
    tapped.scrollIntoView({ block: 'nearest' })
  })
}

export const gridViewBlock = registerComponent(
  'gridViewBlock',
  {
    init(block) {
      gridViewBlockHeader(childrenWithRole(block, 'gridViewBlockHeader'))
      tellState(block)
      let items = itemsContainer(block)
      if (items) gridViewItem(childrenWithRole(items, 'gridViewItem'))
      else {
        items = div('items')
        block.append(items)
      }
      const columns = isDoubleColumn(block) ? [div('column column1'), div('column column2')] : []
      items.append(...columns)
      for (const list of columns.length > 0 ? columns : [items]) renderRowsInGroups(list)
      block.append(div('loading', newSpinner()))
      if (isCollapsible(block)) onHeaderTap(block, '.label', toggleCollapse)
      if (isMoveable(block)) {
        onHeaderTap(block, '.mover > .up', moving(moveUp, isInLine))
        onHeaderTap(block, '.mover > .down', moving(moveDown, isInLine))
      }
    },
    setHeaderLabel(block, label: Content) {
      gridViewBlockHeader(childrenWithRole(block, 'gridViewBlockHeader'), 'setLabel', label)
    },
    emptyItems(block) {
      const columns = block.querySelectorAll<HTMLElement>(':scope > .items > .column')
      emptyElement(isDoubleColumn(block) ? columns : itemsContainer(block))
    },
    collapse,
    open,
    toggleCollapse,
    moveUp: moving(moveUp, isShown),
    moveDown: moving(moveDown, isShown),
    /** Signals do not nest: one false ends any number of true ones. */
    signalLoading(block, signal?: unknown) {
      block.classList.toggle('loading', Boolean(signal))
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
    getColumn1: block => column(block, 1),
    getColumn2: block => column(block, 2),
    getItemsContainer: itemsContainer,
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
      // Its buttons are no part of what it says.
      header.ariaLabel = label.textContent
      const block = header.parentElement
      if (block && isCollapsible(block)) makePressable(label)
      if (!block || !isMoveable(block)) return
      const [up, down] = [div('up'), div('down')]
      makePressable(up, down)
      const names = locale.msgMobileCommon.screenReader
      up.ariaLabel = names.moveUp
      down.ariaLabel = names.moveDown
      header.append(div('mover', up, down))
    },
    setLabel(header, label: Content) {
      setContent(childWithClass(header, 'label'), label)
      header.ariaLabel = childWithClass(header, 'label')?.textContent ?? null
    },
  },
  { getBlock: header => header.parentElement },
)
