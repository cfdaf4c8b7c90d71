/** The page for `lists.ts`. Fills lists and changes pages, both with the app's components and with plain elements. */
import '../../src/components/theme.css'
import '../../src/components/lists/gridView.ts'
import './lists.css'
import { pageContainer } from '../../src/components/frame/pageContainer.ts'
import { createGridViewItem, createSimpleText } from '../../src/components/lists/factories.ts'
import { gridViewBlock } from '../../src/components/lists/gridViewBlock.ts'
import { gridViewItem } from '../../src/components/lists/gridViewItem.ts'
import { hooks } from '../../src/core/hooks.ts'
import { nextFrame, timeToPaint } from './frames.ts'

const names = Array.from({ length: 2000 }, (_, index) => `Workspace ${index + 1}`)
const byId = (id: string) => document.getElementById(id)!
const container = byId('container')

hooks.getPageTransition = () => 'fromRight'
pageContainer(container)

type PageName = 'first' | 'second'

/** Two pages, each with a list that can be filled, opened and closed. */
interface ListPages {
  fillList(pageName: PageName): void
  openFirstList(): void
  closeFirstList(): void
  openPage(name: PageName): void
}

const appPages: ListPages = {
  fillList(pageName) {
    const items = names.map(name => {
      const item = createGridViewItem('link')
      gridViewItem(item, 'setValue', createSimpleText(name, 'text'))
      return item
    })
    gridViewBlock(byId(`${pageName}Block`), 'getItemsContainer')!.replaceChildren(...items)
  },
  openFirstList: () => gridViewBlock(byId('firstBlock'), 'open'),
  closeFirstList: () => gridViewBlock(byId('firstBlock'), 'collapse'),
  openPage: name => pageContainer(container, 'activatePage', name),
}

const plainPages: ListPages = {
  fillList(pageName) {
    const rows = names.map(name => {
      const row = document.createElement('div')
      row.append(name)
      return row
    })
    byId(`${pageName}Sheet`).replaceChildren(...rows)
  },
  openFirstList() {
    byId('firstSheet').hidden = false
  },
  closeFirstList() {
    byId('firstSheet').hidden = true
  },
  openPage(name) {
    const enteringSheet = byId(`${name}Sheet`)
    const leavingSheet = byId(name === 'first' ? 'secondSheet' : 'firstSheet')
    enteringSheet.className = 'sheet shown enters'
    leavingSheet.className = 'sheet shown leaves'
    enteringSheet.onanimationend = null
    leavingSheet.onanimationend = () => leavingSheet.classList.remove('shown')
  },
}

/** Longer than the animation of a page change, in milliseconds. */
const pageChangeTime = 600

async function measureLongestFrameOfPageChange(changePage: () => void): Promise<number> {
  await nextFrame()
  let longestFrame = 0
  let previousTime = performance.now()
  const endTime = previousTime + pageChangeTime
  changePage()
  while (previousTime < endTime) {
    await nextFrame()
    const time = performance.now()
    longestFrame = Math.max(longestFrame, time - previousTime)
    previousTime = time
  }
  return longestFrame
}

async function measureLists(kind: 'app' | 'plain') {
  const pages = kind === 'app' ? appPages : plainPages
  container.hidden = kind !== 'app'
  byId('plain').hidden = kind !== 'plain'
  pages.openPage('first')
  pages.fillList('second')
  await new Promise(resolve => setTimeout(resolve, pageChangeTime))
  const fill = await timeToPaint(() => pages.fillList('first'))
  pages.closeFirstList()
  const open = await timeToPaint(() => pages.openFirstList())
  const pageChange = await measureLongestFrameOfPageChange(() => pages.openPage('second'))
  return { fill, open, pageChange }
}

declare global {
  interface Window {
    measureLists: typeof measureLists
  }
}

window.measureLists = measureLists
