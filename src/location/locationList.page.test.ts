import { beforeEach, expect, test } from 'vitest'
import '../components/theme.css'
import './location.css'
import { type FakeServer, fakeServer } from '../../test/fakeServer.ts'
import { listen } from '../core/events.ts'
import { locationList } from './locationList.ts'
import type { NodeData } from './nodeData.ts'

let container: HTMLElement
let list: HTMLElement
let server: FakeServer
let heard: unknown[]

beforeEach(() => {
  document.body.innerHTML = '<div data-role="location"><div data-role="locationList"></div></div>'
  container = document.body.firstElementChild as HTMLElement
  list = container.firstElementChild as HTMLElement
  server = fakeServer()
  locationList(list)
  heard = []
  listen(container, 'locationUpdated', ({ detail }) => {
    expect(locationList(list, 'getCurrentNodeData')).toBe(detail.nodeData)
    heard.push(['updated', detail.nodeData, items().length])
  })
  listen(container, 'locationChanged', ({ detail }) => heard.push(['changed', detail.nodeData]))
})

const items = () => [...list.querySelectorAll<HTMLElement>('[data-role=gridViewItem]')]
const column = (number: 1 | 2) => [...list.querySelectorAll(`.column${number} > *`)].map(item => item.textContent)
const go = (node?: NodeData) => locationList(list, 'setCurrentNodeData', node)
const isLoading = () => list.querySelector('.nodes')!.classList.contains('noDisplay')
const filled = () => expect.poll(isLoading).toBe(false)

const navigation: NodeData = { nodeTypeId: 'navigation', navigationId: 1, nodeId: 1 }
const folder: NodeData = { nodeTypeId: 'navigationFolder', navigationId: 1, nodeId: 5 }
const building: NodeData = { nodeTypeId: 'building', navigationId: 1, nodeId: 7 }
const floor: NodeData = { nodeTypeId: 'floor', navigationId: 1, nodeId: 9 }

const named = (...names: string[]) => names.map((name, index) => ({ id: 100 + index, name }))

interface Place {
  node: NodeData | undefined
  answers: Record<string, unknown>
  asked: string[]
  columns: [string[], string[]]
  /** Where the first item leads. */
  first: NodeData | undefined
}

const inFolder = {
  '/navigationfolder/5/child': named('East'),
  '/navigationfolder/5/building': [{ id: 7, name: 'B1', popularName: 'School' }],
}
const askedInFolder = [
  '/navigationfolder/5/child?orderBy=name&navigationId=1',
  '/navigationfolder/5/building?navigationId=1&orderBy=name',
]

test.each<[string, Place]>([
  [
    'the root',
    {
      node: undefined,
      answers: { '/navigation': named('By town', 'By use', 'Empty') },
      asked: ['/navigation?orderBy=name'],
      columns: [['By town', 'By use'], ['Empty']],
      first: { nodeTypeId: 'navigation', navigationId: 100, nodeId: 100 },
    },
  ],
  [
    'a navigation',
    {
      node: navigation,
      answers: { '/navigation/1/folder/root': named('North', 'South'), '/navigation/1/building/root': named('Tower') },
      asked: ['/navigation/1/folder/root?orderBy=name', '/navigation/1/building/root?orderBy=name'],
      columns: [
        ['..', 'North'],
        ['South', 'Tower'],
      ],
      first: undefined,
    },
  ],
  [
    'a folder in a folder',
    {
      node: folder,
      answers: { '/navigationfolder/5/parent': { id: 4, name: 'Upper' }, ...inFolder },
      asked: ['/navigationfolder/5/parent?navigationId=1', ...askedInFolder],
      columns: [['..', 'East'], ['School (B1)']],
      first: { nodeTypeId: 'navigationFolder', navigationId: 1, nodeId: 4 },
    },
  ],
  [
    'a folder at the top of its navigation',
    {
      node: folder,
      answers: { '/navigationfolder/5/parent': undefined, '/navigation/1': { id: 1, name: 'By town' }, ...inFolder },
      asked: ['/navigationfolder/5/parent?navigationId=1', '/navigation/1', ...askedInFolder],
      columns: [['..', 'East'], ['School (B1)']],
      first: navigation,
    },
  ],
  [
    'a building in a folder',
    {
      node: building,
      answers: {
        '/building/7/node/parent': { value: { id: 5, name: 'North', treeLevel: null } },
        '/building/7/floor': named('Floor 1'),
      },
      asked: ['/building/7/node/parent?navigationId=1', '/building/7/floor?orderBy=name'],
      columns: [['..'], ['Floor 1']],
      first: folder,
    },
  ],
  [
    'a building directly in its navigation',
    {
      node: { ...building, navigationId: null },
      answers: { '/building/7/node/parent': { value: { id: 1, name: 'By town' } }, '/building/7/floor': [] },
      asked: ['/building/7/node/parent?navigationId=', '/building/7/floor?orderBy=name'],
      columns: [['..'], []],
      first: navigation,
    },
  ],
  [
    'a building in no navigation, whose floors fail',
    {
      node: building,
      answers: { '/building/7/node/parent': { value: null }, '/building/7/floor': 500 },
      asked: ['/building/7/node/parent?navigationId=1', '/building/7/floor?orderBy=name'],
      columns: [['..'], []],
      first: undefined,
    },
  ],
  [
    'a folder whose parent fails',
    {
      node: folder,
      answers: { '/navigationfolder/5/parent': 500, ...inFolder },
      asked: ['/navigationfolder/5/parent?navigationId=1', ...askedInFolder],
      columns: [['East'], ['School (B1)']],
      first: { nodeTypeId: 'navigationFolder', navigationId: 1, nodeId: 100 },
    },
  ],
])('%s offers the way up and what lies below', async (_name, { node, answers, asked, columns, first }) => {
  server.answers = answers
  go(node)
  expect(isLoading()).toBe(true)
  await filled()
  expect(server.asked).toEqual(asked)
  expect([column(1), column(2)]).toEqual(columns)
  items()[0]!.click()
  expect(locationList(list, 'getCurrentNodeData')).toEqual(first)
})

test('a change is told before the list is emptied, and only when it is one', async () => {
  server.answers = { '/navigation/1/folder/root': [], '/navigation/1/building/root': [], '/navigation': [] }
  go(navigation)
  go({ nodeTypeId: 'navigation', navigationId: '1' as unknown as number, nodeId: 1 })
  await filled()
  items()[0]!.click()
  go()
  go(building)
  go({ ...building, navigationId: 2 })
  expect(heard).toEqual([
    ['updated', navigation, 0],
    ['updated', undefined, 1],
    ['changed', { nodeTypeId: null }],
    ['updated', undefined, 0],
    ['updated', building, 0],
    ['updated', { ...building, navigationId: 2 }, 0],
  ])
})

test('a slow answer never shows the wrong place', async () => {
  server.answers = { '/building/7/node/parent': { value: null }, '/building/7/floor': named('Floor 1') }
  go(navigation)
  go(building)
  await filled()
  server.answer('/navigation/1/folder/root', named('North'))
  await expect.poll(() => server.asked).toContain('/navigation/1/building/root?orderBy=name')
  server.answer('/navigation/1/building/root', named('Tower'))
  await new Promise(resolve => setTimeout(resolve))
  expect(column(2)).toEqual(['Floor 1'])
})

test('a listener that moves the user on has the last word', async () => {
  server.answers = { '/building/7/node/parent': { value: null }, '/building/7/floor': named('Floor 1') }
  listen(container, 'locationUpdated', ({ detail }) => {
    if (detail.nodeData === navigation) go(building)
  })
  go(navigation)
  await filled()
  expect(column(2)).toEqual(['Floor 1'])
  expect(server.asked).not.toContain('/navigation/1/folder/root?orderBy=name')
})

test('whoever presses an item by keyboard stays in the list', async () => {
  server.answers = { '/navigation': named('By town') }
  go()
  await filled()
  items()[0]!.focus()
  items()[0]!.click()
  expect(document.activeElement).toBe(list)
})

test('at a floor the list keeps loading', async () => {
  go(floor)
  await new Promise(resolve => setTimeout(resolve))
  expect([isLoading(), server.asked]).toEqual([true, []])
})
