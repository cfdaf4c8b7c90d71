import { beforeEach, expect, test, vi } from 'vitest'

// Before the imports, which read the page's version.
vi.hoisted(() => {
  document.documentElement.dataset['framework'] = '1.7'
})

import { type FakeServer, fakeServer } from '../../test/fakeServer.ts'
import { locationList } from './locationList.ts'
import type { NodeData, SelectionData } from './nodeData.ts'
import { loadNodePlaces } from './nodePlaces.ts'
import { componentPath, nodePath } from './path/entityPaths.ts'
import { locationPath } from './path/locationPath.ts'
import { locationPathItem } from './path/locationPathItem.ts'

let server: FakeServer

beforeEach(() => {
  server = fakeServer()
})

const folder: NodeData = { nodeTypeId: 'navigationFolder', navigationId: 1, nodeId: 5 }

test('a folder is the same in every navigation, and asked for without one', async () => {
  document.body.innerHTML = '<div><div data-role="locationList"></div></div>'
  const list = document.querySelector<HTMLElement>('[data-role=locationList]')!
  locationList(list)
  server.answers = {
    '/navigationfolder/5/node/parent': { id: 1, name: 'By town' },
    '/navigationfolder/5/child': [{ id: 6, name: 'East' }],
    '/navigationfolder/5/building': [],
    '/navigationfolder/5/building/descendant': [{ id: 7, name: 'School' }],
  }
  locationList(list, 'setCurrentNodeData', folder)
  locationList(list, 'setCurrentNodeData', { ...folder, navigationId: 2 })
  await expect.poll(() => list.querySelectorAll('[data-role=gridViewItem]').length).toBe(2)
  await loadNodePlaces(folder, () => true)
  expect(server.asked).toEqual([
    '/navigationfolder/5/node/parent',
    '/navigationfolder/5/child?orderBy=name',
    '/navigationfolder/5/building?orderBy=name',
    '/navigationfolder/5/building/descendant',
  ])
  list.querySelector<HTMLElement>('[data-role=gridViewItem]')!.click()
  expect(locationList(list, 'getCurrentNodeData')).toEqual({ nodeTypeId: 'navigation', navigationId: 1, nodeId: 1 })
})

test('the path keeps the items that stay the same and has no icon for folders, and there is none of a component', () => {
  document.body.innerHTML = '<div data-role="locationPath"></div>'
  const strip = document.body.firstElementChild as HTMLElement
  locationPath(strip)
  const items = () => [...strip.querySelectorAll('[data-role=locationPathItem]')]
  const show = (node: NodeData | SelectionData, path: string, ...ids: number[]) => {
    nodePath(strip, 'update', node)
    server.answer(
      `${path}/node/ascendant`,
      ids.map(id => ({ id, name: `${id}` })),
    )
    return items()
  }
  const office: SelectionData = { nodeTypeId: 'workspace', navigationId: 1, nodeId: [40] }
  const one = show(office, '/workspace/40', 40, 30, 20, 1)
  const several = show({ ...office, nodeId: [40, 41] }, '/workspace/40', 40, 30, 20, 1)
  expect(several.slice(0, 3)).toEqual(one.slice(0, 3))
  expect(locationPathItem(several[3], 'getEntity')).toEqual({ nodeTypeId: 'workspace', nodeId: -2 })
  expect(show({ nodeTypeId: 'building', navigationId: 1, nodeId: 20 }, '/building/20', 20, 1)).toEqual(one.slice(0, 2))

  const icons = show(folder, '/navigationfolder/5', 5, 1).map(item => item.querySelectorAll('.icon').length)
  expect(icons).toEqual([1, 0])

  componentPath(strip, 'update', 3)
  expect(server.asked).not.toContain('/component/3/info')
})
