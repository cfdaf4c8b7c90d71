/**
 * A map with a marker for each building, and a box that names one building's floors. It brings the map's own scripts with
 * it: import it late.
 */
import type { Building } from '../catalogue/records.ts'
import { newLoadFailure } from '../components/loadFailure.ts'
import { buildNavigationNodeName } from '../core/names.ts'
import { inPortions } from '../core/portions.ts'
import { buildingBoxContent } from './buildingBox.ts'
import { closestPictures, createMapView, defaultMapOptions, type MapMarker } from './map/mapView.ts'
import type { Position } from './map/position.ts'
import picture from './mapicon_building_blue.svg'
import { followOwnPosition } from './ownPosition.ts'
import { positionOf } from './placesOf.ts'

const icon = { url: picture, size: 48 }

/** How near a single building is shown. */
const buildingZoom = 17

export type BuildingMap = ReturnType<typeof createBuildingMap>

export function createBuildingMap(element: HTMLElement, life: AbortSignal) {
  const view = createMapView(element, defaultMapOptions)
  followOwnPosition(view, life)
  const placeBox = view.createPlaceBox()
  /** By the ids of their buildings. All positions are known before the last marker stands. */
  const positions = new Map<number, Position>()
  const markers = new Map<number, MapMarker>()
  /** Markers of before are no longer wanted. */
  let clearings = 0
  /** The view has followed a node, and stays there when the buildings come. */
  let showsNode = false
  /** The user looks at something else since they have chosen the node: its places no longer take the view there. */
  let isInHand = false
  const take = () => {
    // Before there is anything to see, nobody has turned to it.
    isInHand = showsNode || positions.size > 0
  }
  for (const touch of ['pointerdown', 'wheel']) {
    element.addEventListener(touch, take, { passive: true, signal: life })
  }

  /** Fills the box for a building, and opens it where the building has a position. */
  function showFloors(buildingId: number) {
    const content = buildingBoxContent(buildingId)
    placeBox.fill(content.then(told => told ?? newLoadFailure(() => showFloors(buildingId))))
    const position = positions.get(buildingId)
    if (position) placeBox.open(position)
  }

  function addMarker(building: Building) {
    const { id } = building
    markers.get(id)?.remove()
    const title = buildNavigationNodeName(building)
    markers.set(id, view.addMarker({ position: positions.get(id)!, icon, title, onTap: () => showFloors(id) }))
  }

  /** Those in sight have their markers first, and the others follow bit by bit. */
  function addBuildings(buildings: Building[]) {
    const placed = buildings.filter(building => {
      const position = positionOf(building)
      if (position) positions.set(building.id, position)
      return position
    })
    const isInSight = view.sight()
    const near = new Set(placed.filter(({ id }) => isInSight(positions.get(id)!)))
    const cleared = clearings
    const isWanted = () => cleared === clearings
    inPortions([...near, ...placed.filter(building => !near.has(building))], addMarker, { isWanted })
  }

  /** Brings buildings into view. False, and the view stays, when none of them has a position. */
  function zoomBuildings(buildings: Building[]): boolean {
    const found = buildings.map(positionOf).filter(position => position !== undefined)
    const [first, second] = found
    if (first && !second) view.setView(first, buildingZoom)
    else view.fit(found, { maxZoom: closestPictures })
    return first !== undefined
  }

  return {
    view,
    addBuildings,
    clearBuildings() {
      clearings++
      for (const marker of markers.values()) marker.remove()
      markers.clear()
      positions.clear()
    },
    zoomBuildings,
    /** All there are, in view until there is something to follow. */
    showAll(buildings: Building[]) {
      addBuildings(buildings)
      if (!showsNode && !isInHand) zoomBuildings(buildings)
    },
    /** The user has gone to another node, whose places are on their way. */
    awaitNode() {
      placeBox.close()
      isInHand = false
    },
    /** Follows the user to a node's places, and opens the box of a building. */
    showNode(places: Building[], isBuilding: boolean) {
      const [first] = places
      if (!first || isInHand) return
      const isPlaced = zoomBuildings(places)
      showsNode ||= isPlaced
      if (!isBuilding) return
      // Nothing on the map is to be taken for a building without a position.
      if (!isPlaced) view.fit([...positions.values()], { maxZoom: closestPictures })
      showFloors(first.id)
    },
  }
}
