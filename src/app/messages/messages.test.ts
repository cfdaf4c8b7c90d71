import { afterEach, expect, test } from 'vitest'
import { loadLocale, loadMessages, locale, messagesAll, msgMobileCommonAll } from '../../core/locale.ts'
import '../../core/messages/fi.ts'
import '../../core/messages/no.ts'
import '../../core/messages/sv.ts'
import './en.ts'
import './no.ts'
import './sv.ts'

afterEach(() => loadLocale('en'))

test('the app speaks English until a language is chosen, and in languages that it lacks', () => {
  expect(locale.messages.roomvio.defs.navBarButtons.map).toBe('Map')
  loadMessages('no')
  expect(locale.messages.roomvio.defs.common.unsetLabel).toBe('unset')
  loadLocale('fi')
  expect(locale.messages.roomvio.defs.common.unsetLabel).toBe('(unset)')
})

/** Each text's path with its numbered places, such as `errand.popupHeader {0}`. */
function placesIn(table: object, path = ''): string[] {
  return Object.entries(table).flatMap(([key, text]) =>
    typeof text === 'string'
      ? [`${path}${key} ${(text.match(/\{\d\}/g) ?? []).sort().join('')}`]
      : placesIn(text, `${path}${key}.`),
  )
}

// The Norwegian text never names the refused value.
const exception = 'errand.invalidOnSaveErrorMessage '

test.each([
  ['the app', messagesAll],
  ['the framework', msgMobileCommonAll],
])('every translation of %s keeps the numbered places of the English text', (_, tables) => {
  const english = new Set([...placesIn(tables.en), exception])
  for (const table of Object.values(tables)) {
    expect(placesIn(table).filter(place => !english.has(place))).toEqual([])
  }
})
