import { afterEach, expect, test } from 'vitest'
import '../theme.css'
import { setFrameworkVersion } from '../../../test/frameworkVersion.ts'
import { loadLocale } from '../../core/locale.ts'
import '../../core/messages/sv.ts'
import { getDefaultModalContainer } from '../overlays/modalContainer.ts'
import { networkStatusHeader } from './networkStatusHeader.ts'
import { pageContainer } from './pageContainer.ts'

afterEach(() => {
  getDefaultModalContainer()?.remove()
  loadLocale('en')
})

function showHeader(version: string, content: string): HTMLElement {
  setFrameworkVersion(version)
  document.body.innerHTML = `
    <div data-role="pageContainer">
      <div data-role="pageHeader" data-name="main" data-networkstatus="true">${content}</div>
      <div data-role="page" data-name="map" data-header="main"><div data-role="pageContent"></div></div>
    </div>`
  pageContainer(document.body.firstElementChild)
  pageContainer(document.body.firstElementChild, 'activatePage', 'map')
  return document.querySelector<HTMLElement>('[data-role="pageHeader"]')!
}

const label = '<div data-role="pageHeaderLabel"><span>Map</span></div>'
const button = '<div data-role="pageHeaderButton" data-align="right"></div>'
const childNamesOf = (header: Element) =>
  [...header.children].map(child => child.className || child.getAttribute('data-role'))

test.each([
  ['2.4', label + button, ['pageHeaderLabel', 'pageHeaderButton', 'network', 'sync']],
  ['2.6', label + button, ['pageHeaderLabel', 'sync', 'network', 'pageHeaderButton']],
  ['2.6', button, ['pageHeaderButton', 'network', 'sync']],
  ['2.6', `<span>Map</span>${button}`, [null, 'pageHeaderButton', 'network', 'sync']],
])('framework %s places the icons in the header %s', (version, content, expected) => {
  const childNames = childNamesOf(showHeader(version, content))
  const holders = version === '2.4' ? 'StatusHolder' : 'StatusHolders'
  expect(childNames).toEqual(
    expected.map(name => {
      if (name === 'network') return `network${holders} networkStatusOnline`
      return name === 'sync' ? `sync${holders} syncInactive` : name
    }),
  )
})

test.each(['2.4', '2.6'])('framework %s shows the states that are set, and ignores invalid ones', version => {
  const header = showHeader(version, label)
  const shownStates = () => [...header.querySelectorAll('[class*="Holder"]')].map(icon => icon.classList[1]).sort()
  const setSyncStatus = (...states: unknown[]) => {
    networkStatusHeader(document.body, 'setSyncStatus', ...(states as [boolean, boolean, boolean]))
    return shownStates()[1]
  }
  networkStatusHeader(document.body, 'setNetworkStatus', false)
  networkStatusHeader(document.body, 'setNetworkStatus', undefined as never)
  expect(shownStates()).toEqual(['networkStatusOffline', 'syncInactive'])
  expect(setSyncStatus(false, false, true)).toBe('syncOffline')
  expect(setSyncStatus(true, undefined, true)).toBe('syncOffline')
  expect(setSyncStatus(false, true, true)).toBe('syncActive')
  expect(setSyncStatus(true, false, true)).toBe('syncInactive')
})

test('a tap on the sync icon explains its state in the current language', () => {
  const header = showHeader('2.6', label)
  networkStatusHeader(header, 'setSyncStatus', false, false, true)
  loadLocale('sv')
  for (const holder of header.querySelectorAll<HTMLElement>('[class*="Holder"]')) holder.click()
  const boxes = document.querySelectorAll('[data-role="modal"]')
  expect([boxes.length, boxes[0]!.querySelector('.label')!.textContent]).toEqual([1, 'Ingen internetanslutning'])
  expect(boxes[0]!.querySelector('.messageLabel')!.textContent).toMatch(/^Du är inte ansluten/)
})
