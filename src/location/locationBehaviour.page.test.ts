import { beforeEach, expect, test, vi } from 'vitest'

// Runs before the imports, which read the page's framework version.
vi.hoisted(() => {
  document.documentElement.dataset['framework'] = '1.7'
})

import { type FakeServer, startFakeServer } from '../../test/fakeServer.ts'
import { locationList } from './locationList.ts'
import type { NodeData, SelectionData } from './nodeData.ts'
import { loadNodePlaces } from './nodePlaces.ts'
import { componentPath, nodePath } from './path/entityPaths.ts'
import { locationPath } from './path/locationPath.ts'
import { locationPathItem } from './path/locationPathItem.ts'

let server: FakeServer

beforeEach(() => {
  server = startFakeServer()
})

const folder: NodeData = { nodeTypeId: 'navigationFolder', navigationId: 1, nodeId: 5 }

test('in framework 1.7, a folder is requested without its navigation, and is the same in all navigations', async () => {
  document.body.innerHTML = '<div><div data-role="locationList"></div></div>'
  const list = document.querySelector<HTMLElement>('[data-role=locationList]')!
  const items = () => list.querySelectorAll<HTMLElement>('[data-role=gridViewItem]')
  locationList(list)
  server.responses = {
    '/navigationfolder/5/node/parent': { id: 1, name: 'By town' },
    '/navigationfolder/5/child': [{ id: 6, name: 'East' }],
    '/navigationfolder/5/building': [],
    '/navigationfolder/5/building/descendant': [{ id: 7, name: 'School' }],
  }
  locationList(list, 'setCurrentNodeData', folder)
  locationList(list, 'setCurrentNodeData', { ...folder, navigationId: 2 })
  await expect.poll(() => items().length).toBe(2)
  await loadNodePlaces(folder, { isOutdated: false })
  expect(server.requests).toEqual([
    '/navigationfolder/5/node/parent',
    '/navigationfolder/5/child?orderBy=name',
    '/navigationfolder/5/building?orderBy=name',
    '/navigationfolder/5/building/descendant',
  ])
  items()[0]!.click()
  expect(locationList(list, 'getCurrentNodeData')).toEqual({ nodeTypeId: 'navigation', navigationId: 1, nodeId: 1 })
})

test('in framework 1.7, a path keeps its unchanged items, folders have no icon, and components have no path', () => {
  document.body.innerHTML = '<div data-role="locationPath"></div>'
  const strip = document.body.firstElementChild as HTMLElement
  locationPath(strip)
  const items = () => [...strip.querySelectorAll('[data-role=locationPathItem]')]
  /** Shows the path of a node, for which the server returns records with these ids, and returns its items. */
  const showPath = (node: NodeData | SelectionData, nodeUrl: string, ...ids: number[]) => {
    nodePath(strip, 'update', node)
    const nodeAndAscendants = ids.map(id => ({ id, name: `${id}` }))
    server.respond(`${nodeUrl}/node/ascendant`, nodeAndAscendants)
    return items()
  }
  const office: SelectionData = { nodeTypeId: 'workspace', navigationId: 1, nodeId: [40] }
  const oneWorkspace = showPath(office, '/workspace/40', 40, 30, 20, 1)
  const twoWorkspaces = showPath({ ...office, nodeId: [40, 41] }, '/workspace/40', 40, 30, 20, 1)
  expect(twoWorkspaces.slice(0, 3)).toEqual(oneWorkspace.slice(0, 3))
  expect(locationPathItem(twoWorkspaces[3], 'getEntity')).toEqual({ nodeTypeId: 'workspace', nodeId: -2 })
  const building: NodeData = { nodeTypeId: 'building', navigationId: 1, nodeId: 20 }
  expect(showPath(building, '/building/20', 20, 1)).toEqual(oneWorkspace.slice(0, 2))

  const folderPath = showPath(folder, '/navigationfolder/5', 5, 1)
  expect(folderPath.map(item => item.querySelectorAll('.icon').length)).toEqual([1, 0])

  componentPath(strip, 'update', 3)
  expect(server.requests).not.toContain('/component/3/info')
})
