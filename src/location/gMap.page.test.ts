import { beforeEach, expect, test, vi } from 'vitest'
import { gMap, newGMap } from './gMap.ts'

let element: HTMLElement

beforeEach(() => {
  document.body.innerHTML = '<style>[data-role=gMap] { height: 400px }</style>'
})

/**
 * Waits until the map has been set up or moved. Call this in the same task as the set-up or the move: the event is
 * raised in a later task, and only once.
 */
const becomesIdle = () => new Promise<void>(resolve => gMap(element, 'getMapObject')!.once('idle', resolve))
const zoom = () => gMap(element, 'getMapObject')!.getZoom()
const nextFrame = () => new Promise(requestAnimationFrame)

/** Presses the key "+". With `isRepeated`, sends the event of a key that is held down. */
const pressPlus = ({ isRepeated = false } = {}) =>
  element.dispatchEvent(new KeyboardEvent('keydown', { keyCode: 187, repeat: isRepeated, bubbles: true }))

function tapZoomButton(button: 'in' | 'out', times: number): void {
  for (let tap = 0; tap < times; tap++) {
    element.querySelector<HTMLElement>(`.leaflet-control-zoom-${button}`)!.click()
  }
}

const oslo = { latitude: 59.91, longitude: 10.75 }
const nextDoor = { latitude: 59.9101, longitude: 10.7501 }
const bergen = { latitude: 60.39, longitude: 5.32 }
const closeMarkers = [{ position: oslo }, { position: nextDoor }]

test.each([
  ['fitAllMarkers', false, closeMarkers, 14],
  ['fitAllMarkers', true, closeMarkers, 9],
  ['fitAllMarkers', false, [{ position: oslo }, { position: bergen }], 6],
  ['fitAllMarkers', false, [{ position: oslo, visible: false }], 9],
  ['fitAllMarkers', false, [...closeMarkers, { position: { latitude: 500, longitude: 900 } }], 14],
  ['fitAllMarkers', false, [{ position: { latitude: Number.NaN, longitude: 5 } }], 9],
  ['zoomToAll', false, closeMarkers, 15],
  ['zoomToAll', true, closeMarkers, 9],
  ['zoomToAll', false, [], 9],
] as const)(
  '%s, with dontChangeZoomLevel %j and markers %j, ends at zoom level %i',
  async (method, keepsZoom, markers, level) => {
    element = newGMap(document.body)
    for (const marker of markers) gMap(element, 'addMarker', marker)
    gMap(element, method, keepsZoom)
    await becomesIdle()
    await expect.poll(zoom).toBe(level)
  },
)

test('shows a polygon as closely as possible, even closer than the tiles', async () => {
  element = newGMap(document.body)
  gMap(element, 'addPolygon', { paths: [[oslo, nextDoor]] })
  gMap(element, 'zoomToAll')
  await becomesIdle()
  expect(zoom()).toBeGreaterThan(19)
})

test.each([
  ['keeps the size of a few markers', 1, null],
  ['stretches hundreds of markers like the tiles', 300, ['scale(1)', 'scale(8)']],
])('%s while the map zooms', async (_behaviour, markerCount, expectedScales) => {
  element = newGMap(document.body)
  const position = { latitude: 0, longitude: 0 }
  for (let index = 0; index < markerCount; index++) gMap(element, 'addMarker', { position })
  await becomesIdle()
  await nextFrame()
  const canvas = element.querySelector('canvas')!
  const animate = vi.spyOn(canvas, 'animate')
  gMap(element, 'centerAndZoom', undefined, 12)
  await becomesIdle()
  expect(animate).toHaveBeenCalledOnce()
  expect(JSON.stringify(animate.mock.calls).match(/scale\(.+?\)/g)).toEqual(expectedScales)
  expect(canvas.getBoundingClientRect().width).toBe(canvas.width)
})

test('zooms one level for each quick tap or key press, but not further for a held key', async () => {
  element = newGMap(document.body)
  await becomesIdle()
  tapZoomButton('in', 4)
  await expect.poll(zoom).toBe(13)
  tapZoomButton('out', 3)
  await expect.poll(zoom).toBe(10)
  element.focus()
  pressPlus()
  pressPlus()
  for (let event = 0; event < 3; event++) pressPlus({ isRepeated: true })
  await expect.poll(zoom).toBe(12)
  // If the held key had queued further steps, this one would come after them.
  tapZoomButton('out', 1)
  await expect.poll(zoom).toBe(11)
})

test('clears its markers and polygons, but not the lists that it has returned before', () => {
  element = newGMap(document.body)
  const onAdded = vi.fn()
  gMap(element, 'addMarker', { position: oslo }, onAdded)
  gMap(element, 'addPolygon', { paths: [[oslo, bergen, nextDoor]], color: '#336699' }, onAdded)
  const markers = gMap(element, 'getMarkers')
  expect(onAdded.mock.calls).toEqual([[markers![0]], [gMap(element, 'getPolygons')![0]]])
  expect(element.querySelectorAll('path')).toHaveLength(1)
  gMap(element, 'clearMarkersAndPolygons')
  expect([markers, gMap(element, 'getMarkers'), gMap(element, 'getPolygons')]).toEqual([[expect.anything()], [], []])
  expect(element.querySelectorAll('path')).toHaveLength(0)
})

test('starts a new map at each set-up, even while the previous one zooms, and has no destroy', () => {
  element = newGMap(document.body)
  const firstMap = gMap(element, 'getMapObject')
  gMap(element, 'centerAndZoom', undefined, 10)
  gMap(element, { mapOptions: { zoom: 3 } })
  expect(gMap(element, 'getMapObject')).not.toBe(firstMap)
  expect(zoom()).toBe(3)
  expect(element.querySelector('.leaflet-control-zoom')).not.toBeNull()
  element.focus()
  pressPlus({ isRepeated: true })
  expect(zoom()).toBe(4)
  expect(() => gMap(element, 'destroy')).toThrow(/gMap.*destroy/)
})

test('draws no markers after the map was removed', async () => {
  element = newGMap(document.body)
  gMap(element, 'addMarker', { position: oslo })
  const [marker] = gMap(element, 'getMarkers')!
  gMap(element, 'getMapObject')!.destroy()
  const onError = vi.fn((event: ErrorEvent) => event.preventDefault())
  window.addEventListener('error', onError)
  marker!.moveTo(bergen)
  await nextFrame()
  window.removeEventListener('error', onError)
  expect(onError).not.toHaveBeenCalled()
})
