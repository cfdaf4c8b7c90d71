import { beforeEach, expect, test } from 'vitest'
import '../components/theme.css'
import './location.css'
import { type FakeServer, startFakeServer } from '../../test/fakeServer.ts'
import { listen } from '../core/events.ts'
import { locationList } from './locationList.ts'
import type { NodeData } from './nodeData.ts'

let container: HTMLElement
let list: HTMLElement
let server: FakeServer
/** The events that the list has raised: their kind, their node, and the number of items at that time. */
let raisedEvents: unknown[]

beforeEach(() => {
  document.body.innerHTML = '<div data-role="location"><div data-role="locationList"></div></div>'
  container = document.body.firstElementChild as HTMLElement
  list = container.firstElementChild as HTMLElement
  server = startFakeServer()
  locationList(list)
  raisedEvents = []
  listen(container, 'locationUpdated', ({ detail }) => {
    expect(locationList(list, 'getCurrentNodeData')).toBe(detail.nodeData)
    raisedEvents.push(['updated', detail.nodeData, items().length])
  })
  listen(container, 'locationChanged', ({ detail }) => raisedEvents.push(['changed', detail.nodeData]))
})

const items = () => [...list.querySelectorAll<HTMLElement>('[data-role=gridViewItem]')]
const labelsInColumn = (number: 1 | 2) =>
  [...list.querySelectorAll(`.column${number} > *`)].map(item => item.textContent)
const openNode = (node?: NodeData) => locationList(list, 'setCurrentNodeData', node)
const isLoading = () => list.querySelector('.nodes')!.classList.contains('noDisplay')
const finishesLoading = () => expect.poll(isLoading).toBe(false)

const navigation: NodeData = { nodeTypeId: 'navigation', navigationId: 1, nodeId: 1 }
const folder: NodeData = { nodeTypeId: 'navigationFolder', navigationId: 1, nodeId: 5 }
const building: NodeData = { nodeTypeId: 'building', navigationId: 1, nodeId: 7 }
const floor: NodeData = { nodeTypeId: 'floor', navigationId: 1, nodeId: 9 }

/** Returns records with these names, whose ids begin with 100. */
const recordsNamed = (...names: string[]) => names.map((name, index) => ({ id: 100 + index, name }))

interface NodeCase {
  node: NodeData | undefined
  responses: Record<string, unknown>
  expectedRequests: string[]
  expectedColumns: [string[], string[]]
  /** The node to which the first item leads. */
  firstNode: NodeData | undefined
}

const folderResponses = {
  '/navigationfolder/5/child': recordsNamed('East'),
  '/navigationfolder/5/building': [{ id: 7, name: 'B1', popularName: 'School' }],
}
const folderRequests = [
  '/navigationfolder/5/child?orderBy=name&navigationId=1',
  '/navigationfolder/5/building?navigationId=1&orderBy=name',
]

test.each<[string, NodeCase]>([
  [
    'the root',
    {
      node: undefined,
      responses: { '/navigation': recordsNamed('By town', 'By use', 'Empty') },
      expectedRequests: ['/navigation?orderBy=name'],
      expectedColumns: [['By town', 'By use'], ['Empty']],
      firstNode: { nodeTypeId: 'navigation', navigationId: 100, nodeId: 100 },
    },
  ],
  [
    'a navigation',
    {
      node: navigation,
      responses: {
        '/navigation/1/folder/root': recordsNamed('North', 'South'),
        '/navigation/1/building/root': recordsNamed('Tower'),
      },
      expectedRequests: ['/navigation/1/folder/root?orderBy=name', '/navigation/1/building/root?orderBy=name'],
      expectedColumns: [
        ['..', 'North'],
        ['South', 'Tower'],
      ],
      firstNode: undefined,
    },
  ],
  [
    'a folder in a folder',
    {
      node: folder,
      responses: { '/navigationfolder/5/parent': { id: 4, name: 'Upper' }, ...folderResponses },
      expectedRequests: ['/navigationfolder/5/parent?navigationId=1', ...folderRequests],
      expectedColumns: [['..', 'East'], ['School (B1)']],
      firstNode: { nodeTypeId: 'navigationFolder', navigationId: 1, nodeId: 4 },
    },
  ],
  [
    'a folder at the top of its navigation',
    {
      node: folder,
      responses: {
        '/navigationfolder/5/parent': undefined,
        '/navigation/1': { id: 1, name: 'By town' },
        ...folderResponses,
      },
      expectedRequests: ['/navigationfolder/5/parent?navigationId=1', '/navigation/1', ...folderRequests],
      expectedColumns: [['..', 'East'], ['School (B1)']],
      firstNode: navigation,
    },
  ],
  [
    'a building in a folder',
    {
      node: building,
      responses: {
        '/building/7/node/parent': { value: { id: 5, name: 'North', treeLevel: null } },
        '/building/7/floor': recordsNamed('Floor 1'),
      },
      expectedRequests: ['/building/7/node/parent?navigationId=1', '/building/7/floor?orderBy=name'],
      expectedColumns: [['..'], ['Floor 1']],
      firstNode: folder,
    },
  ],
  [
    'a building directly in its navigation',
    {
      node: { ...building, navigationId: null },
      responses: { '/building/7/node/parent': { value: { id: 1, name: 'By town' } }, '/building/7/floor': [] },
      expectedRequests: ['/building/7/node/parent?navigationId=', '/building/7/floor?orderBy=name'],
      expectedColumns: [['..'], []],
      firstNode: navigation,
    },
  ],
  [
    "a building in no navigation, whose floors can't be loaded",
    {
      node: building,
      responses: { '/building/7/node/parent': { value: null }, '/building/7/floor': 500 },
      expectedRequests: ['/building/7/node/parent?navigationId=1', '/building/7/floor?orderBy=name'],
      expectedColumns: [['..'], []],
      firstNode: undefined,
    },
  ],
  [
    "a folder whose parent can't be loaded",
    {
      node: folder,
      responses: { '/navigationfolder/5/parent': 500, ...folderResponses },
      expectedRequests: ['/navigationfolder/5/parent?navigationId=1', ...folderRequests],
      expectedColumns: [['East'], ['School (B1)']],
      firstNode: { nodeTypeId: 'navigationFolder', navigationId: 1, nodeId: 100 },
    },
  ],
])('shows links to the parent and the children of %s', async (_name, nodeCase) => {
  server.responses = nodeCase.responses
  openNode(nodeCase.node)
  expect(isLoading()).toBe(true)
  await finishesLoading()
  expect(server.requests).toEqual(nodeCase.expectedRequests)
  expect([labelsInColumn(1), labelsInColumn(2)]).toEqual(nodeCase.expectedColumns)
  items()[0]!.click()
  expect(locationList(list, 'getCurrentNodeData')).toEqual(nodeCase.firstNode)
})

test('raises an event before it removes the items, but only if the node has changed', async () => {
  server.responses = { '/navigation/1/folder/root': [], '/navigation/1/building/root': [], '/navigation': [] }
  openNode(navigation)
  const sameNavigation = { nodeTypeId: 'navigation', navigationId: '1' as unknown as number, nodeId: 1 } as const
  openNode(sameNavigation)
  await finishesLoading()
  items()[0]!.click()
  openNode()
  openNode(building)
  openNode({ ...building, navigationId: 2 })
  expect(raisedEvents).toEqual([
    ['updated', navigation, 0],
    ['updated', undefined, 1],
    ['changed', { nodeTypeId: null }],
    ['updated', undefined, 0],
    ['updated', building, 0],
    ['updated', { ...building, navigationId: 2 }, 0],
  ])
})

test('ignores the responses for a previous node', async () => {
  server.responses = { '/building/7/node/parent': { value: null }, '/building/7/floor': recordsNamed('Floor 1') }
  openNode(navigation)
  openNode(building)
  await finishesLoading()
  server.respond('/navigation/1/folder/root', recordsNamed('North'))
  await expect.poll(() => server.requests).toContain('/navigation/1/building/root?orderBy=name')
  server.respond('/navigation/1/building/root', recordsNamed('Tower'))
  await new Promise(resolve => setTimeout(resolve))
  expect(labelsInColumn(2)).toEqual(['Floor 1'])
})

test('shows the node that a listener of the event has set', async () => {
  server.responses = { '/building/7/node/parent': { value: null }, '/building/7/floor': recordsNamed('Floor 1') }
  listen(container, 'locationUpdated', ({ detail }) => {
    if (detail.nodeData === navigation) openNode(building)
  })
  openNode(navigation)
  await finishesLoading()
  expect(labelsInColumn(2)).toEqual(['Floor 1'])
  expect(server.requests).not.toContain('/navigation/1/folder/root?orderBy=name')
})

test('keeps the focus in the list when the focused item is removed', async () => {
  server.responses = { '/navigation': recordsNamed('By town') }
  openNode()
  await finishesLoading()
  items()[0]!.focus()
  items()[0]!.click()
  expect(document.activeElement).toBe(list)
})

test('shows only the spinner at a floor, and requests nothing', async () => {
  openNode(floor)
  await new Promise(resolve => setTimeout(resolve))
  expect([isLoading(), server.requests]).toEqual([true, []])
})
