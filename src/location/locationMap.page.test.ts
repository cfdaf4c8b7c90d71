import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import '../components/theme.css'
import { type FakeServer, fakeServer } from '../../test/fakeServer.ts'
import { hooks } from '../core/hooks.ts'
import { location } from './location.ts'
import type { NodeData } from './nodeData.ts'

let element: HTMLElement
let server: FakeServer

const school = { id: 7, name: 'B7', popularName: 'School', geoLocation: { x: 59.5, y: 5.5 } }
const office = { id: 8, name: 'Office', geoLocation: { x: 59.9, y: 10.7 } }
const nowhere = { id: 9, name: 'Nowhere', geoLocation: null }
const all = [nowhere, school, office]

const navigation: NodeData = { nodeTypeId: 'navigation', navigationId: 1, nodeId: 1 }
const atSchool: NodeData = { nodeTypeId: 'building', navigationId: 1, nodeId: 7 }
const atOffice: NodeData = { nodeTypeId: 'building', navigationId: 1, nodeId: 8 }

beforeEach(() => {
  document.body.innerHTML = '<div data-role="location">location</div>'
  element = document.body.firstElementChild as HTMLElement
  server = fakeServer({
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

const go = (node?: NodeData) => location(element, 'setCurrentNodeData', node)
const boxText = () => element.querySelector('.placeBox')?.textContent ?? null
const boxTells = (text: string) => expect.poll(boxText).toBe(text)

/** Taps the middle of the map, where the view's only building stands. */
function tapMiddle() {
  const map = element.querySelector('.leaflet-container')!
  const { left, top, width, height } = map.getBoundingClientRect()
  const at = { clientX: left + width / 2, clientY: top + height / 2 }
  map.dispatchEvent(new MouseEvent('click', { ...at, bubbles: true }))
}

/** The building in the middle of the map, by the box that a tap on its marker opens. */
async function expectInMiddle(text: string) {
  await expect
    .poll(() => {
      tapMiddle()
      return boxText()
    })
    .not.toBeNull()
  await boxTells(text)
}

const schoolBox = 'School (B7) floors:Floor 1'
const officeBox = 'Office floors:Ground floorTerrace (<b>Roof</b>)'

test('a building shows its floors, and a floor button opens the floor', async () => {
  const selectFloor = vi
    .spyOn(hooks, 'selectFloor')
    .mockImplementation(nodeId => go({ ...atOffice, nodeTypeId: 'floor', nodeId }))
  go(atOffice)
  server.answer('/building', all)
  await boxTells(officeBox)
  element.querySelectorAll<HTMLElement>('.mapInfoBox .button')[1]!.click()
  expect(selectFloor).toHaveBeenCalledExactlyOnceWith(81)
  expect(boxText()).toBeNull()
})

test('the box is seen whole, also when the phone is turned, and not under the buttons that zoom', async () => {
  go(atOffice)
  server.answer('/building', all)
  await boxTells(officeBox)
  const edges = (selector: string) => element.querySelector(selector)!.getBoundingClientRect()
  const areButtonsSeen = () =>
    element.querySelector('.leaflet-control-zoom')!.checkVisibility({ visibilityProperty: true })
  const placeOfBox = () => {
    const [map, box, buttons] = [edges('.leaflet-container'), edges('.placeBox'), edges('.leaflet-control-zoom')]
    if (box.left < map.left || box.right > map.right || box.top < map.top || box.bottom > map.bottom) return 'cut off'
    if (!areButtonsSeen()) return 'without buttons'
    if (box.left > buttons.right) return 'beside them'
    return box.top > buttons.bottom ? 'below them' : 'under them'
  }
  Object.assign(element.style, { right: 'auto', bottom: 'auto' })
  for (const [width, height, place] of [
    [360, 200, 'beside them'],
    [320, 200, 'without buttons'],
    [320, 300, 'below them'],
    [320, 200, 'without buttons'],
  ] as const) {
    // The list has the rest.
    Object.assign(element.style, { width: `${width}px`, height: `${height / 0.7}px` })
    await expect.poll(placeOfBox).toBe(place)
  }
  element.querySelector<HTMLElement>('.placeBox > .close')!.click()
  expect(areButtonsSeen()).toBe(true)
})

test('a box whose floors come late leaves the map where the user has dragged it', async () => {
  server.answer('/building', all)
  go(atOffice)
  await boxTells(officeBox)
  delete server.answers['/building/8/floor']
  tapMiddle()
  await expect.poll(() => server.waiting).toHaveLength(1)
  const map = element.querySelector('.leaflet-map-pane')!
  const place = () => map.getBoundingClientRect().x
  const pass = (time: number) => new Promise(resolve => setTimeout(resolve, time))
  const before = place()
  for (const [type, clientX] of Object.entries({ mousedown: 0, mousemove: 300, mouseup: 300 })) {
    // Whoever lets go at once throws the map.
    await pass(100)
    map.dispatchEvent(new MouseEvent(type, { clientX, bubbles: true }))
  }
  server.answer('/building/8/floor', [{ id: 80, name: 'Ground floor' }])
  await boxTells('Office floors:Ground floor')
  await pass(300)
  expect(place() - before).toBe(300)
})

test("the box's lower edge fades until its last floor is in sight", async () => {
  element.style.bottom = `${element.offsetHeight - 200}px`
  go(atOffice)
  server.answer('/building', all)
  await boxTells(officeBox)
  const box = element.querySelector('.mapInfoBox')!
  const fades = () => getComputedStyle(box).maskImage !== 'none'
  await expect.poll(fades).toBe(true)
  box.scrollTop = box.scrollHeight
  await expect.poll(fades).toBe(false)
})

test.each(['first', 'last'])("the view is the navigation's, also when all buildings come %s", async order => {
  go(navigation)
  if (order === 'first') server.answer('/building', all)
  server.answer('/navigation/1/building/descendant', [school])
  await expect.poll(() => element.querySelector('.leaflet-container')).not.toBeNull()
  if (order === 'last') server.answer('/building', all)
  await expectInMiddle(schoolBox)
  expect(location(element, 'getCurrentNodeData')).toBe(navigation)
})

test("when the navigation's buildings don't come, all others stay in view", async () => {
  go(navigation)
  server.answer('/building', [nowhere, office])
  server.answer('/navigation/1/building/descendant', 500)
  await expectInMiddle(officeBox)
})

test('places that come late leave the map to the user, who has turned it to something else since', async () => {
  server.answer('/building', all)
  go(atOffice)
  await boxTells(officeBox)
  go(navigation)
  element.querySelector('.leaflet-container')!.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }))
  server.answer('/navigation/1/building/descendant', [school])
  await new Promise(resolve => setTimeout(resolve))
  await expectInMiddle(officeBox)
  go(atSchool)
  await boxTells(schoolBox)
})

test('what the map or the list lacks is told below the list, until one tap has brought all of it', async () => {
  const list = () => [...element.querySelectorAll('[data-role=gridViewItem]')].map(item => item.textContent)
  const failures = () => element.querySelectorAll('.loadFailure')
  server.answers['/navigation/1/building/root'] = 500
  server.answers['/navigation/1/folder/root'] = [{ id: 5, name: 'North' }]
  server.answer('/building', 500)
  go(navigation)
  server.answer('/building', 500)
  server.answer('/navigation/1/building/descendant', 500)
  await expect.poll(list).toEqual(['..', 'North'])
  await expect.poll(() => failures().length).toBe(1)

  server.answers['/navigation/1/building/root'] = [school]
  const askAgain = failures()[0]!.querySelector<HTMLElement>('[data-role=input]')!
  askAgain.click()
  expect([failures().length, list()]).toEqual([0, ['..', 'North']])
  server.answer('/building', all)
  server.answer('/navigation/1/building/descendant', [school])
  await expect.poll(list).toEqual(['..', 'North', 'School (B7)'])
  await expectInMiddle(schoolBox)
  expect(failures()).toHaveLength(0)
})

test('what is missing at one place is not asked for at the next', async () => {
  server.answer('/building', all)
  server.answers['/navigation/1/building/root'] = { gateway: 'no list' }
  go(navigation)
  server.answer('/navigation/1/building/descendant', 500)
  // The list has had its answers too.
  await expect.poll(() => element.querySelector('[data-role=gridViewItem]')).not.toBeNull()
  expect(element.querySelector('.loadFailure')).not.toBeNull()
  const before = server.asked.length
  go(atOffice)
  await boxTells(officeBox)
  expect(element.querySelector('.loadFailure')).toBeNull()
  expect(server.asked.slice(before).filter(asked => asked.startsWith('/navigation'))).toEqual([])
})

test("a building's box tells that its floors could not be read, and asks again", async () => {
  server.answer('/building', all)
  server.answers['/building/8/floor'] = 500
  go(atOffice)
  await expect.poll(() => element.querySelector('.placeBox .loadFailure')).not.toBeNull()
  server.answers['/building/8/floor'] = [{ id: 80, name: 'Ground floor' }]
  element.querySelector<HTMLElement>('.placeBox .loadFailure [data-role=input]')!.click()
  await boxTells('Office floors:Ground floor')
})

test('a building without a place on earth has no marker, and keeps no other from having one', async () => {
  const odd = [{ x: null, y: null }, {}, { x: 500, y: 900 }, { x: '', y: ' ' }]
  const lost = odd.map((geoLocation, index) => ({ id: 20 + index, name: 'Lost', geoLocation }))
  go(navigation)
  server.answer('/navigation/1/building/descendant', [])
  server.answer('/building', [...lost, { ...office, geoLocation: { x: '59.9', y: '10.7' } }])
  await expectInMiddle(officeBox)
})

test('a folder without places of its own shows its buildings, and those of all folders in it', async () => {
  server.answers['/navigationfolder/5/parent'] = { id: 4, name: 'Upper' }
  server.answers['/navigationfolder/5/child'] = [{ id: 6, name: 'East' }]
  server.answers['/navigationfolder/5/building'] = [nowhere]
  server.answers['/navigationfolder/6/child'] = [{ id: 5, name: 'In a circle' }]
  server.answers['/navigationfolder/6/building'] = [office]
  server.answer('/building', all)
  go({ nodeTypeId: 'navigationFolder', navigationId: 1, nodeId: 5 })
  await expectInMiddle(officeBox)
})

test.each([
  ['moves the map away', '/building/7', school],
  // The list asks for the floors too.
  ["fills another building's box", '/building/7/floor?orderBy=name', [{ id: 70, name: 'Floor 1' }], 2],
])('no slow answer %s', async (_fault, request, answer, requests = 1) => {
  const path = request.split('?')[0]!
  delete server.answers[path]
  server.answer('/building', all)
  go(atOffice)
  await boxTells(officeBox)
  go(atSchool)
  await expect.poll(() => server.asked.filter(asked => asked === request)).toHaveLength(requests)
  go(atOffice)
  await boxTells(officeBox)
  server.answer(path, answer)
  await new Promise(resolve => setTimeout(resolve))
  expect(boxText()).toBe(officeBox)
  await expectInMiddle(officeBox)
})

test("the device's place is followed until the map is gone", async () => {
  const place = (accuracy: number) => ({ coords: { latitude: 59.9, longitude: 10.7, accuracy } }) as GeolocationPosition
  const device = navigator.geolocation
  const clearWatch = vi.spyOn(device, 'clearWatch')
  let move: PositionCallback = () => {}
  vi.spyOn(device, 'getCurrentPosition').mockImplementation(onPosition => onPosition(place(50)))
  vi.spyOn(device, 'watchPosition').mockImplementation(onPosition => {
    move = onPosition
    return 3
  })
  document.body.append(element.cloneNode())
  const other = document.body.lastElementChild as HTMLElement
  location(other)
  location(other, 'setCurrentNodeData', atOffice)
  const width = () => other.querySelector('path')!.getBoundingClientRect().width
  await expect.poll(width).toBeGreaterThan(0)
  const before = width()
  move(place(100))
  expect(width()).toBeGreaterThan(1.5 * before)
  location(other, 'destroy')
  expect(clearWatch).toHaveBeenCalledWith(3)
})
