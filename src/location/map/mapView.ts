/**
 * A map with markers, shapes and an info box. Only this folder knows Leaflet, the library that draws the map. Its scripts
 * and styles come with this file: import it late.
 */
import { wantsStillness } from '../../core/browser.ts'
import { locale } from '../../core/locale.ts'
import './libraryMarkup.ts'
import 'leaflet/dist/leaflet.css'
import './mapView.css'
import {
  circle,
  control,
  type Map as LeafletMap,
  latLngBounds,
  map as newMap,
  type PathOptions,
  point,
  polygon,
  tileLayer,
} from 'leaflet'
import { built } from '../../platform/built.ts'
import { placeOf } from './latLng.ts'
import { createMarkerCanvas, type Marker, type MarkerIcon } from './markerCanvas.ts'
import { movesOf } from './moves.ts'
import pin from './pin.svg'
import { createPlaceBox } from './placeBox.ts'
import type { Position } from './position.ts'

export interface MapOptions {
  center?: Position
  zoom?: number
  /** Whether the controls are shown that have no setting of their own. */
  defaultControls?: boolean
  zoomControl?: boolean
  scaleControl?: boolean
  // No free map offers what the rest asks for: it stays without effect.
  mapType?: 'road'
  panControl?: boolean
  mapTypeControl?: boolean
  streetViewControl?: boolean
  overviewMapControl?: boolean
}

/** How the app's maps start. */
export const defaultMapOptions: MapOptions = {
  center: { latitude: 0, longitude: 0 },
  zoom: 9,
  mapType: 'road',
  defaultControls: false,
  panControl: true,
  zoomControl: true,
  mapTypeControl: true,
  scaleControl: false,
  streetViewControl: true,
  overviewMapControl: true,
}

export type MarkerOptions = Partial<Marker> & { position: Position }

export interface MapMarker extends Marker {
  moveTo(position: Position): void
  remove(): void
}

type Look = Pick<PathOptions, 'color' | 'weight' | 'opacity' | 'fillColor' | 'fillOpacity'>

export interface PolygonOptions extends Look {
  /** The outline, then the holes. */
  paths?: Position[][]
}

export interface MapPolygon extends PolygonOptions {
  remove(): void
}

export interface CircleOptions extends Look {
  center: Position
  /** In metres. */
  radius: number
}

/** The map's pictures end at this zoom level; closer views stretch them. */
export const closestPictures = 19
const closestZoom = 22

/** Room around what is brought into view, so that markers at its edges are seen whole. */
const fitPadding = 28
const bothPaddings = point(2 * fitPadding, 2 * fitPadding)

const pinIcon: MarkerIcon = { url: pin, size: 32 }

export type MapView = ReturnType<typeof createMapView>

export function createMapView(element: HTMLElement, options: MapOptions = {}) {
  const map = createMap(element, options)
  const markers = createMarkerCanvas(map)
  map.on('click', event => {
    const tapped = markers.near(event.containerPoint).find(marker => marker.onTap)
    tapped?.onTap?.()
  })
  map.on('mousemove', event => {
    const [marker] = markers.near(event.containerPoint)
    element.style.cursor = marker?.onTap ? 'pointer' : ''
    element.title = marker?.title ?? ''
  })
  const { getZoom, show, whenStill, once, announceRest } = movesOf(map)
  // The first pictures to come are those of the place that is shown first.
  once('idle', () => pictures().addTo(map))
  announceRest()
  const life = new AbortController()
  map.on('unload', () => life.abort())
  for (const occasion of ['online', 'visibilitychange']) {
    window.addEventListener(occasion, readMissing, { signal: life.signal })
  }

  /** Asks again for pictures that could not be loaded, which the library never does. Nobody sees those of a hidden page. */
  function readMissing() {
    if (document.hidden) return
    for (const picture of element.querySelectorAll<HTMLImageElement>('.leaflet-tile')) {
      const hasFailed = picture.complete && picture.naturalWidth === 0
      if (hasFailed) picture.setAttribute('src', picture.src)
    }
  }

  return {
    getZoom,
    once,
    readMissing,
    setZoom: (zoom: number) => whenStill(() => show(map.getCenter(), zoom)),
    setView: (position: Position, zoom: number) => whenStill(() => show(placeOf(position), zoom)),

    /** Tells which places lie in the area that is shown now. */
    sight(): (position: Position) => boolean {
      const area = map.getBounds()
      return position => area.contains(placeOf(position))
    },

    /** Shows the area that holds all positions. Without any the view stays. */
    fit(positions: Position[], { maxZoom = closestZoom } = {}) {
      if (positions.length === 0) return announceRest()
      whenStill(() => {
        // The page may have laid out the element just now.
        map.invalidateSize()
        const area = latLngBounds(positions.map(placeOf))
        const zoom = Math.min(map.getBoundsZoom(area, false, bothPaddings), maxZoom)
        const corner = map.project(area.getNorthWest(), zoom)
        const center = corner.add(map.project(area.getSouthEast(), zoom)).divideBy(2)
        show(map.unproject(center, zoom), zoom)
      })
    },

    addMarker(options: MarkerOptions): MapMarker {
      const marker: MapMarker = {
        icon: pinIcon,
        visible: true,
        ...options,
        moveTo(position) {
          marker.position = position
          markers.put(marker)
        },
        remove: () => markers.remove(marker),
      }
      markers.put(marker)
      return marker
    },

    addPolygon(options: PolygonOptions): MapPolygon {
      const { paths = [], ...look } = options
      const rings = paths.map(path => path.map(placeOf))
      const shape = polygon(rings, { ...look, interactive: false }).addTo(map)
      return { ...options, remove: () => shape.remove() }
    },

    addCircle({ center, radius, ...look }: CircleOptions) {
      const shape = circle(placeOf(center), { ...look, radius, interactive: false }).addTo(map)
      return {
        moveTo: (position: Position, radius: number) => shape.setLatLng(placeOf(position)).setRadius(radius),
      }
    },

    createPlaceBox: () => createPlaceBox(map, whenStill),

    destroy() {
      // The end of a zoom that is on its way would come to a map that is gone.
      Object.assign(map, { _animatingZoom: false })
      map.remove()
    },
  }
}

function createMap(element: HTMLElement, options: MapOptions): LeafletMap {
  const { center = { latitude: 0, longitude: 0 }, zoom = 0, defaultControls = true } = options
  const map = newMap(element, {
    center: placeOf(center),
    zoom,
    maxZoom: closestZoom,
    zoomAnimation: !wantsStillness(),
    zoomControl: false,
    // It would follow the window, and not the element.
    trackResize: false,
  })
  const names = locale.msgMobileCommon.screenReader
  element.role = 'region'
  element.ariaLabel = names.map
  map.attributionControl.setPrefix(false)
  if (options.zoomControl ?? defaultControls) {
    control.zoom({ zoomInTitle: names.zoomIn, zoomOutTitle: names.zoomOut }).addTo(map)
  }
  if (options.scaleControl) control.scale().addTo(map)
  const resizes = new ResizeObserver(() => map.invalidateSize())
  resizes.observe(element)
  map.on('unload', () => resizes.disconnect())
  return map
}

function pictures() {
  const { mapTiles, mapAttribution: attribution } = built
  return tileLayer(mapTiles, { attribution, maxNativeZoom: closestPictures, maxZoom: closestZoom })
}
