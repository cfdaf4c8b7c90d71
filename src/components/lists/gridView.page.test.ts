/*
 * Checks the list components on a real page, with its layout, focus, scrolling and rendering.
 * Nearly every test first calls `show`, which replaces the page with a new grid, and then taps
 * parts of it or calls methods of blocks and items. The results are read from the elements and
 * from `events`, the log that the tests share and `show` empties. Where rendering or grouping of
 * rows follows later, the tests poll for it.
 */
import { expect, test, vi } from 'vitest'
import '../theme.css'
import { listen } from '../../core/events.ts'
import { newElementWithRole } from '../elements.ts'
import { createGridViewItem } from './factories.ts'
import { gridView } from './gridView.ts'
import { gridViewBlock } from './gridViewBlock.ts'
import { gridViewItem } from './gridViewItem.ts'

let events: string[]

/**
 * The grid is a new element each time, so listeners of an earlier test can't write to the log. The
 * log is emptied after the setup and holds entries such as `collapse a`: the name of the event and
 * the id of the element that raised it.
 */
function show(markup: string): void {
  document.body.innerHTML = `<div id="grid" data-role="gridView">${markup}</div>`
  gridView(byId('grid'))
  events = []
  for (const name of ['open', 'collapse', 'select', 'unselect'] as const) {
    listen(byId('grid'), name, (_, origin) => events.push(`${name} ${origin.id}`))
  }
}

const byId = (id: string) => document.getElementById(id)!
const ids = (elements: Iterable<Element> | null) => [...elements!].map(element => element.id)
/**
 * Without `items`, the markup has no items container, and the setup of the block has to create it.
 * Passing `attributes` replaces both defaults, so such a block is moveable only if it says so
 * itself.
 */
const block = (id: string, items = '', attributes = 'data-collapsible="true" data-moveable="true"') =>
  `<div id="${id}" data-role="gridViewBlock" ${attributes}>
    <div data-role="gridViewBlockHeader">Block <i>${id}</i></div>${items && `<div class="items">${items}</div>`}
  </div>`
const tap = (blockId: string, part: string) =>
  byId(blockId).querySelector<HTMLElement>(`[data-role="gridViewBlockHeader"] > ${part}`)!.click()

test('a tap on the label collapses and opens a block, and each call of open and collapse raises its event', () => {
  // Only the value `true` counts, so `yes` makes the second block neither collapsible nor, as the
  // default attributes are replaced, moveable.
  show(block('a') + block('fixed', '', 'data-collapsible="yes"'))
  const isExpanded = () => byId('a').querySelector('.label')!.getAttribute('aria-expanded')
  expect(isExpanded()).toBe('true')
  tap('a', '.label')
  expect([events, gridViewBlock(byId('a'), 'isCollapsed'), isExpanded()]).toEqual([['collapse a'], true, 'false'])
  tap('a', '.label')
  // The block is already open here, which is why the log has `open a` twice. The tap on `fixed`
  // adds nothing.
  gridViewBlock(byId('a'), 'open')
  tap('fixed', '.label')
  expect(events).toEqual(['collapse a', 'open a', 'open a'])
  expect(byId('a').querySelector('.label')!.innerHTML).toBe('Block <i>a</i>')
  expect(byId('fixed').querySelector('.mover')).toBeNull()
})

test("the arrows move a block past hidden ones, and don't collapse it", () => {
  show(`<div id="title" data-role="gridViewHeader">Title</div>${block('a')}${block('b')}${block('c')}`)
  gridViewBlock(byId('b'), 'hide')
  // The hidden block b is skipped, so c passes a in a single step.
  tap('c', '.mover > .up')
  expect(ids(byId('grid').children)).toEqual(['title', 'c', 'a', 'b'])
  tap('c', '.mover > .up')
  // Now c is the first child. Another step up has no sibling to pass and changes nothing.
  tap('c', '.mover > .up')
  expect(ids(byId('grid').children)).toEqual(['c', 'title', 'a', 'b'])
  // Only the hidden b comes after a, so a stays where it is.
  tap('a', '.mover > .down')
  expect([ids(byId('grid').children), events]).toEqual([['c', 'title', 'a', 'b'], []])
})

test("the arrows skip a block whose own arrows are hidden, and calls of moveDown don't", () => {
  show(block('a') + block('b') + block('c'))
  byId('b').querySelector<HTMLElement>('.mover')!.style.display = 'none'
  tap('c', '.mover > .up')
  expect(ids(byId('grid').children)).toEqual(['c', 'a', 'b'])
  // A tap looks at the arrows of the sibling. Those of b are hidden, so a finds no block to pass.
  tap('a', '.mover > .down')
  expect(ids(byId('grid').children)).toEqual(['c', 'a', 'b'])
  // The method looks at the sibling itself instead. Block b is visible, so a passes it.
  gridViewBlock(byId('a'), 'moveDown')
  expect(ids(byId('grid').children)).toEqual(['c', 'b', 'a'])
})

test('a tapped header stays visible and keeps the focus, even in the middle of a long list', () => {
  const items = '<div data-role="gridViewItem"></div>'.repeat(50)
  show(block('a', items) + block('b', items))
  byId('grid').style.cssText = 'height: 400px; overflow: auto'
  const part = (name: string) => byId('b').querySelector<HTMLElement>(`[data-role="gridViewBlockHeader"] ${name}`)!
  const isLabelVisible = () => {
    const list = byId('grid').getBoundingClientRect()
    const label = part('.label').getBoundingClientRect()
    return label.top >= list.top && label.bottom <= list.bottom
  }
  // The header of b is now far above the visible part, so the test fails if a tap doesn't scroll
  // to it.
  byId('b').querySelectorAll('[data-role="gridViewItem"]')[25]!.scrollIntoView()
  // `click()` doesn't move the focus, so this button must have it after each step, even when the
  // block has been moved in the document.
  part('.up').focus()
  for (const name of ['.up', '.down', '.label', '.up', '.label']) {
    part(name).click()
    expect([name, isLabelVisible(), document.activeElement]).toEqual([name, true, part('.up')])
  }
})

test('the arrows are beside the title if its longest word fits in, and otherwise below it', () => {
  show(block('a'))
  const part = (name: string) => byId('a').querySelector<HTMLElement>(name)!
  const title = part('.label')
  const arrows = part('.mover')
  title.textContent = 'Placed organisations'
  // With `min-content`, the title is as wide as its longest word, here "organisations". That width
  // plus the arrows is the least that lets both stand side by side.
  title.style.cssText = 'flex: none; width: min-content'
  const requiredWidth = title.getBoundingClientRect().width + arrows.offsetWidth
  title.style.cssText = ''
  const areBeside = (width: number) => {
    byId('grid').style.width = `${width}px`
    // The arrows are beside the title if they start above its lower edge. Once they wrap, they
    // start at that edge or below.
    return arrows.offsetTop < title.offsetTop + title.offsetHeight
  }
  expect([areBeside(requiredWidth), areBeside(requiredWidth - 1)]).toEqual([true, false])
})

test('a loading block shows a spinner in place of its items, and a collapsed block shows neither', () => {
  show(block('a', '<div data-role="gridViewItem">A</div>'))
  const shown = () =>
    ['items', 'loading'].filter(name => byId('a').querySelector(`:scope > .${name}`)!.checkVisibility())
  const states = [shown()]
  gridViewBlock(byId('a'), 'signalLoading', true)
  states.push(shown())
  gridViewBlock(byId('a'), 'collapse')
  states.push(shown())
  // `open` hands the block on to the next call. `signalLoading` without a value counts as false
  // and removes the spinner.
  gridViewBlock(gridViewBlock(byId('a'), 'open'), 'signalLoading')
  states.push(shown())
  expect(states).toEqual([['items'], ['loading'], [], ['items']])
})

test('with two columns, only the items in them count, and emptyItems keeps the columns', () => {
  show(block('a', '', 'data-doubleColumn="true"'))
  const items = ['1', '2', '3'].map(id => Object.assign(createGridViewItem(), { id }))
  // The second column is filled first, to show that the items are returned in the order of the
  // columns, not of their insertion.
  gridViewBlock(byId('a'), 'getColumn2')!.append(items[2]!)
  gridViewBlock(byId('a'), 'getColumn1')!.append(...items.slice(0, 2))
  // This item is in the container but in neither column, so `getItems` leaves it out.
  gridViewBlock(byId('a'), 'getItemsContainer')!.append(createGridViewItem())
  expect(ids(gridViewBlock(byId('a'), 'getItems'))).toEqual(['1', '2', '3'])
  gridViewBlock(byId('a'), 'emptyItems')
  expect([gridViewBlock(byId('a'), 'hasItems'), byId('a').querySelectorAll('.column').length]).toEqual([false, 2])
})

test('in a selection group, only one item of a block is selected', () => {
  const item = (id: string, group = 'data-selectionGroup="fill"') =>
    `<div id="${id}" data-role="gridViewItem" data-selectable="true" ${group}>${id}</div>`
  show(block('one', item('a') + item('b') + item('free', '')) + block('two', item('c')))
  // The listener is added after the setup, so it runs after the item's own and must already see b
  // as selected.
  const pageListener = vi.fn(() => gridViewItem(byId('b'), 'isSelected'))
  byId('b').addEventListener('click', pageListener)
  // Item c is in another block and leaves a selected. Item b first unselects a, and its second tap
  // does nothing. Item `free` has no group, so a later tap can unselect it.
  for (const id of ['a', 'c', 'b', 'b', 'free']) byId(id).click()
  expect(events).toEqual(['select a', 'select c', 'unselect a', 'select b', 'select free'])
  expect(pageListener).toHaveReturnedWith(true)
  expect(ids(gridViewBlock(byId('one'), 'getSelectedItem', 'fill'))).toEqual(['b'])
  byId('free').click()
  // Unlike a tap, this call can unselect an item of a selection group.
  gridViewItem(byId('b'), 'toggleSelect')
  expect(ids(gridViewBlock(byId('one'), 'getSelectedItem'))).toEqual([])
})

test("values are texts or elements, and the item's content is moved into its value, not copied", () => {
  show(block('a', '<div id="item" data-role="gridViewItem" data-displayType="link">One <b id="part">two</b></div>'))
  const [part, value] = [byId('part'), byId('item').querySelector('.value')!]
  expect([part.parentElement, byId('item').lastElementChild!.className]).toEqual([value, 'icon'])
  // A string becomes text, so the tag must appear literally and not create an image. The constant
  // `part` still holds the element that this call removes from the value.
  gridViewItem(byId('item'), 'setValue', '<img src=x>')
  gridViewItem(byId('item'), 'appendValue', part)
  expect(value.textContent).toBe('<img src=x>two')
  gridViewItem(byId('item'), 'setColor', 'rgb(1, 2, 3)')
  // Browsers ignore an invalid colour, so the second stripe keeps the red that the style sheet
  // gives it.
  gridViewItem(byId('item'), 'setColor', 'no colour')
  const colours = [...byId('item').querySelectorAll('.color')].map(stripe => getComputedStyle(stripe).backgroundColor)
  expect(colours).toEqual(['rgb(1, 2, 3)', 'rgb(255, 0, 0)'])
})

test('renders only the rows of a long list that are near the visible part, in their order', async () => {
  show(block('a'))
  byId('grid').style.cssText = 'height: 400px; overflow: auto'
  const items = gridViewBlock(byId('a'), 'getItemsContainer')!
  const rows = Array.from({ length: 1000 }, () => createGridViewItem())
  items.append(...rows)
  // With this option, `checkVisibility` returns false for rows whose rendering the browser skips
  // because of `content-visibility: auto`.
  const areRendered = (...indices: number[]) =>
    indices.map(index => rows[index]!.checkVisibility({ contentVisibilityAuto: true }))
  await expect.poll(() => areRendered(5, 500)).toEqual([true, false])
  // With very large text, rows are higher than estimated.
  for (const row of rows) row.style.height = '130px'
  rows[505]!.scrollIntoView()
  await expect.poll(() => areRendered(5, 505)).toEqual([false, true])
  const { top } = byId('grid').getBoundingClientRect()
  expect(Math.abs(rows[505]!.getBoundingClientRect().top - top)).toBeLessThan(130)

  items.append(...Array.from({ length: 70 }, () => createGridViewItem()))
  items.prepend(rows[700]!, rows[990]!)
  rows[20]!.remove()
  for (const row of rows.slice(100, 400)) gridViewItem(row, 'hide')
  const groupedRows = () => [...items.shadowRoot!.querySelectorAll('slot')].flatMap(slot => slot.assignedElements())
  const visibleRows = () => [...items.children].filter(row => !(row as HTMLElement).hidden)
  // 1000 rows and 70 new ones, less the removed one and the 300 hidden ones, make 769. The two
  // prepended rows were only moved.
  await expect.poll(() => groupedRows().slice(0, 769)).toEqual(visibleRows())
  items.append(createGridViewItem())
  await expect.poll(() => groupedRows().slice(0, 770)).toEqual(visibleRows())
  gridViewBlock(byId('a'), 'emptyItems')
  await expect.poll(() => items.clientHeight).toBe(0)
})

test.each([
  ['a grid', 'display: grid; grid-template-columns: repeat(3, 1fr)', ''],
  ['floating items', 'display: flow-root', 'float: left; width: 33%'],
])("keeps an organisation's own layout of a long list: %s", async (_what, listStyle, itemStyle) => {
  show(block('a'))
  const items = gridViewBlock(byId('a'), 'getItemsContainer')!
  items.style.cssText = listStyle
  // The rows are added while the block is collapsed, so they must be grouped without being
  // visible.
  gridViewBlock(byId('a'), 'collapse')
  const rows = Array.from({ length: 250 }, () => createGridViewItem())
  for (const row of rows) row.style.cssText = itemStyle
  items.append(...rows)
  await expect.poll(() => rows[249]!.slot).toBe('2')
  gridViewBlock(byId('a'), 'open')
  const areOnOneLine = (a: number, b: number) => rows[a]!.offsetTop === rows[b]!.offsetTop
  // In three columns, rows 99 to 101 form one line, as 99 is divisible by 3. Row 3 starts a new
  // line.
  await expect.poll(() => [areOnOneLine(0, 2), areOnOneLine(99, 101), areOnOneLine(2, 3)]).toEqual([true, true, false])
})

test('show also shows blocks and items that a script has hidden with `style.display`', () => {
  show(block('a', '<div id="item" data-role="gridViewItem"></div>'))
  for (const id of ['a', 'item']) byId(id).style.display = 'none'
  gridViewItem(byId('item'), 'show')
  gridViewBlock(byId('a'), 'show')
  expect(byId('item').checkVisibility()).toBe(true)
})

test('a block can be set up outside the document', () => {
  // The new block has neither a parent nor a header, and its setup must cope with both. The
  // columns are inside `items`, so they aren't among the children.
  const newBlock = newElementWithRole('gridViewBlock', { 'data-doubleColumn': 'true' })
  gridViewBlock(newBlock)
  expect([...newBlock.children].map(child => child.className)).toEqual(['items', 'loading'])
})
