/*
 * Checks how the items of the navigation bar and the tab bar react to taps, keys and scripts, and
 * what screen readers are told. The two bars differ: a tap activates a navigation item and raises
 * `activated` on its bar, whereas a tab only raises `itemClick` and waits for a script to activate
 * it. The events collect in `raised`, which is emptied before each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { setFrameworkVersion } from '../../../test/frameworkVersion.ts'
import { listen } from '../../core/events.ts'
import { navBar, navBarItem } from './navBar.ts'
import { pageHeaderButton } from './pageHeader.ts'
import { tabBar, tabBarItem } from './tabBar.ts'

let raised: unknown[]

beforeEach(() => {
  document.body.innerHTML = `
    <div id="nav" data-role="navBar">
      <div class="activated" data-role="navBarItem" data-link="map" data-icon="world" data-label="Map"></div>
      <div data-role="navBarItem" data-link="search" data-icon="search" data-label="<b>Ada</b>"></div>
      <div data-role="navBarItem" data-link="scan" data-activateable="false"></div>
      <div data-role="navBarItem" data-link="user" data-activateable="no"></div>
    </div>
    <div id="tabs" data-role="tabBar">
      <div data-role="tabBarItem" data-link="floor" data-icon="floor_dark" data-label="Floor"></div>
      <div class="activated" data-role="tabBarItem" data-link="list" data-icon="list_dark" data-label=""></div>
    </div>`
  raised = []
  // Records the active link as seen from inside the listener, so an item that was activated only
  // after the event would leave the wrong link in `raised`.
  listen(byId('nav'), 'activated', () => raised.push(navBar(byId('nav'), 'getActiveItemLink')))
})

afterEach(() => {
  vi.restoreAllMocks()
})

const byId = (id: string) => document.getElementById(id)!
const item = (link: string) => document.querySelector<HTMLElement>(`[data-link="${link}"]`)!

test('raises activeItemTapped when the user taps the active navigation item again', () => {
  navBar(byId('nav'))
  const tapped: (string | undefined)[] = []
  listen(byId('nav'), 'activeItemTapped', (_event, item) => tapped.push(item.dataset['link']))
  // The map item is active from the start, so this tap counts as a repeated one. The script call
  // after it must not, and neither may the first tap on another item.
  item('map').click()
  navBarItem(item('map'), 'activate')
  item('search').click()
  item('scan').click()
  expect([tapped, raised]).toEqual([['map'], ['search']])
})

test('activates a navigation item on a tap, before the listeners run', () => {
  navBar(byId('nav'))
  // The label shows its tags as plain text instead of bold type, and four items share the width:
  // 100 / 4 = 25%.
  expect([item('search').textContent, item('search').style.width]).toEqual(['<b>Ada</b>', '25%'])
  // Five taps cause two events: the map item is already active, the second tap on the search item
  // changes nothing, and the scan item has `data-activateable="false"`. The value "no" doesn't
  // prevent activation, so the last tap counts.
  for (const link of ['map', 'search', 'search', 'scan', 'user']) item(link).click()
  expect(raised).toEqual(['search', 'user'])
  // With true as the last argument, the item becomes active without an event, so `raised` stays at
  // two entries.
  navBarItem(item('map'), 'activate', true)
  expect([raised.length, navBar(byId('nav'), 'getActiveItem')]).toEqual([2, [item('map')]])
  expect([...document.querySelectorAll('[aria-current]')]).toEqual([item('map')])
})

test("a tap on a tab raises its link, but doesn't activate the tab", () => {
  tabBar(byId('tabs'))
  listen(byId('tabs'), 'itemClick', ({ detail }) => raised.push(detail?.link))
  item('list').click()
  // The tap lands on the label inside the tab, and the event must still carry the link of the tab.
  item('floor').querySelector<HTMLElement>('.tabLabel')!.click()
  expect([raised, tabBar(byId('tabs'), 'getActiveItemLink')]).toEqual([['list', 'floor'], 'list'])
  tabBarItem(item('floor'), 'activate')
  // Activation by a script moves the active tab but raises no `itemClick`.
  expect([tabBar(byId('tabs'), 'getActiveItemLink'), raised.length]).toEqual(['floor', 2])
  expect(item('list').querySelector('.tabLabel')).toBeNull()
})

test('before framework 1.22, only screen readers get the labels of tabs', () => {
  setFrameworkVersion('1.21')
  tabBar(byId('tabs'))
  // The visible text is missing, while the label is still available as `ariaLabel`.
  expect([byId('tabs').textContent.trim(), item('floor').ariaLabel]).toEqual(['', 'Floor'])
})

test('activates navigation items with the keyboard', async () => {
  navBar(byId('nav'))
  item('search').focus()
  await userEvent.keyboard('{Enter}')
  item('user').focus()
  await userEvent.keyboard(' ')
  // Enter and the space bar must each work like a tap.
  expect(raised).toEqual(['search', 'user'])
})

test('names the back and home buttons for screen readers, unless the page has named them', () => {
  document.body.innerHTML =
    '<i data-icon="back"></i><i data-icon="back" aria-label="Floors"></i><i data-icon="home">Start</i>'
  const buttons = pageHeaderButton(document.querySelectorAll('i'))
  // The third button contains text that already names it, so it gets no `aria-label`.
  expect(buttons.map(button => button.ariaLabel)).toEqual(['Back', 'Floors', null])
})
