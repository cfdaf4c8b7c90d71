import { afterEach, expect, test } from 'vitest'
import { loadAppTexts, loadLocale, locale, messagesAll, msgMobileCommonAll } from '../../core/locale.ts'
import '../../core/messages/fi.ts'
import '../../core/messages/no.ts'
import '../../core/messages/sv.ts'
import './en.ts'
import './no.ts'
import './sv.ts'

afterEach(() => loadLocale('en'))

test('shows English texts until a language is chosen, and for languages without translation', () => {
  expect(locale.messages.roomvio.defs.navBarButtons.map).toBe('Map')
  loadAppTexts('no')
  expect(locale.messages.roomvio.defs.common.unsetLabel).toBe('unset')
  loadLocale('fi')
  expect(locale.messages.roomvio.defs.common.unsetLabel).toBe('(unset)')
})

/** Returns the path of each text with its placeholders, such as `errand.popupHeader {0}`. */
function listPlaceholders(table: object, path = ''): string[] {
  return Object.entries(table).flatMap(([key, text]) =>
    typeof text === 'string'
      ? [`${path}${key} ${(text.match(/\{\d\}/g) ?? []).sort().join('')}`]
      : listPlaceholders(text, `${path}${key}.`),
  )
}

test('the texts for screen readers are translated to all languages', () => {
  const keysOf = (table: object = {}) => Object.keys(table).sort()
  for (const { screenReader } of Object.values(msgMobileCommonAll)) {
    expect(keysOf(screenReader)).toEqual(keysOf(msgMobileCommonAll.en.screenReader))
  }
})

// The Norwegian text doesn't contain the invalid value.
const exception = 'errand.invalidOnSaveErrorMessage '

test.each([
  ['the app', messagesAll],
  ['the framework', msgMobileCommonAll],
])('all translations of %s have the placeholders of the English text', (_, tables) => {
  const english = new Set([...listPlaceholders(tables.en), exception])
  for (const table of Object.values(tables)) {
    expect(listPlaceholders(table).filter(placeholders => !english.has(placeholders))).toEqual([])
  }
})
