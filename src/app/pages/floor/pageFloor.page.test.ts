/*
 * Tests the floor page through its public functions, its DOM and the object that `floorPage()`
 * returns, with a fake server and a fake floor view in place of the real ones. Nothing loads by
 * itself: server requests wait until a test calls `respond`, and the picture waits until its entry
 * in `picture.loads` is settled, so a test decides the order in which answers arrive. The fake
 * view records what the page passes to it in `picture`, and `tapPicture` plays the user's taps in
 * the other direction. `beforeEach` builds a new page, server and record for each test, and leaves
 * floor 1 as the current node without showing it yet.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import '../../../components/theme.css'
import { type FakeServer, startFakeServer } from '../../../../test/fakeServer.ts'
import { loadPageContainer } from '../../../components/frame/loadPageContainer.ts'
import { type Deferred, deferred, successfulResult } from '../../../core/deferred.ts'
import { listen, raise } from '../../../core/events.ts'
import type { FloorViewFactory } from '../../../floorplan/floorView.ts'
import { locationList } from '../../../location/locationList.ts'
import { setCurrentNode } from '../../currentNode.ts'
import { floorPage } from '../../floorPage.ts'
import '../../messages/en.ts'
import '../../../components/lists/gridView.ts'
import markup from './pageFloor.html?raw'
import { pageFloor } from './pageFloor.ts'

let server: FakeServer

/** Makes a floor the current node, as the app does before it opens the page. */
const setCurrentFloor = (floorId: number) =>
  setCurrentNode({ nodeTypeId: 'floor', nodeId: floorId, navigationId: null })

/**
 * Returns the server's data. Floor 1 has the rooms 11 and 12, a desk, a door and a window, and all others are similar.
 */
function createResponse(path: string): unknown {
  // `parseInt` stops at the first character that isn't a digit, so "/2/workspace/info?" gives 2.
  // The ids are derived from this number: floor 2 has the rooms 21 and 22, the desk 25 and the
  // building 200, which shows at once to which floor a value belongs.
  const floor = Number.parseInt(path.slice(1), 10)
  // The keys are paths without the floor's id, and a "?" at the end stands for any query. The
  // building's name contains "{1}" to prove that the header doesn't treat inserted text as a
  // placeholder. The door and the desk deliberately share an id, 15 on floor 1, so that tests
  // notice if kinds are mixed up.
  const responses: Record<string, unknown> = {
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
  // Removes the floor's id, so "/1/building/info?" finds "/building/info?". A path without an
  // entry gives undefined.
  return responses[path.replace(/^\/\d+/, '')]
}

/**
 * Responds to the pending requests whose path begins with `pathStart`, and to those that are sent as a consequence.
 * Returns their paths.
 */
function respond(pathStart = '', status = 200): string[] {
  const paths: string[] = []
  // The length is read again in each round, so requests that are added during the loop are
  // answered too. The index only grows when a request is skipped, because `splice` moves the next
  // request to the current index.
  for (let index = 0; index < server.pendingRequests.length; ) {
    const request = server.pendingRequests[index]!
    // Shortens the address to the form that the tests compare: "/floor/1/workspace/info" with any
    // query becomes "/1/workspace/info?".
    const path = request.url.replace('/floor', '').replace(/\?.+/, '?')
    if (path.startsWith(pathStart)) {
      // Must come before the response, which can make the page send further requests to the same
      // array.
      server.pendingRequests.splice(index, 1)
      paths.push(path)
      // For a failure, the status number is passed instead of the data.
      request.respond(status === 200 ? createResponse(path) : status)
    } else index++
  }
  return paths
}

/** What the page has passed to its floor view. A call of `show` ends when the test settles its result in `loads`. */
interface FakePicture {
  /**
   * Gets one id per call of `show`, so [1, 2] proves that neither floor was loaded twice.
   */
  floorIds: number[]
  /**
   * Runs parallel to `floorIds`: both get an entry in the same call of `show`.
   */
  loads: Deferred<void>[]
  selections: Record<string, ReadonlySet<number>>
  selectableKinds: readonly string[]
  fills: Record<number, unknown>
  zoomTargets: string[]
  floorsWithNames: number[]
  mode: string
  /**
   * Undefined unless a test sets it. "Select all" then has to ask the server for the components.
   */
  visibleComponentIds?: number[]
}
let picture: FakePicture
let createdViews: number
let isWebGLUnsupported: boolean
/** The changes of the selection that were passed to the view without events for scripts. */
const changesWithoutEvents: [kind: string, ids: number[]][] = []
/**
 * The tap callback of the view that was created last. It has no value before the page has created
 * a view, so a test must open the picture first.
 */
let tapPicture: Parameters<FloorViewFactory>[1]
const createFakeView: FloorViewFactory = (_container, onTap) => {
  // Thrown before the counter changes, so `createdViews` counts successful creations only.
  if (isWebGLUnsupported) throw new Error('Error creating WebGL context.')
  createdViews++
  tapPicture = onTap
  return {
    show(floor) {
      picture.floorIds.push(floor.id)
      // A new load starts without selection and colours. Whatever a test finds here afterwards was
      // passed by the page after this call.
      picture.selections = {}
      picture.fills = {}
      const load = deferred()
      picture.loads.push(load)
      return load.result
    },
    showNames(floor) {
      picture.floorsWithNames.push(floor.id)
      // The names count as loaded when the rooms are, so a failed request for the rooms also makes
      // this part of the picture fail.
      return floor.getWorkspaceInfos()
    },
    setSelectableKinds(kinds) {
      picture.selectableKinds = kinds
    },
    showSelection(kind, ids, notifiesScripts) {
      // Copies the ids. Otherwise a set that a test has kept could change together with the page's
      // own selection.
      picture.selections[kind] = new Set(ids)
      if (!notifiesScripts) changesWithoutEvents.push([kind, [...ids]])
    },
    getVisibleComponentIds: () => picture.visibleComponentIds,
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
    zoomTo: (kind, id) => picture.zoomTargets.push(`${kind} ${id}`),
    destroy() {},
  }
}
/**
 * Ends the latest load only. Earlier ones stay pending, as if the user had moved on before they
 * were ready.
 */
const finishPicture = () => picture.loads.at(-1)!.succeed()

const byId = (id: string) => document.getElementById(id)!
const page = () => byId('pageFloor')
const selectedWorkspaceIds = () => pageFloor(page(), 'getSelectedWorkspaceIds')
const isLoading = () => !byId('graphicsLoadingScreen').hidden
/**
 * Puts a tick before selected items, so one comparison covers the texts, their order and the
 * selection.
 */
const listTexts = () =>
  [...document.querySelectorAll('#floorWorkspaceList [data-role=gridViewItem]')].map(
    item => `${item.classList.contains('selected') ? '✓ ' : ''}${item.textContent}`,
  )
/** The class names with which the visible tab shows its failures. */
const failureTypes = () =>
  [...document.querySelectorAll('.loadFailure:not([inert] *)')].map(failure =>
    failure.className.replace(/loadFailure ?/, ''),
  )
const openTab = (link: string) => document.querySelector<HTMLElement>(`[data-link=${link}]`)!.click()
/**
 * Searches from the stored header element, because the page's header isn't necessarily in the
 * document.
 */
const tapRefresh = () => header.parentElement!.querySelector<HTMLElement>('#floorRefreshButton')!.click()
let header: Element
let eventSelections: number[][]

beforeEach(() => {
  server = startFakeServer()
  createdViews = 0
  isWebGLUnsupported = false
  changesWithoutEvents.length = 0
  picture = {
    floorIds: [],
    loads: [],
    selections: {},
    selectableKinds: [],
    fills: {},
    zoomTargets: [],
    floorsWithNames: [],
    mode: '2d',
  }
  // The markup has to exist before the components below are initialised, because the page looks up
  // its elements by id in `init`.
  document.body.innerHTML = `<div id="location"><div data-role="locationList"></div></div>
    <div data-role="pageContainer">${markup}</div>`
  locationList(document.querySelector('[data-role=locationList]'))
  setCurrentFloor(1)
  // Fetched before `loadPageContainer`, since the page later takes its header from the container's
  // stored headers and not from the document.
  header = byId('floorPageHeaderValue')
  loadPageContainer()
  // The factory is available at once, so no test has to wait for the code of the picture.
  pageFloor(page(), { loadView: () => successfulResult(createFakeView) })
  eventSelections = []
  // Reads the selection while the event is being raised, which proves that the page stores a
  // change before it notifies others.
  listen(page(), 'workspaceSelectionChanged', () => eventSelections.push(selectedWorkspaceIds()!))
  vi.spyOn(console, 'error').mockImplementation(() => {})
})

// Requests that are still pending would also be used by the next test.
afterEach(() => void respond())

test("shows the floor's name and its list, and requests each kind of data once", () => {
  // The last argument stands where a callback is expected. It is queued like one, and must be
  // ignored when loading ends.
  pageFloor(page(), 'refresh', false, 'no function' as never)
  expect([header.textContent, isLoading(), listTexts()]).toEqual(['Floor', true, []])
  // The header is requested before the content of the active tab, which is the list at first.
  expect(respond()).toEqual(['/1/info', '/1/workspace/info?'])
  expect([header.textContent, isLoading(), listTexts()]).toEqual([
    'Town {1} Hall Floor 1',
    false,
    ['Room 11', 'Room 12'],
  ])

  openTab('floor')
  finishPicture()
  openTab('workspaceList')
  openTab('floor')
  // Opening a tab again reuses the earlier load in `partLoads`, so the view gets no second call.
  expect(picture.floorIds).toEqual([1])
  pageFloor(page(), 'refresh')
  // `refresh` requests the header each time, but no part that is already loaded. Requests sent by
  // the tab changes above would also appear here.
  expect(respond()).toEqual(['/1/info'])

  openTab('workspaceList')
  pageFloor(page(), 'selectWorkspace', 11)
  tapRefresh()
  // The refresh button replaces the floor's data, so the rooms are requested again, while the
  // selection is kept.
  expect(respond()).toEqual(['/1/info', '/1/workspace/info?'])
  expect(listTexts()).toEqual(['✓ Room 11', 'Room 12'])
})

test('shows the same selection in the list and the picture, and raises the event after each change', () => {
  pageFloor(page(), 'refresh')
  respond()
  document.querySelector<HTMLElement>('[data-workspaceid="12"]')!.click()
  openTab('floor')
  finishPicture()
  const initialSelection = picture.selections['workspace']

  // Has no effect while workspaces are the selectable type, so the events below don't include it.
  tapPicture('component', 15)
  tapPicture('workspace', 11)
  tapPicture('workspace', 12)
  // Taps toggle: 12 is selected in the list, 11 is added in the picture, and the second tap on 12
  // removes it.
  expect(eventSelections).toEqual([[12], [12, 11], [11]])
  expect([initialSelection, picture.selections['workspace']]).toEqual([new Set([12]), new Set([11])])
  openTab('workspaceList')
  expect(listTexts()).toEqual(['✓ Room 11', 'Room 12'])
  // Empties the record to show what opening the tab passes again: just the components, which
  // `repeatSelectionEvents` sends for scripts.
  picture.selections = {}
  openTab('floor')
  expect(picture.selections).toEqual({ component: new Set() })
})

test('zooms the picture to the item that was just selected in the list', () => {
  const tapItem = (room: number) => document.querySelector<HTMLElement>(`[data-workspaceid="${room}"]`)!.click()
  pageFloor(page(), 'refresh')
  respond()
  openTab('floor')
  finishPicture()
  tapPicture('workspace', 11)
  tapItem(12)
  expect(picture.zoomTargets).toEqual(['workspace 12'])
  // This tap unselects room 12, so the picture moves to room 11, which is still selected. The next
  // tap leaves nothing selected and therefore nothing to zoom to.
  tapItem(12)
  expect(picture.zoomTargets.slice(1)).toEqual(['workspace 11'])
  tapItem(11)
  expect(picture.zoomTargets).toHaveLength(2)
})

test('lists components with doors and windows while components are selected, and distinguishes equal ids', () => {
  pageFloor(page(), 'refresh')
  respond()
  openTab('floor')
  finishPicture()
  pageFloor(page(), 'selectWorkspace', 11)
  // Switching the type unselects the workspaces, which raises the second event, with an empty
  // selection.
  byId('selectionTypeButton').click()
  expect([pageFloor(page(), 'selectionType'), selectedWorkspaceIds(), eventSelections]).toEqual([
    'component',
    [],
    [[11], []],
  ])
  expect(picture.selectableKinds).toEqual(['component', 'door', 'window'])
  tapPicture('workspace', 11)
  tapPicture('component', 15)
  openTab('workspaceList')
  // The list was dropped from `partLoads` when the type changed, so opening its tab loads the
  // components.
  respond()
  // Door 15 has no tick although desk 15 is selected.
  expect(listTexts()).toEqual(['Door', '✓ Desk', 'Window'])

  document.querySelector<HTMLElement>('[data-name=selectAll]')!.click()
  expect(listTexts()).toEqual(['✓ Door', '✓ Desk', '✓ Window'])
  // Without `keepsSelection`, a refresh returns to selecting workspaces even on the same floor.
  pageFloor(page(), 'refresh')
  expect([pageFloor(page(), 'getSelectedComponentIds'), listTexts()]).toEqual([[], ['Room 11', 'Room 12']])
})

test('shows what a script selects without an event', () => {
  pageFloor(page(), 'refresh')
  respond()
  openTab('floor')
  finishPicture()
  pageFloor(page(), 'selectComponent', [14, 15], true)
  pageFloor(page(), 'unselectAllComponents', true)
  pageFloor(page(), 'selectAllComponents', true)
  // The view reports no visible components, so "Select all" waits for the server, which knows only
  // desk 15.
  respond()
  // Filtered because doors and windows belong to the same selection type and are changed along
  // with the components.
  expect(changesWithoutEvents.filter(([kind]) => kind === 'component').map(([, ids]) => ids)).toEqual([
    [14, 15],
    [],
    [15],
  ])
})

test('selects all components that are visible in the picture, but not those of the previous floor', () => {
  const selectAll = () => {
    pageFloor(page(), 'selectAllComponents')
    respond()
    return pageFloor(page(), 'getSelectedComponentIds')
  }
  pageFloor(page(), 'refresh')
  openTab('floor')
  finishPicture()
  // The server knows neither id, so finding them in the selection proves that they came from the
  // view.
  picture.visibleComponentIds = [13, 14]
  expect(selectAll()).toEqual([13, 14])
  openTab('workspaceList')
  setCurrentFloor(2)
  pageFloor(page(), 'refresh')
  // The view still reports 13 and 14, but floor 2's picture hasn't been requested while the list
  // is open. The page must therefore ask the server, which gives 25.
  expect(selectAll()).toEqual([25])
})

test('marks in the list what scripts select without an event, and unselects it with one tap', async () => {
  pageFloor(page(), 'refresh')
  respond()
  openTab('floor')
  finishPicture()
  openTab('workspaceList')
  for (const id of [11, 12]) pageFloor(page(), 'selectWorkspace', id, true)
  // Lets the microtask of `scheduleSelectionUpdate` run. Both calls above then result in a single
  // update with both ids.
  await null
  expect([listTexts(), eventSelections, changesWithoutEvents]).toEqual([
    ['✓ Room 11', '✓ Room 12'],
    [],
    [['workspace', [11, 12]]],
  ])
  document.querySelector<HTMLElement>('[data-workspaceid="12"]')!.click()
  expect([listTexts(), eventSelections]).toEqual([['✓ Room 11', 'Room 12'], [[11]]])
  pageFloor(page(), 'clearSelections')
  await null
  expect([listTexts(), eventSelections, changesWithoutEvents.at(-1)]).toEqual([
    ['Room 11', 'Room 12'],
    [[11]],
    ['workspace', []],
  ])
})

test('offers to switch between 2D and 3D', () => {
  const visibleModeButtons = () => ['switchTo2DButton', 'switchTo3DButton'].filter(id => !byId(id).hidden)
  pageFloor(page(), 'refresh')
  respond()
  expect(visibleModeButtons()).toEqual([])
  openTab('floor')
  finishPicture()
  expect(visibleModeButtons()).toEqual(['switchTo3DButton'])
  byId('switchTo3DButton').click()
  expect([picture.mode, visibleModeButtons()]).toEqual(['3d', ['switchTo2DButton']])
  // The new picture is left unfinished, and neither button may be visible until it is ready.
  tapRefresh()
  expect(visibleModeButtons()).toEqual([])
})

test('selects only the workspace that was found by a search, and loads its floor once', () => {
  const onShown = vi.fn()
  const otherSelections = { component: new Set(), door: new Set(), window: new Set() }
  pageFloor(page(), 'refresh')
  respond()
  openTab('floor')
  finishPicture()
  // Leaves a component selected, so the search result has to replace a selection of the other type
  // as well.
  byId('selectionTypeButton').click()
  tapPicture('component', 15)

  // The app first shows the new floor, and then opens the workspace on it.
  setCurrentFloor(2)
  floorPage()!.showCurrentFloor()
  floorPage()!.openWorkspace(21, onShown)
  // The second call joins the load that the first has started, and its callback waits for the
  // picture.
  expect([onShown.mock.calls.length, isLoading()]).toEqual([0, true])
  finishPicture()
  expect([onShown.mock.calls.length, isLoading(), picture.floorIds]).toEqual([1, false, [1, 2]])
  expect(picture.selections).toEqual({ ...otherSelections, workspace: new Set([21]) })

  // On the same floor, nothing has to be loaded.
  floorPage()!.openWorkspace(22, onShown)
  // The callback runs immediately, and the view that was created for floor 1 is still in use.
  expect([onShown.mock.calls.length, createdViews, picture.floorIds]).toEqual([2, 1, [1, 2]])
  expect(picture.selections).toEqual({ ...otherSelections, workspace: new Set([22]) })
  expect(picture.zoomTargets.slice(-1)).toEqual(['workspace 22'])
})

test('passes the selection and the colours to the picture again after each load, even a failed one', () => {
  pageFloor(page(), 'refresh')
  respond()
  openTab('floor')
  pageFloor(page(), 'selectWorkspace', 11)
  pageFloor(page(), 'setWorkspaceColor', 11, '#ff0000')
  pageFloor(page(), 'setWorkspaceColor', 12, ['#00ff00', '#0000ff'])
  pageFloor(page(), 'setWorkspaceColor', 12, '')
  for (const outcome of ['succeed', 'fail'] as const) {
    tapRefresh()
    // Checked before the load ends: the page waits for the outcome before it passes the selection
    // and the colours again.
    expect([picture.selections, picture.fills]).toEqual([{}, {}])
    picture.loads.at(-1)![outcome]()
    expect([picture.selections['workspace'], picture.fills, isLoading()]).toEqual([
      new Set([11]),
      { 11: '#ff0000' },
      false,
    ])
  }
  setCurrentFloor(2)
  pageFloor(page(), 'refresh')
  finishPicture()
  // Another floor starts without both, because `changeFloor` clears them.
  expect([picture.selections['workspace'], picture.fills]).toEqual([new Set(), {}])
})

test('ignores late responses for the previous floor', () => {
  pageFloor(page(), 'refresh')
  // Still waits for floor 1's rooms when the floor changes, which cancels it.
  pageFloor(page(), 'selectAllWorkspaces')
  setCurrentFloor(2)
  pageFloor(page(), 'refresh')
  // Answers the newer requests first, so those for floor 1 arrive late and must change neither the
  // header nor the list.
  respond('/2')
  respond('/1')
  expect([header.textContent, listTexts(), selectedWorkspaceIds()]).toEqual([
    'Town {1} Hall Floor 2',
    ['Room 21', 'Room 22'],
    [],
  ])
  const onBuildingId = vi.fn()
  floorPage()!.fetchBuildingId!().done(onBuildingId)
  // The header has already supplied the building's id, 2 * 100, so no further response is needed.
  expect(onBuildingId.mock.calls).toEqual([[200]])

  // The last click switches back to workspaces before the server has answered, which must cancel
  // "Select all".
  for (const tapped of ['selectionType', 'selectAll', 'selectionType']) {
    document.querySelector<HTMLElement>(`[data-name=${tapped}]`)!.click()
  }
  respond()
  expect(pageFloor(page(), 'getSelectedComponentIds')).toEqual([])
})

test('shows whether "Select all" is pending or has failed, and cancels it if the user selects something else', () => {
  document.querySelector('[data-role=pageContainer]')!.id = 'mainPageContainer'
  const signClass = () => document.querySelector('.moveSignal')?.firstElementChild?.className
  const tapButton = (name: string) => document.querySelector<HTMLElement>(`[data-name=${name}]`)!.click()
  pageFloor(page(), 'refresh')
  tapButton('selectAll')
  expect(signClass()).toContain('busySign')
  tapButton('selectNone')
  // The rooms arrive after the cancellation, so they fill the list but aren't selected.
  respond()
  expect([signClass(), selectedWorkspaceIds()]).toEqual([undefined, []])

  setCurrentFloor(2)
  pageFloor(page(), 'refresh')
  tapButton('selectAll')
  respond('/2', 500)
  expect([signClass(), selectedWorkspaceIds()]).toEqual(['loadFailure', []])
  // The button in the failure message starts the same action again with a new request.
  document.querySelector<HTMLElement>('.moveSignal input')!.click()
  respond()
  expect([signClass(), selectedWorkspaceIds()]).toEqual([undefined, [21, 22]])
})

test('removes the spinner after a failure, and repeats failed requests', () => {
  const onBuildingId = vi.fn()
  pageFloor(page(), 'refresh')
  respond()
  setCurrentFloor(2)
  pageFloor(page(), 'refresh')
  respond('', 500)
  // The header must not keep the names of floor 1, although they were loaded successfully.
  expect([header.textContent, isLoading(), listTexts()]).toEqual(['Floor', false, []])
  const onFailure = vi.fn()
  // The failed header has left no building id, so this sends a request of its own. After that
  // fails too, the next call must send another instead of returning the old failure.
  floorPage()!.fetchBuildingId!().done(onBuildingId, onFailure)
  respond('', 500)
  expect(onFailure).toHaveBeenCalledOnce()
  floorPage()!.fetchBuildingId!().done(onBuildingId, onFailure)
  respond()
  expect(onBuildingId.mock.calls).toEqual([[200]])

  openTab('workspaceList')
  respond()
  expect(listTexts()).toEqual(['Room 21', 'Room 22'])
  pageFloor(page(), 'selectAllDoors')
  respond('/2/building')
  respond('/2/info?')
  respond('/2/asset', 500)
  pageFloor(page(), 'selectAllComponents')
  // Just the failed request is repeated. Data that did arrive is reused for the other kinds.
  expect(respond()).toEqual(['/2/asset/info'])
})

test('shows a message and the list if the browser does not support WebGL', () => {
  isWebGLUnsupported = true
  pageFloor(page(), 'refresh')
  openTab('floor')
  // The tabs must be usable again after the failure, or the user couldn't get to the list.
  expect([isLoading(), byId('floorTabBar').inert, failureTypes()]).toEqual([false, false, ['noPicture']])
  openTab('workspaceList')
  respond()
  expect(listTexts()).toEqual(['Room 11', 'Room 12'])
})

test('shows a message if the device stops drawing the picture, and loads it again after a tap', () => {
  pageFloor(page(), 'refresh')
  openTab('floor')
  respond()
  finishPicture()
  pageFloor(page(), 'selectWorkspace', 12)
  raise(byId('floorGraphicsOutput'), 'pictureLost')
  // No new view is created until the user asks for it.
  expect([createdViews, failureTypes(), byId('switchTo3DButton').hidden]).toEqual([1, ['noPicture'], true])
  document.querySelector<HTMLElement>('.noPicture input')!.click()
  finishPicture()
  expect([createdViews, failureTypes(), isLoading(), picture.selections['workspace']]).toEqual([
    2,
    [],
    false,
    new Set([12]),
  ])
  // The new view has no names yet, so they are passed a second time although the rooms were
  // already loaded.
  expect(picture.floorsWithNames).toEqual([1, 1])
})

test('loads a floor and its name again if they have failed and the user opens the floor again', () => {
  pageFloor(page(), 'refresh')
  openTab('workspaceList')
  respond('', 500)
  expect([header.textContent, listTexts(), failureTypes()]).toEqual(['Floor', [], ['']])
  // The floor is already open, so this retries what has failed instead of changing the floor.
  floorPage()!.openFloor(1)
  respond()
  expect([header.textContent, listTexts(), isLoading()]).toEqual([
    'Town {1} Hall Floor 1',
    ['Room 11', 'Room 12'],
    false,
  ])
  expect(failureTypes()).toEqual([])
})

test('shows which part of the picture has failed, and loads only that part again', () => {
  pageFloor(page(), 'refresh')
  respond('/1/workspace', 500)
  openTab('floor')
  // Fails the picture itself. The names come later, because they are loaded after the picture has
  // succeeded.
  picture.loads[0]!.fail('no model')
  expect(failureTypes()).toEqual(['noPicture'])
  floorPage()!.retryFailedLoads()
  expect([picture.floorIds, failureTypes()]).toEqual([[1, 1], []])
  finishPicture()
  // Now the picture is there and only its names fail, which is shown by a different message over
  // the picture.
  respond('/1/workspace', 500)
  expect(failureTypes()).toEqual(['overPicture'])
  // Answers what is left, such as the header, so that the next check sees nothing but the request
  // of the retry.
  respond()
  floorPage()!.retryFailedLoads()
  expect([respond(), failureTypes(), picture.floorIds.length]).toEqual([['/1/workspace/info?'], [], 2])
  floorPage()!.retryFailedLoads()
  expect(respond()).toEqual([])
})

test('calls back when the latest load of the floor has ended, but not if another floor is opened', () => {
  const [onShown, onShownOnPreviousFloor] = [vi.fn(), vi.fn()]
  floorPage()!.openWorkspace(11, onShown)
  openTab('floor')
  respond()
  // The list's load has ended, but opening the other tab has made it outdated, so the callback
  // waits for the picture.
  expect(onShown).not.toHaveBeenCalled()
  finishPicture()
  expect(onShown).toHaveBeenCalledOnce()
  setCurrentFloor(2)
  floorPage()!.openWorkspace(21, onShownOnPreviousFloor)
  setCurrentFloor(3)
  // Moving to floor 3 discards the callbacks that were queued for floor 2.
  floorPage()!.showCurrentFloor()
  respond()
  finishPicture()
  expect([onShownOnPreviousFloor.mock.calls.length, isLoading()]).toEqual([0, false])
})

test('places the info box beside the picture, and hides it behind the list', async () => {
  pageFloor(page(), 'refresh')
  openTab('floor')
  document.querySelector<HTMLElement>('[data-name=fill]')!.click()
  const box = page().querySelector(':scope > .infoBox')!
  // A gap of 0 means that the box touches its neighbour, and a negative one that they overlap.
  const gapsAroundBox = () => {
    const boxArea = box.getBoundingClientRect()
    return {
      toTabs: boxArea.top - byId('floorTabBar').getBoundingClientRect().bottom,
      toPicture: byId('floorGraphicsOutput').getBoundingClientRect().top - boxArea.bottom,
    }
  }
  // Polls because a `ResizeObserver` passes the positions to the style sheet some time after the
  // click.
  await expect.poll(gapsAroundBox).toEqual({ toTabs: 0, toPicture: 0 })
  openTab('workspaceList')
  // The box takes up no space behind the list, but the page still counts it as open for the return
  // to the picture.
  expect([box.getClientRects().length, page().className.includes('infoBoxOpen')]).toEqual([0, true])
})

test('keeps the chosen colours when the floor is reloaded, but not for another floor', () => {
  pageFloor(page(), 'refresh')
  respond()
  openTab('floor')
  document.querySelector<HTMLElement>('[data-name=fill]')!.click()
  document.querySelector<HTMLElement>('[data-fillType=status]')!.click()
  expect(page().className).toContain('infoBoxOpen')
  const chosenFill = () => document.querySelector('#wsFillTypeGridBlock .selected')!.textContent
  expect([chosenFill(), picture.fills]).toEqual(['Status', { 11: '#ff0000', 12: '#ff0000' }])
  tapRefresh()
  respond()
  finishPicture()
  // The colours are worked out again from the reloaded rooms, so the choice and the fills must
  // still match.
  expect([chosenFill(), picture.fills]).toEqual(['Status', { 11: '#ff0000', 12: '#ff0000' }])
  setCurrentFloor(2)
  pageFloor(page(), 'refresh')
  respond()
  finishPicture()
  // A new floor gets a newly created box, in which no fill is chosen.
  expect([chosenFill(), picture.fills]).toEqual(['None', {}])
})
