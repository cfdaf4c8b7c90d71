/*
 * Opens two components in turn on the component page's own markup and answers the requests through
 * a fake server. After the responses, it reads rows, loading blocks and failure messages from the
 * DOM, so the expectations depend on the order of the `respond` calls.
 */
import { expect, test, vi } from 'vitest'

// Runs before the imports, because the modules read the page's generation when they are loaded.
vi.hoisted(() => {
  Object.assign(document.documentElement.dataset, { framework: '1.7', generation: '1_7' })
})

import { startFakeServer } from '../../../test/fakeServer.ts'
import '../../components/lists/gridView.ts'
import { loadPageContainer } from '../../components/frame/loadPageContainer.ts'
import '../../location/path/locationPath.ts'
import '../messages/en.ts'
import markup from './pageComponent.html?raw'
import { pageComponent } from './pageComponent.ts'

test('fills the page with one request, and shows a message if the component or its room is missing', () => {
  const server = startFakeServer()
  document.body.innerHTML = `<div data-role="pageContainer">${markup}</div>`
  loadPageContainer()
  const page = document.getElementById('pageComponent')!
  pageComponent(page)
  const rowTexts = (block: string) =>
    [...document.querySelectorAll(`#component${block}Block [data-role=gridViewItem]`)].map(row => row.textContent)
  const countLoadingBlocks = () => page.querySelectorAll('.loading[data-role=gridViewBlock]').length
  const failedBlocks = () =>
    [...page.querySelectorAll('.loadFailure')].map(message => message.closest('[data-role=gridViewBlock]')!.id)
  const desk = { id: 1, typeName: 'Desk', typeGroupName: 'Furniture', containerType: 'workspace', containerId: 7 }

  pageComponent(page, 'open', 1)
  server.respond('/component/1/info', { ...desk, attributes: [null, { name: 'Colour', value: 'red' }] })
  // The null attribute gives no row. One block is still loading because the room's id, 7, is known
  // only from the component's record, so its request starts after that response.
  expect([rowTexts('General')[0], rowTexts('Attribute'), countLoadingBlocks()]).toEqual([
    'Type Name:Desk',
    ['Colour:red'],
    1,
  ])
  // A response without content counts as a failure. Only the block that needs the room shows it.
  const noContent = undefined
  server.respond('/workspace/7/info', noContent)
  expect([rowTexts('PlacedIn'), countLoadingBlocks(), failedBlocks()]).toEqual([[], 0, ['componentPlacedInBlock']])

  pageComponent(page, 'open', 2)
  server.respond('/component/2/info', noContent)
  // All three blocks wait for the same record, so one empty response fails them together.
  expect([countLoadingBlocks(), failedBlocks()]).toEqual([
    0,
    ['componentGeneralBlock', 'componentPlacedInBlock', 'componentAttributeBlock'],
  ])
  // Component 2 adds no workspace request, since its record never arrived to name a container.
  expect(server.requests).toEqual([
    '/component/1/info?includeAttributes=true',
    '/workspace/7/info',
    '/component/2/info?includeAttributes=true',
  ])
})
