import { beforeEach, expect, test, vi } from 'vitest'
import { gMap, newGMap } from './gMap.ts'

let element: HTMLElement

beforeEach(() => {
  document.body.innerHTML = '<style>[data-role=gMap] { height: 400px }</style>'
  element = newGMap(document.body)
})

const idle = () => new Promise<void>(resolve => gMap(element, 'getMapObject')!.once('idle', resolve))
const zoom = () => gMap(element, 'getMapObject')!.getZoom()

/** Presses "+", or goes on holding it down. */
const press = (repeat: boolean) =>
  element.dispatchEvent(new KeyboardEvent('keydown', { keyCode: 187, repeat, bubbles: true }))

const oslo = { latitude: 59.91, longitude: 10.75 }
const nextDoor = { latitude: 59.9101, longitude: 10.7501 }
const bergen = { latitude: 60.39, longitude: 5.32 }
const neighbours = [{ position: oslo }, { position: nextDoor }]

test.each([
  ['fitAllMarkers', false, neighbours, 14],
  ['fitAllMarkers', true, neighbours, 9],
  ['fitAllMarkers', false, [{ position: oslo }, { position: bergen }], 6],
  ['fitAllMarkers', false, [{ position: oslo, visible: false }], 9],
  ['fitAllMarkers', false, [...neighbours, { position: { latitude: 500, longitude: 900 } }], 14],
  ['fitAllMarkers', false, [{ position: { latitude: Number.NaN, longitude: 5 } }], 9],
  ['zoomToAll', false, neighbours, 15],
  ['zoomToAll', true, neighbours, 9],
  ['zoomToAll', false, [], 9],
] as const)('%s, keeping the zoom level: %j, shows %j at zoom level %i', async (fit, keepsZoom, markers, level) => {
  for (const marker of markers) gMap(element, 'addMarker', marker)
  gMap(element, fit, keepsZoom)
  await idle()
  await expect.poll(zoom).toBe(level)
})

test('an outline is shown from as near as it asks', async () => {
  gMap(element, 'addPolygon', { paths: [[oslo, nextDoor]] })
  gMap(element, 'zoomToAll')
  await idle()
  expect(zoom()).toBeGreaterThan(19)
})

test.each([
  ['a few markers keep their size', 1, null],
  ['a crowd is stretched like the pictures of the map', 300, ['scale(1)', 'scale(8)']],
])('while the map zooms, %s', async (_case, count, stretches) => {
  const position = { latitude: 0, longitude: 0 }
  for (let index = 0; index < count; index++) gMap(element, 'addMarker', { position })
  await idle()
  await new Promise(requestAnimationFrame)
  const canvas = element.querySelector('canvas')!
  const animate = vi.spyOn(canvas, 'animate')
  gMap(element, 'centerAndZoom', undefined, 12)
  await idle()
  expect(animate).toHaveBeenCalledOnce()
  expect(JSON.stringify(animate.mock.calls).match(/scale\(.+?\)/g)).toEqual(stretches)
  expect(canvas.getBoundingClientRect().width).toBe(canvas.width)
})

test('each quick tap on a button that zooms counts, and each press of a key, but a held key goes no further', async () => {
  const tap = (button: string, times: number) => {
    for (; times > 0; times--) element.querySelector<HTMLElement>(`.leaflet-control-zoom-${button}`)!.click()
  }
  await idle()
  tap('in', 4)
  await expect.poll(zoom).toBe(13)
  tap('out', 3)
  await expect.poll(zoom).toBe(10)
  element.focus()
  for (const repeat of [false, false, true, true, true]) press(repeat)
  await expect.poll(zoom).toBe(12)
  await idle()
  expect(zoom()).toBe(12)
})

test('lists that were handed out keep what was cleared', () => {
  const onAdded = vi.fn()
  gMap(element, 'addMarker', { position: oslo }, onAdded)
  gMap(element, 'addPolygon', { paths: [[oslo, bergen, nextDoor]], color: '#336699' })
  const markers = gMap(element, 'getMarkers')
  expect(onAdded).toHaveBeenCalledExactlyOnceWith(markers![0])
  expect(element.querySelectorAll('path')).toHaveLength(1)
  gMap(element, 'clearMarkersAndPolygons')
  expect([markers, gMap(element, 'getMarkers'), gMap(element, 'getPolygons')]).toEqual([[expect.anything()], [], []])
  expect(element.querySelectorAll('path')).toHaveLength(0)
})

test('a second set-up starts a new map, also while the first one zooms; there is no destroy', () => {
  const first = gMap(element, 'getMapObject')
  gMap(element, 'centerAndZoom', undefined, 10)
  gMap(element, { mapOptions: { zoom: 3 } })
  expect(gMap(element, 'getMapObject')).not.toBe(first)
  expect(zoom()).toBe(3)
  element.focus()
  press(true)
  expect(zoom()).toBe(4)
  expect(() => gMap(element, 'destroy')).toThrow(/gMap.*destroy/)
})
