import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import '../components/theme.css'
import { type FakeServer, startFakeServer } from '../../test/fakeServer.ts'
import { hooks } from '../core/hooks.ts'
import { location } from './location.ts'
import type { NodeData } from './nodeData.ts'

let element: HTMLElement
let server: FakeServer

const school = { id: 7, name: 'B7', popularName: 'School', geoLocation: { x: 59.5, y: 5.5 } }
const office = { id: 8, name: 'Office', geoLocation: { x: 59.9, y: 10.7 } }
const withoutPosition = { id: 9, name: 'Nowhere', geoLocation: null }
const allBuildings = [withoutPosition, school, office]

const navigation: NodeData = { nodeTypeId: 'navigation', navigationId: 1, nodeId: 1 }
const schoolNode: NodeData = { nodeTypeId: 'building', navigationId: 1, nodeId: 7 }
const officeNode: NodeData = { nodeTypeId: 'building', navigationId: 1, nodeId: 8 }

beforeEach(() => {
  document.body.innerHTML = '<div data-role="location">location</div>'
  element = document.body.firstElementChild as HTMLElement
  server = startFakeServer({
    '/navigation/1/folder/root': [],
    '/navigation/1/building/root': [],
    '/building/7/node/parent': { value: null },
    '/building/8/node/parent': { value: null },
    '/building/7': school,
    '/building/8': office,
    '/building/7/floor': [{ id: 70, name: 'Floor 1' }],
    '/building/8/floor': [
      { id: 80, name: 'Ground floor' },
      { id: 81, name: '<b>Roof</b>', popularName: 'Terrace' },
    ],
  })
  location(element)
})

afterEach(() => location(element, 'destroy'))

const openNode = (node?: NodeData) => location(element, 'setCurrentNodeData', node)
const infoBoxText = () => element.querySelector('.placeBox')?.textContent ?? null
const infoBoxShows = (text: string) => expect.poll(infoBoxText).toBe(text)
const nextTask = () => new Promise(resolve => setTimeout(resolve))

/** Raises a mouse event in the middle of the map. If the map shows a single building, its marker is there. */
function dispatchInMiddle(type: 'click' | 'mousemove') {
  const map = element.querySelector('.leaflet-container')!
  const { left, top, width, height } = map.getBoundingClientRect()
  const position = { clientX: left + width / 2, clientY: top + height / 2 }
  map.dispatchEvent(new MouseEvent(type, { ...position, bubbles: true }))
}

/** Expects the map to show a single building, whose info box has this text. */
async function expectOnlyBuilding(text: string) {
  await expect
    .poll(() => {
      dispatchInMiddle('click')
      return infoBoxText()
    })
    .not.toBeNull()
  await infoBoxShows(text)
}

const schoolText = 'School (B7) floors:Floor 1'
const officeText = 'Office floors:Ground floorTerrace (<b>Roof</b>)'

test('shows a building with its floors in the info box, whose buttons open a floor', async () => {
  const selectFloor = vi
    .spyOn(hooks, 'selectFloor')
    .mockImplementation(nodeId => openNode({ ...officeNode, nodeTypeId: 'floor', nodeId }))
  openNode(officeNode)
  server.respond('/building', allBuildings)
  await infoBoxShows(officeText)
  element.querySelectorAll<HTMLElement>('.mapInfoBox .button')[1]!.click()
  expect(selectFloor).toHaveBeenCalledExactlyOnceWith(81)
  expect(infoBoxText()).toBeNull()
})

test('shows the whole info box, next to the zoom buttons or without them, even if the phone is turned', async () => {
  openNode(officeNode)
  server.respond('/building', allBuildings)
  await infoBoxShows(officeText)
  const edgesOf = (selector: string) => element.querySelector(selector)!.getBoundingClientRect()
  const areButtonsVisible = () =>
    element.querySelector('.leaflet-control-zoom')!.checkVisibility({ visibilityProperty: true })
  const describeBoxPosition = () => {
    const map = edgesOf('.leaflet-container')
    const box = edgesOf('.placeBox')
    const buttons = edgesOf('.leaflet-control-zoom')
    if (box.left < map.left || box.right > map.right || box.top < map.top || box.bottom > map.bottom) return 'cut off'
    if (!areButtonsVisible()) return 'without buttons'
    if (box.left > buttons.right) return 'beside the buttons'
    return box.top > buttons.bottom ? 'below the buttons' : 'covered by the buttons'
  }
  Object.assign(element.style, { right: 'auto', bottom: 'auto' })
  for (const [width, height, expectedPosition] of [
    [360, 200, 'beside the buttons'],
    [320, 200, 'without buttons'],
    [320, 300, 'below the buttons'],
    [320, 200, 'without buttons'],
  ] as const) {
    // The map has 70 % of the element's height.
    Object.assign(element.style, { width: `${width}px`, height: `${height / 0.7}px` })
    await expect.poll(describeBoxPosition).toBe(expectedPosition)
  }
  element.querySelector<HTMLElement>('.placeBox > .close')!.click()
  expect(areButtonsVisible()).toBe(true)
})

test('leaves the map where the user has dragged it when the floors in the info box have loaded', async () => {
  server.respond('/building', allBuildings)
  openNode(officeNode)
  await infoBoxShows(officeText)
  delete server.responses['/building/8/floor']
  dispatchInMiddle('click')
  await expect.poll(() => server.pendingRequests).toHaveLength(1)
  const map = element.querySelector('.leaflet-map-pane')!
  const mapX = () => map.getBoundingClientRect().x
  const wait = (milliseconds: number) => new Promise(resolve => setTimeout(resolve, milliseconds))
  const initialX = mapX()
  for (const [type, clientX] of Object.entries({ mousedown: 0, mousemove: 300, mouseup: 300 })) {
    // If the button is released immediately, the map goes on moving.
    await wait(100)
    map.dispatchEvent(new MouseEvent(type, { clientX, bubbles: true }))
  }
  server.respond('/building/8/floor', [{ id: 80, name: 'Ground floor' }])
  await infoBoxShows('Office floors:Ground floor')
  await wait(300)
  expect(mapX() - initialX).toBe(300)
})

test("fades the info box's lower edge until it is scrolled to the last floor", async () => {
  element.style.bottom = `${element.offsetHeight - 200}px`
  openNode(officeNode)
  server.respond('/building', allBuildings)
  await infoBoxShows(officeText)
  const content = element.querySelector('.mapInfoBox')!
  const isFaded = () => getComputedStyle(content).maskImage !== 'none'
  await expect.poll(isFaded).toBe(true)
  content.scrollTop = content.scrollHeight
  await expect.poll(isFaded).toBe(false)
})

test.each(['first', 'last'])("shows a navigation's buildings, even if all buildings arrive %s", async order => {
  openNode(navigation)
  if (order === 'first') server.respond('/building', allBuildings)
  server.respond('/navigation/1/building/descendant', [school])
  await expect.poll(() => element.querySelector('.leaflet-container')).not.toBeNull()
  if (order === 'last') server.respond('/building', allBuildings)
  await expectOnlyBuilding(schoolText)
  expect(location(element, 'getCurrentNodeData')).toBe(navigation)
})

test("shows all buildings if the navigation's own can't be loaded", async () => {
  openNode(navigation)
  server.respond('/building', [withoutPosition, office])
  server.respond('/navigation/1/building/descendant', 500)
  await expectOnlyBuilding(officeText)
})

test.each([new PointerEvent('pointerdown', { bubbles: true }), new WheelEvent('wheel', { bubbles: true })])(
  "doesn't move to a node's buildings if the user has touched the map since choosing the node: $type",
  async input => {
    server.respond('/building', allBuildings)
    openNode(officeNode)
    await infoBoxShows(officeText)
    openNode(navigation)
    element.querySelector('.leaflet-container')!.dispatchEvent(input)
    server.respond('/navigation/1/building/descendant', [school])
    await nextTask()
    await expectOnlyBuilding(officeText)
    openNode(schoolNode)
    await infoBoxShows(schoolText)
  },
)

test('shows one failure message for the map and the list, whose button loads everything that is missing', async () => {
  const labels = () => [...element.querySelectorAll('[data-role=gridViewItem]')].map(item => item.textContent)
  const failures = () => element.querySelectorAll('.loadFailure')
  server.responses['/navigation/1/building/root'] = 500
  server.responses['/navigation/1/folder/root'] = [{ id: 5, name: 'North' }]
  server.respond('/building', 500)
  openNode(navigation)
  server.respond('/building', 500)
  server.respond('/navigation/1/building/descendant', 500)
  await expect.poll(labels).toEqual(['..', 'North'])
  await expect.poll(() => failures().length).toBe(1)

  server.responses['/navigation/1/building/root'] = [school]
  const retryButton = failures()[0]!.querySelector<HTMLElement>('[data-role=input]')!
  retryButton.click()
  expect([failures().length, labels()]).toEqual([0, ['..', 'North']])
  server.respond('/building', allBuildings)
  server.respond('/navigation/1/building/descendant', [school])
  await expect.poll(labels).toEqual(['..', 'North', 'School (B7)'])
  await expectOnlyBuilding(schoolText)
  expect(failures()).toHaveLength(0)
})

test("doesn't repeat failed requests for a node when the user has opened another one", async () => {
  server.respond('/building', allBuildings)
  server.responses['/navigation/1/building/root'] = { gateway: 'no list' }
  openNode(navigation)
  server.respond('/navigation/1/building/descendant', 500)
  const listHasLoaded = () => element.querySelector('[data-role=gridViewItem]') !== null
  await expect.poll(listHasLoaded).toBe(true)
  expect(element.querySelector('.loadFailure')).not.toBeNull()
  const earlierRequestCount = server.requests.length
  openNode(officeNode)
  await infoBoxShows(officeText)
  expect(element.querySelector('.loadFailure')).toBeNull()
  const newRequests = server.requests.slice(earlierRequestCount)
  expect(newRequests.filter(request => request.startsWith('/navigation'))).toEqual([])
})

test("shows in the info box that a building's floors couldn't be loaded, with a button to retry", async () => {
  server.respond('/building', allBuildings)
  server.responses['/building/8/floor'] = 500
  openNode(officeNode)
  await expect.poll(() => element.querySelector('.placeBox .loadFailure')).not.toBeNull()
  server.responses['/building/8/floor'] = [{ id: 80, name: 'Ground floor' }]
  element.querySelector<HTMLElement>('.placeBox .loadFailure [data-role=input]')!.click()
  await infoBoxShows('Office floors:Ground floor')
})

test('adds no markers for buildings without a valid position, but for all others', async () => {
  const invalidPositions = [{ x: null, y: null }, {}, { x: 500, y: 900 }, { x: '', y: ' ' }]
  const lostBuildings = invalidPositions.map((geoLocation, index) => ({ id: 20 + index, name: 'Lost', geoLocation }))
  openNode(navigation)
  server.respond('/navigation/1/building/descendant', [])
  server.respond('/building', [...lostBuildings, { ...office, geoLocation: { x: '59.9', y: '10.7' } }])
  await expectOnlyBuilding(officeText)
})

test('shows the buildings in and below a folder if its child folders have no positions', async () => {
  server.responses['/navigationfolder/5/parent'] = { id: 4, name: 'Upper' }
  server.responses['/navigationfolder/5/child'] = [{ id: 6, name: 'East' }]
  server.responses['/navigationfolder/5/building'] = [withoutPosition]
  server.responses['/navigationfolder/6/child'] = [{ id: 5, name: 'Its own ancestor' }]
  server.responses['/navigationfolder/6/building'] = [office]
  server.respond('/building', allBuildings)
  openNode({ nodeTypeId: 'navigationFolder', navigationId: 1, nodeId: 5 })
  await expectOnlyBuilding(officeText)
})

test("moves to a folder's child folders if they have positions, and names the building under the mouse", async () => {
  server.responses['/navigationfolder/5/parent'] = { id: 4, name: 'Upper' }
  server.responses['/navigationfolder/5/child'] = [{ id: 6, name: 'East', geoLocation: office.geoLocation }]
  server.responses['/navigationfolder/5/building'] = [school]
  server.respond('/building', allBuildings)
  openNode({ nodeTypeId: 'navigationFolder', navigationId: 1, nodeId: 5 })
  await expectOnlyBuilding(officeText)
  dispatchInMiddle('mousemove')
  expect(element.querySelector<HTMLElement>('.leaflet-container')!.title).toBe('Office')
})

test("offers to retry if the buildings of a subfolder can't be loaded, and shows the others meanwhile", async () => {
  server.responses['/navigationfolder/5/parent'] = { id: 4, name: 'Upper' }
  server.responses['/navigationfolder/5/child'] = [{ id: 6, name: 'East' }]
  server.responses['/navigationfolder/5/building'] = [office]
  server.responses['/navigationfolder/6/child'] = []
  server.responses['/navigationfolder/6/building'] = 500
  server.respond('/building', allBuildings)
  openNode({ nodeTypeId: 'navigationFolder', navigationId: 1, nodeId: 5 })
  await expectOnlyBuilding(officeText)
  await expect.poll(() => element.querySelector('.loadFailure')).not.toBeNull()
})

test.each([
  ['move the map', '/building/7', school, 1],
  // The list sends the same request for the floors.
  ['fill the info box', '/building/7/floor?orderBy=name', [{ id: 70, name: 'Floor 1' }], 2],
])("late responses for the previous building don't %s", async (_effect, request, response, requestCount) => {
  const path = request.split('?')[0]!
  delete server.responses[path]
  server.respond('/building', allBuildings)
  openNode(officeNode)
  await infoBoxShows(officeText)
  openNode(schoolNode)
  await expect.poll(() => server.requests.filter(sentRequest => sentRequest === request)).toHaveLength(requestCount)
  openNode(officeNode)
  await infoBoxShows(officeText)
  server.respond(path, response)
  await nextTask()
  expect(infoBoxText()).toBe(officeText)
  await expectOnlyBuilding(officeText)
})

test("shows the device's position, and follows it until the map is removed", async () => {
  const positionWithAccuracy = (accuracy: number) =>
    ({ coords: { latitude: 59.9, longitude: 10.7, accuracy } }) as GeolocationPosition
  const { geolocation } = navigator
  const clearWatch = vi.spyOn(geolocation, 'clearWatch')
  let onNewPosition: PositionCallback = () => {}
  vi.spyOn(geolocation, 'getCurrentPosition').mockImplementation(callback => callback(positionWithAccuracy(50)))
  vi.spyOn(geolocation, 'watchPosition').mockImplementation(callback => {
    onNewPosition = callback
    return 3
  })
  document.body.append(element.cloneNode())
  const secondElement = document.body.lastElementChild as HTMLElement
  location(secondElement)
  location(secondElement, 'setCurrentNodeData', officeNode)
  const circleWidth = () => secondElement.querySelector('path')!.getBoundingClientRect().width
  await expect.poll(circleWidth).toBeGreaterThan(0)
  const initialWidth = circleWidth()
  onNewPosition(positionWithAccuracy(100))
  expect(circleWidth()).toBeGreaterThan(1.5 * initialWidth)
  location(secondElement, 'destroy')
  expect(clearWatch).toHaveBeenCalledWith(3)
})
