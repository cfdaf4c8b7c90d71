/** `$` with every list of names that the start pages and the library scripts publish. */
import { beforeAll, expect, test, vi } from 'vitest'
import { hooks } from '../core/hooks.ts'
import '../app/messages/sv.ts'
import '../app/messages/en.ts'

// biome-ignore lint/suspicious/noExplicitAny: the console knows no types
const page = window as any
const complaints = vi.spyOn(console, 'error')

beforeAll(async () => {
  // The page's own toolkit, on which it has locked a name that is also ours.
  page.$ = Object.assign((text: string) => `found ${text}`, { theirs: 1 })
  Object.defineProperty(page.$, 'gMap', { value: 'locked' })
  const lists = import.meta.glob(['./library/*.ts', '../**/namespace.ts'])
  await Promise.all(Object.values(lists).map(load => load()))
})

test('no two lists publish the same name', () => {
  expect(complaints.mock.calls).toEqual([])
})

test("a page's own `$` keeps what is on it, and takes ours in", () => {
  expect([page.$('it'), page.$.theirs, page.$.gMap, typeof page.$.newGMap]).toEqual([
    'found it',
    1,
    'locked',
    'function',
  ])
})

test('the console has the helpers, and the texts of the moment', () => {
  const { $ } = page
  expect([$.formatTimeLength(5_400_000), $.getWeekNumberOfDate(new Date(2025, 11, 29)), $.formatAs('text', 5)]).toEqual(
    ['01:30', [2026, 1], 5],
  )
  expect(page.msgMobileCommon.dateFormat).toBe('dd-MM-yyyy')
  $.languageCode = 'sv'
  $.loadLocale()
  expect([$.messages.roomvio.defs.navBarButtons.map, $.formatDate(new Date(2025, 0, 2))]).toEqual([
    'Karta',
    '2025-01-02',
  ])
})

test('a hook that is set in the namespace takes effect', () => {
  const answer = () => 'fade'
  page.$.getPageTransition = answer
  page.$.dataManager.security.onUnauthorized = answer
  expect([hooks.getPageTransition, hooks.onUnauthorized, page.$.onUnauthorized]).toEqual([answer, answer, answer])
})
