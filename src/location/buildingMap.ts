/**
 * A map with a marker for each building, and a box that names one building's floors. It brings the map's own scripts with
 * it: import it late.
 */
import type { Building } from '../catalogue/records.ts'
import { buildNavigationNodeName } from '../core/names.ts'
import { buildingBoxContent } from './buildingBox.ts'
import { closestPictures, createMapView, defaultMapOptions, type MapMarker } from './map/mapView.ts'
import type { Position } from './map/position.ts'
import picture from './mapicon_building_blue.svg'

const icon = { url: picture, size: 48 }

/** How near a single building is shown. */
const buildingZoom = 17

export type BuildingMap = ReturnType<typeof createBuildingMap>

export function createBuildingMap(element: HTMLElement) {
  const view = createMapView(element, defaultMapOptions)
  const placeBox = view.createPlaceBox()
  /** By the ids of their buildings. */
  let markers = new Map<number, MapMarker>()

  /** Fills the box for a building, and opens it where the building has a marker. */
  function showFloors(buildingId: number) {
    placeBox.fill(buildingBoxContent(buildingId))
    const marker = markers.get(buildingId)
    if (marker) placeBox.open(marker.position)
  }

  return {
    view,
    addBuildings(buildings: Building[]) {
      for (const building of buildings) {
        const position = positionOf(building)
        if (!position) continue
        const { id } = building
        markers.set(
          id,
          view.addMarker({ position, icon, title: buildNavigationNodeName(building), onTap: () => showFloors(id) }),
        )
      }
    },
    clearBuildings() {
      for (const marker of markers.values()) marker.remove()
      markers = new Map()
    },
    /** Brings buildings into view. False, and the view stays, when none of them has a position. */
    zoomBuildings(buildings: Building[]): boolean {
      const positions = buildings.map(positionOf).filter(position => position !== undefined)
      const [first, second] = positions
      if (first && !second) view.setView(first, buildingZoom)
      else view.fit(positions, { maxZoom: closestPictures })
      return first !== undefined
    },
    showFloors,
    hideFloors: placeBox.close,
  }
}

/** The server's x is the latitude. Not every building has a position. */
function positionOf({ geoLocation }: Building): Position | undefined {
  return geoLocation ? { latitude: geoLocation.x, longitude: geoLocation.y } : undefined
}
