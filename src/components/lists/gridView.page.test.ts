import { expect, test, vi } from 'vitest'
import '../theme.css'
import { listen } from '../../core/events.ts'
import { newElementWithRole } from '../elements.ts'
import { createGridViewItem } from './factories.ts'
import { gridView } from './gridView.ts'
import { gridViewBlock } from './gridViewBlock.ts'
import { gridViewItem } from './gridViewItem.ts'

let heard: string[]

function show(markup: string): void {
  document.body.innerHTML = `<div id="grid" data-role="gridView">${markup}</div>`
  gridView(byId('grid'))
  heard = []
  for (const name of ['open', 'collapse', 'select', 'unselect'] as const) {
    listen(byId('grid'), name, (_, origin) => heard.push(`${name} ${origin.id}`))
  }
}

const byId = (id: string) => document.getElementById(id)!
const ids = (elements: Iterable<Element> | null) => [...elements!].map(element => element.id)
const block = (id: string, items = '', attributes = 'data-collapsible="true" data-moveable="true"') =>
  `<div id="${id}" data-role="gridViewBlock" ${attributes}>
    <div data-role="gridViewBlockHeader">Block <i>${id}</i></div>${items && `<div class="items">${items}</div>`}
  </div>`
const tap = (blockId: string, part: string) =>
  byId(blockId).querySelector<HTMLElement>(`[data-role="gridViewBlockHeader"] > ${part}`)!.click()

test('a tap on the title folds a block and back; open and collapse are told on every call', () => {
  show(block('a') + block('fixed', '', 'data-collapsible="yes"'))
  const isExpanded = () => byId('a').querySelector('.label')!.getAttribute('aria-expanded')
  expect(isExpanded()).toBe('true')
  tap('a', '.label')
  expect([heard, gridViewBlock(byId('a'), 'isCollapsed'), isExpanded()]).toEqual([['collapse a'], true, 'false'])
  tap('a', '.label')
  gridViewBlock(byId('a'), 'open')
  tap('fixed', '.label')
  expect(heard).toEqual(['collapse a', 'open a', 'open a'])
  expect(byId('a').querySelector('.label')!.innerHTML).toBe('Block <i>a</i>')
  expect(byId('fixed').querySelector('.mover')).toBeNull()
})

test('the arrows move a block past hidden ones and fold nothing', () => {
  show(`<div id="title" data-role="gridViewHeader">Title</div>${block('a')}${block('b')}${block('c')}`)
  gridViewBlock(byId('b'), 'hide')
  tap('c', '.mover > .up')
  expect(ids(byId('grid').children)).toEqual(['title', 'c', 'a', 'b'])
  tap('c', '.mover > .up')
  tap('c', '.mover > .up')
  expect(ids(byId('grid').children)).toEqual(['c', 'title', 'a', 'b'])
  tap('a', '.mover > .down')
  expect([ids(byId('grid').children), heard]).toEqual([['c', 'title', 'a', 'b'], []])
})

test('the arrows move a block past one that the page has set apart, and scripts past the nearest', () => {
  show(block('a') + block('b') + block('c'))
  byId('b').querySelector<HTMLElement>('.mover')!.style.display = 'none'
  tap('c', '.mover > .up')
  expect(ids(byId('grid').children)).toEqual(['c', 'a', 'b'])
  tap('a', '.mover > .down')
  expect(ids(byId('grid').children)).toEqual(['c', 'a', 'b'])
  gridViewBlock(byId('a'), 'moveDown')
  expect(ids(byId('grid').children)).toEqual(['c', 'b', 'a'])
})

test('a header that was tapped stays in sight and keeps the focus, from the middle of a long list too', () => {
  const items = '<div data-role="gridViewItem"></div>'.repeat(50)
  show(block('a', items) + block('b', items))
  byId('grid').style.cssText = 'height: 400px; overflow: auto'
  const part = (name: string) => byId('b').querySelector<HTMLElement>(`[data-role="gridViewBlockHeader"] ${name}`)!
  const isInSight = () => {
    const [list, header] = [byId('grid').getBoundingClientRect(), part('.label').getBoundingClientRect()]
    return header.top >= list.top && header.bottom <= list.bottom
  }
  byId('b').querySelectorAll('[data-role="gridViewItem"]')[25]!.scrollIntoView()
  part('.up').focus()
  for (const name of ['.up', '.down', '.label', '.up', '.label']) {
    part(name).click()
    expect([name, isInSight(), document.activeElement]).toEqual([name, true, part('.up')])
  }
})

test('the arrows stand beside the title while its longest word has room there, and below it otherwise', () => {
  show(block('a'))
  const part = (name: string) => byId('a').querySelector<HTMLElement>(name)!
  const [title, mover] = [part('.label'), part('.mover')]
  title.textContent = 'Placed organisations'
  title.style.cssText = 'flex: none; width: min-content'
  const room = title.getBoundingClientRect().width + mover.offsetWidth
  title.style.cssText = ''
  const areBeside = (width: number) => {
    byId('grid').style.width = `${width}px`
    return mover.offsetTop < title.offsetTop + title.offsetHeight
  }
  expect([areBeside(room), areBeside(room - 1)]).toEqual([true, false])
})

test('a loading block shows its signal in place of its items, and a collapsed one neither', () => {
  show(block('a', '<div data-role="gridViewItem">A</div>'))
  const shown = () =>
    ['items', 'loading'].filter(name => byId('a').querySelector(`:scope > .${name}`)!.checkVisibility())
  const states = [shown()]
  gridViewBlock(byId('a'), 'signalLoading', true)
  states.push(shown())
  gridViewBlock(byId('a'), 'collapse')
  states.push(shown())
  gridViewBlock(gridViewBlock(byId('a'), 'open'), 'signalLoading')
  states.push(shown())
  expect(states).toEqual([['items'], ['loading'], [], ['items']])
})

test('in two columns the items of the columns count, and emptying keeps the columns', () => {
  show(block('a', '', 'data-doubleColumn="true"'))
  const items = ['1', '2', '3'].map(id => Object.assign(createGridViewItem(), { id }))
  gridViewBlock(byId('a'), 'getColumn2')!.append(items[2]!)
  gridViewBlock(byId('a'), 'getColumn1')!.append(...items.slice(0, 2))
  gridViewBlock(byId('a'), 'getItemsContainer')!.append(createGridViewItem())
  expect(ids(gridViewBlock(byId('a'), 'getItems'))).toEqual(['1', '2', '3'])
  gridViewBlock(byId('a'), 'emptyItems')
  expect([gridViewBlock(byId('a'), 'hasItems'), byId('a').querySelectorAll('.column').length]).toEqual([false, 2])
})

test('a selection group keeps one item selected within its block', () => {
  const item = (id: string, group = 'data-selectionGroup="fill"') =>
    `<div id="${id}" data-role="gridViewItem" data-selectable="true" ${group}>${id}</div>`
  show(block('one', item('a') + item('b') + item('free', '')) + block('two', item('c')))
  const owner = vi.fn(() => gridViewItem(byId('b'), 'isSelected'))
  byId('b').addEventListener('click', owner)
  for (const id of ['a', 'c', 'b', 'b', 'free']) byId(id).click()
  expect(heard).toEqual(['select a', 'select c', 'unselect a', 'select b', 'select free'])
  expect(owner).toHaveReturnedWith(true)
  expect(ids(gridViewBlock(byId('one'), 'getSelectedItem', 'fill'))).toEqual(['b'])
  byId('free').click()
  gridViewItem(byId('b'), 'toggleSelect')
  expect(ids(gridViewBlock(byId('one'), 'getSelectedItem'))).toEqual([])
})

test('values are text or elements, and what stands inside is moved, not copied', () => {
  show(block('a', '<div id="item" data-role="gridViewItem" data-displayType="link">One <b id="part">two</b></div>'))
  const [part, value] = [byId('part'), byId('item').querySelector('.value')!]
  expect([part.parentElement, byId('item').lastElementChild!.className]).toEqual([value, 'icon'])
  gridViewItem(byId('item'), 'setValue', '<img src=x>')
  gridViewItem(byId('item'), 'appendValue', part)
  expect(value.textContent).toBe('<img src=x>two')
  gridViewItem(byId('item'), 'setColor', 'rgb(1, 2, 3)')
  gridViewItem(byId('item'), 'setColor', 'no colour')
  const colours = [...byId('item').querySelectorAll('.color')].map(stripe => getComputedStyle(stripe).backgroundColor)
  expect(colours).toEqual(['rgb(1, 2, 3)', 'rgb(255, 0, 0)'])
})

test('of a long list, the rows near the screen are drawn, each in its place', async () => {
  show(block('a'))
  byId('grid').style.cssText = 'height: 400px; overflow: auto'
  const items = gridViewBlock(byId('a'), 'getItemsContainer')!
  const rows = Array.from({ length: 1000 }, () => createGridViewItem())
  items.append(...rows)
  const areDrawn = (...indices: number[]) =>
    indices.map(index => rows[index]!.checkVisibility({ contentVisibilityAuto: true }))
  await expect.poll(() => areDrawn(5, 500)).toEqual([true, false])
  // In very large text, rows are higher than they were thought to be.
  for (const row of rows) row.style.height = '130px'
  rows[505]!.scrollIntoView()
  await expect.poll(() => areDrawn(5, 505)).toEqual([false, true])
  const { top } = byId('grid').getBoundingClientRect()
  expect(Math.abs(rows[505]!.getBoundingClientRect().top - top)).toBeLessThan(130)

  items.append(...Array.from({ length: 70 }, () => createGridViewItem()))
  items.prepend(rows[700]!, rows[990]!)
  rows[20]!.remove()
  for (const row of rows.slice(100, 400)) gridViewItem(row, 'hide')
  const inPlace = () => [...items.shadowRoot!.querySelectorAll('slot')].flatMap(slot => slot.assignedElements())
  const shown = () => [...items.children].filter(row => !(row as HTMLElement).hidden)
  await expect.poll(() => inPlace().slice(0, 769)).toEqual(shown())
  items.append(createGridViewItem())
  await expect.poll(() => inPlace().slice(0, 770)).toEqual(shown())
  gridViewBlock(byId('a'), 'emptyItems')
  await expect.poll(() => items.clientHeight).toBe(0)
})

test.each([
  ['a grid', 'display: grid; grid-template-columns: repeat(3, 1fr)', ''],
  ['floating items', 'display: flow-root', 'float: left; width: 33%'],
])("an organisation's own layout of a list, as %s, holds for long lists too", async (_what, listStyle, itemStyle) => {
  show(block('a'))
  const items = gridViewBlock(byId('a'), 'getItemsContainer')!
  items.style.cssText = listStyle
  gridViewBlock(byId('a'), 'collapse')
  const rows = Array.from({ length: 250 }, () => createGridViewItem())
  for (const row of rows) row.style.cssText = itemStyle
  items.append(...rows)
  await expect.poll(() => rows[249]!.slot).toBe('2')
  gridViewBlock(byId('a'), 'open')
  const isOnLineOf = (a: number, b: number) => rows[a]!.offsetTop === rows[b]!.offsetTop
  await expect.poll(() => [isOnLineOf(0, 2), isOnLineOf(99, 101), isOnLineOf(2, 3)]).toEqual([true, true, false])
})

test('a block and an item are shown also where a script has hidden them by their style', () => {
  show(block('a', '<div id="item" data-role="gridViewItem"></div>'))
  for (const id of ['a', 'item']) byId(id).style.display = 'none'
  gridViewItem(byId('item'), 'show')
  gridViewBlock(byId('a'), 'show')
  expect(byId('item').checkVisibility()).toBe(true)
})

test('a block built in code needs no document', () => {
  const built = newElementWithRole('gridViewBlock', { 'data-doubleColumn': 'true' })
  gridViewBlock(built)
  expect([...built.children].map(child => child.className)).toEqual(['items', 'loading'])
})
