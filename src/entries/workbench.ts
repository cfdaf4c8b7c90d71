/** One small example of each component, in the framework's version that the address names. Not in a production build. */
import '../components/theme.css'
import './workbench/workbench.css'
import { activatePage, pageSignalLoading } from '../components/frame/activatePage.ts'
import { loadPageContainer } from '../components/frame/loadPageContainer.ts'
import { navBar, navBarItem } from '../components/frame/navBar.ts'
import { pageContainer } from '../components/frame/pageContainer.ts'
import { icon } from '../components/icons.ts'
import { createGridViewItem, createLabeledText, createSimpleText } from '../components/lists/factories.ts'
import { gridViewBlock } from '../components/lists/gridViewBlock.ts'
import { gridViewItem } from '../components/lists/gridViewItem.ts'
import { descriptionText } from '../components/lists/texts.ts'
import { elementsOf } from '../core/component.ts'
import { listen } from '../core/events.ts'
import { framework } from '../core/framework.ts'
import { hooks } from '../core/hooks.ts'
import '../components/lists/gridView.ts'
import '../components/forms/input.ts'
import '../components/forms/paddingBox.ts'
import '../components/frame/tabBar.ts'
import { showFloor } from './workbench/floor.ts'
import { showLocation } from './workbench/location.ts'

const byId = (id: string) => document.getElementById(id)!

const pages = ['lists', 'texts', 'signals', 'icons', 'map', 'floor', 'detail']
hooks.getPageTransition = (oldPage, newPage) =>
  oldPage && (pages.indexOf(oldPage) < pages.indexOf(newPage) ? 'fromRight' : 'fromLeft')

function showColours(): void {
  const colours = { Office: '#7aa6d1', 'Meeting room': '#e8b04a', Storage: '#9aa5b1' }
  Object.entries(colours).forEach(([name, colour], index) => {
    const item = createGridViewItem()
    gridViewItem(item, 'setValue', name)
    gridViewItem(item, 'setColor', colour)
    gridViewBlock(byId('columnsBlock'), index < 2 ? 'getColumn1' : 'getColumn2')?.append(item)
  })
}

function showTexts(): void {
  const texts = [
    createSimpleText('Ada Lindqvist', 'text', 'Group / Property / Workplace'),
    createLabeledText('Net area:', 1234.5, 'area'),
    createLabeledText('Server text stays text:', '<img src=x onerror=alert(1)>', 'text'),
  ]
  for (const text of texts) {
    const item = createGridViewItem('link')
    gridViewItem(item, 'setValue', text)
    gridViewBlock(byId('textsBlock'), 'getItemsContainer')?.append(item)
  }
}

function showIcons(): void {
  const files = Object.keys(import.meta.glob('../components/icons/*.svg'))
  for (const file of files) {
    const name = file.replace(/.*\/(.+)\.svg/, '$1')
    const figure = document.createElement('figure')
    figure.append(icon(name), name)
    byId('allIcons').append(figure)
  }
}

function signalForASecond(signal: (on: boolean) => void): () => void {
  return () => {
    signal(true)
    setTimeout(signal, 1000, false)
  }
}

loadPageContainer(() => {
  const [container] = elementsOf(document.querySelector('[data-role="pageContainer"]'))
  listen(container!, 'activated', () => {
    const link = navBar(document.querySelector('[data-role="navBar"]'), 'getActiveItemLink')
    if (link) activatePage(link)
  })
  listen(container!, 'pageActivated', ({ detail }) => {
    navBarItem(document.querySelector(`[data-role="navBarItem"][data-link="${detail.pageName}"]`), 'activate', true)
  })
  const signalContainer = (on: boolean) => pageContainer(container, 'signalLoading', on)
  byId('loadSignalButton').addEventListener('click', signalForASecond(signalContainer))
  byId('pageSignalButton').addEventListener('click', signalForASecond(pageSignalLoading))
  descriptionText(byId('frameworkVersion'), 'setValue', `Framework ${framework.version}`)
  showColours()
  showTexts()
  showIcons()
  const { pathHeader } = pageContainer(container, 'getStoredPageHeaders')!
  showLocation(pathHeader!.querySelector('[data-role="locationPath"]')!, byId('exampleMap'))
  showFloor(byId('exampleFloor'), byId('exampleButtons'))
  activatePage('lists')
})
