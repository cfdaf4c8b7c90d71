/** What `map.ts` measures, inside the page: the same buildings on our map, and as plain markers of the same library. */
import '../../src/components/theme.css'
import * as leaflet from 'leaflet'
import type { Building } from '../../src/catalogue/records.ts'
import { createBuildingMap } from '../../src/location/buildingMap.ts'
import picture from '../../src/location/mapicon_building_blue.svg'

/** Spread over a country, in view all at once. */
const buildings = Array.from({ length: 5000 }, (_, index): Building => {
  const [x, y] = [58 + ((index * 7919) % 5000) / 1000, 5 + index / 1000]
  return { id: index + 1, name: `Building ${index + 1}`, geoLocation: { x, y } }
})

const maps = {
  ours(element: HTMLElement) {
    const map = createBuildingMap(element, new AbortController().signal)
    return () => {
      map.addBuildings(buildings)
      map.zoomToBuildings(buildings)
    }
  },
  plain(element: HTMLElement) {
    const map = leaflet.map(element, { center: [0, 0], zoom: 9 })
    const icon = leaflet.icon({ iconUrl: picture, iconSize: [48, 48] })
    return () => {
      const places = buildings.map(({ geoLocation }) => leaflet.latLng(geoLocation!.x, geoLocation!.y))
      buildings.forEach(({ name }, index) => {
        leaflet.marker(places[index]!, { icon, title: name }).addTo(map)
      })
      map.fitBounds(leaflet.latLngBounds(places))
    }
  },
}

const nextFrame = () => new Promise<number>(requestAnimationFrame)

/** Puts all buildings on a new map; answers the time until they stand on the screen. */
async function show(kind: keyof typeof maps): Promise<number> {
  const element = document.createElement('div')
  element.id = 'map'
  document.getElementById('map')!.replaceWith(element)
  const addBuildings = maps[kind](element)
  await nextFrame()
  const start = performance.now()
  addBuildings()
  await nextFrame()
  // The first frame after the one that painted them.
  await nextFrame()
  return performance.now() - start
}

let frames: number[] = []

/** Watches how long frames take from now on; `frames` tells of those since the last call. */
function watchFrames(): void {
  const watched: number[] = []
  frames = watched
  let last = performance.now()
  requestAnimationFrame(function next(now) {
    watched.push(now - last)
    last = now
    if (watched === frames) requestAnimationFrame(next)
  })
}

export interface MapMeasure {
  show: typeof show
  watchFrames(): void
  frames(): number[]
}

declare global {
  interface Window {
    measureMap: MapMeasure
  }
}

window.measureMap = { show, watchFrames, frames: () => frames }
