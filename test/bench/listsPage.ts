/** What `lists.ts` measures, inside the page: the same work once with our components and once with plain elements. */
import '../../src/components/theme.css'
import '../../src/components/lists/gridView.ts'
import './lists.css'
import { pageContainer } from '../../src/components/frame/pageContainer.ts'
import { createGridViewItem, createSimpleText } from '../../src/components/lists/factories.ts'
import { gridViewBlock } from '../../src/components/lists/gridViewBlock.ts'
import { gridViewItem } from '../../src/components/lists/gridViewItem.ts'
import { hooks } from '../../src/core/hooks.ts'
import { nextFrame, timeToScreen } from './timeToScreen.ts'

const names = Array.from({ length: 2000 }, (_, index) => `Workspace ${index + 1}`)
const byId = (id: string) => document.getElementById(id)!
const container = byId('container')

hooks.getPageTransition = () => 'fromRight'
pageContainer(container)

const components = {
  fill(block = byId('firstBlock')) {
    const items = names.map(name => {
      const item = createGridViewItem('link')
      gridViewItem(item, 'setValue', createSimpleText(name, 'text'))
      return item
    })
    gridViewBlock(block, 'getItemsContainer')!.replaceChildren(...items)
  },
  open: () => gridViewBlock(byId('firstBlock'), 'open'),
  close: () => gridViewBlock(byId('firstBlock'), 'collapse'),
  changePage: (name: string) => pageContainer(container, 'activatePage', name),
}

const plain = {
  fill(sheet = byId('firstSheet')) {
    const rows = names.map(name => {
      const row = document.createElement('div')
      row.append(name)
      return row
    })
    sheet.replaceChildren(...rows)
  },
  open: () => {
    byId('firstSheet').hidden = false
  },
  close: () => {
    byId('firstSheet').hidden = true
  },
  changePage(name: string) {
    const [entering, leaving] = name === 'first' ? ['firstSheet', 'secondSheet'] : ['secondSheet', 'firstSheet']
    byId(entering!).className = 'sheet shown enters'
    byId(leaving!).className = 'sheet shown leaves'
    byId(entering!).onanimationend = null
    byId(leaving!).onanimationend = () => byId(leaving!).classList.remove('shown')
  },
}

async function longestFrame(work: () => void): Promise<number> {
  await nextFrame()
  let longest = 0
  let last = performance.now()
  const end = last + 600
  work()
  while (last < end) {
    await nextFrame()
    const now = performance.now()
    longest = Math.max(longest, now - last)
    last = now
  }
  return longest
}

export interface Times {
  fill: number
  open: number
  pageChange: number
}

async function measure(kind: typeof components | typeof plain): Promise<Times> {
  const isPlain = kind === plain
  container.hidden = isPlain
  byId('plain').hidden = !isPlain
  kind.changePage('first')
  kind.fill(byId(isPlain ? 'secondSheet' : 'secondBlock'))
  await new Promise(resolve => setTimeout(resolve, 700))
  const fill = await timeToScreen(() => kind.fill())
  kind.close()
  const open = await timeToScreen(kind.open)
  const pageChange = await longestFrame(() => kind.changePage('second'))
  return { fill, open, pageChange }
}

declare global {
  interface Window {
    measure: { components(): Promise<Times>; plain(): Promise<Times> }
  }
}

window.measure = { components: () => measure(components), plain: () => measure(plain) }
