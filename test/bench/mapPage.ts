/** The page for `map.ts`. Shows 5,000 buildings on the app's map, and as normal markers of the map library. */
import '../../src/components/theme.css'
import * as leaflet from 'leaflet'
import type { Building } from '../../src/catalogue/records.ts'
import { createBuildingMap } from '../../src/location/buildingMap.ts'
import markerIcon from '../../src/location/mapicon_building_blue.svg'
import { timeToPaint } from './frames.ts'

const mapElement = document.getElementById('map')!

/** The buildings are spread over a country, and all of them are visible at the same time. */
const buildings = Array.from({ length: 5000 }, (_, index): Building => {
  const latitude = 58 + ((index * 7919) % 5000) / 1000
  const longitude = 5 + index / 1000
  return { id: index + 1, name: `Building ${index + 1}`, geoLocation: { x: latitude, y: longitude } }
})

function showBuildingsOnAppMap(): Promise<number> {
  const map = createBuildingMap(mapElement, new AbortController().signal)
  return timeToPaint(() => {
    map.addBuildings(buildings)
    map.zoomToBuildings(buildings)
  })
}

function showBuildingsOnPlainMap(): Promise<number> {
  const map = leaflet.map(mapElement, { center: [0, 0], zoom: 9 })
  const icon = leaflet.icon({ iconUrl: markerIcon, iconSize: [48, 48] })
  return timeToPaint(() => {
    const positions = buildings.map(({ geoLocation }) => leaflet.latLng(geoLocation!.x, geoLocation!.y))
    for (const [index, position] of positions.entries()) {
      leaflet.marker(position, { icon, title: buildings[index]!.name }).addTo(map)
    }
    map.fitBounds(leaflet.latLngBounds(positions))
  })
}

const showBuildingsOn = { app: showBuildingsOnAppMap, plain: showBuildingsOnPlainMap }

declare global {
  interface Window {
    showBuildingsOn: typeof showBuildingsOn
  }
}

window.showBuildingsOn = showBuildingsOn
