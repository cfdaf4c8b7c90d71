import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import './theme.css'
import { listen } from '../core/events.ts'
import { hooks } from '../core/hooks.ts'
import { pageContainer } from './pageContainer.ts'
import './gridView.ts'

let container: HTMLElement
let heard: string[]

beforeEach(() => {
  document.body.innerHTML = `
    <div data-role="pageContainer">
      <div data-role="pageHeader" data-name="main"><div data-role="pageHeaderButton" data-icon="home" data-align="left"></div>Roomvio</div>
      <div data-role="pageHeader" data-name="person" style="height: 90px">Person</div>
      <div data-role="pageFooter" data-name="bar"><div data-role="navBar"><div class="activated" data-role="navBarItem" data-link="map" data-icon="world" data-label="Map"></div></div></div>
      <div data-role="page" data-name="map" data-header="main" data-footer="bar"><div data-role="pageContent">Map</div></div>
      <div data-role="page" data-name="search" data-header="main" data-footer="bar"><div data-role="pageContent">Search</div></div>
      <div data-role="page" data-name="person" data-header="person"><div data-role="pageContent">Person</div></div>
    </div>`
  container = document.body.firstElementChild as HTMLElement
  pageContainer(container)
  heard = []
  listen(container, 'pageActivated', ({ detail }) => heard.push(`${detail.oldPageName} to ${detail.pageName}`))
  listen(container, 'afterPageContentActivated', ({ detail }) => heard.push(`${detail.pageName} in place`))
})

afterEach(() => {
  hooks.getPageTransition = () => undefined
})

const activate = (name: string) => pageContainer(container, 'activatePage', name)
const shown = () => pageContainer(container, 'getActivePage')!.map(it => it.dataset['name'])

test('the first page is shown at once, between its header and footer', () => {
  activate('map')
  expect(shown()).toEqual(['map'])
  expect(heard).toEqual(['map in place', 'undefined to map'])
})

test('a double tap', async () => {
  hooks.getPageTransition = () => 'fromRight'
  activate('map')
  activate('search')
  activate('search')
  activate('person')
  expect(shown()).toEqual(['search', 'person'])
  await vi.waitFor(() => expect(shown()).toEqual(['person']))
})
