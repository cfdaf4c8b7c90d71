import { beforeEach, expect, test, vi } from 'vitest'
import '../../components/theme.css'
import { type FakeServer, startFakeServer } from '../../../test/fakeServer.ts'
import { listen } from '../../core/events.ts'
import type { NodeData, SelectionData } from '../nodeData.ts'
import { nodePath, organisationPath, personPath } from './entityPaths.ts'
import { locationPath } from './locationPath.ts'
import { locationPathItem } from './locationPathItem.ts'

let strip: HTMLElement
let server: FakeServer
/** The labels of the items that have raised `itemClick`. */
let clickedLabels: string[]

beforeEach(() => {
  document.body.innerHTML = `
    <div style="position: relative; width: 300px; height: 48px"><div data-role="locationPath"></div></div>`
  strip = document.querySelector<HTMLElement>('[data-role=locationPath]')!
  locationPath(strip)
  server = startFakeServer()
  clickedLabels = []
  listen(strip, 'itemClick', (_event, item) => clickedLabels.push(item.textContent))
})

const items = () => [...strip.querySelectorAll<HTMLElement>('[data-role=locationPathItem]')]
const labels = () => items().map(item => item.textContent)
const offset = () => Math.round(items()[0]!.getBoundingClientRect().left - strip.getBoundingClientRect().left)

const building: NodeData = { nodeTypeId: 'building', navigationId: 1, nodeId: 7 }
const folder: NodeData = { nodeTypeId: 'navigationFolder', navigationId: 1, nodeId: 5 }

const buildingRequest = '/building/7/node/ascendant/info'
const folderRequest = '/navigationfolder/5/ascendant/info'
const buildingResponse = [{ id: 7, name: 'Building' }]
const folderResponse = [{ id: 5, name: 'Folder', treeLevel: 1 }]

/** Shows a path that is wider than the strip, from the navigation down to a building. */
function showWidePath() {
  nodePath(strip, 'update', building)
  server.respond(buildingRequest, [
    { id: 4, name: 'Head office', treeLevel: null },
    { id: 3, name: 'Fjordvik', treeLevel: null },
    { id: 2, name: 'North shore', treeLevel: null },
    { id: 1, name: 'Navigation' },
  ])
}

async function showWidePathToItsEnd() {
  showWidePath()
  const rightEdgeOf = (element: Element) => element.getBoundingClientRect().right
  await expect.poll(() => rightEdgeOf(strip) - rightEdgeOf(items().at(-1)!)).toBeCloseTo(0, 0)
}

/** Presses an item, moves the pointer by these horizontal distances, and releases it. */
function pressAndMove(pointerType: 'mouse' | 'touch', item: HTMLElement, ...distances: number[]) {
  const send = (type: string, clientX: number) =>
    item.dispatchEvent(new PointerEvent(type, { pointerType, clientX, buttons: 1, bubbles: true, isPrimary: true }))
  let x = 150
  send('pointerdown', x)
  for (const distance of distances) {
    x += distance
    send('pointermove', x)
  }
  send('pointerup', x)
  item.dispatchEvent(new MouseEvent('click', { bubbles: true, detail: 1 }))
}

test('shows the end of a wide path, and slides back if it is dragged beyond its start', async () => {
  await showWidePathToItsEnd()
  expect(offset()).toBeLessThan(0)
  const expectedOffset = offset() + 40
  pressAndMove('touch', items()[2]!, 25, 15)
  expect(offset()).toBe(expectedOffset)
  pressAndMove('touch', items()[2]!, 500)
  expect(offset()).toBeGreaterThan(0)
  await expect.poll(offset).toBe(0)
  expect(clickedLabels).toEqual([])
})

test('counts small movements of a finger as a tap, but any movement of a mouse as a drag', async () => {
  await showWidePathToItsEnd()
  pressAndMove('touch', items()[1]!, 0.4, 6, -3)
  pressAndMove('touch', items()[2]!, 20, -20)
  pressAndMove('mouse', items()[2]!, 1, -1)
  items()[0]!.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter' }))
  expect(clickedLabels).toEqual(['North shore', 'Navigation'])
})

test('shows the end of a path that was filled while its header was outside the document', async () => {
  const header = strip.parentElement!
  header.remove()
  showWidePath()
  document.body.append(header)
  await expect.poll(offset).toBeLessThan(0)
})

const floorAndAscendants = [
  { id: 30, name: 'Floor 2' },
  { id: 20, name: 'School', treeLevel: 3 },
  { id: 10, name: 'Upper', treeLevel: null },
  { id: 9, name: 'Lower', treeLevel: 0 },
  { id: 1, name: 'By town' },
]
const floorPath = ['navigation 1', 'navigationFolder 9', 'navigationFolder 10', 'building 20', 'floor 30']

test.each<[node: NodeData | SelectionData, request: string, response: unknown, expectedPath: string[]]>([
  [
    { nodeTypeId: 'navigation', navigationId: 1, nodeId: 1 },
    '/navigation/1',
    { id: 1, name: 'By town' },
    ['navigation 1'],
  ],
  [
    folder,
    '/navigationfolder/5/ascendant/info?includeSelf=true&navigationId=1',
    [
      { id: 5, name: 'Top', treeLevel: 0 },
      { id: 1, name: 'By town' },
    ],
    ['navigation 1', 'navigationFolder 5'],
  ],
  [
    { nodeTypeId: 'floor', navigationId: null, nodeId: 30 },
    '/floor/30/node/ascendant?includeSelf=true&navigationId=',
    floorAndAscendants,
    floorPath,
  ],
  [
    { nodeTypeId: 'floor', navigationId: 1, nodeId: 30 },
    '/floor/30/node/ascendant?includeSelf=true&navigationId=1',
    floorAndAscendants.map(node => (node.id === 20 || node.id === 10 ? null : node)),
    ['navigation 1', 'navigationFolder 9', 'floor 30'],
  ],
  [
    { nodeTypeId: 'workspace', navigationId: 1, nodeId: [40, 41] },
    '/workspace/40/node/ascendant?includeSelf=true&navigationId=1',
    [{ id: 40, name: 'Office' }, ...floorAndAscendants],
    [...floorPath, 'workspace -2'],
  ],
])('shows the path of %j', (node, request, response, expectedPath) => {
  const onComplete = vi.fn(() => expect(items()).toHaveLength(expectedPath.length))
  nodePath(strip, 'update', node, onComplete)
  expect(server.requests).toEqual([request])
  server.respond(request.split('?')[0]!, response)
  expect(onComplete).toHaveBeenCalledOnce()
  const entities = items().map(item => locationPathItem(item, 'getEntity')!)
  expect(entities.map(({ nodeTypeId, nodeId }) => `${nodeTypeId} ${nodeId}`)).toEqual(expectedPath)
  if (node.nodeTypeId === 'workspace') expect(labels().at(-1)).toBe('(Many)')
})

test("ignores an onComplete that isn't a function", () => {
  nodePath(strip, 'update', building, 'done' as never)
  server.respond(buildingRequest, buildingResponse)
  expect(labels()).toEqual(['Building'])
  nodePath(strip, 'update', undefined, 'done' as never)
  expect(labels()).toEqual([])
})

test('shows only the latest path, but calls onComplete for each update', () => {
  const onComplete = vi.fn()
  nodePath(strip, 'update', building, onComplete)
  nodePath(strip, 'update', folder, onComplete)
  server.respond(folderRequest, folderResponse)
  server.respond(buildingRequest, buildingResponse)
  expect(labels()).toEqual(['Folder'])
  expect(onComplete).toHaveBeenCalledTimes(2)

  nodePath(strip, 'update', building)
  nodePath(strip, 'update', undefined, onComplete)
  expect(onComplete).toHaveBeenCalledTimes(3)
  server.respond(buildingRequest, buildingResponse)
  expect(locationPath(strip, 'hasItems')).toBe(false)
})

test.each([
  ['has no content', undefined],
  ['fails', 500],
])('empties the path if the response %s, and loads it again with readMissing', (_outcome, response) => {
  nodePath(strip, 'update', folder)
  server.respond(folderRequest, folderResponse)
  const onComplete = vi.fn()
  nodePath(strip, 'update', building, onComplete)
  server.respond(buildingRequest, response)
  expect(labels()).toEqual([])
  expect(onComplete).toHaveBeenCalledOnce()
  locationPath(strip, 'readMissing')
  server.respond(buildingRequest, buildingResponse)
  expect(labels()).toEqual(['Building'])
  expect(onComplete).toHaveBeenCalledTimes(2)
})

test('keeps the path if a second request for the same node fails, and if a component is selected', () => {
  nodePath(strip, 'update', folder)
  server.respond(folderRequest, [{ id: 5, name: null, treeLevel: 1 }])
  nodePath(strip, 'update', folder)
  server.respond(folderRequest, 500)
  expect(labels()).toEqual(['(unset)'])
  const onComplete = vi.fn()
  nodePath(strip, 'update', { nodeTypeId: 'component', navigationId: 1, nodeId: [3] }, onComplete)
  expect(labels()).toEqual(['(unset)'])
  expect(onComplete).not.toHaveBeenCalled()
})

test("keeps the items that an organisation's path shares with the previous one", () => {
  /** Shows the path of the first organisation, whose ascendants are the others, and returns its items. */
  const showPath = (...ids: number[]) => {
    organisationPath(strip, 'update', ids[0])
    const organisations = ids.map(id => ({ id, name: `${id}` }))
    server.respond(`/organisation/${ids[0]}/ascendant`, organisations)
    return items()
  }
  const childPath = showPath(3, 2, 1)
  expect(labels()).toEqual(['1', '2', '3'])
  expect(showPath(2, 1)).toEqual(childPath.slice(0, 2))
  const pathInOtherBranch = showPath(5, 4, 1)
  expect(labels()).toEqual(['1', '4', '5'])
  expect(pathInOtherBranch[0]).toBe(childPath[0])
})

test("after a failure, doesn't show another person's name, and loads the person again with readMissing", () => {
  const ada = { id: 1, firstname: 'Ada', middlename: 'Maria', lastname: 'Lindqvist' }
  personPath(strip, 'update', 1)
  server.respond('/person/1', ada)
  expect(labels()).toEqual(['Ada Lindqvist'])
  personPath(strip, 'update', 1)
  server.respond('/person/1', 500)
  expect(labels()).toEqual(['Ada Lindqvist'])
  personPath(strip, 'update', null)
  personPath(strip, 'update', 2)
  server.respond('/person/2', 404)
  expect(labels()).toEqual([])
  locationPath(strip, 'readMissing')
  server.respond('/person/2', { id: 2, firstname: 'Bo', lastname: 'Ek' })
  expect(labels()).toEqual(['Bo Ek'])
  locationPath(strip, 'readMissing')
  expect(server.pendingRequests).toEqual([])
  personPath(strip, 'update', 1)
  server.respond('/person/1', ada)
  personPath(strip, 'update', 3)
  const noContent = undefined
  server.respond('/person/3', noContent)
  expect(labels()).toEqual([])
})
