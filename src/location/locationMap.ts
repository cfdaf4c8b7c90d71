/**
 * The map of the organisation's buildings. When the current node changes, the map shows that node's buildings. For a
 * single building, it also opens the info box with the building's floors.
 *
 * The page also has a list of nodes, which is more urgent. The map's code is therefore loaded when the list is
 * complete. Methods of the map that are called earlier take effect when the code has been loaded.
 */
import { dataSources } from '../catalogue/dataSources.ts'
import type { Building } from '../catalogue/records.ts'
import { fetchList } from '../catalogue/serverCalls.ts'
import { childrenWithRole } from '../components/elements.ts'
import { registerComponent } from '../core/component.ts'
import { componentState } from '../core/componentState.ts'
import { type Deferred, deferred } from '../core/deferred.ts'
import { listen, raise } from '../core/events.ts'
import { loadModule } from '../core/loadModule.ts'
import { type Load, trackLoads } from '../core/trackLoads.ts'
import type { BuildingMap } from './buildingMap.ts'
import type { NodeData } from './nodeData.ts'
import { loadNodePlaces } from './nodePlaces.ts'

declare module '../core/events.ts' {
  interface Events {
    /** The list beside the map has loaded and shows its items. */
    listFilled: null
  }
}

/** Milliseconds after which the map's code is loaded even if the list hasn't loaded: each is useful by itself. */
const maxWaitForList = 10_000

interface State {
  /** Succeeds when the map's code has loaded. */
  deferredMap: Deferred<BuildingMap>
  signal: AbortSignal
}

const { initState, stateOf } = componentState<State>('locationMap')

/**
 * Calls `action` with the map, at once or when its code has loaded, but not after the component was removed.
 */
function whenMapReady({ deferredMap, signal }: State, action: (map: BuildingMap) => void): void {
  deferredMap.result.done(map => {
    if (!signal.aborted) action(map)
  })
}

const containerOf = (element: Element) => element.parentElement!

/** Makes the page show that something is missing, with a button that calls `retry`. */
const reportLoadFailure = (element: Element, retry: () => void) => raise(element, 'loadFailed', { again: retry })

/** Resolves when the list has loaded, or after `maxWaitForList`. */
function waitForList(element: HTMLElement, signal: AbortSignal): Promise<void> {
  return new Promise(resolve => {
    listen(containerOf(element), 'listFilled', () => resolve(), { signal })
    setTimeout(resolve, maxWaitForList)
  })
}

/** Loads the map's code and creates the map. */
function loadMap(element: HTMLElement, state: State): void {
  const { deferredMap, signal } = state
  const loadingModule = loadModule(() => import('./buildingMap.ts'))
  loadingModule.done(({ createBuildingMap }) => {
    if (!signal.aborted) deferredMap.succeed(createBuildingMap(element, signal))
  })
  loadingModule.fail(() => {
    if (!signal.aborted) reportLoadFailure(element, () => loadMap(element, state))
  })
}

function loadAllBuildings(element: HTMLElement): void {
  const state = stateOf(element)
  fetchList(dataSources.buildings.get, undefined).done(
    buildings => whenMapReady(state, map => map.showAllBuildings(buildings)),
    () => reportLoadFailure(element, () => loadAllBuildings(element)),
  )
}

/** Loads the node's places and moves the map's view to them, unless another node was chosen meanwhile. */
async function showNode(element: HTMLElement, node: NodeData | undefined, load: Load): Promise<void> {
  const state = stateOf(element)
  const { places, isIncomplete } = await loadNodePlaces(node, load)
  if (load.isOutdated) return
  const retry = () => {
    if (!load.isOutdated) showNode(element, node, load)
  }
  if (isIncomplete) reportLoadFailure(element, retry)
  const isBuilding = node?.nodeTypeId === 'building'
  whenMapReady(state, map => {
    if (!load.isOutdated) map.showNode(places, isBuilding)
  })
}

/** Shows each new current node on the map. */
function followCurrentNode(element: HTMLElement, state: State): void {
  const { signal } = state
  const nodeLoads = trackLoads(signal)
  const onNodeChange = (node: NodeData | undefined) => {
    whenMapReady(state, map => map.leavePreviousNode())
    showNode(element, node, nodeLoads.start())
  }
  listen(containerOf(element), 'locationUpdated', event => onNodeChange(event.detail.nodeData), { signal })
}

export const locationMap = registerComponent(
  'locationMap',
  {
    init(element) {
      const state = initState(element, signal => ({ deferredMap: deferred<BuildingMap>(), signal }))
      const { deferredMap, signal } = state
      signal.addEventListener('abort', () => deferredMap.result.done(({ view }) => view.destroy()))
      followCurrentNode(element, state)
      loadAllBuildings(element)
      waitForList(element, signal).then(() => loadMap(element, state))
    },
    addBuilding: (element, building: Building) => whenMapReady(stateOf(element), map => map.addBuildings([building])),
    addBuildings: (element, buildings: Building[]) =>
      whenMapReady(stateOf(element), map => map.addBuildings(buildings)),
    clearBuildings: element => whenMapReady(stateOf(element), map => map.clearBuildings()),
    zoomBuilding: (element, building: Building) =>
      whenMapReady(stateOf(element), map => map.zoomToBuildings([building])),
    zoomBuildings: (element, buildings: Building[]) =>
      whenMapReady(stateOf(element), map => map.zoomToBuildings(buildings)),
    /** Repeats the failed requests for tiles of the map. */
    readMissing: element => whenMapReady(stateOf(element), ({ view }) => view.reloadFailedTiles()),
  },
  {
    getContainer: containerOf,
    getList: element => childrenWithRole(containerOf(element), 'locationList')[0] ?? null,
  },
)
