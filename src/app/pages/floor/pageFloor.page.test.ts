import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import '../../../components/theme.css'
import { type FakeServer, fakeServer } from '../../../../test/fakeServer.ts'
import { loadPageContainer } from '../../../components/frame/loadPageContainer.ts'
import { type Deferred, deferred, successfulResult } from '../../../core/deferred.ts'
import { listen, raise } from '../../../core/events.ts'
import type { NewFloorView } from '../../../floorplan/floorView.ts'
import { locationList } from '../../../location/locationList.ts'
import { setCurrentNode } from '../../currentNode.ts'
import { floorPage } from '../../floorPage.ts'
import '../../messages/en.ts'
import '../../../components/lists/gridView.ts'
import markup from './pageFloor.html?raw'
import { pageFloor } from './pageFloor.ts'

let server: FakeServer

/** Makes a floor the current node, as the app shell does before it turns to the page. */
const goTo = (floorId: number) => setCurrentNode({ nodeTypeId: 'floor', nodeId: floorId, navigationId: null })

/** Floor 1 has the rooms 11 and 12, a desk, a door and a window; the floors 2, 3 … are like it. */
function answerOf(path: string): unknown {
  const floor = Number.parseInt(path.slice(1), 10)
  const answers: Record<string, unknown> = {
    '/info': { id: floor, name: `Floor ${floor}`, buildingId: floor * 100, buildingName: 'Town {1} Hall' },
    '/info?': {
      id: floor,
      floorComponentInfos: null,
      workspaceComponentInfos: [{ id: floor * 10 + 5, typeName: 'Desk', x: 0, y: 0 }],
    },
    '/building/info?': { id: floor * 100 },
    '/workspace/info?': [1, 2].map(room => ({
      id: floor * 10 + room,
      name: `Room ${floor}${room}`,
      statusColor: '#ff0000',
    })),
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
  floors: number[]
  ends: Deferred<void>[]
  shown: Record<string, ReadonlySet<number>>
  selectable: readonly string[]
  fills: Record<number, unknown>
  seen: string[]
  named: number[]
  mode: string
  visible?: number[]
}
let picture: Picture
let made: number
let isRefused: boolean
/** The changes of the selection that a script wants to hear nothing of. */
const quietChanges: [kind: string, ids: number[]][] = []
let tap: Parameters<NewFloorView>[1]
const newFloorView: NewFloorView = (_container, onTap) => {
  if (isRefused) throw new Error('Error creating WebGL context.')
  made++
  tap = onTap
  return {
    show(floor) {
      picture.floors.push(floor.id)
      picture.shown = {}
      picture.fills = {}
      const end = deferred()
      picture.ends.push(end)
      return end.result
    },
    writeNames(floor) {
      picture.named.push(floor.id)
      return floor.getWorkspaceInfos()
    },
    setSelectable(kinds) {
      picture.selectable = kinds
    },
    showSelection(kind, ids, isQuiet) {
      picture.shown[kind] = new Set(ids)
      if (isQuiet) quietChanges.push([kind, [...ids]])
    },
    getVisibleComponentIds: () => picture.visible,
    setFill(id, fill) {
      picture.fills[id] = fill
    },
    resetFills() {
      picture.fills = {}
    },
    resize() {},
    setMode(mode) {
      picture.mode = mode
    },
    zoomTo: (kind, id) => picture.seen.push(`${kind} ${id}`),
    destroy() {},
  }
}
const endPicture = () => picture.ends.at(-1)!.succeed()

const byId = (id: string) => document.getElementById(id)!
const page = () => byId('pageFloor')
const selected = () => pageFloor(page(), 'getSelectedWorkspaceIds')
const isLoading = () => !byId('graphicsLoadingScreen').hidden
const list = () =>
  [...document.querySelectorAll('#floorWorkspaceList [data-role=gridViewItem]')].map(
    item => `${item.classList.contains('selected') ? '✓ ' : ''}${item.textContent}`,
  )
/** How the view that is seen says what is missing. */
const failures = () =>
  [...document.querySelectorAll('.loadFailure:not([inert] *)')].map(it => it.className.replace(/loadFailure ?/, ''))
const tab = (link: string) => document.querySelector<HTMLElement>(`[data-link=${link}]`)!
const reload = () => header.parentElement!.querySelector<HTMLElement>('#floorRefreshButton')!.click()
let header: Element
let changes: number[][]

beforeEach(() => {
  server = fakeServer()
  made = 0
  isRefused = false
  quietChanges.length = 0
  picture = { floors: [], ends: [], shown: {}, selectable: [], fills: {}, seen: [], named: [], mode: '2d' }
  document.body.innerHTML = `<div id="location"><div data-role="locationList"></div></div>
    <div data-role="pageContainer">${markup}</div>`
  locationList(document.querySelector('[data-role=locationList]'))
  goTo(1)
  header = byId('floorPageHeaderValue')
  loadPageContainer()
  pageFloor(page(), { loadView: () => successfulResult(newFloorView) })
  changes = []
  listen(page(), 'workspaceSelectionChanged', () => changes.push(selected()!))
  vi.spyOn(console, 'error').mockImplementation(() => {})
})

// What one test leaves waiting, the next one would wait for as well.
afterEach(() => void end())

test('a floor is named and listed, and each kind of data is asked for once', () => {
  pageFloor(page(), 'refresh', false, 'no function' as never)
  expect([header.textContent, isLoading(), list()]).toEqual(['Floor', true, []])
  expect(end()).toEqual(['/1/info', '/1/workspace/info?'])
  expect([header.textContent, isLoading(), list()]).toEqual(['Town {1} Hall Floor 1', false, ['Room 11', 'Room 12']])

  tab('floor').click()
  endPicture()
  tab('workspaceList').click()
  tab('floor').click()
  expect(picture.floors).toEqual([1])
  pageFloor(page(), 'refresh')
  expect(end()).toEqual(['/1/info'])

  tab('workspaceList').click()
  pageFloor(page(), 'selectWorkspace', 11)
  reload()
  expect(end()).toEqual(['/1/info', '/1/workspace/info?'])
  expect(list()).toEqual(['✓ Room 11', 'Room 12'])
})

test('list and picture change one selection, and the app finds it changed when it hears of it', () => {
  pageFloor(page(), 'refresh')
  end()
  document.querySelector<HTMLElement>('[data-workspaceid="12"]')!.click()
  tab('floor').click()
  endPicture()
  const atFirst = picture.shown['workspace']

  tap('component', 15)
  tap('workspace', 11)
  tap('workspace', 12)
  expect(changes).toEqual([[12], [12, 11], [11]])
  expect([atFirst, picture.shown['workspace']]).toEqual([new Set([12]), new Set([11])])
  tab('workspaceList').click()
  expect(list()).toEqual(['✓ Room 11', 'Room 12'])
  picture.shown = {}
  tab('floor').click()
  expect(picture.shown).toEqual({ component: new Set() })
})

test('the picture shows what was just ticked in the list, whatever else is selected', () => {
  const tick = (room: number) => document.querySelector<HTMLElement>(`[data-workspaceid="${room}"]`)!.click()
  pageFloor(page(), 'refresh')
  end()
  tab('floor').click()
  endPicture()
  tap('workspace', 11)
  tick(12)
  expect(picture.seen).toEqual(['workspace 12'])
  tick(12)
  expect(picture.seen.slice(1)).toEqual(['workspace 11'])
  tick(11)
  expect(picture.seen).toHaveLength(2)
})

test('while components are selected, the list lists them with doors and windows, each kind with ids of its own', () => {
  pageFloor(page(), 'refresh')
  end()
  tab('floor').click()
  endPicture()
  pageFloor(page(), 'selectWorkspace', 11)
  byId('selectionTypeButton').click()
  expect([pageFloor(page(), 'selectionType'), selected(), changes]).toEqual(['component', [], [[11], []]])
  expect(picture.selectable).toEqual(['component', 'door', 'window'])
  tap('workspace', 11)
  tap('component', 15)
  tab('workspaceList').click()
  end()
  expect(list()).toEqual(['Door', '✓ Desk', 'Window'])

  document.querySelector<HTMLElement>('[data-name=selectAll]')!.click()
  expect(list()).toEqual(['✓ Door', '✓ Desk', '✓ Window'])
  pageFloor(page(), 'refresh')
  expect([pageFloor(page(), 'getSelectedComponentIds'), list()]).toEqual([[], ['Room 11', 'Room 12']])
})

test('what a script selects without the event is shown all the same', () => {
  pageFloor(page(), 'refresh')
  end()
  tab('floor').click()
  endPicture()
  pageFloor(page(), 'selectComponent', [14, 15], true)
  pageFloor(page(), 'unselectAllComponents', true)
  pageFloor(page(), 'selectAllComponents', true)
  end()
  expect(quietChanges.filter(([kind]) => kind === 'component').map(([, ids]) => ids)).toEqual([[14, 15], [], [15]])
})

test('"Select all" takes the furniture that the picture shows, but not that of the last floor', () => {
  const selectAll = () => {
    pageFloor(page(), 'selectAllComponents')
    end()
    return pageFloor(page(), 'getSelectedComponentIds')
  }
  pageFloor(page(), 'refresh')
  tab('floor').click()
  endPicture()
  picture.visible = [13, 14]
  expect(selectAll()).toEqual([13, 14])
  tab('workspaceList').click()
  goTo(2)
  pageFloor(page(), 'refresh')
  expect(selectAll()).toEqual([25])
})

test('the list follows what scripts select without a word, and one tap takes it back', async () => {
  pageFloor(page(), 'refresh')
  end()
  tab('floor').click()
  endPicture()
  tab('workspaceList').click()
  for (const id of [11, 12]) pageFloor(page(), 'selectWorkspace', id, true)
  await null
  expect([list(), changes, quietChanges]).toEqual([['✓ Room 11', '✓ Room 12'], [], [['workspace', [11, 12]]]])
  document.querySelector<HTMLElement>('[data-workspaceid="12"]')!.click()
  expect([list(), changes]).toEqual([['✓ Room 11', 'Room 12'], [[11]]])
  pageFloor(page(), 'clearSelections')
  await null
  expect([list(), changes, quietChanges.at(-1)]).toEqual([['Room 11', 'Room 12'], [[11]], ['workspace', []]])
})

test('the picture is shown in the other way, one at a time', () => {
  const offered = () => ['switchTo2DButton', 'switchTo3DButton'].filter(id => !byId(id).hidden)
  pageFloor(page(), 'refresh')
  end()
  expect(offered()).toEqual([])
  tab('floor').click()
  endPicture()
  expect(offered()).toEqual(['switchTo3DButton'])
  byId('switchTo3DButton').click()
  expect([picture.mode, offered()]).toEqual(['3d', ['switchTo2DButton']])
  reload()
  expect(offered()).toEqual([])
})

test('a workspace found by a search is all that is selected and shown when its floor opens, drawn once', () => {
  const opened = vi.fn()
  const chosen = { component: new Set(), door: new Set(), window: new Set() }
  pageFloor(page(), 'refresh')
  end()
  tab('floor').click()
  endPicture()
  byId('selectionTypeButton').click()
  tap('component', 15)

  // The app shell follows the new node first, then opens the workspace there.
  goTo(2)
  floorPage()!.showCurrentFloor()
  floorPage()!.openWorkspace(21, opened)
  expect([opened.mock.calls.length, isLoading()]).toEqual([0, true])
  endPicture()
  expect([opened.mock.calls.length, isLoading(), picture.floors]).toEqual([1, false, [1, 2]])
  expect(picture.shown).toEqual({ ...chosen, workspace: new Set([21]) })

  // On the same floor there is nothing to wait for.
  floorPage()!.openWorkspace(22, opened)
  expect([opened.mock.calls.length, made, picture.floors]).toEqual([2, 1, [1, 2]])
  expect(picture.shown).toEqual({ ...chosen, workspace: new Set([22]) })
  expect(picture.seen.slice(-1)).toEqual(['workspace 22'])
})

test('a picture that is built anew gets its selection and its fills again, also when the build has failed', () => {
  pageFloor(page(), 'refresh')
  end()
  tab('floor').click()
  pageFloor(page(), 'selectWorkspace', 11)
  pageFloor(page(), 'setWorkspaceColor', 11, '#ff0000')
  pageFloor(page(), 'setWorkspaceColor', 12, ['#00ff00', '#0000ff'])
  pageFloor(page(), 'setWorkspaceColor', 12, '')
  for (const outcome of ['succeed', 'fail'] as const) {
    reload()
    expect([picture.shown, picture.fills]).toEqual([{}, {}])
    picture.ends.at(-1)![outcome]()
    expect([picture.shown['workspace'], picture.fills, isLoading()]).toEqual([new Set([11]), { 11: '#ff0000' }, false])
  }
  goTo(2)
  pageFloor(page(), 'refresh')
  endPicture()
  expect([picture.shown['workspace'], picture.fills]).toEqual([new Set(), {}])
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
  floorPage()!.fetchBuildingId!().done(toBuilding)
  expect(toBuilding.mock.calls).toEqual([[200]])

  for (const tapped of ['selectionType', 'selectAll', 'selectionType']) {
    document.querySelector<HTMLElement>(`[data-name=${tapped}]`)!.click()
  }
  end()
  expect(pageFloor(page(), 'getSelectedComponentIds')).toEqual([])
})

test('"Select all" tells that it is on its way or has failed, and is dropped when the user selects anything else', () => {
  document.querySelector('[data-role=pageContainer]')!.id = 'mainPageContainer'
  const sign = () => document.querySelector('.moveSignal')?.firstElementChild?.className
  const press = (name: string) => document.querySelector<HTMLElement>(`[data-name=${name}]`)!.click()
  pageFloor(page(), 'refresh')
  press('selectAll')
  expect(sign()).toContain('busySign')
  press('selectNone')
  end()
  expect([sign(), selected()]).toEqual([undefined, []])

  goTo(2)
  pageFloor(page(), 'refresh')
  press('selectAll')
  end('/2', 500)
  expect([sign(), selected()]).toEqual(['loadFailure', []])
  document.querySelector<HTMLElement>('.moveSignal input')!.click()
  end()
  expect([sign(), selected()]).toEqual([undefined, [21, 22]])
})

test('what could not be read ends its loading signal, and is asked for again', () => {
  const toBuilding = vi.fn()
  pageFloor(page(), 'refresh')
  end()
  goTo(2)
  pageFloor(page(), 'refresh')
  end('', 500)
  expect([header.textContent, isLoading(), list()]).toEqual(['Floor', false, []])
  const onFailure = vi.fn()
  floorPage()!.fetchBuildingId!().done(toBuilding, onFailure)
  end('', 500)
  expect(onFailure).toHaveBeenCalledOnce()
  floorPage()!.fetchBuildingId!().done(toBuilding, onFailure)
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

test('where the browser refuses to draw the picture, the page says so, and the list is there all the same', () => {
  isRefused = true
  pageFloor(page(), 'refresh')
  tab('floor').click()
  expect([isLoading(), byId('floorTabBar').inert, failures()]).toEqual([false, false, ['noPicture']])
  tab('workspaceList').click()
  end()
  expect(list()).toEqual(['Room 11', 'Room 12'])
})

test('a picture that the device lets draw no more says so, and a tap has it drawn anew, with its names', () => {
  pageFloor(page(), 'refresh')
  tab('floor').click()
  end()
  endPicture()
  pageFloor(page(), 'selectWorkspace', 12)
  raise(byId('floorGraphicsOutput'), 'pictureLost')
  expect([made, failures(), byId('switchTo3DButton').hidden]).toEqual([1, ['noPicture'], true])
  document.querySelector<HTMLElement>('.noPicture input')!.click()
  endPicture()
  expect([made, failures(), isLoading(), picture.shown['workspace']]).toEqual([2, [], false, new Set([12])])
  expect(picture.named).toEqual([1, 1])
})

test('a floor that could not be read is built and named when it is chosen again', () => {
  pageFloor(page(), 'refresh')
  tab('workspaceList').click()
  end('', 500)
  expect([header.textContent, list(), failures()]).toEqual(['Floor', [], ['']])
  floorPage()!.openFloor(1)
  end()
  expect([header.textContent, list(), isLoading()]).toEqual(['Town {1} Hall Floor 1', ['Room 11', 'Room 12'], false])
  expect(failures()).toEqual([])
})

test('of the picture, what is missing says so, and a tap on Map asks for that alone', () => {
  pageFloor(page(), 'refresh')
  end('/1/workspace', 500)
  tab('floor').click()
  picture.ends[0]!.fail('no model')
  expect(failures()).toEqual(['noPicture'])
  floorPage()!.retryFailedLoads()
  expect([picture.floors, failures()]).toEqual([[1, 1], []])
  endPicture()
  end('/1/workspace', 500)
  expect(failures()).toEqual(['overPicture'])
  end()
  floorPage()!.retryFailedLoads()
  expect([end(), failures(), picture.floors.length]).toEqual([['/1/workspace/info?'], [], 2])
  floorPage()!.retryFailedLoads()
  expect(end()).toEqual([])
})

test('who waits for a floor is called when its newest load ends, and dropped when another floor is opened', () => {
  const [opened, dropped] = [vi.fn(), vi.fn()]
  floorPage()!.openWorkspace(11, opened)
  tab('floor').click()
  end()
  expect(opened).not.toHaveBeenCalled()
  endPicture()
  expect(opened).toHaveBeenCalledOnce()
  goTo(2)
  floorPage()!.openWorkspace(21, dropped)
  goTo(3)
  floorPage()!.showCurrentFloor()
  end()
  endPicture()
  expect([dropped.mock.calls.length, isLoading()]).toEqual([0, false])
})

test('the picture makes room for the open info box, which the list covers', async () => {
  pageFloor(page(), 'refresh')
  tab('floor').click()
  document.querySelector<HTMLElement>('[data-name=fill]')!.click()
  const box = page().querySelector(':scope > .infoBox')!
  const seen = () => {
    const [boxed, drawn] = [box, byId('floorGraphicsOutput')].map(element => element.getBoundingClientRect())
    return {
      below: drawn!.top - boxed!.bottom,
      belowTabs: boxed!.top - byId('floorTabBar').getBoundingClientRect().bottom,
    }
  }
  await expect.poll(seen).toEqual({ below: 0, belowTabs: 0 })
  tab('workspaceList').click()
  expect([box.getClientRects().length, page().className.includes('infoBoxOpen')]).toEqual([0, true])
})

test('the colours that the user has chosen stay while the floor is read anew, and end with it', () => {
  pageFloor(page(), 'refresh')
  end()
  tab('floor').click()
  document.querySelector<HTMLElement>('[data-name=fill]')!.click()
  document.querySelector<HTMLElement>('[data-fillType=status]')!.click()
  expect(page().className).toContain('infoBoxOpen')
  const chosen = () => document.querySelector('#wsFillTypeGridBlock .selected')!.textContent
  expect([chosen(), picture.fills]).toEqual(['Status', { 11: '#ff0000', 12: '#ff0000' }])
  reload()
  end()
  endPicture()
  expect([chosen(), picture.fills]).toEqual(['Status', { 11: '#ff0000', 12: '#ff0000' }])
  goTo(2)
  pageFloor(page(), 'refresh')
  end()
  endPicture()
  expect([chosen(), picture.fills]).toEqual(['None', {}])
})
