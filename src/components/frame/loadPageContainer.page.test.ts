import { afterEach, expect, test, vi } from 'vitest'
import { locale } from '../../core/locale.ts'
import { getScriptedLabelValue, loadPageContainer, loadReferencedVariables } from './loadPageContainer.ts'

afterEach(() => {
  locale.languageCode = 'en'
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
})

test('markup is filled with the texts that it names, as text', () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const messages = { $: '<b>$&</b>', roomvio: { map: 'Map', nested: '{{$.messages.roomvio.map}}' } }
  vi.spyOn(locale, 'messages', 'get').mockReturnValue(messages as never)
  const body = document.createElement('div')
  body.innerHTML = `
    <p title="{{$.messages.roomvio.map}}" lang="{{msgMobileCommon.noSuchText}}">{{$.messages.roomvio.map}}, {{$.messages.$}}</p>
    <i>{{$.messages.roomvio.nested}} {{$.messages.roomvio}} {{$.constructor.name}}</i>`
  loadReferencedVariables(body)
  const [paragraph, italic] = body.children
  expect([paragraph!.getAttribute('title'), paragraph!.textContent]).toEqual(['Map', 'Map, <b>$&</b>'])
  expect(paragraph!.getAttribute('lang')).toBe('{{msgMobileCommon.noSuchText}}')
  expect(italic!.textContent).toBe('{{$.messages.roomvio.map}} {{$.messages.roomvio}} {{$.constructor.name}}')
})

test("markup names what an organisation's scripts have put on `$`, and nothing beyond", () => {
  const complaint = vi.spyOn(console, 'error').mockImplementation(() => {})
  const ours = Object.assign(() => {}, { canteen: { seats: 40, menu: 'Soup' }, languageCode: 'theirs', page: window })
  vi.stubGlobal('$', ours)
  const fill = (text: string) => {
    const body = document.createElement('div')
    body.textContent = text
    loadReferencedVariables(body)
    return body.textContent
  }
  expect(fill('{{$.canteen.menu}} for {{ $.canteen.seats }}, {{$.languageCode}}')).toBe('Soup for 40, en')
  expect(complaint).not.toHaveBeenCalled()
  const beyond = '{{$.canteen}} {{$.canteen.constructor.name}} {{$.page.location.href}} {{location.href}} {{menu}}'
  expect(fill(beyond)).toBe(beyond)
})

test('a role that nobody knows is named in the console', () => {
  const complaint = vi.spyOn(console, 'error').mockImplementation(() => {})
  document.body.innerHTML = `<div data-role="pageContainer"><div data-role="page">
    <div data-role="pageContent"><div data-role="gridVeiw"></div><div data-role="pageDivider"></div></div></div></div>`
  loadPageContainer()
  expect(complaint.mock.calls).toEqual([['The markup has an unknown role: gridVeiw']])
})

test('the form with an address is refused', () => {
  document.body.innerHTML = '{{$.languageCode}}'
  expect(() =>
    (loadPageContainer as (...args: unknown[]) => void)(
      'main',
      () => {},
      () => {},
    ),
  ).toThrow(/deprecated/)
  expect(document.body.textContent).toBe('{{$.languageCode}}')
})

test.each([
  ['{"en": "Approve", "sv": "Godkänn"}', 'Godkänn'],
  ['{"en": "Approve", "sv": ""}', '{"en": "Approve", "sv": ""}'],
  ['{"en": "Approve"}', '{"en": "Approve"}'],
  [' Send ', 'Send'],
  ['42', '42'],
  ['null', 'null'],
  ['', undefined],
  [null, undefined],
])('the scripted label %j reads %j in Swedish', (label, text) => {
  locale.languageCode = 'sv'
  expect(getScriptedLabelValue(label)).toBe(text)
})
