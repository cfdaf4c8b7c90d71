/*
 * Drives the component page against a fake server whose answers are given by hand, so that the
 * blocks can be checked between one answer and the next. Component 1 arrives but its workspace
 * doesn't; for component 2 the record itself is missing. The closing check of the request list
 * shows that the blocks share one request per component.
 */
import { expect, test, vi } from 'vitest'

// Before the imports, which read the page's generation.
vi.hoisted(() => {
  Object.assign(document.documentElement.dataset, { framework: '1.7', generation: '1_7' })
})

import { fakeServer } from '../../../test/fakeServer.ts'
import '../../components/lists/gridView.ts'
import { loadPageContainer } from '../../components/frame/loadPageContainer.ts'
import '../../location/path/locationPath.ts'
import '../messages/en.ts'
import markup from './pageComponent.html?raw'
import { pageComponent } from './pageComponent.ts'

test('one request fills the page, which says so when the server no longer knows the component or its room', () => {
  const server = fakeServer()
  document.body.innerHTML = `<div data-role="pageContainer">${markup}</div>`
  loadPageContainer()
  const page = document.getElementById('pageComponent')!
  pageComponent(page)
  const rows = (block: string) =>
    [...document.querySelectorAll(`#component${block}Block [data-role=gridViewItem]`)].map(row => row.textContent)
  const loading = () => page.querySelectorAll('.loading[data-role=gridViewBlock]').length
  const failed = () => [...page.querySelectorAll('.loadFailure')].map(it => it.closest('[data-role=gridViewBlock]')!.id)
  const desk = { id: 1, typeName: 'Desk', typeGroupName: 'Furniture', containerType: 'workspace', containerId: 7 }

  pageComponent(page, 'open', 1)
  server.answer('/component/1/info', { ...desk, attributes: [{ name: 'Colour', value: 'red' }] })
  // The record alone fills two blocks. The third still loads, because its workspace is requested
  // only once the record has named workspace 7.
  expect([rows('General')[0], rows('Attribute'), loading()]).toEqual(['Type Name:Desk', ['Colour:red'], 1])
  const nothing = undefined
  server.answer('/workspace/7/info', nothing)
  expect([rows('PlacedIn'), loading(), failed()]).toEqual([[], 0, ['componentPlacedInBlock']])

  pageComponent(page, 'open', 2)
  server.answer('/component/2/info', nothing)
  // All three blocks wait for the same record, so its failure reaches each of them, and no request
  // for a workspace follows.
  expect([loading(), failed()]).toEqual([
    0,
    ['componentGeneralBlock', 'componentPlacedInBlock', 'componentAttributeBlock'],
  ])
  expect(server.asked).toEqual([
    '/component/1/info?includeAttributes=true',
    '/workspace/7/info',
    '/component/2/info?includeAttributes=true',
  ])
})
