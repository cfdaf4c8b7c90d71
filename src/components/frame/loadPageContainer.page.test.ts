/*
 * Checks how the page container fills in texts before and during loading: placeholders in the
 * markup, labels with translations, and the complaints about wrong markup or arguments. A
 * placeholder that can't be resolved to a text stays in the page as it was written. Several tests
 * replace the console, the messages or the global `$`, and the cleanup after each test restores
 * them along with the language.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { locale } from '../../core/locale.ts'
import { getScriptedLabelValue, loadPageContainer, loadReferencedVariables } from './loadPageContainer.ts'

afterEach(() => {
  locale.languageCode = 'en'
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
})

test('inserts the texts that the markup refers to, without interpreting markup in them', () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  // `$&` would stand for the matched text if it were used as a replacement string, so it must
  // arrive unchanged. The nested placeholder shows that inserted texts aren't searched again.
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
  // The first text is the inserted one. The other two placeholders remain, because one leads to an
  // object and the other to an inherited property.
  expect(italic!.textContent).toBe('{{$.messages.roomvio.map}} {{$.messages.roomvio}} {{$.constructor.name}}')
})

test('finds texts that scripts have added to `$`, but no inherited properties and nothing on the window', () => {
  const consoleError = vi.spyOn(console, 'error').mockImplementation(() => {})
  const scriptsDollar = Object.assign(() => {}, {
    canteen: { seats: 40, menu: 'Soup' },
    languageCode: 'theirs',
    page: window,
  })
  vi.stubGlobal('$', scriptsDollar)
  const fill = (text: string) => {
    const body = document.createElement('div')
    body.textContent = text
    loadReferencedVariables(body)
    return body.textContent
  }
  // Spaces inside the braces are allowed, and the number 40 becomes text. For `languageCode`, the
  // value of `locale` wins over the one that a script has set.
  expect(fill('{{$.canteen.menu}} for {{ $.canteen.seats }}, {{$.languageCode}}')).toBe('Soup for 40, en')
  expect(consoleError).not.toHaveBeenCalled()
  // None of these may be filled in: an object, an inherited property, a path through the window,
  // and two names without the leading `$`.
  const unreachable = '{{$.canteen}} {{$.canteen.constructor.name}} {{$.page.location.href}} {{location.href}} {{menu}}'
  expect(fill(unreachable)).toBe(unreachable)
})

test('reports unknown roles in the console', () => {
  const consoleError = vi.spyOn(console, 'error').mockImplementation(() => {})
  document.body.innerHTML = `<div data-role="pageContainer"><div data-role="page">
    <div data-role="pageContent"><div data-role="gridVeiw"></div><div data-role="pageDivider"></div></div></div></div>`
  loadPageContainer()
  // The comparison covers all calls, so it also proves that `pageDivider` counts as a known role.
  expect(consoleError.mock.calls).toEqual([['The markup has an unknown role: gridVeiw']])
})

test('throws if the first argument is a URL, as in old versions', () => {
  document.body.innerHTML = '{{$.languageCode}}'
  expect(() =>
    (loadPageContainer as (...args: unknown[]) => void)(
      'main',
      () => {},
      () => {},
    ),
  ).toThrow(/deprecated/)
  // The placeholder is still there, so the error comes before any text is replaced.
  expect(document.body.textContent).toBe('{{$.languageCode}}')
})

// A label may be JSON with one text per language. Without a usable Swedish text, the label appears
// as written, and so do `42` and `null`, which are valid JSON but hold no translations. Plain text
// loses the spaces around it.
test.each([
  ['{"en": "Approve", "sv": "Godkänn"}', 'Godkänn'],
  ['{"en": "Approve", "sv": ""}', '{"en": "Approve", "sv": ""}'],
  ['{"en": "Approve"}', '{"en": "Approve"}'],
  [' Send ', 'Send'],
  ['42', '42'],
  ['null', 'null'],
  ['', undefined],
  [null, undefined],
])('shows the label %j as %j in Swedish', (label, text) => {
  locale.languageCode = 'sv'
  expect(getScriptedLabelValue(label)).toBe(text)
})
