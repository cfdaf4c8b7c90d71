import { afterEach, expect, test } from 'vitest'
import '../theme.css'
import { runOn } from '../../../test/runOn.ts'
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
  runOn(version)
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
const partsOf = (header: Element) => [...header.children].map(it => it.className || it.getAttribute('data-role'))

test.each([
  ['2.4', label + button, ['pageHeaderLabel', 'pageHeaderButton', 'network', 'sync']],
  ['2.6', label + button, ['pageHeaderLabel', 'sync', 'network', 'pageHeaderButton']],
  ['2.6', button, ['pageHeaderButton', 'network', 'sync']],
  ['2.6', `<span>Map</span>${button}`, [null, 'pageHeaderButton', 'network', 'sync']],
])('in %s the icons of the header %s stand in their places', (version, content, expected) => {
  const parts = partsOf(showHeader(version, content))
  const holders = version === '2.4' ? 'StatusHolder' : 'StatusHolders'
  expect(parts).toEqual(
    expected.map(part => {
      if (part === 'network') return `network${holders} networkStatusOnline`
      return part === 'sync' ? `sync${holders} syncInactive` : part
    }),
  )
})

test.each(['2.4', '2.6'])('in %s the icons show what they are told, and only that', version => {
  const header = showHeader(version, label)
  const shown = () => [...header.querySelectorAll('[class*="Holder"]')].map(it => it.classList[1]).sort()
  const tell = (...states: unknown[]) => {
    networkStatusHeader(document.body, 'setSyncStatus', ...(states as [boolean, boolean, boolean]))
    return shown()[1]
  }
  networkStatusHeader(document.body, 'setNetworkStatus', false)
  networkStatusHeader(document.body, 'setNetworkStatus', undefined as never)
  expect(shown()).toEqual(['networkStatusOffline', 'syncInactive'])
  expect(tell(false, false, true)).toBe('syncOffline')
  expect(tell(true, undefined, true)).toBe('syncOffline')
  expect(tell(false, true, true)).toBe('syncActive')
  expect(tell(true, false, true)).toBe('syncInactive')
})

test("a tap on the second icon explains its state in the user's language", () => {
  const header = showHeader('2.6', label)
  networkStatusHeader(header, 'setSyncStatus', false, false, true)
  loadLocale('sv')
  for (const holder of header.querySelectorAll<HTMLElement>('[class*="Holder"]')) holder.click()
  const boxes = document.querySelectorAll('[data-role="modal"]')
  expect([boxes.length, boxes[0]!.querySelector('.label')!.textContent]).toEqual([1, 'Ingen internetanslutning'])
  expect(boxes[0]!.querySelector('.messageLabel')!.textContent).toMatch(/^Du är inte ansluten/)
})
