/**
 * A map with a marker for each building, and an info box that lists a building's floors. Importing this file loads the
 * map library, so the map page imports it dynamically.
 */
import type { Building } from '../catalogue/records.ts'
import { newLoadFailure } from '../components/loadFailure.ts'
import { buildNavigationNodeName } from '../core/names.ts'
import { processInChunks } from '../core/processInChunks.ts'
import { loadBuildingBoxContent } from './buildingBox.ts'
import { createMapView, defaultMapOptions, type MapMarker, maxTileZoom } from './map/mapView.ts'
import type { Position } from './map/position.ts'
import buildingImage from './mapicon_building_blue.svg'
import { showOwnPosition } from './ownPosition.ts'
import { positionOf } from './placesOf.ts'

const icon = { url: buildingImage, size: 48 }

const singleBuildingZoom = 17

export type BuildingMap = ReturnType<typeof createBuildingMap>

export function createBuildingMap(element: HTMLElement, life: AbortSignal) {
  const view = createMapView(element, defaultMapOptions)
  showOwnPosition(view, life)
  const infoBox = view.createPlaceBox()
  /** By building id. `addBuildings` stores all positions at once, and then adds the markers in portions. */
  const positions = new Map<number, Position>()
  const markers = new Map<number, MapMarker>()
  /** Counts the calls of `clearBuildings`, each of which cancels the adding of markers for earlier buildings. */
  let clearCount = 0
  /** Whether the view has moved to a node's places. If so, it doesn't move when the list of all buildings arrives. */
  let hasShownNode = false
  /** Whether the user has touched the map since choosing the current node. If so, the view doesn't move to the node. */
  let hasUserTouchedMap = false
  const onUserInput = () => {
    // Touching a map that is still empty doesn't count.
    hasUserTouchedMap = hasShownNode || positions.size > 0
  }
  for (const eventType of ['pointerdown', 'wheel']) {
    element.addEventListener(eventType, onUserInput, { passive: true, signal: life })
  }

  /** Loads the building's floors into the info box, and opens the box if the building has a position. */
  function showFloors(buildingId: number) {
    const content = loadBuildingBoxContent(buildingId)
    infoBox.fill(content.then(loaded => loaded ?? newLoadFailure(() => showFloors(buildingId))))
    const position = positions.get(buildingId)
    if (position) infoBox.open(position)
  }

  function addMarker(building: Building) {
    const { id } = building
    markers.get(id)?.remove()
    const title = buildNavigationNodeName(building)
    markers.set(id, view.addMarker({ position: positions.get(id)!, icon, title, onTap: () => showFloors(id) }))
  }

  /** Adds markers in portions, beginning with the buildings in the visible area. */
  function addBuildings(buildings: Building[]) {
    const buildingsWithPosition = buildings.filter(building => {
      const position = positionOf(building)
      if (position) positions.set(building.id, position)
      return position
    })
    const isInView = view.createInViewTest()
    const visible = new Set(buildingsWithPosition.filter(({ id }) => isInView(positions.get(id)!)))
    const others = buildingsWithPosition.filter(building => !visible.has(building))
    const clearCountAtStart = clearCount
    const isWanted = () => clearCount === clearCountAtStart
    processInChunks([...visible, ...others], addMarker, { isWanted })
  }

  /** Moves the view to the buildings. Returns false, and leaves the view as it is, if none of them has a position. */
  function zoomToBuildings(buildings: Building[]): boolean {
    const found = buildings.map(positionOf).filter(position => position !== undefined)
    const [first, second] = found
    if (first && !second) view.setView(first, singleBuildingZoom)
    else view.fit(found, { maxZoom: maxTileZoom })
    return first !== undefined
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
    /**
     * Adds all buildings, and moves the view to them unless it already shows a node or the user has touched the map.
     */
    showAllBuildings(buildings: Building[]) {
      addBuildings(buildings)
      if (!hasShownNode && !hasUserTouchedMap) zoomToBuildings(buildings)
    },
    /** Call this when the user has chosen another node, before its places are loaded for `showNode`. */
    prepareForNode() {
      infoBox.close()
      hasUserTouchedMap = false
    },
    /** Moves the view to a node's places, and opens the info box for a building. */
    showNode(places: Building[], isBuilding: boolean) {
      const [first] = places
      if (!first || hasUserTouchedMap) return
      const hasMoved = zoomToBuildings(places)
      hasShownNode ||= hasMoved
      if (!isBuilding) return
      // The building has no position. Shows all buildings, so that no other one is mistaken for it.
      if (!hasMoved) view.fit([...positions.values()], { maxZoom: maxTileZoom })
      showFloors(first.id)
    },
  }
}
