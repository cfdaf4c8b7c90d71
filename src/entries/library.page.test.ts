/** `$` with every list of names that the start pages and the library scripts publish. */
import { beforeAll, expect, test, vi } from 'vitest'
import type { AnyComponent } from '../core/component.ts'
import { hooks } from '../core/hooks.ts'
import '../app/messages/sv.ts'
import '../app/messages/en.ts'
import { gMap } from '../location/gMap.ts'

// biome-ignore lint/suspicious/noExplicitAny: the console knows no types
const page = window as any
const complaints = vi.spyOn(console, 'error')

beforeAll(async () => {
  // The page's own toolkit, on which it has locked a name that is also ours.
  page.$ = Object.assign((text: string) => `found ${text}`, { theirs: 1 })
  Object.defineProperty(page.$, 'gMap', { value: 'locked' })
  const lists = import.meta.glob([
    './library/*.ts',
    '../app/namespace.ts',
    '../app/pages/**/pageFloor*.ts',
    '!../**/*.test.ts',
  ])
  await Promise.all(Object.values(lists).map(load => load()))
})

test('no two lists publish the same name', () => {
  expect(complaints.mock.calls).toEqual([])
})

test('every component stands on `$`', async () => {
  const files = import.meta.glob<object>([
    '../{account,app,components,errands,floorplan,location,offline,scene}/**/*.ts',
    '!../**/*.{test,example,d}.ts',
  ])
  const modules = await Promise.all(Object.values(files).map(load => load()))
  const exported = new Set(modules.flatMap(module => Object.values(module)))
  const components = [...exported].filter((it): it is AnyComponent => typeof it?.componentName === 'string')
  const missing = components.filter(it => page.$[it.componentName] !== it).map(it => it.componentName)
  expect(missing).toEqual(['gMap'])
})

test("a page's own `$` keeps what is on it, and takes ours in", () => {
  expect([page.$('it'), page.$.theirs, page.$.gMap, typeof page.$.newGMap]).toEqual([
    'found it',
    1,
    'locked',
    'function',
  ])
})

test('the console has the helpers, the retired client, and the texts of the moment', () => {
  const { $ } = page
  expect([$.formatTimeLength(5_400_000), $.getWeekNumberOfDate(new Date(2025, 11, 29)), $.formatAs('text', 5)]).toEqual(
    ['01:30', [2026, 1], 5],
  )
  expect([page.msgMobileCommon.dateFormat, typeof page.halvee.getAccessToken]).toEqual(['dd-MM-yyyy', 'function'])
  $.languageCode = 'sv'
  $.loadLocale()
  expect([$.messages.roomvio.defs.navBarButtons.map, $.formatDate(new Date(2025, 0, 2))]).toEqual([
    'Karta',
    '2025-01-02',
  ])
})

test('scripts describe components of their own, and the last one of a name counts', () => {
  const { $ } = page
  const rooms = [document.createElement('p'), document.createElement('p')]
  const calls: unknown[] = []
  const init = function (this: unknown, ...options: unknown[]) {
    calls.push([this, ...options])
    return this
  }
  $.registerComponent({ name: 'ownList', methods: { init: () => 'the first one' } })
  $.registerComponent({ name: 'ownList', defaultOptions: {}, methods: { init, count: (more: number) => 2 + more } })
  expect([$.ownList(rooms), $.ownList(rooms, 'init', { a: 1 }), $.ownList(rooms, { a: 1 })]).toEqual([
    rooms,
    rooms,
    rooms,
  ])
  expect(calls).toEqual([[rooms], [rooms, { a: 1 }], [rooms, { a: 1 }]])
  expect($.ownList(rooms, 'count', 3)).toBe(5)
  expect(() => $.ownList(rooms, 'remove')).toThrow(/ownList.*remove/)
  expect(() => $.ownList(rooms, 5)).toThrow()
})

test("a script listens to the app's own results, and can't settle them", () => {
  const onFailure = vi.fn()
  const result = page.vorhold.validateAuthentication().fail(onFailure)
  expect(onFailure).toHaveBeenCalledWith(expect.objectContaining({ status: 401 }))
  expect(Object.keys(result)).toEqual(['done', 'fail', 'then', 'catch', 'finally'])
})

test('a callback that is none is passed over', () => {
  vi.useFakeTimers()
  const { $ } = page
  const button = document.createElement('button')
  $.clickDblClick(button, {}, 'double')
  for (const time of [0, 100, 400]) {
    button.click()
    vi.advanceTimersByTime(time)
  }
  $.activatePageAsync('page', {})
  vi.runAllTimers()
  vi.useRealTimers()

  const map = $.newGMap(document.body)
  const position = { latitude: 59.91, longitude: 10.75 }
  gMap(map, 'addMarker', { position }, {} as never)
  gMap(map, 'addPolygon', { paths: [[position]] }, {} as never)
  expect(gMap(map, 'getMarkers')).toHaveLength(1)
})

test('markup names settings too', () => {
  const { $ } = page
  document.body.innerHTML =
    '<i title="{{$.settings.commonMobile.application.clientName}}">{{$.messages.roomvio.defs.common.unsetLabel}}</i>'
  const onComplete = vi.fn()
  $.loadPageContainer(onComplete, 'none')
  $.loadPageContainer({})
  expect(onComplete).toHaveBeenCalledOnce()
  const filled = document.querySelector('i')!
  expect([filled.title, filled.textContent]).toEqual(['Roomvio', '(osatt)'])
  expect([$.formatDate(new Date(2025, 0, 2), null), $.createFloorDescription({ id: 1 })]).toEqual([
    '2025-01-02',
    undefined,
  ])
})

test('a hook that is set in the namespace takes effect', () => {
  const answer = () => 'fade'
  page.$.getPageTransition = answer
  page.$.dataManager.security.onUnauthorized = answer
  expect([hooks.getPageTransition, hooks.onUnauthorized, page.$.onUnauthorized]).toEqual([answer, answer, answer])
})
