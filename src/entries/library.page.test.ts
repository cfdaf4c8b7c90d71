/** Tests the names that the start pages and the library scripts publish on `$`. */
import { beforeAll, expect, test, vi } from 'vitest'
import type { AnyComponent } from '../core/component.ts'
import { hooks } from '../core/hooks.ts'
import '../app/messages/sv.ts'
import '../app/messages/en.ts'
import { gMap } from '../location/gMap.ts'

// biome-ignore lint/suspicious/noExplicitAny: scripts use the global names without types
const page = window as any
const consoleErrors = vi.spyOn(console, 'error')

beforeAll(async () => {
  // The page has its own `$` already, with a read-only property that has the same name as one of our functions.
  page.$ = Object.assign((text: string) => `found ${text}`, { ownProperty: 1 })
  Object.defineProperty(page.$, 'gMap', { value: 'read-only' })
  const publishingFiles = import.meta.glob([
    './library/*.ts',
    '../app/namespace.ts',
    '../app/pages/**/pageFloor*.ts',
    '!../**/*.test.ts',
  ])
  await Promise.all(Object.values(publishingFiles).map(load => load()))
})

test('no name is published twice', () => {
  expect(consoleErrors.mock.calls).toEqual([])
})

test('every component is published', async () => {
  const files = import.meta.glob<object>([
    '../{account,app,components,errands,floorplan,location,offline,scene}/**/*.ts',
    '!../**/*.{test,example,d}.ts',
  ])
  const modules = await Promise.all(Object.values(files).map(load => load()))
  const exportedValues = new Set(modules.flatMap(module => Object.values(module)))
  const isComponent = (value: unknown): value is AnyComponent =>
    typeof (value as AnyComponent | undefined)?.componentName === 'string'
  const unpublishedNames = [...exportedValues]
    .filter(isComponent)
    .filter(component => page.$[component.componentName] !== component)
    .map(component => component.componentName)
  expect(unpublishedNames).toEqual(['gMap'])
})

test("adds functions to the page's own `$` and keeps the values that are already there", () => {
  expect([page.$('it'), page.$.ownProperty, page.$.gMap, typeof page.$.newGMap]).toEqual([
    'found it',
    1,
    'read-only',
    'function',
  ])
})

test('publishes formatters, the Halvee client, and the texts of the current language', () => {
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

test('scripts can register their own components, and replace one by another of the same name', () => {
  const { $ } = page
  const elements = [document.createElement('p'), document.createElement('p')]
  const initCalls: unknown[] = []
  const init = function (this: unknown, ...options: unknown[]) {
    initCalls.push([this, ...options])
    return this
  }
  $.registerComponent({ name: 'ownList', methods: { init: () => 'the first one' } })
  $.registerComponent({ name: 'ownList', defaultOptions: {}, methods: { init, count: (more: number) => 2 + more } })
  expect([$.ownList(elements), $.ownList(elements, 'init', { a: 1 }), $.ownList(elements, { a: 1 })]).toEqual([
    elements,
    elements,
    elements,
  ])
  expect(initCalls).toEqual([[elements], [elements, { a: 1 }], [elements, { a: 1 }]])
  expect($.ownList(elements, 'count', 3)).toBe(5)
  expect(() => $.ownList(elements, 'remove')).toThrow(/ownList.*remove/)
  expect(() => $.ownList(elements, 5)).toThrow()
})

test("scripts can add callbacks to the app's results, but can't settle them", () => {
  const onFailure = vi.fn()
  const result = page.vorhold.validateAuthentication().fail(onFailure)
  expect(onFailure).toHaveBeenCalledWith(expect.objectContaining({ status: 401 }))
  expect(Object.keys(result)).toEqual(['done', 'fail', 'then', 'catch', 'finally'])
})

test('ignores callbacks that are not functions', () => {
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

test('replaces the names of texts and settings in the markup by their values', () => {
  const { $ } = page
  document.body.innerHTML =
    '<i title="{{$.settings.commonMobile.application.clientName}}">{{$.messages.roomvio.defs.common.unsetLabel}}</i>'
  const onComplete = vi.fn()
  $.loadPageContainer(onComplete, 'none')
  $.loadPageContainer({})
  expect(onComplete).toHaveBeenCalledOnce()
  const element = document.querySelector('i')!
  expect([element.title, element.textContent]).toEqual(['Roomvio', '(osatt)'])
  expect([$.formatDate(new Date(2025, 0, 2), null), $.createFloorDescription({ id: 1 })]).toEqual([
    '2025-01-02',
    undefined,
  ])
})

test('scripts can set hooks on `$`', () => {
  const hook = () => 'fade'
  page.$.getPageTransition = hook
  page.$.dataManager.security.onUnauthorized = hook
  expect([hooks.getPageTransition, hooks.onUnauthorized, page.$.onUnauthorized]).toEqual([hook, hook, hook])
})
