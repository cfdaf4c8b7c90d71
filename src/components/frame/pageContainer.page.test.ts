import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import '../theme.css'
import { setFrameworkVersion } from '../../../test/frameworkVersion.ts'
import { componentState } from '../../core/componentState.ts'
import { listen } from '../../core/events.ts'
import { hooks } from '../../core/hooks.ts'
import { page } from './page.ts'
import { pageContainer } from './pageContainer.ts'
import { setVersionClasses } from './versionClasses.ts'

let container: HTMLElement
let events: string[]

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
  events = []
  listen(container, 'pageActivated', ({ detail }) => events.push(`${detail.oldPageName} to ${detail.pageName}`))
  listen(container, 'afterPageContentActivated', ({ detail }) => events.push(`${detail.pageName} complete`))
})

afterEach(() => {
  delete hooks.getPageTransition
  vi.restoreAllMocks()
})

const activate = (name: string, isGoingBack?: boolean) =>
  pageContainer(container, 'activatePage', name, undefined, isGoingBack)
const pageNamed = (name: string) => pageContainer(container, 'getPage', name)!
const contentOf = (name: string) => pageNamed(name).querySelector<HTMLElement>('[data-role="pageContent"]')!
const shownPages = () => pageContainer(container, 'getActivePage')!.map(page => page.dataset['name'])
const bars = () =>
  [...container.querySelectorAll('[data-role="pageHeader"], [data-role="pageFooter"]')].map(bar => [
    bar.getAttribute('data-name'),
    bar.parentElement!.dataset['name'],
  ])

test('without a transition, shows a page immediately, with only its own header and footer in the document', () => {
  expect([shownPages(), bars(), pageContainer(container, 'getActivePageName')]).toEqual([[], [], null])
  activate('map')
  activate('map')
  activate('person')
  expect([shownPages(), bars()]).toEqual([['person'], [['person', 'person']]])
  expect(events).toEqual(['map complete', 'undefined to map', 'person complete', 'map to person'])
  activate('bare')
  expect([shownPages(), bars()]).toEqual([['bare'], []])
})

test('places the content between header and footer, and adapts it to the window, even on hidden pages', async () => {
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

test('shortens a long title with an ellipsis where the header has one line', () => {
  // Registered first, so that it runs after the framework version has been restored.
  onTestFinished(setVersionClasses)
  setFrameworkVersion('2.4')
  setVersionClasses()
  activate('map')
  const header = container.querySelector('[data-name="main"]')!
  header.insertAdjacentHTML('beforeend', `<div data-role="pageHeaderLabel">${'Harbour House '.repeat(9)}</div>`)
  const title = header.lastElementChild as HTMLElement
  expect([title.offsetHeight, getComputedStyle(title).textOverflow]).toEqual([32, 'ellipsis'])
})

test('with a transition, moves everything on a page except a shared header', async () => {
  activate('map')
  const panel = pageNamed('map').appendChild(document.createElement('div'))
  hooks.getPageTransition = (from, to) => (from === 'map' && to === 'search' ? 'fromRight' : undefined)
  const header = container.querySelector('[data-role="pageHeader"]')!
  events = []
  activate('search')
  expect([shownPages(), header.parentElement, header.className]).toEqual([['map', 'search'], pageNamed('search'), ''])
  expect(pageContainer(container, 'getIncomingPage')).toBe(pageNamed('search'))
  const moving = [contentOf('map'), panel, contentOf('search')].map(part => part.className)
  expect(moving).toEqual(['moveToLeft', 'moveToLeft', 'moveFromRight'])
  expect(events).toEqual(['map to search'])

  // The end of an animation inside the content doesn't end the transition.
  const inner = contentOf('search').appendChild(document.createElement('div'))
  inner.dispatchEvent(new AnimationEvent('animationend', { animationName: 'moveFromRight', bubbles: true }))
  expect(shownPages()).toEqual(['map', 'search'])

  await expect.poll(() => events).toEqual(['map to search', 'search complete'])
  expect([shownPages(), contentOf('search').className]).toEqual([['search'], ''])
})

test.each([
  ['fade', 1],
  ['fromRight', 0],
])('during the transition "%s", taps on a shared header count, and %i on the new page', async (transition, taps) => {
  activate('search')
  const button = container.querySelector<HTMLElement>('[data-role="pageHeaderButton"]')!
  button.focus()
  hooks.getPageTransition = () => transition
  activate('map')
  const { x, y } = button.getBoundingClientRect()
  expect([document.elementFromPoint(x + 5, y + 5), document.activeElement]).toEqual([button, button])

  const tapped: unknown[] = []
  container.addEventListener('click', event => tapped.push(event.target))
  const tap = (content: HTMLElement) => content.dispatchEvent(new MouseEvent('click', { bubbles: true, detail: 1 }))
  tap(contentOf('map'))
  tap(contentOf('search'))
  expect(tapped).toEqual([contentOf('map')].slice(0, taps))
  // A click without a pointer, as a key causes it.
  button.click()
  contentOf('map').click()
  expect(tapped.slice(taps)).toEqual([button, contentOf('map')])

  window.dispatchEvent(new Event('resize'))
  expect([contentOf('search').style.top, contentOf('map').style.top]).toEqual(['48px', '48px'])
  await expect.poll(shownPages).toEqual(['map'])
  tap(contentOf('map'))
  expect(tapped.length).toBe(taps + 3)
})

test('moves the focus to the header of an opened page, and back to the row from which it was opened', () => {
  const [row, link] = ['map', 'person'].map(name => contentOf(name).appendChild(document.createElement('button')))
  const headerOf = (name: string) => pageNamed(name).querySelector<HTMLElement>('[data-role="pageHeader"]')!
  activate('map')
  row!.focus()
  activate('person')
  expect(document.activeElement).toBe(headerOf('person'))
  // When the user goes back, the focus is in the header, because the back button is there.
  link!.focus()
  headerOf('person').focus()
  activate('map')
  expect(document.activeElement).toBe(row)
  activate('person')
  expect(document.activeElement).toBe(headerOf('person'))
})

test('finishes a running transition before the next one, and ignores a change to the same page', async () => {
  activate('map')
  hooks.getPageTransition = () => 'fade'
  events = []
  activate('person')
  activate('person')
  expect([shownPages(), events]).toEqual([['map', 'person'], ['map to person']])
  activate('map')
  activate('search')
  expect(events).toEqual(['map to person', 'person complete', 'person to map', 'map complete', 'map to search'])
  await expect.poll(shownPages).toEqual(['search'])
  expect(bars()).toEqual([
    ['main', 'search'],
    ['bar', 'search'],
  ])
})

test('notices that a listener has already opened the page when the previous transition ended', () => {
  activate('map')
  hooks.getPageTransition = () => 'fade'
  activate('search')
  hooks.getPageTransition = () => undefined
  listen(container, 'afterPageContentActivated', () => activate('person'), { once: true })
  activate('person')
  expect(shownPages()).toEqual(['person'])
})

test('ends a transition whose animation never ends', async () => {
  activate('map')
  hooks.getPageTransition = () => 'fade'
  activate('search')
  contentOf('search').style.animation = 'none'
  await expect.poll(shownPages).toEqual(['search'])
})

test('keeps the bars of a destroyed page, and shows the page when it has been created again', () => {
  activate('map')
  const lifetime = componentState<AbortSignal>('testPart').initState(
    container.querySelector('[data-role="pageHeaderButton"]')!,
    signal => signal,
  )
  page(pageNamed('map'), 'destroy')
  expect(lifetime.aborted).toBe(false)
  container.insertAdjacentHTML(
    'beforeend',
    '<div data-role="page" data-name="map" data-header="main" data-footer="bar"><div data-role="pageContent"></div></div>',
  )
  page(pageNamed('map'))
  activate('map')
  expect([shownPages(), bars().length]).toEqual([['map'], 2])
})

test.each(['map', 'person'])('setHeader replaces the header that pages share, if the first page was %s', first => {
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

test('shows no page if the name is unknown, and reports it', () => {
  const consoleError = vi.spyOn(console, 'error').mockImplementation(() => {})
  activate('map')
  activate('nowhere')
  expect([shownPages(), bars(), consoleError.mock.calls]).toEqual([[], [], [['There is no page named nowhere.']]])
  activate('map')
  expect(shownPages()).toEqual(['map'])
})

test('stores from which page a page was opened, unless the user went back', () => {
  for (const [name, isGoingBack] of [['map'], ['search'], ['map', true], ['person']] as const)
    activate(name, isGoingBack)
  const previousPages = () => ['map', 'search', 'person'].map(name => pageNamed(name).getAttribute('prevpage'))
  expect(previousPages()).toEqual([null, 'map', 'map'])

  setFrameworkVersion('1.35')
  events = []
  activate('search')
  expect([previousPages(), events[1]]).toEqual([[null, 'map', 'map'], 'undefined to search'])
})

test('shows at most one loading signal, which only false and 0 remove', () => {
  const signals = () => container.querySelectorAll(':scope > .loadSignal').length
  const counts = [true, undefined, 0, false, undefined].map(on => {
    pageContainer(container, 'signalLoading', on as boolean)
    return signals()
  })
  expect(counts).toEqual([1, 1, 0, 0, 1])
})
