import { expect, test } from 'vitest'
import { hooks } from '../core/hooks.ts'
import './messages/en.ts'
import './messages/sv.ts'
import '../core/messages/sv.ts'
import './namespace.ts'

// biome-ignore lint/suspicious/noExplicitAny: the console knows no types
const { $, msgMobileCommon } = window as any

test('the console has the helpers, and the texts of the moment', () => {
  expect([$.formatTimeLength(5_400_000), $.getWeekNumberOfDate(new Date(2025, 11, 29)), $.formatAs('text', 5)]).toEqual(
    ['01:30', [2026, 1], 5],
  )
  expect(msgMobileCommon.dateFormat).toBe('dd-MM-yyyy')
  $.languageCode = 'sv'
  $.loadLocale()
  expect([$.messages.roomvio.defs.navBarButtons.map, $.formatDate(new Date(2025, 0, 2))]).toEqual([
    'Karta',
    '2025-01-02',
  ])
})

test('a hook that is set in the namespace takes effect', () => {
  const answer = () => 'fade'
  $.getPageTransition = answer
  $.dataManager.security.onUnauthorized = answer
  expect([hooks.getPageTransition, hooks.onUnauthorized]).toEqual([answer, answer])
})
