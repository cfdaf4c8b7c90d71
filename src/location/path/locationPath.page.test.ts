import { beforeEach, expect, test, vi } from 'vitest'
import '../../components/theme.css'
import { type FakeServer, fakeServer } from '../../../test/fakeServer.ts'
import { listen } from '../../core/events.ts'
import type { NodeData, SelectionData } from '../nodeData.ts'
import { nodePath, organisationPath, personPath } from './entityPaths.ts'
import { locationPath } from './locationPath.ts'
import { locationPathItem } from './locationPathItem.ts'

let strip: HTMLElement
let server: FakeServer
let tapped: string[]

beforeEach(() => {
  document.body.innerHTML = `
    <div style="position: relative; width: 300px; height: 48px"><div data-role="locationPath"></div></div>`
  strip = document.querySelector<HTMLElement>('[data-role=locationPath]')!
  locationPath(strip)
  server = fakeServer()
  tapped = []
  listen(strip, 'itemClick', (_event, item) => tapped.push(item.textContent))
})

const items = () => [...strip.querySelectorAll<HTMLElement>('[data-role=locationPathItem]')]
const labels = () => items().map(item => item.textContent)
const offset = () => Math.round(items()[0]!.getBoundingClientRect().left - strip.getBoundingClientRect().left)

const building: NodeData = { nodeTypeId: 'building', navigationId: 1, nodeId: 7 }
const folder: NodeData = { nodeTypeId: 'navigationFolder', navigationId: 1, nodeId: 5 }

/** Shows a path of the given names, from the navigation down to a building. */
function showBuilding(...names: string[]) {
  nodePath(strip, 'update', building)
  const nodes = names.map((name, index) => ({ id: index + 1, name, ...(index > 0 && { treeLevel: null }) }))
  server.answer('/building/7/node/ascendant/info', nodes.reverse())
}

async function showLongPath() {
  showBuilding('Navigation', 'North shore', 'Fjordvik', 'Head office')
  const right = (element: Element) => element.getBoundingClientRect().right
  await expect.poll(() => right(strip) - right(items().at(-1)!)).toBeCloseTo(0, 0)
}

function press(pointerType: 'mouse' | 'touch', item: HTMLElement, ...ways: number[]) {
  const send = (type: string, clientX: number) =>
    item.dispatchEvent(new PointerEvent(type, { pointerType, clientX, buttons: 1, bubbles: true, isPrimary: true }))
  let x = 150
  send('pointerdown', x)
  for (const way of ways) {
    x += way
    send('pointermove', x)
  }
  send('pointerup', x)
  item.dispatchEvent(new MouseEvent('click', { bubbles: true, detail: 1 }))
}

test('the end of a long path is in view; dragged past its start it slides back to it, and opens nothing', async () => {
  await showLongPath()
  expect(offset()).toBeLessThan(0)
  const target = offset() + 40
  press('touch', items()[2]!, 25, 15)
  expect(offset()).toBe(target)
  press('touch', items()[2]!, 500)
  expect(offset()).toBeGreaterThan(0)
  await expect.poll(offset).toBe(0)
  expect(tapped).toEqual([])
})

test('a finger that rolls a little still taps; a mouse drags from the first pixel, even when it comes back', async () => {
  await showLongPath()
  press('touch', items()[1]!, 0.4, 6, -3)
  press('touch', items()[2]!, 20, -20)
  press('mouse', items()[2]!, 1, -1)
  items()[0]!.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter' }))
  expect(tapped).toEqual(['North shore', 'Navigation'])
})

test('a path that is filled outside the document shows its end once it is back', async () => {
  const header = strip.parentElement!
  header.remove()
  showBuilding('Navigation', 'North shore', 'Fjordvik', 'Head office')
  document.body.append(header)
  await expect.poll(offset).toBeLessThan(0)
})

const floorAscendants = [
  { id: 30, name: 'Floor 2' },
  { id: 20, name: 'School', treeLevel: 3 },
  { id: 10, name: 'Upper', treeLevel: null },
  { id: 9, name: 'Lower', treeLevel: 0 },
  { id: 1, name: 'By town' },
]
const floorPath = ['navigation 1', 'navigationFolder 9', 'navigationFolder 10', 'building 20', 'floor 30']

test.each<[NodeData | SelectionData, string, unknown, string[]]>([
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
    floorAscendants,
    floorPath,
  ],
  [
    { nodeTypeId: 'floor', navigationId: 1, nodeId: 30 },
    '/floor/30/node/ascendant?includeSelf=true&navigationId=1',
    floorAscendants.map(node => (node.id === 20 || node.id === 10 ? null : node)),
    ['navigation 1', 'navigationFolder 9', 'floor 30'],
  ],
  [
    { nodeTypeId: 'workspace', navigationId: 1, nodeId: [40, 41] },
    '/workspace/40/node/ascendant?includeSelf=true&navigationId=1',
    [{ id: 40, name: 'Office' }, ...floorAscendants],
    [...floorPath, 'workspace -2'],
  ],
])('the path of %j', (node, request, answer, entities) => {
  const onComplete = vi.fn(() => expect(items()).toHaveLength(entities.length))
  nodePath(strip, 'update', node, onComplete)
  expect(server.asked).toEqual([request])
  server.answer(request.split('?')[0]!, answer)
  expect(onComplete).toHaveBeenCalledOnce()
  const shown = items().map(item => locationPathItem(item, 'getEntity')!)
  expect(shown.map(({ nodeTypeId, nodeId }) => `${nodeTypeId} ${nodeId}`)).toEqual(entities)
  if (node.nodeTypeId === 'workspace') expect(labels().at(-1)).toBe('(Many)')
})

test('a completion that is no function is passed over', () => {
  nodePath(strip, 'update', building, 'done' as never)
  server.answer('/building/7/node/ascendant/info', [{ id: 7, name: 'Building' }])
  expect(labels()).toEqual(['Building'])
  nodePath(strip, 'update', undefined, 'done' as never)
  expect(labels()).toEqual([])
})

test('only the newest look-up fills the path, and each tells its end', () => {
  const onComplete = vi.fn()
  nodePath(strip, 'update', building, onComplete)
  nodePath(strip, 'update', folder, onComplete)
  server.answer('/navigationfolder/5/ascendant/info', [{ id: 5, name: 'Folder', treeLevel: 1 }])
  server.answer('/building/7/node/ascendant/info', [{ id: 7, name: 'Building' }])
  expect(labels()).toEqual(['Folder'])
  expect(onComplete).toHaveBeenCalledTimes(2)

  nodePath(strip, 'update', building, onComplete)
  const nothing = undefined
  server.answer('/building/7/node/ascendant/info', nothing)
  expect(labels()).toEqual([])
  locationPath(strip, 'readMissing')
  server.answer('/building/7/node/ascendant/info', [{ id: 7, name: 'Building' }])
  expect(labels()).toEqual(['Building'])
  nodePath(strip, 'update', folder)
  server.answer('/navigationfolder/5/ascendant/info', [{ id: 5, name: 'Folder', treeLevel: 1 }])
  nodePath(strip, 'update', building)
  server.answer('/building/7/node/ascendant/info', 500)
  expect(labels()).toEqual([])
  locationPath(strip, 'readMissing')
  server.answer('/building/7/node/ascendant/info', [{ id: 7, name: 'Building' }])
  expect(labels()).toEqual(['Building'])
  nodePath(strip, 'update', folder)
  server.answer('/navigationfolder/5/ascendant/info', [{ id: 5, name: null, treeLevel: 1 }])
  nodePath(strip, 'update', folder)
  server.answer('/navigationfolder/5/ascendant/info', 500)
  expect(labels()).toEqual(['(unset)'])
  nodePath(strip, 'update', { nodeTypeId: 'component', navigationId: 1, nodeId: [3] }, onComplete)
  expect(labels()).toEqual(['(unset)'])
  expect(onComplete).toHaveBeenCalledTimes(4)

  nodePath(strip, 'update', building)
  nodePath(strip, 'update', undefined, onComplete)
  expect(onComplete).toHaveBeenCalledTimes(5)
  server.answer('/building/7/node/ascendant/info', [{ id: 7, name: 'Building' }])
  expect(locationPath(strip, 'hasItems')).toBe(false)
})

test('an organisation keeps the items that it shares with the one before', () => {
  const show = (...ids: number[]) => {
    organisationPath(strip, 'update', ids[0])
    server.answer(
      `/organisation/${ids[0]}/ascendant`,
      ids.map(id => ({ id, name: `${id}` })),
    )
    return items()
  }
  const child = show(3, 2, 1)
  expect(labels()).toEqual(['1', '2', '3'])
  expect(show(2, 1)).toEqual(child.slice(0, 2))
  const otherBranch = show(5, 4, 1)
  expect(labels()).toEqual(['1', '4', '5'])
  expect(otherBranch[0]).toBe(child[0])
})

test("a failed look-up leaves no other person's name, keeps the one that was asked for, and is repeated", () => {
  const ada = { id: 1, firstname: 'Ada', middlename: 'Maria', lastname: 'Lindqvist' }
  personPath(strip, 'update', 1)
  server.answer('/person/1', ada)
  expect(labels()).toEqual(['Ada Lindqvist'])
  personPath(strip, 'update', 1)
  server.answer('/person/1', 500)
  expect(labels()).toEqual(['Ada Lindqvist'])
  personPath(strip, 'update', null)
  personPath(strip, 'update', 2)
  server.answer('/person/2', 404)
  expect(labels()).toEqual([])
  locationPath(strip, 'readMissing')
  server.answer('/person/2', { id: 2, firstname: 'Bo', lastname: 'Ek' })
  expect(labels()).toEqual(['Bo Ek'])
  locationPath(strip, 'readMissing')
  expect(server.waiting).toEqual([])
  personPath(strip, 'update', 1)
  server.answer('/person/1', ada)
  personPath(strip, 'update', 3)
  const nothing = undefined
  server.answer('/person/3', nothing)
  expect(labels()).toEqual([])
})
