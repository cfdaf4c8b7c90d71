/**
 * A map with a marker for each building, and an info box that lists a building's floors. Importing this file loads the
 * map library, so the map page imports it dynamically.
 */
import type { Building } from '../catalogue/records.ts'
import { newLoadFailure } from '../components/loadFailure.ts'
import { buildNavigationNodeName } from '../core/names.ts'
import { processInChunks } from '../core/processInChunks.ts'
import { loadBuildingBoxContent } from './buildingBox.ts'
import { showDevicePosition } from './devicePosition.ts'
import { createMapView, defaultMapOptions, type MapMarker, maxTileZoom } from './map/mapView.ts'
import type { Position } from './map/position.ts'
import buildingImage from './mapicon_building_blue.svg'
import { positionOf } from './nodePlaces.ts'

const icon = { url: buildingImage, size: 48 }

const singleBuildingZoom = 17

export type BuildingMap = ReturnType<typeof createBuildingMap>

export function createBuildingMap(element: HTMLElement, signal: AbortSignal) {
  const view = createMapView(element, defaultMapOptions)
  showDevicePosition(view, signal)
  const infoBox = view.createPlaceBox()
  /** The positions by building id. `addBuildings` stores all of them at once, and then adds the markers in chunks. */
  const positions = new Map<number, Position>()
  const markers = new Map<number, MapMarker>()
  /** The number of calls of `clearBuildings`. When the number has changed, `addBuildings` stops adding its markers. */
  let clearCount = 0
  /** Whether the map has shown a node's places. If so, the view doesn't change when all buildings have loaded. */
  let hasShownNode = false
  /** Whether the user has touched the map since choosing the current node. If so, the view doesn't move to the node. */
  let hasUserTouchedMap = false

  function onUserInput() {
    // While the map is still empty, the user can't have chosen a view, so the touch doesn't count.
    const isMapEmpty = !hasShownNode && positions.size === 0
    hasUserTouchedMap = !isMapEmpty
  }
  element.addEventListener('pointerdown', onUserInput, { passive: true, signal })
  element.addEventListener('wheel', onUserInput, { passive: true, signal })

  /** Loads the building's floors into the info box, and opens the box if the building has a position. */
  function showFloors(buildingId: number) {
    infoBox.fill(loadFloorsOrFailure(buildingId))
    const position = positions.get(buildingId)
    if (position) infoBox.open(position)
  }

  /** Loads the content of the info box. If that fails, returns an error message with a button to retry. */
  async function loadFloorsOrFailure(buildingId: number): Promise<HTMLElement> {
    const content = await loadBuildingBoxContent(buildingId)
    return content ?? newLoadFailure(() => showFloors(buildingId))
  }

  /** Adds markers for the buildings that have a position, without blocking the page. */
  function addBuildings(buildings: Building[]) {
    const buildingsWithPosition = buildings.filter(building => positionOf(building) !== undefined)
    for (const building of buildingsWithPosition) positions.set(building.id, positionOf(building)!)
    const clearCountAtStart = clearCount
    const isWanted = () => clearCount === clearCountAtStart
    processInChunks(sortVisibleFirst(buildingsWithPosition), addMarker, { isWanted })
  }

  /** Returns the buildings in the visible area of the map, followed by all others. */
  function sortVisibleFirst(buildings: Building[]): Building[] {
    const isInView = view.createInViewTest()
    const isVisible = ({ id }: Building) => isInView(positions.get(id)!)
    const visibleBuildings = buildings.filter(isVisible)
    const otherBuildings = buildings.filter(building => !isVisible(building))
    return [...visibleBuildings, ...otherBuildings]
  }

  function addMarker(building: Building) {
    const { id } = building
    markers.get(id)?.remove()
    const title = buildNavigationNodeName(building)
    markers.set(id, view.addMarker({ position: positions.get(id)!, icon, title, onTap: () => showFloors(id) }))
  }

  /** Moves the view to the buildings. Returns false, and leaves the view as it is, if none of them has a position. */
  function zoomToBuildings(buildings: Building[]): boolean {
    const buildingPositions = buildings.map(positionOf).filter(position => position !== undefined)
    const [firstPosition] = buildingPositions
    if (firstPosition && buildingPositions.length === 1) view.setView(firstPosition, singleBuildingZoom)
    else view.fit(buildingPositions, { maxZoom: maxTileZoom })
    return buildingPositions.length > 0
  }

  return {
    view,
    addBuildings,
    clearBuildings() {
      clearCount++
      for (const marker of markers.values()) marker.remove()
      markers.clear()
      positions.clear()
    },
    zoomToBuildings,
    /** Adds all buildings. Then shows them all, unless the map already shows a node or the user has touched it. */
    showAllBuildings(buildings: Building[]) {
      addBuildings(buildings)
      if (!hasShownNode && !hasUserTouchedMap) zoomToBuildings(buildings)
    },
    /** Call this when the user has chosen another node, before its places are loaded for `showNode`. */
    leavePreviousNode() {
      infoBox.close()
      hasUserTouchedMap = false
    },
    /** Moves the view to a node's places, and opens the info box for a building. */
    showNode(places: Building[], isBuilding: boolean) {
      const [firstPlace] = places
      if (!firstPlace || hasUserTouchedMap) return
      const hasMoved = zoomToBuildings(places)
      if (hasMoved) hasShownNode = true
      if (!isBuilding) return
      // The building has no position, so the map can't move to it. Shows all buildings instead: if the map still showed
      // only the previous building, that one would look like the chosen building.
      if (!hasMoved) view.fit([...positions.values()], { maxZoom: maxTileZoom })
      showFloors(firstPlace.id)
    },
  }
}
