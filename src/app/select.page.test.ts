import { beforeEach, expect, test, vi } from 'vitest'

// Before the imports, which read the page's generation.
vi.hoisted(() => {
  Object.assign(document.documentElement.dataset, { framework: '1.7', generation: '1_7' })
})

import { type FakeServer, fakeServer } from '../../test/fakeServer.ts'
import { locationList } from '../location/locationList.ts'
import type { Bridge } from '../platform/bridge.ts'
import { buildSettings } from '../platform/buildSettings.ts'
import { endMove } from './choices.ts'
import { storedNode } from './currentNode.ts'
import './messages/en.ts'
import './namespace.ts'
import { scanBarcode } from './scan.ts'
import { selectNavigation, selectWorkspace } from './select.ts'

let server: FakeServer

beforeEach(() => {
  server = fakeServer()
  document.body.innerHTML = `<div id="location"><div data-role="locationList"></div></div>
    <div id="mainPageContainer"></div>`
  locationList(document.querySelector('[data-role=locationList]'))
  selectNavigation(1)
})

function scan(kind: string, entityUid: string) {
  const text = JSON.stringify({ entityClassName: `${buildSettings.serverEntityPackage}.${kind}`, entityUid })
  window.bridge = { scanBarcode: onSuccess => onSuccess(text) } as Partial<Bridge> as Bridge
  scanBarcode()
}

test('of two scanned codes the second counts, whichever is found first', () => {
  scan('building.Building', 'a')
  scan('building.Building', 'b')
  server.answer('/building/uid/b', { id: 2 })
  server.answer('/building/uid/a', { id: 1 })
  expect(storedNode()).toMatchObject({ nodeTypeId: 'building', nodeId: 2 })
})

test('a scanned workspace is found also when the user has turned to another page meanwhile', () => {
  scan('workspace.Workspace', 'a')
  server.answer('/workspace/uid/a', { id: 40 })
  endMove()
  server.answer('/workspace/40/floor', { id: 4 })
  expect(storedNode()).toMatchObject({ nodeTypeId: 'floor', nodeId: 4 })
})

test('a scanned code is looked up again with one tap when that has failed, and not when nobody knows it', () => {
  const failures = document.getElementsByClassName('loadFailure')
  const tap = () => failures[0]!.querySelector<HTMLElement>('[data-role=input]')!.click()
  scan('workspace.Workspace', 'a')
  server.answer('/workspace/uid/a', 500)
  tap()
  server.answer('/workspace/uid/a', { id: 40 })
  server.answer('/workspace/40/floor', 500)
  tap()
  server.answer('/workspace/40/floor', { id: 4 })
  expect(storedNode()).toMatchObject({ nodeTypeId: 'floor', nodeId: 4 })

  scan('building.Building', 'nobody')
  server.answer('/building/uid/nobody', 404)
  expect(failures).toHaveLength(0)
})

test('nobody waits for the floor of a workspace that lies on none', () => {
  selectWorkspace(40, true)
  const signals = document.getElementsByClassName('moveSignal')
  expect(signals).toHaveLength(1)
  const nothing = undefined
  server.answer('/workspace/40/floor', nothing)
  expect(signals).toHaveLength(0)
})

test('scripts of the first generations name no navigation with a folder', () => {
  const $ = window.$ as { selectNavigationFolder(id: number, showMap: boolean): void }
  $.selectNavigationFolder(5, true)
  expect(storedNode()).toEqual({ nodeTypeId: 'navigationFolder', navigationId: 1, nodeId: 5 })
})
