import { beforeEach, expect, test, vi } from 'vitest'

// Runs before the imports, because the modules read the page's generation when they are loaded.
vi.hoisted(() => {
  Object.assign(document.documentElement.dataset, { framework: '1.7', generation: '1_7' })
})

import { type FakeServer, startFakeServer } from '../../test/fakeServer.ts'
import { locationList } from '../location/locationList.ts'
import type { Bridge } from '../platform/bridge.ts'
import { buildSettings } from '../platform/buildSettings.ts'
import { getCurrentNode } from './currentNode.ts'
import { cancelActionOfPreviousPage } from './pendingAction.ts'
import './messages/en.ts'
import './namespace.ts'
import { scanBarcode } from './scan.ts'
import { selectNavigation, selectWorkspace } from './select.ts'

let server: FakeServer

beforeEach(() => {
  server = startFakeServer()
  document.body.innerHTML = `<div id="location"><div data-role="locationList"></div></div>
    <div id="mainPageContainer"></div>`
  locationList(document.querySelector('[data-role=locationList]'))
  selectNavigation(1)
})

function scan(className: string, entityUid: string) {
  const barcode = JSON.stringify({ entityClassName: `${buildSettings.serverEntityPackage}.${className}`, entityUid })
  window.bridge = { scanBarcode: onSuccess => onSuccess(barcode) } as Partial<Bridge> as Bridge
  scanBarcode()
}

test('opens the last scanned entity, even if an earlier one is found later', () => {
  scan('building.Building', 'a')
  scan('building.Building', 'b')
  server.respond('/building/uid/b', { id: 2 })
  server.respond('/building/uid/a', { id: 1 })
  expect(getCurrentNode()).toMatchObject({ nodeTypeId: 'building', nodeId: 2 })
})

test('opens a scanned workspace even if the user goes to another page meanwhile', () => {
  scan('workspace.Workspace', 'a')
  server.respond('/workspace/uid/a', { id: 40 })
  cancelActionOfPreviousPage()
  server.respond('/workspace/40/floor', { id: 4 })
  expect(getCurrentNode()).toMatchObject({ nodeTypeId: 'floor', nodeId: 4 })
})

test('offers to retry if looking up a scanned code fails, but not if the server does not know the code', () => {
  const failures = document.getElementsByClassName('loadFailure')
  const tapRetry = () => failures[0]!.querySelector<HTMLElement>('[data-role=input]')!.click()
  scan('workspace.Workspace', 'a')
  server.respond('/workspace/uid/a', 500)
  tapRetry()
  server.respond('/workspace/uid/a', { id: 40 })
  server.respond('/workspace/40/floor', 500)
  tapRetry()
  server.respond('/workspace/40/floor', { id: 4 })
  expect(getCurrentNode()).toMatchObject({ nodeTypeId: 'floor', nodeId: 4 })

  scan('building.Building', 'unknown')
  server.respond('/building/uid/unknown', 404)
  expect(failures).toHaveLength(0)
})

test('removes the spinner if the workspace is not on any floor', () => {
  selectWorkspace(40, true)
  const busySigns = document.getElementsByClassName('moveSignal')
  expect(busySigns).toHaveLength(1)
  const noContent = undefined
  server.respond('/workspace/40/floor', noContent)
  expect(busySigns).toHaveLength(0)
})

test('scripts of the first generations open a folder without naming its navigation', () => {
  const $ = window.$ as { selectNavigationFolder(id: number, showMap: boolean): void }
  $.selectNavigationFolder(5, true)
  expect(getCurrentNode()).toEqual({ nodeTypeId: 'navigationFolder', navigationId: 1, nodeId: 5 })
})
