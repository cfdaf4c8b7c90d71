import { beforeEach, expect, test, vi } from 'vitest'
import '../../../components/theme.css'
import { type FakeServer, fakeServer } from '../../../../test/fakeServer.ts'
import { loadPageContainer } from '../../../components/frame/loadPageContainer.ts'
import { type Deferred, deferred } from '../../../core/deferred.ts'
import { listen } from '../../../core/events.ts'
import type { FloorView, NewFloorView } from '../../../floorplan/floorView.ts'
import { locationList } from '../../../location/locationList.ts'
import { storeNode } from '../../currentNode.ts'
import '../../messages/en.ts'
import '../../../components/lists/gridView.ts'
import markup from './pageFloor.html?raw'
import { pageFloor } from './pageFloor.ts'

let server: FakeServer

/** Makes a floor the current node, as the app shell does before it turns to the page. */
const goTo = (floorId: number) => storeNode({ nodeTypeId: 'floor', nodeId: floorId, navigationId: null })

/** Floor 1 has the rooms 11 and 12, a desk, a door and a window; the floors 2, 3 … are like it. */
function answerOf(path: string): unknown {
  const floor = Number.parseInt(path.slice(1), 10)
  const answers: Record<string, unknown> = {
    '/info': { id: floor, name: `Floor ${floor}`, buildingId: floor * 100, buildingName: 'Town {1} Hall' },
    '/info?': { id: floor, workspaceComponentInfos: [{ id: floor * 10 + 5, typeName: 'Desk', x: 0, y: 0 }] },
    '/building/info?': { id: floor * 100 },
    '/workspace/info?': [1, 2].map(room => ({ id: floor * 10 + room, name: `Room ${floor}${room}` })),
    '/asset/info': [
      { entityType: 'DOOR', entityId: floor * 10 + 5, typeName: 'Door' },
      { entityType: 'CHAIR', entityId: floor * 10 + 5, typeName: 'Desk' },
      { entityType: 'WINDOW', entityId: floor * 10 + 6, typeName: 'Window' },
    ],
  }
  return answers[path.replace(/^\/\d+/, '')]
}

/** Ends the waiting requests whose path begins so, and those that follow from their answers. */
function end(beginning = '', status = 200): string[] {
  const ended: string[] = []
  for (let index = 0; index < server.waiting.length; ) {
    const request = server.waiting[index]!
    const path = request.address.replace('/floor', '').replace(/\?.+/, '?')
    if (path.startsWith(beginning)) {
      server.waiting.splice(index, 1)
      ended.push(path)
      request.end(status === 200 ? answerOf(path) : status)
    } else index++
  }
  return ended
}

/** Stands for the picture: it ends its building when the test says so. */
interface Picture {
  shown: Record<string, number[]>
  mode: string
  end: Deferred<void>
  tap: Parameters<NewFloorView>[1]
}
let pictures: Picture[]
const newFloorView: NewFloorView = (_container, tap): FloorView => {
  const picture: Picture = { shown: {}, mode: '2d', end: deferred(), tap }
  pictures.push(picture)
  return {
    build: () => picture.end,
    showSelection: (kind, ids) => {
      picture.shown[kind] = [...ids]
    },
    setFill() {},
    resetFills() {},
    resize() {},
    setMode(mode) {
      picture.mode = mode
    },
    destroy() {},
  }
}

const byId = (id: string) => document.getElementById(id)!
const page = () => byId('pageFloor')
const selected = () => pageFloor(page(), 'getSelectedWorkspaceIds')
const isLoading = () => !byId('graphicsLoadingScreen').hidden
const list = () =>
  [...document.querySelectorAll('#floorWorkspaceList [data-role=gridViewItem]')].map(
    item => `${item.classList.contains('selected') ? '✓ ' : ''}${item.textContent}`,
  )
const tab = (link: string) => document.querySelector<HTMLElement>(`[data-link=${link}]`)!
let header: Element
let changes: number[][]

beforeEach(() => {
  server = fakeServer()
  pictures = []
  document.body.innerHTML = `<div id="location"><div data-role="locationList"></div></div>
    <div data-role="pageContainer">${markup}</div>`
  locationList(document.querySelector('[data-role=locationList]'))
  goTo(1)
  header = byId('floorPageHeaderValue')
  loadPageContainer()
  pageFloor(page(), { newFloorView })
  changes = []
  listen(page(), 'workspaceSelectionChanged', () => changes.push(selected()!))
  vi.spyOn(console, 'error').mockImplementation(() => {})
})

test('a floor is named and listed, and each kind of data is asked for once', () => {
  pageFloor(page(), 'refresh')
  expect([header.textContent, isLoading(), list()]).toEqual(['Floor', true, []])
  expect(end()).toEqual(['/1/info', '/1/workspace/info?'])
  expect([header.textContent, isLoading(), list()]).toEqual(['Town {1} Hall Floor 1', false, ['Room 11', 'Room 12']])

  tab('floor').click()
  pictures[0]!.end.succeed()
  tab('workspaceList').click()
  tab('floor').click()
  expect(pictures).toHaveLength(1)
  pageFloor(page(), 'refresh')
  expect(end()).toEqual(['/1/info'])

  tab('workspaceList').click()
  pageFloor(page(), 'selectWorkspace', 11)
  header.parentElement!.querySelector<HTMLElement>('#floorRefreshButton')!.click()
  expect(end()).toEqual(['/1/info', '/1/workspace/info?'])
  expect(list()).toEqual(['✓ Room 11', 'Room 12'])
})

test('list and picture change one selection, and the app finds it changed when it hears of it', () => {
  pageFloor(page(), 'refresh')
  end()
  document.querySelector<HTMLElement>('[data-workspaceid="12"]')!.click()
  tab('floor').click()
  const [picture] = pictures
  picture!.end.succeed()
  expect(picture!.shown).toMatchObject({ workspace: [12] })

  picture!.tap('component', 15)
  picture!.tap('workspace', 11)
  picture!.tap('workspace', 12)
  expect(changes).toEqual([[12], [12, 11], [11]])
  expect(picture!.shown).toMatchObject({ workspace: [11] })
  tab('workspaceList').click()
  expect(list()).toEqual(['✓ Room 11', 'Room 12'])
})

test('while components are selected, the list lists them with doors and windows, each kind with ids of its own', () => {
  pageFloor(page(), 'refresh')
  end()
  tab('floor').click()
  pictures[0]!.end.succeed()
  pageFloor(page(), 'selectWorkspace', 11)
  byId('selectionTypeButton').click()
  expect([pageFloor(page(), 'selectionType'), selected(), changes]).toEqual(['component', [], [[11], []]])
  pictures[0]!.tap('workspace', 11)
  pictures[0]!.tap('component', 15)
  tab('workspaceList').click()
  end()
  expect(list()).toEqual(['Door', '✓ Desk', 'Window'])

  document.querySelector<HTMLElement>('[data-name=selectAll]')!.click()
  expect(list()).toEqual(['✓ Door', '✓ Desk', '✓ Window'])
  pageFloor(page(), 'refresh')
  expect([pageFloor(page(), 'getSelectedComponentIds'), list()]).toEqual([[], ['Room 11', 'Room 12']])
})

test('the picture is shown in the other way, one at a time', () => {
  const offered = () => ['switchTo2DButton', 'switchTo3DButton'].filter(id => !byId(id).hidden)
  pageFloor(page(), 'refresh')
  end()
  expect(offered()).toEqual([])
  tab('floor').click()
  pictures[0]!.end.succeed()
  expect(offered()).toEqual(['switchTo3DButton'])
  byId('switchTo3DButton').click()
  expect([pictures[0]!.mode, offered()]).toEqual(['3d', ['switchTo2DButton']])
  pageFloor(page(), 'open', 1, true, undefined, true)
  expect(offered()).toEqual([])
})

test('a workspace found by a search is all that is selected and shown when its floor opens', () => {
  pageFloor(page(), 'refresh')
  end()
  tab('floor').click()
  pictures[0]!.end.succeed()
  byId('selectionTypeButton').click()
  pictures[0]!.tap('component', 15)

  // The app shell follows the new node first, then opens the floor with the workspace.
  goTo(2)
  const opened = vi.fn()
  pageFloor(page(), 'refresh')
  pageFloor(page(), 'enableWorkspaceSelectionType')
  pageFloor(page(), 'clearSelections')
  pageFloor(page(), 'selectWorkspace', 21, true)
  pageFloor(page(), 'open', 2, true, opened, true)
  pictures[1]!.end.succeed()
  expect([opened.mock.calls.length, isLoading()]).toEqual([0, true])
  pictures[2]!.end.succeed()
  expect([opened.mock.calls.length, isLoading()]).toEqual([1, false])
  expect(pictures[2]!.shown).toEqual({ workspace: [21], component: [], door: [], window: [] })

  pageFloor(page(), 'open', 2, false, opened)
  expect([opened.mock.calls.length, selected()]).toEqual([1, [21]])
})

test('late answers for what the user has left change nothing', () => {
  pageFloor(page(), 'refresh')
  pageFloor(page(), 'selectAllWorkspaces')
  goTo(2)
  pageFloor(page(), 'refresh')
  end('/2')
  end('/1')
  expect([header.textContent, list(), selected()]).toEqual(['Town {1} Hall Floor 2', ['Room 21', 'Room 22'], []])
  const toBuilding = vi.fn()
  pageFloor(page(), 'askBuildingId', toBuilding)
  expect(toBuilding.mock.calls).toEqual([[200]])

  for (const tapped of ['selectionType', 'selectAll', 'selectionType']) {
    document.querySelector<HTMLElement>(`[data-name=${tapped}]`)!.click()
  }
  end()
  expect(pageFloor(page(), 'getSelectedComponentIds')).toEqual([])
})

test('what could not be read ends its loading signal, and is asked for again', () => {
  const toBuilding = vi.fn()
  pageFloor(page(), 'refresh')
  end()
  goTo(2)
  pageFloor(page(), 'refresh')
  end('', 500)
  expect([header.textContent, isLoading(), list()]).toEqual(['Floor', false, []])
  pageFloor(page(), 'askBuildingId', toBuilding)
  end('', 500)
  pageFloor(page(), 'askBuildingId', toBuilding)
  end()
  expect(toBuilding.mock.calls).toEqual([[200]])

  tab('workspaceList').click()
  end()
  expect(list()).toEqual(['Room 21', 'Room 22'])
  pageFloor(page(), 'selectAllDoors')
  end('/2/building')
  end('/2/info?')
  end('/2/asset', 500)
  pageFloor(page(), 'selectAllComponents')
  expect(end()).toEqual(['/2/asset/info'])
})
