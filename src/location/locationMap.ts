/**
 * The map of the organisation's buildings. It follows the current node: the view moves to the node's buildings, and a
 * building opens the box with its floors. The map's own scripts come late, and all that is to be shown waits for them.
 */
import { dataSources } from '../catalogue/dataSources.ts'
import { expectList } from '../catalogue/expect.ts'
import type { Building } from '../catalogue/records.ts'
import { childrenWithRole } from '../components/elements.ts'
import { registerComponent } from '../core/component.ts'
import { type Deferred, deferred } from '../core/deferred.ts'
import { listen, raise } from '../core/events.ts'
import { kept } from '../core/kept.ts'
import { fetchCode } from '../core/lateCode.ts'
import { latest } from '../core/latest.ts'
import type { BuildingMap } from './buildingMap.ts'
import type { NodeData } from './nodeData.ts'
import { placesOf } from './placesOf.ts'

declare module '../core/events.ts' {
  interface Events {
    /** The list beside the map shows where one can go. */
    listFilled: null
  }
}

/** How long the map's scripts wait for the list at most, in milliseconds: the map is of use without it. */
const patience = 10_000

interface State {
  map: Deferred<BuildingMap>
  life: AbortSignal
}

const { start, of } = kept<State>('locationMap')

/** Does something with the map, at once or when its scripts are there; nothing once the map is gone. */
function onMap({ map, life }: State, act: (map: BuildingMap) => void): void {
  map.result.done(shown => {
    if (!life.aborted) act(shown)
  })
}

const containerOf = (element: Element) => element.parentElement!

/** What fails is told where the map stands, and can be asked for again. */
const fail = (element: Element, again: () => void) => raise(element, 'loadFailed', { again })

async function loadMap(element: HTMLElement, state: State): Promise<void> {
  await new Promise<void>(resolve => {
    listen(containerOf(element), 'listFilled', () => resolve(), { signal: state.life })
    setTimeout(resolve, patience)
  })
  fetchMap(element, state)
}

function fetchMap(element: HTMLElement, { map, life }: State): void {
  fetchCode(() => import('./buildingMap.ts')).done(
    ({ createBuildingMap }) => {
      if (!life.aborted) map.succeed(createBuildingMap(element, life))
    },
    () => {
      if (!life.aborted) fail(element, () => fetchMap(element, { map, life }))
    },
  )
}

function readBuildings(element: HTMLElement): void {
  const state = of(element)
  const show = (buildings: Building[]) => onMap(state, map => map.showAll(buildings))
  const onAnyError = () => fail(element, () => readBuildings(element))
  dataSources.buildings.get(undefined, ...expectList(show, { onAnyError }))
}

async function showPlaces(element: HTMLElement, node: NodeData | undefined, isNewest: () => boolean): Promise<void> {
  if (!isNewest()) return
  const state = of(element)
  const { found, lacksParts } = await placesOf(node, isNewest)
  if (!isNewest()) return
  if (lacksParts) fail(element, () => showPlaces(element, node, isNewest))
  onMap(state, map => {
    if (isNewest()) map.showNode(found, node?.nodeTypeId === 'building')
  })
}

export const locationMap = registerComponent(
  'locationMap',
  {
    init(element) {
      const state = start(element, life => ({ map: deferred<BuildingMap>(), life }))
      const { map, life: signal } = state
      signal.addEventListener('abort', () => map.result.done(({ view }) => view.destroy()))

      const views = latest(signal)
      const follow = (node: NodeData | undefined) => {
        onMap(state, map => map.awaitNode())
        showPlaces(element, node, views.start())
      }
      listen(containerOf(element), 'locationUpdated', event => follow(event.detail.nodeData), { signal })

      readBuildings(element)
      loadMap(element, state)
    },
    addBuilding: (element, building: Building) => onMap(of(element), map => map.addBuildings([building])),
    addBuildings: (element, buildings: Building[]) => onMap(of(element), map => map.addBuildings(buildings)),
    clearBuildings: element => onMap(of(element), map => map.clearBuildings()),
    zoomBuilding: (element, building: Building) => onMap(of(element), map => map.zoomBuildings([building])),
    zoomBuildings: (element, buildings: Building[]) => onMap(of(element), map => map.zoomBuildings(buildings)),
    /** Asks again for the map's own pictures. */
    readMissing: element => onMap(of(element), ({ view }) => view.readMissing()),
  },
  {
    getContainer: containerOf,
    getList: element => childrenWithRole(containerOf(element), 'locationList')[0] ?? null,
  },
)
