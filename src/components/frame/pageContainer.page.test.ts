import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import '../theme.css'
import { runOn } from '../../../test/runOn.ts'
import { componentState } from '../../core/componentState.ts'
import { listen } from '../../core/events.ts'
import { hooks } from '../../core/hooks.ts'
import { page } from './page.ts'
import { pageContainer } from './pageContainer.ts'

let container: HTMLElement
let heard: string[]

beforeEach(() => {
  document.body.innerHTML = `
    <div data-role="pageContainer">
      <div data-role="pageHeader" data-name="main"><div data-role="pageHeaderButton" data-icon="home"></div></div>
      <div data-role="pageHeader" data-name="person" style="height: 90px; margin-bottom: 10px"></div>
      <div data-role="pageFooter" data-name="bar"><div data-role="navBar"></div></div>
      <div data-role="page" data-name="map" data-header="main" data-footer="bar"><div data-role="pageContent"></div></div>
      <div data-role="page" data-name="search" data-header="main" data-footer="bar"><div data-role="pageContent"></div></div>
      <div data-role="page" data-name="person" data-header="person"><div data-role="pageContent"></div></div>
      <div data-role="page" data-name="bare" data-header="constructor"><div data-role="pageContent"></div></div>
    </div>`
  container = document.body.firstElementChild as HTMLElement
  pageContainer(container)
  heard = []
  listen(container, 'pageActivated', ({ detail }) => heard.push(`${detail.oldPageName} to ${detail.pageName}`))
  listen(container, 'afterPageContentActivated', ({ detail }) => heard.push(`${detail.pageName} in place`))
})

afterEach(() => {
  delete hooks.getPageTransition
  vi.restoreAllMocks()
})

const activate = (name: string, comesBack?: boolean) =>
  pageContainer(container, 'activatePage', name, undefined, comesBack)
const pageNamed = (name: string) => pageContainer(container, 'getPage', name)!
const contentOf = (name: string) => pageNamed(name).querySelector<HTMLElement>('[data-role="pageContent"]')!
const shown = () => pageContainer(container, 'getActivePage')!.map(page => page.dataset['name'])
const bars = () =>
  [...container.querySelectorAll('[data-role="pageHeader"], [data-role="pageFooter"]')].map(bar => [
    bar.getAttribute('data-name'),
    bar.parentElement!.dataset['name'],
  ])

test('without a transition a page stands at once, and only its own header and footer are in the document', () => {
  expect([shown(), bars(), pageContainer(container, 'getActivePageName')]).toEqual([[], [], null])
  activate('map')
  activate('map')
  activate('person')
  expect([shown(), bars()]).toEqual([['person'], [['person', 'person']]])
  expect(heard).toEqual(['map in place', 'undefined to map', 'person in place', 'map to person'])
  activate('bare')
  expect([shown(), bars()]).toEqual([['bare'], []])
})

test('content lies between header and footer, margins included, and follows the window on hidden pages too', async () => {
  const edges = (name: string) => [contentOf(name).style.top, contentOf(name).style.bottom]
  activate('map')
  const footer = container.querySelector<HTMLElement>('[data-role="pageFooter"]')!
  expect(edges('map')).toEqual(['48px', `${footer.offsetHeight}px`])
  activate('person')
  expect(edges('person')).toEqual(['100px', '0px'])
  expect(contentOf('map').offsetWidth).toBe(container.offsetWidth)

  window.dispatchEvent(new Event('resize'))
  expect([edges('person'), edges('map')]).toEqual([
    ['100px', '0px'],
    ['0px', '0px'],
  ])
  pageNamed('person').querySelector<HTMLElement>('[data-role="pageHeader"]')!.style.height = '50px'
  await expect.poll(() => edges('person')).toEqual(['60px', '0px'])
})

test('where a header has one line, a longer title ends in an ellipsis', () => {
  const { classList } = document.documentElement
  classList.remove('headerRow')
  activate('map')
  const header = container.querySelector('[data-name="main"]')!
  header.insertAdjacentHTML('beforeend', `<div data-role="pageHeaderLabel">${'Harbour House '.repeat(9)}</div>`)
  const title = header.lastElementChild as HTMLElement
  expect([title.offsetHeight, getComputedStyle(title).textOverflow]).toEqual([32, 'ellipsis'])
  classList.add('headerRow')
})

test('with a transition all of a page moves, and a shared header only changes its page', async () => {
  activate('map')
  const panel = pageNamed('map').appendChild(document.createElement('div'))
  hooks.getPageTransition = (from, to) => (from === 'map' && to === 'search' ? 'fromRight' : undefined)
  const header = container.querySelector('[data-role="pageHeader"]')!
  heard = []
  activate('search')
  expect([shown(), header.parentElement, header.className]).toEqual([['map', 'search'], pageNamed('search'), ''])
  expect(pageContainer(container, 'getIncomingPage')).toBe(pageNamed('search'))
  const moving = [contentOf('map'), panel, contentOf('search')].map(part => part.className)
  expect(moving).toEqual(['moveToLeft', 'moveToLeft', 'moveFromRight'])
  expect(heard).toEqual(['map to search'])

  // An animation of the content's own ends inside it.
  const inner = contentOf('search').appendChild(document.createElement('div'))
  inner.dispatchEvent(new AnimationEvent('animationend', { animationName: 'moveFromRight', bubbles: true }))
  expect(shown()).toEqual(['map', 'search'])

  await expect.poll(() => heard).toEqual(['map to search', 'search in place'])
  expect([shown(), contentOf('search').className]).toEqual([['search'], ''])
})

test.each([
  ['fade', 1],
  ['fromRight', 0],
])('while pages change by "%s", the shared header answers, and what comes takes %i taps', async (way, taps) => {
  activate('search')
  const button = container.querySelector<HTMLElement>('[data-role="pageHeaderButton"]')!
  button.focus()
  hooks.getPageTransition = () => way
  activate('map')
  const { x, y } = button.getBoundingClientRect()
  expect([document.elementFromPoint(x + 5, y + 5), document.activeElement]).toEqual([button, button])

  const tapped: unknown[] = []
  container.addEventListener('click', event => tapped.push(event.target))
  const tap = (content: HTMLElement) => content.dispatchEvent(new MouseEvent('click', { bubbles: true, detail: 1 }))
  tap(contentOf('map'))
  tap(contentOf('search'))
  expect(tapped).toEqual([contentOf('map')].slice(0, taps))
  // As a key does.
  button.click()
  contentOf('map').click()
  expect(tapped.slice(taps)).toEqual([button, contentOf('map')])

  window.dispatchEvent(new Event('resize'))
  expect([contentOf('search').style.top, contentOf('map').style.top]).toEqual(['48px', '48px'])
  await expect.poll(shown).toEqual(['map'])
  tap(contentOf('map'))
  expect(tapped.length).toBe(taps + 3)
})

test('the focus goes to the header of an opened page, and back to the row from which it was opened', () => {
  const [row, link] = ['map', 'person'].map(name => contentOf(name).appendChild(document.createElement('button')))
  const headerOf = (name: string) => pageNamed(name).querySelector<HTMLElement>('[data-role="pageHeader"]')!
  activate('map')
  row!.focus()
  activate('person')
  expect(document.activeElement).toBe(headerOf('person'))
  // On the way back the focus is in the header, wherever it was before.
  link!.focus()
  headerOf('person').focus()
  activate('map')
  expect(document.activeElement).toBe(row)
  activate('person')
  expect(document.activeElement).toBe(headerOf('person'))
})

test('a change during a running transition ends that one first; the same page again changes nothing', async () => {
  activate('map')
  hooks.getPageTransition = () => 'fade'
  heard = []
  activate('person')
  activate('person')
  expect([shown(), heard]).toEqual([['map', 'person'], ['map to person']])
  activate('map')
  activate('search')
  expect(heard).toEqual(['map to person', 'person in place', 'person to map', 'map in place', 'map to search'])
  await expect.poll(shown).toEqual(['search'])
  expect(bars()).toEqual([
    ['main', 'search'],
    ['bar', 'search'],
  ])
})

test('a page change asked for by the end of the one before it counts first', () => {
  activate('map')
  hooks.getPageTransition = () => 'fade'
  activate('search')
  hooks.getPageTransition = () => undefined
  listen(container, 'afterPageContentActivated', () => activate('person'), { once: true })
  activate('person')
  expect(shown()).toEqual(['person'])
})

test('an animation that never tells its end is not waited for', async () => {
  activate('map')
  hooks.getPageTransition = () => 'fade'
  activate('search')
  contentOf('search').style.animation = 'none'
  await expect.poll(shown).toEqual(['search'])
})

test('a page that was destroyed while it was shown is shown when it is made anew, with its bars, which live on', () => {
  activate('map')
  const life = componentState<AbortSignal>('testPart').startLife(
    container.querySelector('[data-role="pageHeaderButton"]')!,
    it => it,
  )
  page(pageNamed('map'), 'destroy')
  expect(life.aborted).toBe(false)
  container.insertAdjacentHTML(
    'beforeend',
    '<div data-role="page" data-name="map" data-header="main" data-footer="bar"><div data-role="pageContent"></div></div>',
  )
  page(pageNamed('map'))
  activate('map')
  expect([shown(), bars().length]).toEqual([['map'], 2])
})

test.each(['map', 'person'])('a header that a script exchanges takes the place of the former one, from %s', first => {
  activate(first)
  const header = Object.assign(document.createElement('div'), { textContent: 'New' })
  header.setAttribute('data-role', 'pageHeader')
  page(pageNamed('map'), 'setHeader', header)
  const headers = () => [...container.querySelectorAll('[data-role="pageHeader"]')]
  activate('map')
  expect(headers()).toEqual([header])
  activate('person')
  expect(headers()).not.toContain(header)
  for (const name of ['map', 'search']) {
    activate(name)
    expect(headers()).toEqual([header])
  }
})

test('an unknown page leaves none shown, and says so', () => {
  const complaint = vi.spyOn(console, 'error').mockImplementation(() => {})
  activate('map')
  activate('nowhere')
  expect([shown(), bars(), complaint.mock.calls]).toEqual([[], [], [['There is no page named nowhere.']]])
  activate('map')
  expect(shown()).toEqual(['map'])
})

test('a page knows where the user came from, unless they came back', () => {
  for (const [name, comesBack] of [['map'], ['search'], ['map', true], ['person']] as const) activate(name, comesBack)
  const previous = () => ['map', 'search', 'person'].map(name => pageNamed(name).getAttribute('prevpage'))
  expect(previous()).toEqual([null, 'map', 'map'])

  runOn('1.35')
  heard = []
  activate('search')
  expect([previous(), heard[1]]).toEqual([[null, 'map', 'map'], 'undefined to search'])
})

test('there is one loading signal at most; only false and 0 take it away', () => {
  const signals = () => container.querySelectorAll(':scope > .loadSignal').length
  const counts = [true, undefined, 0, false, undefined].map(on => {
    pageContainer(container, 'signalLoading', on as boolean)
    return signals()
  })
  expect(counts).toEqual([1, 1, 0, 0, 1])
})
